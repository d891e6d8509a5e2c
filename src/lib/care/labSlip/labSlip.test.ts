import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { parseSlipText } from './parseSlipText.ts';
import { chooseSlipDate, findSlipProblem, toSlipRows, type SlipRow } from './slipRows.ts';

beforeAll(() => {
  vi.useFakeTimers({ now: new Date(2026, 5, 1), toFake: ['Date'] });
});
afterAll(() => {
  vi.useRealTimers();
});

const SLIP_DATE = 'Data pobrania: 05.03.2024 08:15';

test.each([
  ['Estradiol 165 pg/mL 20-350', 'estradiol 165 pg/mL'],
  ['  E2\t605,7   pmol/L\r', 'estradiol 605.7 pmol/L'],
  ['Testosteron 2.1nmol/L', 'testosterone 2.1 nmol/L'],
  ['ESTRADIOL E2 165 pg/ml', 'estradiol 165 pg/ml'],
  ['PRL 12', 'prolactin 12  ?'],
  ['Testosterone 1,070 ng/dL', 'testosterone 1.07 ng/dL ?'],
  ['Prolaktyna 350 µIU/mL', 'prolactin 350  ?'],
  ['Prolaktyna 350 HIU/ml', 'prolactin 350 HIU/ml ?'],
  ['Prolaktyna 350 uIU/ml', 'prolactin 350 uIU/ml'],
  ['Prolaktyna 350 pulU/ml', 'prolactin 350 uIU/ml'],
  ['Prolaktyna 350 mlU/L', 'prolactin 350 mIU/L'],
  ['Prolaktyna 350 mlU/I', 'prolactin 350 mIU/l'],
  ['Prolaktyna 350 mIU/|', 'prolactin 350 mIU/l'],
  ['Prolaktyna 350 mlU/ml', 'prolactin 350 mIU/ml ?'],
  ['Testosteron 71 nmol/l 8,64 - 29,0', 'testosterone 71 nmol/l ?'],
  ['Testosterone 14 nmol/L 03-17', 'testosterone 14 nmol/L ?'],
  ['Testosterone 614 ng/dL 264 - 916', 'testosterone 614 ng/dL'],
  ['Estradiol 1520 pg/mL 124-2330', 'estradiol 1520 pg/mL ?'],
  ['Estradiol: 165 pg/mL', 'estradiol 165 pg/mL'],
  ['Estradiol (ICD-9: K99) 165,0 pg/ml 12,4 - 233,0', 'estradiol 165 pg/ml'],
  ['| "Testosteron (ICD-9: 041) | 0,31 ng/ml', 'testosterone 0.31 ng/ml'],
  ['Testosteron całkowity (ICD-9: O41) 12,1 nmol/l 8,6 - 29,0', 'testosterone 12.1 nmol/l'],
  ['Testosterone, total 614 ng/dL', 'testosterone 614 ng/dL'],
  ['Testosteron wolny 9,1 pg/ml', 'testosteron wolny 9.1 pg/ml ?'],
  ['SHBG (ICD-9: 018) 45,2 nmol/l', 'shbg 45.2 nmol/l ?'],
  ['Witamina B12 312 pg/ml', 'witamina b12 312 pg/ml ?'],
  ['Estradiol (E2) 98,0 pg/ml 30 - 400', 'estradiol 98 pg/ml'],
  ['Serum testosterone level 0.8 nmol/L (0.3 - 2.4)', 'testosterone 0.8 nmol/L'],
  ['Estradiol 12.5 L pg/mL', 'estradiol 12.5 pg/mL'],
  ['Estradiol 12.5 L', 'estradiol 12.5  ?'],
  ['Estradiol 05.03.2024 165 pg/mL', 'estradiol 165 pg/mL'],
  ['Testosteron <0,05 nmol/L', 'testosterone <0,05 nmol/L ?'],
  ['Estradiol pg/ml 12,4 - 233,0', undefined],
  ['Estradiol pg/ml (12,4 - 233,0 )', undefined],
  ['Estradiol 12,4-233,0 165,2 pg/ml', 'estradiol 165.2 pg/ml'],
  ['Żelazo 80 µg/dL', 'żelazo 80  ?'],
  ['TSH 3rd generation 2.1 mIU/L', 'tsh 3 rd ?'],
  ['Estradiol -5 pg/mL', 'estradiol -5 pg/mL ?'],
  ['Estradiol 1.234,5 pg/mL', 'estradiol 1.234,5 pg/mL ?'],
  ['PESEL 90010112345', undefined],
  ['Tel. 600 700 800', undefined],
  ['Nr zlecenia 4512', undefined],
  [SLIP_DATE, undefined],
])('the line "%s"', (line, expected) => {
  const found = parseSlipText(line).map(({ analyte, value, printedValue, unit, isDoubtful }) => {
    const level = printedValue.startsWith('<') ? printedValue : (value ?? printedValue);
    return [analyte, level, unit, ...(isDoubtful ? ['?'] : [])].join(' ');
  });
  expect(found).toEqual(expected === undefined ? [] : [expected]);
});

test('a result has the date of the draw, or else that of its own line, or the only recent one', () => {
  const datesOf = (text: string) => parseSlipText(text).map(({ date }) => date);
  const lines = ['E2 165 pg/mL', 'PRL 12 ng/mL 2024.03-07', 'Druk 01/04/2024'];
  expect(datesOf(lines.join('\n'))).toEqual(['', '2024-03-07']);
  expect(datesOf([SLIP_DATE, ...lines].join('\n'))).toEqual(['2024-03-05', '2024-03-05']);
  expect(datesOf(['Data urodzenia: 12.03.1990', SLIP_DATE, 'PRL 12'].join('\n'))).toEqual([
    '2024-03-05',
  ]);
  const printed = 'Data wydruku: 09.03.2024';
  expect(datesOf([printed, SLIP_DATE, 'PRL 12'].join('\n'))).toEqual(['2024-03-05']);
  expect(datesOf([`${printed} ${SLIP_DATE}`, 'PRL 12'].join('\n'))).toEqual(['2024-03-05']);
  expect(datesOf('Printed 18/03/2024\nCollected 5-Mar-2024 09:12\nPRL 12')).toEqual(['2024-03-05']);
  expect(datesOf('Collected on Mar 5, 2024 7:45 AM\nPRL 12\nPrinted 03/18/2024')).toEqual([
    '2024-03-05',
  ]);
  expect(datesOf('Collected 5-Mar-24 09:12\nPRL 12\nPrinted 18/03/2024')).toEqual(['']);
  expect(datesOf('Godzina pobrania: 08:15\nPRL 12\n05.03.2024')).toEqual(['2024-03-05']);
  const inColumns = `D.O.B. 12/03/1990 ${SLIP_DATE} ${printed}`;
  expect(datesOf([printed, inColumns, 'PRL 12'].join('\n'))).toEqual(['2024-03-05']);
  const downloaded = 'Pobrano z portalu 09.03.2024';
  expect(datesOf(['05.03.2024', 'PRL 12', downloaded].join('\n'))).toEqual(['']);
  const place = 'Miejsce pobrania: Lipowa Data wydania: 09.03.2024';
  expect(datesOf(['05.03.2024', place, 'PRL 12'].join('\n'))).toEqual(['']);
  const headings = 'Data urodzenia:\nData pobrania:\nData wydruku:\nAnna Nowak\n';
  expect(datesOf(`${headings}12.12.1991\n05.03.2024\nPRL 12`)).toEqual(['2024-03-05']);
  expect(datesOf(`${headings}12.12.1991\n05.03.2024\n09.03.2024\nPRL 12`)).toEqual(['']);
  expect(datesOf('Collected: 10/9/2024 Reported: 10/14/2024\nPRL 12')).toEqual(['']);
  expect(datesOf(['DOB 12/03/1990', 'PRL 12'].join('\n'))).toEqual(['']);
  expect(datesOf('Name Date of birth\n\nA Smith 12-Mar-1990\n05.03.2024\nPRL 12')).toEqual([
    '2024-03-05',
  ]);
  expect(datesOf(['30.02.2024', '5.3.2024', 'E2 165 pg/mL'].join('\n'))).toEqual(['']);
  expect(datesOf(['05.03.1924', '05.03.2924', 'E2 165 pg/mL'].join('\n'))).toEqual(['']);
});

test.each([
  ['03/05/2026', '2026-05-03', true],
  ['03/05/2026 DOB 12/31/1990', '2026-03-05', false],
  ['03/05/2026 DOB 31/12/1990', '2026-05-03', false],
  ['05/05/2026', '2026-05-05', false],
  ['12/31/2025', '2025-12-31', false],
])('a slip of %s', (head, date, isDateUnclear) => {
  const [row] = toSlipRows(parseSlipText(`${head.replace(' ', '\n')}\nE2 165 pg/mL`), []);
  expect(row).toMatchObject({ date, isDateUnclear, isIncluded: !isDateUnclear });
});

test('a date chosen for one row is that of all without a sure one, until they get their own', () => {
  const lines = 'E2 165 pg/mL\nPRL 12 ng/mL 07.03.2024\nTestosteron 2,1 nmol/L\nE2 606 pmol/L';
  let rows = toSlipRows(parseSlipText(`${lines}\nDruk 09.03.2024`), []);
  const choose = (index: number, date: string) => {
    rows = chooseSlipDate(rows, index, date);
    return rows.map((row) => Number(row.date.slice(-2)));
  };
  expect(choose(0, '2024-03-05')).toEqual([5, 7, 5, 5]);
  expect(choose(3, '2024-03-06')).toEqual([5, 7, 5, 6]);
  expect(choose(0, '2024-03-04')).toEqual([4, 7, 4, 6]);

  rows = toSlipRows(parseSlipText('11/05/2025\nE2 165 pg/mL\nPRL 12\nTestosterone 34 ng/dL'), []);
  expect(choose(2, '2025-11-05')).toEqual([5, 5, 5]);
  expect(rows.map(({ isIncluded }) => isIncluded)).toEqual([true, false, true]);
});

test('what is in doubt is saved only when the person says so', () => {
  const [low, unknown] = toSlipRows(
    parseSlipText(`Testosteron <0,05 nmol/L\nSHBG 40 nmol/L\n${SLIP_DATE}`),
    [],
  );
  expect(low).toMatchObject({ value: '0.05', note: '<0,05', isIncluded: false });
  expect(unknown).toMatchObject({ analyte: 'shbg', isIncluded: false });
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
  ['PRL 12 ng/ml', stored('prolactin', 12, 'ng/mL'), true],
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
