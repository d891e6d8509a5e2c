import { expect, test } from 'vitest';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { parseSlipText } from './parseSlipText.ts';
import { findSlipProblem, toSlipRows, type SlipRow } from './slipRows.ts';

const SLIP_DATE = 'Data pobrania: 05.03.2024 08:15';

test.each([
  ['Estradiol 165 pg/mL 20-350', 'estradiol 165 pg/mL'],
  ['  E2\t605,7   pmol/L\r', 'estradiol 605.7 pmol/L'],
  ['Testosteron 2.1nmol/L', 'testosterone 2.1 nmol/L'],
  ['ESTRADIOL E2 165 pg/ml', 'estradiol 165 pg/ml'],
  ['PRL 12', 'prolactin 12  ?'],
  ['Testosterone 1,070 ng/dL', 'testosterone 1.07 ng/dL ?'],
  ['Prolaktyna 350 µIU/mL', 'prolactin 350  ?'],
  ['Estradiol: 165 pg/mL', 'estradiol: 165 pg/mL ?'],
  ['Żelazo 80 µg/dL', 'żelazo 80  ?'],
  ['TSH 3rd generation 2.1 mIU/L', 'tsh 3 rd ?'],
  ['Estradiol -5 pg/mL', undefined],
  ['Estradiol 1.234,5 pg/mL', undefined],
  [SLIP_DATE, undefined],
])('the line "%s"', (line, expected) => {
  const found = parseSlipText(line).map(({ analyte, value, unit, isDoubtful }) =>
    [analyte, value, unit, ...(isDoubtful ? ['?'] : [])].join(' '),
  );
  expect(found).toEqual(expected === undefined ? [] : [expected]);
});

test('a result has the date of its own line, or else the first that stands on the slip', () => {
  const datesOf = (text: string) => parseSlipText(text).map(({ date }) => date);
  const lines = ['E2 165 pg/mL', 'PRL 12 ng/mL 2024.03-07', 'Druk 01/04/2024'];
  expect(datesOf([SLIP_DATE, ...lines].join('\n'))).toEqual(['2024-03-05', '2024-03-07']);
  expect(datesOf(['Data urodzenia: 12.03.1990', SLIP_DATE, 'PRL 12'].join('\n'))).toEqual([
    '2024-03-05',
  ]);
  expect(datesOf(['DOB 12/03/1990', 'PRL 12'].join('\n'))).toEqual(['']);
  expect(datesOf(['30.02.2024', '5.3.2024', 'E2 165 pg/mL'].join('\n'))).toEqual(['']);
  expect(datesOf(['05.03.1924', '05.03.2924', 'E2 165 pg/mL'].join('\n'))).toEqual(['']);
});

const stored = (analyte: string, value: number, unit: string) => ({
  epochDay: epochDayFromIsoDate('2024-03-05')!,
  analyte,
  value,
  unit,
});

test.each([
  ['E2 165 pg/ml', stored('Estradiol', 165, ' pg/mL'), true],
  ['Testosteron 2.1 nmol/L', stored('testosterone', 60.5682, 'ng/dL'), true],
  ['PRL 12 ng/mL', stored('Prolaktyna', 12, 'ng/mL'), true],
  ['PRL 12 ng/ml', stored('prolactin', 12, 'ng/mL'), false],
  ['E2 166 pg/mL', stored('estradiol', 165, 'pg/mL'), false],
])('"%s" beside what is stored', (line, result, isDuplicate) => {
  const [row] = toSlipRows(parseSlipText(`${line}\n${SLIP_DATE}`), [result]);
  expect(row).toMatchObject({ isDuplicate, isIncluded: !isDuplicate });
});

test('the first included row that can’t be saved says why', () => {
  const [row] = toSlipRows(parseSlipText(`E2 165,5 pg/mL\n${SLIP_DATE}`), []);
  const problemOf = (...changes: Partial<SlipRow>[]) =>
    findSlipProblem(changes.map((change) => ({ ...row, ...change })));
  expect(problemOf({})).toBeUndefined();
  expect(problemOf({ value: '-1' }, { analyte: ' ' })).toBe('invalidValue');
  expect(problemOf({ value: '1,070' })).toBe('unclearValue');
  expect(problemOf({ analyte: ' ', isIncluded: false }, { date: '' })).toBe('missingDate');
});
