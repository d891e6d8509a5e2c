/**
 * Expected changes on a scale of days. It begins with the hormones, or today if they are only
 * planned. Its length follows the time it covers, so that a month is as wide in every group of changes.
 */
import { dateOfEpochDay, epochDayOfYmd, type EpochDay } from '#lib/data/rules/epochDay.ts';
import type { EffectWindow, EffectWindows } from '../expectedEffects.ts';

export interface EffectTimelineRow extends Partial<EffectWindows> {
  readonly key: string;
  readonly label: string;
  /** When the person first noticed it. */
  readonly markerDay: EpochDay | null;
}

/** All lengths are in px at the usual size of text. */
const LENGTH_OF_DAY = 0.6;
/** Room at both ends for what is drawn around a day. */
const INSET = 4;
const LABEL_GAP = 56;
const LEAST_DAYS = 730;
const HEADROOM = 0.05;
/** How much of a window without an end is drawn. */
const OPEN_DAYS = 180;

const lastDayOf = ({ start, end }: EffectWindow) => end ?? start + OPEN_DAYS;

export const layoutEffectsTimeline = (
  rows: readonly EffectTimelineRow[],
  hrtStart: EpochDay,
  today: EpochDay,
) => {
  const days = rows.flatMap(({ onset, completion, markerDay }) => [
    onset ? lastDayOf(onset) : today,
    completion ? lastDayOf(completion) : today,
    markerDay ?? today,
  ]);
  const horizon = Math.max(today, hrtStart + LEAST_DAYS, ...days);
  const start = Math.min(hrtStart, today);
  const end = horizon + (horizon - start) * HEADROOM;
  const width = (end - start) * LENGTH_OF_DAY;

  /** What was before the hormones stands at the beginning. */
  const xOf = (day: EpochDay) =>
    INSET + (Math.max(0, day - start) / (end - start)) * (width - 2 * INSET);
  const barOf = (window: EffectWindow | null | undefined) =>
    window && {
      x: xOf(window.start),
      width: xOf(lastDayOf(window)) - xOf(window.start),
      isOpen: window.end === null,
    };

  return {
    width,
    todayX: xOf(today),
    ticks: monthTicks(start, end, xOf),
    rows: rows.map(({ key, label, onset, completion, markerDay }) => ({
      key,
      label,
      onset: barOf(onset),
      completion: barOf(completion),
      markerX: markerDay === null ? null : xOf(markerDay),
    })),
  };
};

interface MonthTick {
  readonly epochDay: EpochDay;
  readonly x: number;
  /** Its label tells the year, too. */
  readonly tellsYear: boolean;
}

/** As many months as have room for their names; a January rather than the month before it. */
const monthTicks = (from: EpochDay, to: number, xOf: (day: EpochDay) => number): MonthTick[] => {
  const ticks: MonthTick[] = [];
  const first = dateOfEpochDay(from);
  for (let month = first.getMonth(); ; month += 1) {
    const year = first.getFullYear() + Math.floor(month / 12);
    const epochDay = epochDayOfYmd(year, (month % 12) + 1, 1)!;
    if (epochDay > to) return ticks;
    if (epochDay < from) continue;

    const isJanuary = month % 12 === 0;
    const tick = { epochDay, x: xOf(epochDay), tellsYear: isJanuary || ticks.length === 0 };
    const last = ticks.at(-1);
    if (!last || tick.x - last.x >= LABEL_GAP) ticks.push(tick);
    else if (isJanuary) ticks[ticks.length - 1] = tick;
  }
};
