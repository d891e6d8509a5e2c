/** Where the cycle history draws its events, and the regimens behind them. */
import { rangeOverlaps, type OpenDayRange } from '#lib/data/rules/dayRanges.ts';
import type { CycleEvent } from '#lib/data/health/cycleEvents.ts';
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';

export const CHART_WIDTH = 320;
export const CHART_HEIGHT = 64;
/** The largest marker must not reach out of the ends. */
export const CHART_EDGE = 4;

/**
 * Turns days into horizontal positions. Events outside the range are dropped, while regimens that
 * overlap it are clipped to its ends.
 */
export const layoutCycleChart = (
  { start, end }: DayRange,
  events: readonly CycleEvent[],
  episodes: readonly OpenDayRange[],
  today: EpochDay,
) => {
  // A range of one day would otherwise divide by zero; with 1 its events land on the left edge.
  const days = Math.max(end - start, 1);
  const xOf = (day: EpochDay) =>
    CHART_EDGE + ((day - start) / days) * (CHART_WIDTH - 2 * CHART_EDGE);

  return {
    bands: episodes
      .map(({ startEpochDay, endEpochDay }) => ({
        startEpochDay,
        endEpochDay: endEpochDay ?? today,
      }))
      .filter((band) => rangeOverlaps(band, start, end))
      .map((band) => {
        const x = xOf(Math.max(band.startEpochDay ?? start, start));
        // An open regimen that starts after today ends before it begins: from day 180 with today
        // at 175 the width would be negative, so it is held at 0.
        return { x, width: Math.max(0, xOf(Math.min(band.endEpochDay, end)) - x) };
      }),
    markers: events
      .filter(({ epochDay }) => epochDay >= start && epochDay <= end)
      .map(({ id, kind, epochDay }) => ({ id, kind, x: xOf(epochDay) })),
  };
};
