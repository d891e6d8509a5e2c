/** What the person wants in this one summary. Nothing of it is kept: the next visit begins anew. */
import {
  CLINICIAN_SUMMARY_SECTION_KEYS,
  type ClinicianSummarySectionKey,
} from '#lib/data/health/clinicianSummarySections.ts';
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  lastDaysRange,
  makeDayRange,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

const DAYS_AT_FIRST = 90;

const EVERY_SECTION = Object.fromEntries(
  CLINICIAN_SUMMARY_SECTION_KEYS.map((key) => [key, true]),
) as Record<ClinicianSummarySectionKey, boolean>;

export class SummaryChoices {
  /** "YYYY-MM-DD", or empty. */
  start = $state('');
  end = $state('');
  pronouns = $state('');
  dob = $state('');
  inclusion = $state({ ...EVERY_SECTION });

  /** None while a date is missing, or the end comes first. */
  readonly range = $derived(
    makeDayRange(epochDayFromIsoDate(this.start), epochDayFromIsoDate(this.end)),
  );
  readonly sections = $derived(CLINICIAN_SUMMARY_SECTION_KEYS.filter((key) => this.inclusion[key]));

  constructor(today: EpochDay) {
    const { start, end } = lastDaysRange(today, DAYS_AT_FIRST);
    this.setRange(start, end);
  }

  setRange(start: EpochDay, end: EpochDay) {
    this.start = isoDateOfEpochDay(start);
    this.end = isoDateOfEpochDay(end);
  }
}
