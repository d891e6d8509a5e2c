/** The import that is running. It outlives the sheet and the screen. */
import { UnreadablePhotoError } from '#lib/data/archive/daylio/attachments.ts';
import { DaylioBackupError } from '#lib/data/archive/daylio/backupPayload.ts';
import { journal } from '#lib/data/journal.ts';
import { OutcomeUnknownError } from '#lib/data/rules/connectionErrors.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { UnsupportedImageError } from '#lib/kit/media/import/imageHeader.ts';
import { normalizePhoto } from '#lib/kit/media/import/normalizePhoto.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { OnRestoreProgress } from '#lib/data/archive/restoreArchive.ts';
import { texts } from './texts.ts';
import type { PickedExport } from './pickedExport.ts';

/** When a lock cuts off the answer, the history of imports tells whether the import came in. */
const orAsNoted = (receipt: string) => async (error: unknown) => {
  // Only an unknown outcome is looked up. Every other error passes through unchanged, so
  // describeFailure can still test its class.
  if (!(error instanceof OutcomeUnknownError)) throw error;
  // The commit call was given the same receipt, so a log item with this id stands for this attempt
  // and not for an earlier import of the same file.
  const noted = (await journal.archive.importLog()).find(({ id }) => id === receipt);
  if (!noted) throw error;
  // The noted counts stand in for the result of the commit, so #bringIn destructures the same
  // fields whichever way they came.
  return noted.counts;
};

/** Names a photo only if its file is broken: the person will delete that photo from their diary. */
const describeFailure = (error: unknown) => {
  if (!(error instanceof UnreadablePhotoError)) return texts.couldNotFinish;
  const { cause, epochDay } = error;
  // This has to come before the broader test below. A scrambled picture is also an
  // UnsupportedImageError, and the person would otherwise be told to remove a sound photo.
  if (cause instanceof UnsupportedImageError && cause.kind === 'scrambled')
    return texts.picturesScrambled;
  const isItsOwn = cause instanceof UnsupportedImageError || cause instanceof DaylioBackupError;
  return isItsOwn ? texts.unreadablePhoto(formatDayFull(epochDay)) : texts.couldNotFinish;
};

/**
 * Holds the state of one import for whatever shows it: start sets the fields, #bringIn commits and
 * changes the label, and #report feeds the progress.
 */
class DaylioRun {
  isRunning = $state(false);
  label = $state('');
  handle = $state('daylio');
  readonly progress = createProgressReporter();

  /** Says why nothing is in the journal now; otherwise all of it is. */
  async start(picked: PickedExport): Promise<string | undefined> {
    this.isRunning = true;
    this.handle = picked.kind === 'csv' ? 'daylio' : 'daylio-backup';
    this.label = picked.kind === 'csv' ? texts.importingEntries : texts.importingFiles;
    this.progress.start();
    try {
      // The toast waits for both the commit and the end of the progress. A rejection from either
      // lands in the catch and is returned as text instead of being thrown.
      const done = await this.#bringIn(picked);
      await this.progress.finish();
      showToast(done);
      return undefined;
    } catch (error) {
      console.error('the import from another diary failed', error);
      return describeFailure(error);
    } finally {
      this.progress.abandon();
      this.isRunning = false;
    }
  }

  async #bringIn(picked: PickedExport) {
    const { archive } = journal;
    // A fresh id for each attempt; reusing one would let orAsNoted take an older import for this
    // one.
    const receipt = crypto.randomUUID();
    if (picked.kind === 'csv') {
      const { entries, tags } = await archive
        .commitDaylioImport(picked.preview, this.#report, receipt)
        .catch(orAsNoted(receipt));
      return texts.csvImported(entries, tags);
    }
    // Thrown inside the try of start, so it ends as the general message that the import couldn't
    // be finished.
    if (picked.kind === 'none') throw new Error('there is nothing to import');
    const onProgress: OnRestoreProgress = (step) => {
      this.label = step.stage === 'files' ? texts.importingFiles : texts.writingJournal;
      this.#report(step);
    };
    const { entries, milestones, attachments } = await archive
      .commitDaylioBackupImport(picked.preview, normalizePhoto, onProgress, receipt)
      .catch(orAsNoted(receipt));
    return texts.backupImported(entries, milestones, attachments);
  }

  /**
   * An arrow function in a field keeps its `this` when it is handed to the archive as a bare
   * callback.
   */
  readonly #report: OnRestoreProgress = ({ done, total }) => this.progress.report(done, total);
}

export const daylioRun = new DaylioRun();
