/**
 * The steps from the picture of a lab slip to saved results. Whatever comes back after the person
 * has stopped, closed or begun anew changes nothing.
 */
import { careMessages } from '#lib/care/careMessages.ts';
import { readPictureText } from '#lib/care/labSlip/readPictureText.ts';
import { parseSlipText } from '#lib/care/labSlip/parseSlipText.ts';
import {
  chooseSlipDate,
  findSlipProblem,
  leaveOutSaved,
  resultFromSlipRow,
  toSlipRows,
  type SlipRow,
} from '#lib/care/labSlip/slipRows.ts';
import { journal } from '#lib/data/journal.ts';
import { analyteKey } from '#lib/data/rules/analyteKey.ts';
import { PhotoTooLargeError } from '#lib/kit/media/import/readPickedFile.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { describeFailure } from '#lib/kit/record/saveRunners.svelte.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { texts } from './texts.ts';
import type { Picture } from './slipPicture.ts';

/**
 * What the import is doing, with just the data that step needs: rows exist only in `review`, so
 * code has to check the name before it touches them.
 */
export type SlipStep =
  | { readonly name: 'closed' | 'choosing' | 'reading' | 'nothing' }
  | { readonly name: 'failed'; readonly problem: string }
  | {
      readonly name: 'review';
      readonly rows: readonly SlipRow[];
      /** The person has corrected something. */
      readonly isChanged: boolean;
      /**
       * Goes away with the next correction, since `change` builds the step without it.
       */
      readonly problem?: string;
      /**
       * While it is set, `change` and `save` return at once and a late comparison leaves the rows
       * alone.
       */
      readonly isSaving?: boolean;
    };

/**
 * An unclear value takes its wording from the shared care messages; the other problems have theirs
 * in `texts`.
 */
const slipProblems = { ...texts.slipProblems, unclearValue: careMessages.twoReadings };

/**
 * Reads the results of those analytes only that are both on the slip and in the journal. Names are
 * matched by key, so a different spelling still finds them, and two rows of one analyte cause one
 * query. If one query fails, the whole read rejects.
 */
const readStored = async (rows: readonly { readonly analyte: string }[]) => {
  const analytes = new Set(rows.map(({ analyte }) => analyteKey(analyte)));
  const used = (await journal.labs.getUsedAnalytes()).filter((name) =>
    analytes.has(analyteKey(name)),
  );
  return (await Promise.all(used.map((name) => journal.labs.getResults(name)))).flat();
};

/**
 * Goes by the words of the error: "Permission denied" counts, "Access denied" doesn't, as it lacks
 * "permission".
 */
const isDenial = (error: unknown) => {
  const message = String(error).toLowerCase();
  return message.includes('permission') && /denied|refused/.test(message);
};

/**
 * `#begin` starts each new stage and cuts off the one before. `change`, `save` and
 * `#leaveOutSaved` set `step` themselves, because they belong to the review that is under way and
 * must keep its signal and its count.
 */
export class SlipImport {
  /**
   * Raw state reacts to assignment only, so a step is replaced as a whole and never altered in
   * place.
   */
  step = $state.raw<SlipStep>({ name: 'closed' });
  readonly progress = createProgressReporter();
  readonly #onSaved: (analyte: string) => void;
  /**
   * Async work takes the signal at its start and checks it after waiting; `#begin` swaps the
   * controller, so old work keeps seeing its own, aborted one.
   */
  #run = new AbortController();
  /** Since the slip was read, with those of an attempt that failed half-way. */
  #savedCount = 0;

  /** `onSaved` gets the analyte of each result that was saved. */
  constructor(onSaved: (analyte: string) => void) {
    this.#onSaved = onSaved;
  }

  open() {
    this.#begin({ name: 'choosing' });
  }

  close() {
    this.#begin({ name: 'closed' });
  }

  /**
   * Brings back the rows after a lock or a restart. If that came during a save, some of them are in the journal
   * already, and are left out.
   */
  resume(rows: readonly SlipRow[]): Promise<void> {
    this.#begin({ name: 'review', rows, isChanged: true });
    return this.#leaveOutSaved(rows);
  }

  /**
   * `rows` only tells which analytes to read. The result is applied to the rows of the current
   * step, since they may have been edited during the wait. If the read fails, the rows stay as
   * they are.
   */
  async #leaveOutSaved(rows: readonly SlipRow[]) {
    const { signal } = this.#run;
    try {
      const stored = await readStored(rows);
      if (signal.aborted || this.step.name !== 'review' || this.step.isSaving) return;
      this.step = { ...this.step, rows: leaveOutSaved(this.step.rows, stored) };
    } catch (error) {
      console.error('a lab slip could not be compared with the journal', error);
    }
  }

  /** The screen is gone. */
  abandon() {
    // Starts no new run and leaves `step` alone; a save stops after the write it is waiting for.
    this.#run.abort();
  }

  /** Ends what is still running. */
  #begin(step: SlipStep): AbortSignal {
    this.#run.abort();
    this.#run = new AbortController();
    this.progress.abandon();
    this.#savedCount = 0;
    this.step = step;
    return this.#run.signal;
  }

  /**
   * `#readRows` returns the next step instead of setting it, so a cancelled reading can be dropped
   * here. Cancelling calls `open`, which aborts this signal.
   */
  async read(pick: () => Promise<Picture>) {
    const signal = this.#begin({ name: 'reading' });
    this.progress.start({ onCancel: () => this.open() });
    const next = await this.#readRows(pick, signal);
    if (signal.aborted) return;
    if (next.name === 'review') await this.progress.finish();
    // Checked again, because the person may cancel while the progress is finishing.
    if (!signal.aborted) this.#begin(next);
  }

  async #readRows(pick: () => Promise<Picture>, signal: AbortSignal): Promise<SlipStep> {
    let bytes: Picture;
    try {
      bytes = await pick();
    } catch (error) {
      // A denial is explained, and so is a photo that is too large; after any other failure the
      // person can simply choose again.
      if (isDenial(error)) return { name: 'failed', problem: texts.permissionDenied };
      const isTooLarge = error instanceof PhotoTooLargeError;
      return isTooLarge ? { name: 'failed', problem: texts.unreadable } : { name: 'choosing' };
    }
    if (!bytes) return { name: 'choosing' };

    let text: string;
    try {
      const onProgress = (fraction: number) => this.progress.report(fraction, 1);
      text = await readPictureText(bytes, { signal, onProgress });
    } catch (error) {
      // Cancelling can make the reader reject too, and that is no error to log.
      if (!signal.aborted) console.error('a lab slip could not be read', error);
      return { name: 'failed', problem: texts.unreadable };
    }
    const parsed = parseSlipText(text);
    if (parsed.length === 0) return { name: 'nothing' };

    try {
      const stored = await readStored(parsed);
      return { name: 'review', rows: toSlipRows(parsed, stored), isChanged: false };
    } catch (error) {
      console.error('a lab slip could not be compared with the journal', error);
      // Without the comparison duplicates couldn't be told, so no rows are offered at all.
      return { name: 'failed', problem: texts.notCompared };
    }
  }

  /**
   * A date goes through `chooseSlipDate`, which gets nothing else of `part`, so a date should come
   * alone. Other fields change only the row at `index`.
   */
  change(index: number, part: Partial<SlipRow>) {
    if (this.step.name !== 'review' || this.step.isSaving) return;
    const { date } = part;
    const rows = date
      ? chooseSlipDate(this.step.rows, index, date)
      : this.step.rows.map((row, at) => (at === index ? { ...row, ...part } : row));
    this.step = { name: 'review', rows, isChanged: true };
    // Only with a date can a row be compared with the journal's results.
    if (date) void this.#leaveOutSaved(rows);
  }

  /** One by one: where a write fails, those before it stay saved and leave the list. */
  async save() {
    if (this.step.name !== 'review' || this.step.isSaving) return;
    const { signal } = this.#run;
    const { isChanged } = this.step;
    let { rows } = this.step;
    const show = (state: { problem?: string; isSaving?: boolean }) =>
      (this.step = { name: 'review', rows, isChanged, ...state });
    const problem = findSlipProblem(rows);
    if (problem) {
      show({ problem: slipProblems[problem] });
      return;
    }
    show({ isSaving: true });
    try {
      // `filter` makes the list once, so shortening `rows` inside the loop skips nothing.
      for (const row of rows.filter(({ isIncluded }) => isIncluded)) {
        const result = resultFromSlipRow(row);
        await journal.labs.upsertResult(result);
        // This result is written but not counted or removed here; `resume` finds it in the journal
        // and leaves it out.
        if (signal.aborted) return;
        this.#savedCount += 1;
        rows = rows.filter((other) => other !== row);
        show({ isSaving: true });
        this.#onSaved(result.analyte);
      }
    } catch (error) {
      if (signal.aborted) return;
      console.error('results of a lab slip could not be saved', error);
      const count = this.#savedCount;
      const failure = count > 0 ? texts.savedPartly(count) : texts.couldNotSaveSlip;
      show({ problem: describeFailure(failure, error) });
      return;
    }
    // Read before `close`, which sets the count back to 0.
    const count = this.#savedCount;
    this.close();
    showToast(texts.resultsSaved(count));
  }
}
