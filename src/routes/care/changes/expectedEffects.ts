/**
 * When hormones are expected to bring which change. The months are clinicians' estimates, counted
 * from the first day of hormones; they are no schedule for anybody's body.
 */
import { directionOfDrug } from '#lib/care/offeredEffects.ts';
import { monthsBefore, type EpochDay } from '#lib/data/rules/epochDay.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { BuiltInEffectKey, EffectDirection } from '#lib/data/schema/builtIns/effects.ts';

/** From the first month to the last; without a last one it goes on. */
export type MonthRange = readonly [from: number, to: number | null];

export interface EffectTiming {
  readonly direction: EffectDirection;
  readonly onset: readonly [from: number, to: number];
  /** Null where none is published. */
  readonly completion: MonthRange | null;
}

/** When the months below were last compared with their source, table 1 in appendix C of the SOC 8. */
export const TIMINGS_CHECKED_ON = '2026-10-21';

const timing =
  (direction: EffectDirection) =>
  (onset: EffectTiming['onset'], completion: MonthRange | null): EffectTiming => ({
    direction,
    onset,
    completion,
  });
const feminizing = timing('feminizing');
const masculinizing = timing('masculinizing');

const TIMINGS: Readonly<Partial<Record<BuiltInEffectKey, EffectTiming>>> = {
  breast_development: feminizing([3, 6], [24, 60]),
  fat_redistribution: feminizing([3, 6], [24, 60]),
  skin_softening: feminizing([3, 6], null),
  hair_changes: feminizing([6, 12], [36, null]),
  decreased_muscle_mass_strength: feminizing([3, 6], [12, 24]),
  decreased_libido: feminizing([1, 3], null),
  decreased_spontaneous_erections: feminizing([1, 3], [3, 6]),
  decreased_testicular_volume: feminizing([3, 6], null),
  voice_drop: masculinizing([1, 6], [12, 24]),
  facial_body_hair: masculinizing([6, 12], [60, null]),
  scalp_hair_loss_masculinizing: masculinizing([6, 12], [60, null]),
  masculinizing_fat_redistribution: masculinizing([1, 6], [24, 60]),
  cycle_cessation: masculinizing([1, 6], [12, 24]),
  skin_oiliness_acne_masculinizing: masculinizing([1, 6], [12, 24]),
  increased_muscle_mass_strength_masculinizing: masculinizing([6, 12], [24, 60]),
  clitoral_enlargement_masculinizing: masculinizing([1, 6], [12, 24]),
  vaginal_atrophy_masculinizing: masculinizing([1, 6], [12, 24]),
};

export const effectTiming = (key: string): EffectTiming | undefined =>
  Object.hasOwn(TIMINGS, key) ? TIMINGS[key as BuiltInEffectKey] : undefined;

/** All the time on hormones, as one course. */
export interface HrtCourse {
  readonly startEpochDay: EpochDay;
  /** Null while it goes on. */
  readonly endEpochDay: EpochDay | null;
  /** Null when none of the drugs is known to lead one way. */
  readonly direction: EffectDirection | null;
}

/** The episodes come by their start, as the journal gives them. */
export const hrtCourseOf = (
  episodes: readonly RegimenEpisode[],
  startEpochDay: EpochDay,
): HrtCourse => {
  const hrt = episodes.filter(({ drugClass }) => drugClass === 'hrt');
  const ends = hrt.map(({ endEpochDay }) => endEpochDay).filter((end) => end !== null);
  return {
    startEpochDay,
    endEpochDay: hrt.length > 0 && ends.length === hrt.length ? Math.max(...ends) : null,
    direction: hrt.map(({ drug }) => directionOfDrug(drug)).find((found) => found !== null) ?? null,
  };
};

export interface EffectWindow {
  readonly start: EpochDay;
  /** Null while it stays open. */
  readonly end: EpochDay | null;
}

export interface EffectWindows {
  readonly onset: EffectWindow;
  readonly completion: EffectWindow | null;
}

/** Null when nothing is published, or the hormones don't lead there, or ended before it began. */
export const expectedEffectWindows = (key: string, course: HrtCourse): EffectWindows | null => {
  const expected = effectTiming(key);
  if (expected?.direction !== course.direction) return null;

  const { startEpochDay, endEpochDay } = course;
  const dayOfMonth = (months: number) => monthsBefore(startEpochDay, -months);
  const windowOf = ([from, to]: MonthRange): EffectWindow | null => {
    const start = dayOfMonth(from);
    if (endEpochDay !== null && start > endEpochDay) return null;
    if (to === null) return { start, end: endEpochDay };
    return { start, end: Math.min(dayOfMonth(to), endEpochDay ?? Infinity) };
  };
  const onset = windowOf(expected.onset);
  return onset && { onset, completion: expected.completion && windowOf(expected.completion) };
};
