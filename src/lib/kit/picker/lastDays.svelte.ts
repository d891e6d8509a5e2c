/**
 * Two date fields that begin with the last days up to today. They move on with each new day until somebody
 * chooses other dates.
 */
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

  protected today: EpochDay;

  constructor(
    today: EpochDay,
    private readonly count: number,
  ) {
    this.today = today;
    const { start, end } = lastDaysRange(today, count);
    this.setRange(start, end);
  }

  setRange(start: EpochDay, end: EpochDay) {
    this.start = isoDateOfEpochDay(start);
    this.end = isoDateOfEpochDay(end);
  }

  followToday(today: EpochDay) {
    const { range, count } = this;
    const before = lastDaysRange(this.today, count);
    this.today = today;
    if (range?.end !== before.end) return;
    const isUntouched = range.start === before.start;
    const start = isUntouched ? lastDaysRange(today, count).start : range.start;
    this.setRange(start, today);
  }
}
