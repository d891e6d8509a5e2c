/** Finds records around a day in a list that is sorted by day. */
import { diffYearsMonthsDays, type Duration, type EpochDay } from '../rules/epochDay.ts';

interface Dated {
  readonly epochDay: EpochDay;
}

export const firstOnOrAfterDay = <Item extends Dated>(list: readonly Item[], day: EpochDay) =>
  list.find((item) => item.epochDay >= day);

export const lastBeforeDay = <Item extends Dated>(list: readonly Item[], day: EpochDay) =>
  list.findLast((item) => item.epochDay < day);

export const recordsOnDay = <Item extends Dated>(list: readonly Item[], day: EpochDay) =>
  list.filter((item) => item.epochDay === day);

/** The named record of the day, or its only one. */
export const pickRecordOnDay = <Item extends Dated & { readonly id: string }>(
  list: readonly Item[],
  day: EpochDay,
  id?: string | null,
): Item | undefined => {
  const records = recordsOnDay(list, day);
  if (id) return records.find((record) => record.id === id);
  return records.length === 1 ? records[0] : undefined;
};

export const elapsedSince = (
  day: EpochDay | null | undefined,
  today: EpochDay,
): Duration | undefined =>
  day == null || day > today ? undefined : diffYearsMonthsDays(day, today);
