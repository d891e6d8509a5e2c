/** How much was written, week by week, as bars beside the rail. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { EntryCount } from './railItems.ts';

/** An era, drawn along the line. */
export interface EraBand {
  readonly id: string;
  readonly index: number;
  readonly top: number;
  readonly bottom: number;
}

export interface WritingBar {
  readonly y: number;
  readonly length: number;
  /** Of the era whose band it stands beside. */
  readonly era: number | undefined;
}

export interface WritingPoint {
  readonly day: number;
  /** 1 where most was written. */
  readonly value: number;
}

interface Span {
  readonly first: EpochDay;
  readonly today: EpochDay;
}

const WEEK = 7;
const BAR_STEP = 4;
const BAR_REACH = 22;
/** Out from under the mark on the line. */
const BARE_LINE = 7;
const SHORTEST = 2;

export const weighWeeks = (
  entryCounts: readonly EntryCount[],
  { first, today }: Span,
): WritingPoint[] => {
  const weeks = Array.from({ length: Math.floor((today - first) / WEEK) + 1 }, () => 0);
  for (const { epochDay, count } of entryCounts) {
    const week = Math.floor((epochDay - first) / WEEK);
    // Entries before first give a negative week, which is no index of the array. Those after today
    // could still fall into the last week, so they need a check of their own.
    if (epochDay <= today && week in weeks) weeks[week] += count;
  }
  // A week counts double against its neighbours: 4, 8 and 0 give the middle one (4 + 16 + 0) / 4 =
  // 5. Beyond either end there is nothing to add.
  const smooth = weeks.map(
    (count, index) => ((weeks[index - 1] ?? 0) + 2 * count + (weeks[index + 1] ?? 0)) / 4,
  );
  const most = smooth.reduce((a, b) => Math.max(a, b), 0);
  // A week's value sits 3.5 days into it. The middle of the running week can lie ahead and is then
  // held at today, which keeps the points in order.
  const points = smooth.map((count, index) => ({
    day: Math.min(first + index * WEEK + WEEK / 2, today),
    value: most > 0 ? count / most : 0,
  }));
  return [{ day: first, value: 0 }, ...points, { day: today, value: 0 }];
};

/**
 * Walks down the rail in steps of 4 px and reads the reach between the two points around each
 * step. The index of the lower point only moves forward, so yOfDay must never go back up as days
 * pass.
 */
export const drawWriting = (
  entryCounts: readonly EntryCount[],
  span: Span,
  yOfDay: (day: number) => number,
  bands: readonly EraBand[],
): WritingBar[] => {
  const points = weighWeeks(entryCounts, span).map(({ day, value }) => ({ y: yOfDay(day), value }));
  const bars: WritingBar[] = [];
  let next = 1;
  for (let y = points[0].y; y <= points.at(-1)!.y; y += BAR_STEP) {
    while (next < points.length - 1 && points[next].y < y) next += 1;
    const [from, to] = [points[next - 1], points[next]];
    // Two points can share a y, as when the last week's middle is held at today; the later point's
    // value is then taken instead of dividing by zero.
    const share = to.y > from.y ? (y - from.y) / (to.y - from.y) : 1;
    const reach = (from.value + (to.value - from.value) * share) * BAR_REACH;
    if (reach < 1) continue;
    const era = bands.find(({ top, bottom }) => y >= top && y <= bottom)?.index;
    // Half the greatest value reaches 11 px: 18 long on the bare line, 11 beside a band.
    const length = era === undefined ? BARE_LINE + reach : Math.max(SHORTEST, reach);
    bars.push({ y, length, era });
  }
  return bars;
};
