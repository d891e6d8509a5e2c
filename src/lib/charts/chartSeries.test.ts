/*
 * Checks how points become a chart's series: the scale around the values, the grain chosen for a
 * span, the buckets of that grain, and the dates below the ends of a line. Dates are written as
 * ISO text and turned into epoch days, so that expected results stay readable. One test changes
 * the time zone of the whole process, which the other tests share.
 */
import { afterEach, expect, test } from 'vitest';
import { epochDayFromIsoDate, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  alignSeriesByX,
  bucketByGrain,
  chooseChartGrain,
  floorToGrain,
  makeChartSeries,
  padScale,
  sharePercent,
} from './chartSeries.ts';
import { nameLineEnds } from './grainPoints.ts';

const { TZ } = process.env;
afterEach(() => {
  process.env.TZ = TZ;
});

const day = (text: string) => epochDayFromIsoDate(text)!;

// For 2 and 7 the pad is a fifth of 5, so 1 to 8; the unit is 1, and the first round half that
// reaches 8 from 1 is 4, which ends the scale at 9.
test.each([
  { values: [2, 7], scale: [1, 9] },
  { values: [16.5, 0.65], scale: [0, 20] },
  { values: [0.31, 0.34], pad: 0.001, scale: [0.3, 0.36] },
  { values: [-3, 4], scale: [-5, 7] },
  { values: [5, 5], pad: 10, scale: [0, 16] },
  { values: [680, 820.4], scale: [650, 850] },
  { values: [199.1, 199.4], pad: 5, scale: [194, 206] },
])(
  'a scale leaves room around $values, in round numbers and not below 0',
  ({ values, pad = 1, scale }) => {
    const [min, max] = scale;
    const points = values.map((y, x) => ({ x, y }));
    expect(makeChartSeries(points, pad)).toMatchObject({ min, max });
  },
);

test('a line needs two points', () => {
  expect(padScale([], 10)).toBeNull();
  expect(makeChartSeries([{ x: 3, y: 5 }], 10)).toBeNull();
  const points = [
    { x: 3, y: 5 },
    { x: 9, y: 5 },
  ];
  // Equal values have no spread, so the pad of 10 alone makes the scale: -5 is cut to 0, and 15
  // grows to 16, twice the round half 8.
  expect(makeChartSeries(points, 10)).toEqual({ points, min: 0, max: 16, from: 3, to: 9 });
});

// At most 60 points are drawn: 420 days are exactly 60 weeks, and one day more goes over.
test.each([
  [60, 'day'],
  [61, 'week'],
  [420, 'week'],
  [421, 'month'],
])('a span of %i days is charted by %s', (days, grain) => {
  expect(chooseChartGrain(days)).toBe(grain);
});

test.each(['Europe/Warsaw', 'America/Santiago'])(
  'weeks begin on Monday and months on the 1st, across clock changes in %s',
  (zone) => {
    process.env.TZ = zone;
    const first = (date: string, grain: 'week' | 'month') =>
      isoDateOfEpochDay(floorToGrain(day(date), grain));
    expect(first('2026-03-23', 'week')).toBe('2026-03-23');
    // This Sunday is the day the clocks change in Warsaw; it still belongs to the Monday six days
    // before.
    expect(first('2026-03-29', 'week')).toBe('2026-03-23');
    expect(first('2026-10-31', 'month')).toBe('2026-10-01');
    expect(first('2024-09-08', 'month')).toBe('2024-09-01');
  },
);

test('the days of a week are averaged, and weeks without a value are left out', () => {
  const points = [
    { x: day('2026-03-29'), y: 4 },
    { x: day('2026-03-23'), y: 1 },
    { x: day('2026-03-09'), y: 3 },
  ];
  // 90 days are charted by week. 23 and 29 March share a Monday, so their mean is (1 + 4) / 2; the
  // week of 16 March gets no point.
  expect(bucketByGrain(points, 90)).toEqual({
    grain: 'week',
    points: [
      { x: day('2026-03-09'), y: 3, days: 1 },
      { x: day('2026-03-23'), y: 2.5, days: 2 },
    ],
  });
  expect(bucketByGrain([], 500)).toEqual({ grain: 'month', points: [] });
});

test('two series are laid beside each other day by day', () => {
  const a = [
    { x: 5, y: 1 },
    { x: 7, y: 2 },
  ];
  const b = [
    { x: 7, y: 8 },
    { x: 4, y: 9 },
  ];
  expect(alignSeriesByX(a, b)).toEqual([
    { x: 4, a: null, b: 9 },
    { x: 5, a: 1, b: null },
    { x: 7, a: 2, b: 8 },
  ]);
});

test('a share of nothing is nothing, and one of more than all is above 100', () => {
  expect([sharePercent(3, 0), sharePercent(0, 5), sharePercent(5, 4)]).toEqual([0, 0, 125]);
});

test.each([
  { dates: ['2026-12-13', '2026-12-20'], grain: 'day', ends: { from: '13 Dec', to: '20 Dec' } },
  { dates: ['2026-09-28', '2026-12-21'], grain: 'week', ends: { from: '1 Oct', to: '25 Dec' } },
  { dates: ['2026-12-13'], grain: 'day', ends: { from: '13 Dec' } },
  { dates: [], grain: 'day', ends: {} },
] as const)('a line of $dates by $grain is named by what it shows', ({ dates, grain, ends }) => {
  // The week of 28 September begins before the span and that of 21 December ends on the 27th, so
  // both ends are cut to the span.
  const points = dates.map((date) => ({ x: day(date) }));
  const span = { start: day('2026-10-01'), end: day('2026-12-25') };
  expect(nameLineEnds(points, grain, span)).toEqual(ends);
});
