/**
 * Behind the open sheet of one regimen. Its details, its schedule and its pauses are saved each by
 * themselves, one at a time, and nothing that isn't saved is lost without a question.
 */
import { attemptReported, describeFailure } from '#lib/kit/record/saveRunners.svelte.ts';
import { WorkingCopy } from '#lib/kit/record/workingCopy.svelte.ts';
import type { EpisodeEndReason } from '#lib/messages/vocabularyNames.ts';
import type { EpisodeDraft } from './episodeDraft.ts';
import type { PauseDraft } from './pauseDraft.ts';
import type { ScheduleDraft } from './scheduleDraft.ts';

export type RegimenPart = 'episode' | 'schedule' | 'pause' | 'end';

/** What became of the last write. */
interface Outcome {
  readonly part: RegimenPart;
  readonly status?: string;
  readonly failure?: string;
}

export class RegimenEditor {
  readonly details: WorkingCopy<EpisodeDraft>;
  /** None until the schedule has been read. */
  readonly schedule = new WorkingCopy<ScheduleDraft | null>(null);
  /** One that is being added. */
  readonly pause = new WorkingCopy<PauseDraft | null>(null);
  endReason = $state<EpisodeEndReason | ''>('');

  busy = $state(false);
  outcome = $state.raw<Outcome>();

  constructor(draft: EpisodeDraft) {
    this.details = new WorkingCopy(draft);
  }

  get holdsChoices() {
    return this.pause.value !== null || this.endReason !== '';
  }
  get holdsUnsaved() {
    return this.details.changed || this.schedule.changed || this.holdsChoices;
  }

  /** False when it failed, or when something else is being written. */
  async write(part: RegimenPart, action: () => Promise<unknown>, failureText: string) {
    if (this.busy) return false;
    this.busy = true;
    this.outcome = undefined;
    const isDone = await attemptReported(action, failureText, (text, error) => {
      this.outcome = { part, failure: describeFailure(text, error) };
    });
    this.busy = false;
    return isDone;
  }

  tell(part: RegimenPart, status: string) {
    this.outcome = { part, status };
  }
}
