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
  expect(keepLeftOut(decisions, 'Estradol', 'Estradiol ')).toEqual(after);
});
