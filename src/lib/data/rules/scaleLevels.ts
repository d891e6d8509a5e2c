/** Turns values on a scale into the few levels that a screen can show. */

export interface ValueRange {
  readonly min: number;
  readonly max: number;
}

export const MOOD_RANGE: ValueRange = { min: 1, max: 5 };
const LEVEL_COUNT = 4;
const SITE_RECENCY_MIN_SPAN = 7;

const clamp = (value: number, { min, max }: ValueRange) => Math.min(max, Math.max(min, value));

export const normalizeInRange = (value: number, { min, max }: ValueRange): number =>
  max > min ? clamp((value - min) / (max - min), { min: 0, max: 1 }) : 0;

export const clampMood = (value: number): number => clamp(Math.round(value), MOOD_RANGE);

/** 1 to 4; 0 stands for no value. */
export const levelInRange = (value: number | null | undefined, range: ValueRange): number =>
  value == null
    ? 0
    : clamp(Math.ceil(normalizeInRange(value, range) * LEVEL_COUNT), { min: 1, max: LEVEL_COUNT });

/** The scale on which injection sites are compared: how many days ago each was used. */
export const siteRecencyRange = (days: readonly (number | null)[]): ValueRange => ({
  min: 0,
  max: Math.max(SITE_RECENCY_MIN_SPAN, ...days.filter((count) => count !== null)),
});

/** The site used last is at the highest level. */
export const siteRecencyLevel = (days: number | null, range: ValueRange): number =>
  days === null ? 0 : levelInRange(range.max - Math.max(0, days), range);
