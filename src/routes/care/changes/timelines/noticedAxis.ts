/**
 * All noticed changes on one line of time. It counts the months since hormones began, or follows the
 * calendar while that day isn't known. Marks that would touch each other are lifted into lanes.
 */
import {
  dateOfEpochDay,
  epochDayOfYmd,
  monthsBefore,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import type { EffectDirection } from '#lib/data/schema/builtIns/effects.ts';

/** Some changes belong to neither. */
export const CHANGE_DIRECTIONS = ['feminizing', 'masculinizing', 'other'] as const;
export type ChangeDirection = EffectDirection | 'other';

export interface NoticedMark {
  /** The key of an effect, or the id of a change of the person's own. */
  readonly key: string;
  readonly kind: 'personal-effect' | 'side-effect';
  readonly label: string;
  readonly direction: ChangeDirection;
  readonly firstNoticedEpochDay: EpochDay;
  readonly severity: string | null;
}

interface Placed {
  /** From 0 to 1, along the line. */
  readonly position: number;
}

export interface PlacedNoticedMark extends NoticedMark, Placed {
  /** 0 is on the line. */
  readonly lane: number;
}

export interface NoticedTick extends Placed {
  readonly epochDay: EpochDay;
  /** Null where the calendar counts. */
  readonly monthsSinceStart: number | null;
}

const LEAST_DAYS = 31;
const LANE_GAP = 0.095;
const MONTH_STEPS = [1, 2, 3, 6, 12];
const MOST_TICKS = 8;
/** Over many years the ticks stand a little closer before their step grows on. */
const MOST_YEARLY_TICKS = 12;

export const layoutNoticedAxis = (
  marks: readonly NoticedMark[],
  hrtStart: EpochDay | null,
  today: EpochDay,
) => {
  const days = [today, ...marks.map(({ firstNoticedEpochDay }) => firstNoticedEpochDay)];
  const to = Math.max(...days);
  const from = Math.min(to - LEAST_DAYS, ...days, hrtStart ?? Infinity);
  const positionOf = (day: EpochDay) => (day - from) / (to - from);

  const placed = placeInLanes(marks, positionOf);
  const monthStep = pickMonthStep(monthsWithin(from, to, hrtStart).length);
  return {
    todayPosition: positionOf(today),
    marks: placed,
    lanes: Math.max(0, ...placed.map(({ lane }) => lane + 1)),
    monthStep,
    ticks: monthsWithin(from, to, hrtStart)
      .filter(({ month }) => month % monthStep === 0)
      .map(({ month, epochDay }): NoticedTick => ({
        epochDay,
        position: positionOf(epochDay),
        monthsSinceStart: hrtStart === null ? null : month,
      })),
  };
};

const placeInLanes = (
  marks: readonly NoticedMark[],
  positionOf: (day: EpochDay) => number,
): PlacedNoticedMark[] => {
  /** The last position in each lane. */
  const lanes: number[] = [];
  return marks
    .toSorted(
      (a, b) => a.firstNoticedEpochDay - b.firstNoticedEpochDay || a.label.localeCompare(b.label),
    )
    .map((mark) => {
      const position = positionOf(mark.firstNoticedEpochDay);
      const free = lanes.findIndex((last) => position - last >= LANE_GAP);
      const lane = free < 0 ? lanes.length : free;
      lanes[lane] = position;
      return { ...mark, position, lane };
    });
};

const monthIndexOf = (day: EpochDay) => {
  const date = dateOfEpochDay(day);
  return 12 * date.getFullYear() + date.getMonth();
};

/** The days on which a month begins, numbered from the start of hormones or from a January. */
const monthsWithin = (from: EpochDay, to: EpochDay, hrtStart: EpochDay | null) => {
  const origin = hrtStart ?? epochDayOfYmd(dateOfEpochDay(from).getFullYear(), 1, 1)!;
  const first = monthIndexOf(from) - monthIndexOf(origin);
  const count = monthIndexOf(to) - monthIndexOf(from) + 1;
  return Array.from({ length: count }, (_, place) => {
    const month = first + place;
    return { month, epochDay: monthsBefore(origin, -month) };
  }).filter(({ epochDay }) => epochDay >= from && epochDay <= to);
};

export const pickMonthStep = (months: number): number =>
  MONTH_STEPS.find((step) => Math.ceil(months / step) <= MOST_TICKS) ??
  12 * Math.ceil(months / (12 * MOST_YEARLY_TICKS));
