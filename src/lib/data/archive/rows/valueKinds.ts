/** What the fields of a backup's rows may hold: nothing else gets into the journal. */
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { isValidEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { isClockTime } from '../../tables/validation.ts';

export type Kind<Value> = (value: unknown) => value is Value;

export const text: Kind<string> = (value): value is string => typeof value === 'string';

export const nonBlankText: Kind<string> = (value): value is string =>
  text(value) && value.trim() !== '' && value.isWellFormed() && !value.includes('\0');

export const trueOrFalse: Kind<boolean> = (value): value is boolean => typeof value === 'boolean';

/** A whole number beyond the safe ones may already be another than the one that was written. */
export const number: Kind<number> = (value): value is number =>
  Number.isFinite(value) && (!Number.isInteger(value) || Number.isSafeInteger(value));

export const nonNegativeNumber: Kind<number> = (value): value is number =>
  number(value) && value >= 0;

export const wholeNumber =
  (min: number, max: number): Kind<number> =>
  (value): value is number =>
    Number.isSafeInteger(value) && (value as number) >= min && (value as number) <= max;

/** In milliseconds. No date can be made of later ones: a screen that shows such a one would fail. */
export const LAST_INSTANT = 8.64e15;

/** As `updatedAt` is. */
export const instant = wholeNumber(0, LAST_INSTANT);

/** Of something that the person did. It can lie before 1970, and between two milliseconds. */
export const timestamp: Kind<number> = (value): value is number =>
  number(value) && Math.abs(value) <= LAST_INSTANT;

export const epochDay: Kind<EpochDay> = (value): value is EpochDay => isValidEpochDay(value);

const LAST_DAY = LAST_INSTANT / (24 * 60 * 60 * 1000);

/** For records that could once be saved on any day: one of them must not cost the whole journal. */
export const anyDay = wholeNumber(-LAST_DAY, LAST_DAY);

export const timeOfDay: Kind<string> = (value): value is string =>
  text(value) && isClockTime(value);

export const oneOf =
  <Choice extends string>(choices: readonly Choice[]): Kind<Choice> =>
  (value): value is Choice =>
    (choices as readonly unknown[]).includes(value);

export const orNull =
  <Value>(kind: Kind<Value>): Kind<Value | null> =>
  (value): value is Value | null =>
    value === null || kind(value);

/** The field may be left out. */
export const optional =
  <Value>(kind: Kind<Value>): Kind<Value | undefined> =>
  (value): value is Value | undefined =>
    value === undefined || kind(value);

export const listOf =
  <Value>(kind: Kind<Value>): Kind<readonly Value[]> =>
  (value): value is readonly Value[] =>
    Array.isArray(value) && value.every(kind);

/** Values by key, where the keys are the person's own. */
export const mapOf =
  <Value>(kind: Kind<Value>): Kind<Readonly<Record<string, Value>>> =>
  (value): value is Readonly<Record<string, Value>> =>
    isPlainRecord(value) && Object.values(value).every(kind);
