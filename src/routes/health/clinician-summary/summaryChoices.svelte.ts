/**
 * What the person wants in this one summary. The next visit begins anew. Only a lock and the summary's own
 * links change nothing: a section that was left out must not come back on the paper.
 */
import {
  CLINICIAN_SUMMARY_SECTION_KEYS,
  type ClinicianSummarySectionKey,
} from '#lib/data/health/clinicianSummarySections.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { isoDateOfEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { LastDays } from '#lib/kit/picker/lastDays.svelte.ts';
import { takeArrival } from '#lib/shell/navigation/navigation.ts';

const DAYS_AT_FIRST = 90;

const EVERY_SECTION = Object.fromEntries(
  CLINICIAN_SUMMARY_SECTION_KEYS.map((key) => [key, true]),
) as Record<ClinicianSummarySectionKey, boolean>;

export class SummaryChoices extends LastDays {
  pronouns = $state('');
  dob = $state('');
  inclusion = $state({ ...EVERY_SECTION });

  readonly sections = $derived(CLINICIAN_SUMMARY_SECTION_KEYS.filter((key) => this.inclusion[key]));

  /** The lock may come only when the person is back, on another day. */
  readonly #openedOn: string;

  constructor(today: EpochDay) {
    super(today, DAYS_AT_FIRST);
    this.#openedOn = isoDateOfEpochDay(today);
    if (!takeArrival()) Object.assign(this, held);
    held = undefined;
  }

  /** A lock deletes the typed pronouns and date of birth, also while the person is elsewhere. */
  hold({ typed }: { typed: boolean }) {
    const { start, end, inclusion, pronouns, dob } = this;
    // After a night, the summary goes on to the new day.
    const isUpToToday = end >= this.#openedOn;
    held = {
      start,
      inclusion: { ...inclusion },
      ...(!isUpToToday && { end }),
      ...(typed && { pronouns, dob }),
    };
  }
}

type Choices = Pick<SummaryChoices, 'start' | 'end' | 'inclusion' | 'pronouns' | 'dob'>;
let held: Partial<Choices> | undefined;
onSessionReset(() => (held &&= { ...held, pronouns: '', dob: '' }));
