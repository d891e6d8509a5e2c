/** Makes the file, and keeps it for as long as it is the one that the choice stands for. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { composeCollage } from '#lib/media/export/collage.ts';
import { recordTimelapse } from '#lib/media/export/timelapse.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { texts } from './texts.ts';
import type { PhotoChoice } from './photoChoice.svelte.ts';

/**
 * Both tables are keyed by the output, so a new kind of output needs a maker and a failure
 * message.
 */
const MAKERS = { collage: composeCollage, timelapse: recordTimelapse };
const FAILURES = { collage: sharedMessages.nothingShared, timelapse: texts.timelapseFailed };

export class PhotoExport {
  busy = $state(false);
  readonly progress = createProgressReporter();
  /**
   * The file together with the key of the choice it was made from.
   */
  #made = $state.raw<{ file: Blob; from: string }>();
  #run: AbortController | undefined;
  readonly #choice: PhotoChoice;

  /**
   * Changing the choice hides the file without discarding it. Leaving a photo out and taking it
   * back gives the same key, and the file shows again.
   */
  readonly file = $derived.by(() =>
    this.#made?.from === this.#choice.key ? this.#made.file : undefined,
  );

  constructor(choice: PhotoChoice) {
    this.#choice = choice;
  }

  make = async () => {
    // Read once before the first await, so a choice changed meanwhile can't be taken for the one
    // this file was made from.
    const { output, key, chosen } = this.#choice;
    if (this.busy || chosen.length === 0) return;
    const items = chosen.map(({ fileName, epochDay }) => ({
      fileName,
      caption: formatDayShort(epochDay),
    }));
    const run = new AbortController();
    this.#run = run;
    this.busy = true;
    this.#made = undefined;
    const { progress } = this;
    progress.start({ onCancel: () => run.abort() });
    progress.report(0, items.length);
    try {
      const file = await MAKERS[output](items, readPhotoFileDirect, {
        onProgress: (done, total) => progress.report(done, total),
        signal: run.signal,
      });
      await progress.finish();
      // Checked after `finish`, because a cancel can still come while that is awaited.
      if (!run.signal.aborted) this.#made = { file, from: key };
    } catch (error) {
      progress.abandon();
      // A cancelled run may end in an error too, and that is no failure to report.
      if (!run.signal.aborted) {
        console.error(`the ${output} export failed`, error);
        showToast(FAILURES[output], { kind: 'failed' });
      }
    } finally {
      // Covers a maker that returns normally although its run was cancelled.
      if (run.signal.aborted) progress.abandon();
      this.busy = false;
    }
  };

  drop = () => {
    this.#made = undefined;
  };

  /** Nothing goes on being recorded once the screen is left. */
  stop = () => {
    this.#run?.abort();
  };
}
