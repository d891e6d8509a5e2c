import { expect, test } from 'vitest';
import { EPOCH_DAY_HORIZON, epochDayOfYmd, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  dayGridKeyStep,
  monthGridDays,
  monthGridKeyStep,
  monthIndex,
  parseIsoDay,
  parseTypedDay,
  pickerDayBounds,
  sameDayInMonth,
} from './monthGrid.ts';
import { rubberBand, swipeOutcome, swipeVelocity } from './monthSwipe.ts';
import { placePopover, type PickerKind } from './pickerPopover.ts';

const today = epochDayOfYmd(2026, 3, 15)!;

test('a typed date must be whole and real', () => {
  expect(parseIsoDay(' 2026-03-15 ')).toBe(today);
  for (const text of ['2026-03-15', '15.03.2026', ' 15. 3. 2026'])
    expect(parseTypedDay(text), text).toBe(today);
  for (const text of ['2026-2-3', '2026-02-30', '26-02-03', '2026-03-15T00:00', '', undefined])
    expect(parseIsoDay(text), `${text}`).toBeUndefined();
});

test('the days on offer keep within what the journal can hold', () => {
  expect(pickerDayBounds(undefined, 'soon', today)).toEqual({
    first: 0,
    last: today + EPOCH_DAY_HORIZON,
  });
  expect(pickerDayBounds('1960-01-01', '2026-03-15', today)).toEqual({ first: 0, last: today });
});

test('a month lies in six weeks from Monday on', () => {
  const cells = monthGridDays(monthIndex(2026, 1));
  expect(cells).toHaveLength(42);
  expect(cells.findIndex((cell) => cell !== undefined)).toBe(6);
  expect(cells[6]).toBe(epochDayOfYmd(2026, 2, 1));
  expect(cells[33]).toBe(epochDayOfYmd(2026, 2, 28));
  expect(cells[34]).toBeUndefined();
});

test('keys walk through days, weeks, months and years', () => {
  const day = (text: string) => parseIsoDay(text)!;
  const cases = [
    ['2026-03-31', 'ArrowRight', '2026-04-01'],
    ['2026-03-01', 'ArrowUp', '2026-02-22'],
    ['2026-03-31', 'PageUp', '2026-02-28'],
    ['2026-01-31', 'PageDown', '2026-02-28'],
    ['2028-02-29', 'Shift PageDown', '2029-02-28'],
  ];
  for (const [from, keys, to] of cases) {
    const target = dayGridKeyStep(day(from), keys.replace('Shift ', ''), keys.startsWith('Shift'));
    expect(isoDateOfEpochDay(target!), `${from} ${keys}`).toBe(to);
  }
  expect(dayGridKeyStep(today, 'Enter', false)).toBeUndefined();
  expect(isoDateOfEpochDay(sameDayInMonth(day('2026-03-31'), monthIndex(2027, 1)))).toBe(
    '2027-02-28',
  );

  const months = [
    ['ArrowDown', 1, 5],
    ['ArrowUp', 1, undefined],
    ['ArrowRight', 11, undefined],
    ['Home', 7, 0],
    ['End', 7, 11],
    ['Tab', 7, undefined],
  ] as const;
  for (const [key, from, to] of months) expect(monthGridKeyStep(key, from, 4), key).toBe(to);
});

test('a swipe turns the month when it is far or fast, and not taken back', () => {
  const swipe = (offset: number, velocity: number, open = true) =>
    swipeOutcome({ offset, velocity, width: 336, canGoBack: open, canGoForward: open });
  const cases: [offset: number, velocity: number, step: number][] = [
    [-20, -0.5, 1],
    [20, 0.5, -1],
    [-100, -0.1, 1],
    [-67, -0.1, 0],
    [-7, -2, 0],
    [-200, 0.4, 0],
    [-200, 0.3, 1],
  ];
  for (const [offset, velocity, step] of cases)
    expect(swipe(offset, velocity), `${offset} ${velocity}`).toBe(step);
  expect(swipe(-200, -1, false)).toBe(0);

  const samples = [0, 100, 150, 200].map((time) => ({ time, offset: time < 200 ? 0 : -40 }));
  expect(swipeVelocity(samples)).toBeCloseTo(-0.8);
  expect(swipeVelocity([])).toBe(0);
  expect(rubberBand(-10, 336)).toBeCloseTo(-5.4, 1);
  expect(rubberBand(100_000, 336)).toBeLessThan(336);
});

test('a panel stands below its field, above it, or where it fits', () => {
  const box = (left: number, top: number, width: number, height: number) =>
    ({ left, top, right: left + width, bottom: top + height }) as DOMRectReadOnly;
  const root = box(100, 0, 1200, 800);
  const place = (left: number, top: number, kind: PickerKind = 'date', height = 500) =>
    placePopover({ anchor: box(left, top, 200, 48), root, width: 370, height, kind });

  expect(place(300, 100)).toEqual({ above: false, top: 156, left: 300 });
  expect(place(300, 700)).toEqual({ above: true, top: 192, left: 300 });
  expect(place(300, 400)).toEqual({ above: false, top: 292, left: 300 });
  expect(place(300, 400, 'date', 900).top).toBe(8);
  expect(place(1100, 100).left).toBe(922);
  expect(place(500, 100, 'list').left).toBe(330);
  expect(place(100, 100, 'list').left).toBe(108);
});
