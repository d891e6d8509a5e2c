/** Two date fields that begin with the days up to today. */
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  lastDaysRange,
  makeDayRange,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

export class LastDays {
  /** "YYYY-MM-DD", or empty. */
  start = $state('');
  end = $state('');

  /** None while a date is missing, or the end comes first. */
  readonly range = $derived(
    makeDayRange(epochDayFromIsoDate(this.start), epochDayFromIsoDate(this.end)),
  );

  constructor(today: EpochDay, count: number) {
    const { start, end } = lastDaysRange(today, count);
    this.setRange(start, end);
  }

  setRange(start: EpochDay, end: EpochDay) {
    this.start = isoDateOfEpochDay(start);
    this.end = isoDateOfEpochDay(end);
  }
}
