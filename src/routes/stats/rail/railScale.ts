/** How the days of the rail lie on the screen. All in px. */
import {
  railDayAtPosition,
  railPositionOfDay,
  snapGrainDays,
  type YearTick,
} from '#lib/stats/span/timeRail.ts';
import type { HistoryKind } from '#lib/stats/span/railItems.ts';
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';

export interface RailPlace {
  readonly railStart: EpochDay;
  readonly today: EpochDay;
  readonly width: number;
}

const SNAP_PX = 10;
const SMALLEST_DAY_PX = 0.01;

export const createRailScale = ({ railStart, today, width }: RailPlace) => {
  const xOf = (day: EpochDay) => railPositionOfDay(day, railStart, today) * width;
  const pixelsPerDay = (day: EpochDay) => {
    const inside = Math.min(today, Math.max(railStart + 1, day));
    return Math.max(SMALLEST_DAY_PX, xOf(inside) - xOf(inside - 1));
  };
  return {
    xOf,
    pixelsPerDay,
    /** The days that one step moves by. */
    grainAt: (day: EpochDay) => snapGrainDays(pixelsPerDay(day)),
    snapToleranceAt: (day: EpochDay) => SNAP_PX / pixelsPerDay(day),
    dayAt: (x: number) => (width > 0 ? railDayAtPosition(x / width, railStart, today) : today),
  };
};

export type RailScale = ReturnType<typeof createRailScale>;

const SMALLEST_BAND_PX = 3;

/** A band is never too narrow to be seen. */
export const railBandBox = (left: number, right: number, railWidth: number) => {
  const total = Math.max(railWidth, 1);
  const width = Math.max(right - left, SMALLEST_BAND_PX);
  const centred = (left + right - width) / 2;
  const start = Math.max(0, Math.min(total - width, centred));
  return {
    left: start,
    width,
    leftPercent: (100 * start) / total,
    widthPercent: (100 * width) / total,
  };
};

export const bandOfSpan = (
  { start, end }: DayRange,
  { xOf }: RailScale,
  railWidth: number,
  smallest = 0,
) => railBandBox(xOf(start), Math.max(xOf(end), xOf(start) + smallest), railWidth);

export const HISTORY_HEIGHTS: Readonly<Record<HistoryKind, number>> = { regimen: 8, tryout: 6 };
/** For the marks, which stand on the lower edge. */
const HISTORY_FLOOR = 9;

/** Only kinds that are there have a row. */
export const historyHeight = (kinds: readonly HistoryKind[]): number =>
  kinds.length === 0 ? 0 : kinds.reduce((sum, kind) => sum + HISTORY_HEIGHTS[kind], HISTORY_FLOOR);

export const historyBottom = (kind: HistoryKind, kinds: readonly HistoryKind[]): number =>
  kind === 'tryout' && kinds.includes('regimen')
    ? HISTORY_FLOOR + HISTORY_HEIGHTS.regimen
    : HISTORY_FLOOR;

/** As wide as the grip of a handle: those of a single day stand side by side. */
export const GRIP_PX = 14;

export const spanWindowBox = (start: number, end: number, railWidth: number) => {
  if (end - start >= GRIP_PX || railWidth < GRIP_PX) return { start, end };
  const right = Math.min(railWidth, Math.max(GRIP_PX, (start + end + GRIP_PX) / 2));
  return { start: right - GRIP_PX, end: right };
};

const MARK_PX = 12;
const FARTHEST_REACH_PX = 12;

/** How far each mark can be missed to either side, without getting in the way of its neighbours. */
export const markReaches = (places: readonly number[]): number[] =>
  places.map((x, index) => {
    const others = places.filter((_, other) => other !== index).map((other) => Math.abs(other - x));
    const nearest = Math.min(Infinity, ...others);
    return Math.max(0, Math.min(FARTHEST_REACH_PX, (nearest - MARK_PX) / 2));
  });

const YEAR_LABEL_PX = 36;

/** From the newest back, as many as there is room for. */
export const pickYearLabels = (ticks: readonly YearTick[], xOf: RailScale['xOf']): YearTick[] => {
  const labelled: YearTick[] = [];
  let last = Infinity;
  for (const tick of ticks.toReversed()) {
    const x = xOf(tick.epochDay);
    if (last - x < YEAR_LABEL_PX) continue;
    labelled.push(tick);
    last = x;
  }
  return labelled;
};
