/**
 * What the person wants in this one summary. The next visit begins anew. Only a lock changes nothing: a
 * section that was left out must not come back on the paper.
 */
import {
  CLINICIAN_SUMMARY_SECTION_KEYS,
  type ClinicianSummarySectionKey,
} from '#lib/data/health/clinicianSummarySections.ts';
import { LastDays } from '#lib/kit/picker/lastDays.svelte.ts';
import { isoDateOfEpochDay, todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';

const DAYS_AT_FIRST = 90;

const EVERY_SECTION = Object.fromEntries(
  CLINICIAN_SUMMARY_SECTION_KEYS.map((key) => [key, true]),
) as Record<ClinicianSummarySectionKey, boolean>;

export class SummaryChoices extends LastDays {
  pronouns = $state('');
  dob = $state('');
  inclusion = $state({ ...EVERY_SECTION });

  readonly sections = $derived(CLINICIAN_SUMMARY_SECTION_KEYS.filter((key) => this.inclusion[key]));

  constructor(today: EpochDay) {
    super(today, DAYS_AT_FIRST);
    Object.assign(this, held);
    held = undefined;
  }

  /** Without the typed pronouns and date of birth: a lock deletes them. */
  holdThroughLock() {
    const { start, end, inclusion } = this;
    // After a night, the summary goes on to the new day.
    const isUpToToday = end === isoDateOfEpochDay(todayEpochDay());
    held = { start, inclusion: { ...inclusion }, ...(!isUpToToday && { end }) };
  }
}

let held: Partial<Pick<SummaryChoices, 'start' | 'end' | 'inclusion'>> | undefined;
