/*
 * Checks the choice of a span of days from end to end: where the rail begins, how days map to
 * positions, how edges snap and move, what the rail lists, and how a span is written to and read
 * from an address. Everything is pure calculation on epoch days, counted from a fixed `TODAY`, so
 * results do not hang on the day of the run.
 */
import { expect, test } from 'vitest';
import { epochDayFromIsoDate, isoDateOfEpochDay, type DayRange } from '#lib/data/rules/epochDay.ts';
import { buildRailItems, clipErasToRail, railLegendKinds, spanOfRailItem } from './railItems.ts';
import { defaultSpan, readSpanFromQuery, shiftSpanYearEarlier, spanQuery } from './spans.ts';
import { formatSpanLabel } from './spanTexts.ts';
import {
  findRailStart,
  moveSpanEdge,
  nearerSpanEdge,
  railDayAtPosition,
  railPositionOfDay,
  railYearTicks,
  snapGrainDays,
  snapRailDay,
} from './timeRail.ts';

const day = (text: string) => epochDayFromIsoDate(text)!;
const span = (start: string, end: string): DayRange => ({ start: day(start), end: day(end) });
const told = ({ start, end }: DayRange) => [start, end].map(isoDateOfEpochDay).join(' to ');
const TODAY = day('2026-04-10');

// Numbers are days from today. A milestone still to come gives no start, whereas a coming era
// starts the rail today at the latest. Otherwise the earliest date wins, here −80 over −60 and
// −50.
test.each([
  ['nothing', undefined, [], [], null],
  ['a milestone to come', undefined, [5], [], null],
  ['an era to come', undefined, [], [5], 0],
  ['an era without a start', undefined, [], [null], null],
  ['entries and an older milestone', -50, [-80, 5], [-60], -80],
])('with %s the rail begins where history does', (_, first, milestones, eras, start) => {
  const history = {
    bounds: first === undefined ? null : { firstEpochDay: TODAY + first },
    milestones: milestones.map((ahead) => ({ epochDay: TODAY + ahead })),
    eras: eras.map((ahead) => ({ startEpochDay: ahead === null ? null : TODAY + ahead })),
  };
  expect(findRailStart(history, TODAY)).toBe(start === null ? null : TODAY + start);
});

// On an even rail of 400 days, 100 days ago would stand at 0.75; here it stands in the middle.
// Days outside are held to 0 and 1, and a rail of no length gives 1.
test('the days lately have more room on the rail', () => {
  const start = TODAY - 400;
  expect(railPositionOfDay(TODAY - 100, start, TODAY)).toBe(0.5);
  expect(railDayAtPosition(0.5, start, TODAY)).toBe(TODAY - 100);
  expect([start - 5, TODAY + 5].map((each) => railPositionOfDay(each, start, TODAY))).toEqual([
    0, 1,
  ]);
  expect(railPositionOfDay(TODAY, TODAY, TODAY)).toBe(1);
});

test('an edge stops at what is near, else at a whole step before today', () => {
  const rail = { start: TODAY - 100, today: TODAY, magnets: [], toleranceDays: 3 };
  // Turns days ago into epoch days and the answer back again, so that the cases below read as
  // distances from today.
  const daysAgo = (ago: number, grain: number, magnets: number[] = []) =>
    TODAY - snapRailDay(TODAY - ago, { ...rail, grain, magnets: magnets.map((m) => TODAY - m) });
  // Steps are counted back from today: 10 days are nearer to one week than to two, 11 nearer to
  // two. The half step of 15 in 30 goes to the earlier day.
  expect([daysAgo(10, 7), daysAgo(11, 7), daysAgo(15, 30), daysAgo(99, 30)]).toEqual([
    7, 14, 30, 90,
  ]);
  // The tolerance of 3 is inclusive: a magnet at 13 holds the edge at 10, one at 14 does not, and
  // the week step applies. Of two equally near, 12 is taken over 8.
  expect([daysAgo(10, 7, [13]), daysAgo(10, 7, [14]), daysAgo(10, 7, [12, 8])]).toEqual([
    13, 7, 12,
  ]);
  expect([3, 0.5, 0.4].map(snapGrainDays)).toEqual([1, 7, 30]);
});

// An edge moved past the other stops on it, leaving one day. Day 15 is as far from 10 as from 20,
// and goes to the end.
test('a span never turns over', () => {
  const chosen = { start: 10, end: 20 };
  expect(moveSpanEdge(chosen, 'start', 25)).toEqual({ start: 20, end: 20 });
  expect(moveSpanEdge(chosen, 'end', 5)).toEqual({ start: 10, end: 10 });
  expect([14, 15].map((each) => nearerSpanEdge(chosen, each))).toEqual(['start', 'end']);
});

test('years are marked where they begin, and thinned out when there are too many', () => {
  const years = (from: string, to: string) => railYearTicks(day(from), day(to));
  expect(
    years('2023-03-03', '2026-04-10').map(({ epochDay }) => isoDateOfEpochDay(epochDay)),
  ).toEqual(['2024-01-01', '2025-01-01', '2026-01-01']);
  // A rail that begins on 1 January gets no mark for that year.
  expect(years('2026-01-01', '2026-04-10')).toEqual([]);
  // This stretch holds 301 new years, so only every second one is marked at its beginning.
  expect(
    years('1970-01-02', '2271-05-01')
      .map(({ year }) => year)
      .slice(0, 2),
  ).toEqual([1971, 1973]);
});

test('the rail lists the latest first, and a day selects the time before it', () => {
  // The end lies beyond the rail but is a known date, so the era is cut to today and `openEnd`
  // stays false.
  const era = { id: 'e', name: 'Out', startEpochDay: null, endEpochDay: TODAY + 9 };
  const gone = { id: 'g', name: 'Before', startEpochDay: null, endEpochDay: TODAY - 200 };
  const from = TODAY - 100;
  const eras = clipErasToRail([gone, era], from, TODAY);
  expect(eras).toEqual([
    { id: 'e', name: 'Out', start: from, end: TODAY, openStart: true, openEnd: false },
  ]);
  const atEnd = { name: '', epochDay: TODAY - 80 };
  const items = buildRailItems(
    {
      eras,
      history: [{ ...eras[0], id: 't', kind: 'tryout' }],
      milestones: [
        { id: 'm', ...atEnd },
        { id: 'later', name: '', epochDay: TODAY + 1 },
      ],
      surgeries: [{ id: 's', ...atEnd }],
    },
    from,
    TODAY,
  );
  // "e" and "t" share both bounds, as do "m" and "s", so the order of kinds decides. "later" lies
  // one day past the rail and is missing.
  expect(items.map(({ id }) => id)).toEqual(['e', 't', 'm', 's']);
  // Thirty days up to this milestone would begin 109 days ago, before the rail does, so the span
  // starts at `from`.
  expect(spanOfRailItem(items[2], from)).toEqual({ start: from, end: TODAY - 80 });
  expect(spanOfRailItem(items[0], from)).toEqual({ start: from, end: TODAY });
  expect(railLegendKinds([{ kind: 'tryout' }], [1], [1], true)).toEqual([
    'era',
    'tryout',
    'milestone-and-surgery',
  ]);
  expect(railLegendKinds([], [], [1], false)).toEqual(['surgery']);
});

test('the last thirty days never begin before the history does', () => {
  expect(defaultSpan(TODAY - 10, TODAY)).toEqual({ start: TODAY - 10, end: TODAY });
  // Both ends count, so thirty days reach back only 29.
  expect(defaultSpan(TODAY - 365, TODAY)).toEqual({ start: TODAY - 29, end: TODAY });
});

// 2023 has no 29 February, so the start falls on the 28th, and both spans are 11 days long. The
// second pair begins and ends on days when European clocks change.
test('a year earlier is as long, across a 29 February and clock changes', () => {
  expect(told(shiftSpanYearEarlier(span('2024-02-29', '2024-03-10')))).toBe(
    '2023-02-28 to 2023-03-10',
  );
  expect(told(shiftSpanYearEarlier(span('2026-03-29', '2026-10-25')))).toBe(
    '2025-03-29 to 2025-10-25',
  );
});

// A day past the end of its month rolls over, as 30 February becomes 2 March, and a span in the
// future is accepted. Turned over, incomplete or unreadable bounds give the last thirty days.
test.each([
  ['from=2025-05-10&to=2025-05-10', '2025-05-10 to 2025-05-10'],
  ['from=2027-01-01&to=2027-02-30', '2027-01-01 to 2027-03-02'],
  ['from=2025-05-10&to=2025-05-01', '2026-03-12 to 2026-04-10'],
  ['from=2025-05-10', '2026-03-12 to 2026-04-10'],
  ['from=2025-05&to=abc', '2026-03-12 to 2026-04-10'],
  ['', '2026-03-12 to 2026-04-10'],
])('the address "%s" names %s', (query, days) => {
  const read = readSpanFromQuery(new URLSearchParams(query), TODAY);
  expect(told(read)).toBe(days);
  // Writing the span into an address and reading it again must give the same span, also after a
  // fallback.
  expect(readSpanFromQuery(new URLSearchParams(spanQuery(read)), TODAY)).toEqual(read);
});

test('a span names the year only of days in another one', () => {
  // Both ends are counted, so 28 December to 3 January makes 7 days.
  expect(formatSpanLabel(span('2025-12-28', '2026-01-03'), TODAY)).toBe(
    '28 Dec 2025 to 3 Jan, 7 days',
  );
  expect(formatSpanLabel(span('2026-01-03', '2026-01-03'), TODAY)).toMatch(/, 1 day$/);
});
