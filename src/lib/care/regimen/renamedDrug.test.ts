import { expect, test } from 'vitest';
import { keepLeftOut } from './renamedDrug.ts';

test.each([
  ['left out', { estradol: true }, { estradol: true, Estradiol: true }],
  ['let in', { Estradol: false }, { Estradol: false }],
  ['never decided', {}, {}],
  [
    'left out, and let in under its new name',
    { Estradol: true, estradiol: false },
    { Estradol: true, estradiol: false },
  ],
])('a drug whose name is corrected was %s', (_, decisions, after) => {
  const before = { drug: 'Estradol', drugClass: 'hrt' as const };
  expect(keepLeftOut(decisions, before, { ...before, drug: 'Estradiol ' }, [])).toEqual(after);
});

test('doses under the old name of a drug that its class kept out stay out', () => {
  const before = { drug: 'Spironolactone', drugClass: 'other' as const };
  const now = { drug: 'Spironol', drugClass: 'other' as const };
  expect(keepLeftOut({}, before, now, [now])).toEqual({ Spironolactone: true });
  expect(keepLeftOut({}, before, now, [before])).toEqual({});
  expect(keepLeftOut({}, before, { ...now, drugClass: 'hrt' }, [])).toEqual({});
});
