/**
 * What the person wants in this one summary. Nothing of it is kept: the next visit begins anew. Only a
 * lock isn't to put back on the paper what they had left out.
 */
import {
  CLINICIAN_SUMMARY_SECTION_KEYS,
  type ClinicianSummarySectionKey,
} from '#lib/data/health/clinicianSummarySections.ts';
import { LastDays } from '#lib/kit/picker/lastDays.svelte.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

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
    // What ended with the day of the lock goes on to today.
    super(held?.today ?? today, DAYS_AT_FIRST);
    Object.assign(this, held);
    held = undefined;
  }

  /** Not what was typed: that goes with the lock. */
  holdThroughLock() {
    const { today, start, end, inclusion } = this;
    held = { today, start, end, inclusion: { ...inclusion } };
  }
}

let held:
  (Pick<SummaryChoices, 'start' | 'end' | 'inclusion'> & { readonly today: EpochDay }) | undefined;
