/** All days of a year, month by month, each with how it was. */
import type { DayValue } from '#lib/data/insight/stats.ts';
import { epochDayOfYmd, type EpochDay } from '#lib/data/rules/epochDay.ts';

export interface YearDay {
  readonly epochDay: EpochDay;
  readonly value: number | null;
  /** 1 to 4; 0 stands for no value. */
  readonly step: number;
}

/** From January on. */
export type YearMonths = readonly (readonly YearDay[])[];

export const buildYearGrid = (
  year: number,
  values: readonly Pick<DayValue, 'day' | 'value'>[],
  stepOf: (value: number) => number,
): YearMonths => {
  const byDay = new Map(values.map(({ day, value }) => [day, value]));
  return Array.from({ length: 12 }, (_, month) => {
    const days = Array.from({ length: 31 }, (_, day) => epochDayOfYmd(year, month + 1, day + 1));
    return days
      .filter((epochDay) => epochDay !== undefined)
      .map((epochDay) => {
        const value = byDay.get(epochDay) ?? null;
        return { epochDay, value, step: value === null ? 0 : stepOf(value) };
      });
  });
};
