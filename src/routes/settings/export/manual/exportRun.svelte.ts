/** The export that is running. It outlives the screen, so that nobody starts a second one beside it. */
import { exportSaveFailureMessage } from '#lib/backup/archive/archiveFailures.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { exportJournal, type ExportKind } from './exportJournal.ts';
import { texts } from './texts.ts';

class ExportRun {
  kind = $state<ExportKind>();
  readonly progress = createProgressReporter();

  /** The backup isn't whole yet. */
  get isPacking() {
    return this.kind === 'encrypted' && (this.progress.fraction ?? 0) < 1;
  }

  async start(kind: ExportKind, password = '') {
    if (this.kind) return;
    this.kind = kind;
    const { progress } = this;
    const stop = new AbortController();
    // The others are done before anybody could stop them.
    progress.start(kind === 'encrypted' ? { onCancel: () => stop.abort() } : {});
    try {
      const result = await exportJournal(kind, password, {
        signal: stop.signal,
        onProgress: (done, total) => progress.report(done, total),
      });
      if (result === 'cancelled') {
        showToast(sharedMessages.exportCancelled);
        return;
      }
      await progress.finish();
      const { exported, andShared, andDownloaded } = texts;
      const what = exported[kind === 'encrypted' && !password ? 'unprotected' : kind];
      showToast((result === 'shared' ? andShared : andDownloaded)(what));
    } catch (error) {
      if (stop.signal.aborted) {
        showToast(sharedMessages.exportCancelled);
        return;
      }
      console.error('the export failed', error);
      showToast(exportSaveFailureMessage(error), { kind: 'failed' });
    } finally {
      progress.abandon();
      this.kind = undefined;
    }
  }
}

export const exportRun = new ExportRun();
