/** Entries as a journal shows them: by day, with a mark where a new month begins. */
import { dateOfEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';

export interface MonthKey {
  readonly year: number;
  /** January is month 0. */
  readonly month: number;
}

export interface DayGroup<Entry> {
  readonly epochDay: EpochDay;
  readonly entries: readonly Entry[];
}

/** Days and entries keep the order in which they come. */
export const groupEntriesByDay = <Entry extends { readonly epochDay: EpochDay }>(
  entries: readonly Entry[],
): DayGroup<Entry>[] =>
  [...Map.groupBy(entries, ({ epochDay }) => epochDay)].map(([epochDay, ofDay]) => ({
    epochDay,
    entries: ofDay,
  }));

const monthKeyOf = (day: EpochDay): MonthKey => {
  const date = dateOfEpochDay(day);
  return { year: date.getFullYear(), month: date.getMonth() };
};

const isSameMonth = (one: MonthKey, other: MonthKey) =>
  one.month === other.month && one.year === other.year;

/** `month` is the first group's own, for a heading above the whole list, unless `above` has it. */
export const withMonthDividers = <Group extends { readonly epochDay: EpochDay }>(
  groups: readonly Group[],
  above?: EpochDay,
) => {
  const months = groups.map(({ epochDay }) => monthKeyOf(epochDay));
  const beginsMonth = (index: number) =>
    index > 0 && !isSameMonth(months[index], months[index - 1]);
  const isNamedAbove =
    above !== undefined && months.length > 0 && isSameMonth(months[0], monthKeyOf(above));
  return {
    month: isNamedAbove ? undefined : months.at(0),
    groups: groups.map((group, index) => ({
      ...group,
      monthDivider: beginsMonth(index) ? months[index] : undefined,
    })),
  };
};
