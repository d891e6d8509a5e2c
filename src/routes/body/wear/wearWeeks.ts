/** The sizes of the chart of weeks. It is drawn in this box, which stretches with the screen. */
import type { WeeklyWear } from '#lib/data/insight/wearStats.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

/**
 * With these margins the plot is 282 wide and 120 high.
 */
export const BOX = { width: 320, height: 150, left: 30, right: 8, top: 8, bottom: 22 } as const;
export const BASELINE = BOX.height - BOX.bottom;
const PLOT_WIDTH = BOX.width - BOX.left - BOX.right;
const PLOT_HEIGHT = BASELINE - BOX.top;

const WIDEST_BAR = 20;
const BAR_SHARE = 0.72;
const SCALE_STEP = 4;

/**
 * Rounds up to a multiple of 4, so 13 hours give 16. The minimum of 4 keeps an empty list or weeks
 * of 0 hours from dividing by zero.
 */
const scaleTop = (weeks: readonly WeeklyWear[]) =>
  Math.ceil(Math.max(SCALE_STEP, ...weeks.map(({ hours }) => hours)) / SCALE_STEP) * SCALE_STEP;

/** Both ends are Mondays. */
export const layoutWeeks = (weeks: readonly WeeklyWear[], first: EpochDay, last: EpochDay) => {
  const top = scaleTop(weeks);
  // Both end weeks count, hence the 1: Mondays 21 days apart make 4 slots of 70.5 each.
  const slot = PLOT_WIDTH / ((last - first) / 7 + 1);
  const width = Math.min(WIDEST_BAR, BAR_SHARE * slot);
  const heightOf = (hours: number) => (hours / top) * PLOT_HEIGHT;

  return {
    gridlines: [0, top / 2, top].map((hours) => ({ hours, y: BASELINE - heightOf(hours) })),
    bars: weeks.map(({ weekStart, hours }) => {
      const height = heightOf(hours);
      // The half puts the bar in the middle of its slot, and skipped weeks leave theirs empty.
      const centre = BOX.left + ((weekStart - first) / 7 + 0.5) * slot;
      return { weekStart, x: centre - width / 2, y: BASELINE - height, width, height };
    }),
  };
};
