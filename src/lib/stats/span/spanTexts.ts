/** A span of days in words. */
import { spansYears, type DayRange, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayShort, formatDayAndMonth } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';

/** With the year only where it isn't this one. */
export const formatSpanDay = (day: EpochDay, today: EpochDay): string =>
  spansYears(day, today) ? formatDayShort(day) : formatDayAndMonth(day);

export const formatSpanLabel = ({ start, end }: DayRange, today: EpochDay): string => {
  const span = kitMessages.fromTo(formatSpanDay(start, today), formatSpanDay(end, today));
  return `${span}, ${kitMessages.countDays(end - start + 1)}`;
};
