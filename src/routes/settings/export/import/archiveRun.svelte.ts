/**
 * The backup that is being checked or brought in. It outlives the screen: two at once would write
 * and clear away each other's files.
 */
import { restorePickedArchive, verifyPickedArchive } from '#lib/backup/archive/archiveActions.ts';
import {
  importErrorMessage,
  verifyErrorMessage,
  type ArchiveActionResult,
  type ArchiveErrorKind,
} from '#lib/backup/archive/archiveFailures.ts';
import { letRestoredRemindersRing } from '#lib/backup/archive/restoredReminders.ts';
import { changeWithoutPreparedBackup, triggerPhoneBackupNow } from '#lib/backup/ownBackups.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { isNative } from '#lib/native/platform.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { OnRestoreProgress } from '#lib/data/archive/restoreArchive.ts';
import type { PickedArchive } from '#lib/backup/archive/archivePicking.ts';
import { texts } from './texts.ts';

export type ImportMode = 'merge' | 'replace';

/** The backup that the phone has prepared holds the old journal, and would be saved as the newest. */
const prepareBackupAnew = async () => {
  if (!isNative()) return;
  try {
    await changeWithoutPreparedBackup(async () => {});
    triggerPhoneBackupNow();
  } catch (error) {
    console.warn('could not prepare another backup', error);
  }
};

class ArchiveRun {
  work = $state<'import' | 'verify'>();
  label = $state('');
  failure = $state.raw<{ readonly kind: ArchiveErrorKind; readonly text: string }>();
  readonly progress = createProgressReporter();
  #hasLostScreen = false;

  import = (picked: PickedArchive | undefined, password: string, mode: ImportMode) =>
    this.#run('import', texts.copyingFiles, async () => {
      let leftDeleted = 0;
      const report: OnRestoreProgress = ({ stage, done, total }) => {
        this.label = stage === 'files' ? texts.copyingFiles : texts.writingJournal;
        this.progress.report(done, total);
      };
      const result = await restorePickedArchive(picked, password, mode, report, {
        onLeftDeleted: (count) => (leftDeleted = count),
      });
      if (result.ok) {
        void letRestoredRemindersRing();
        void prepareBackupAnew();
      }
      const merged =
        leftDeleted > 0 ? `${texts.merged} ${texts.leftDeleted(leftDeleted)}` : texts.merged;
      return { result, done: mode === 'replace' ? texts.replaced : merged };
    });

  verify = (picked: PickedArchive | undefined, password: string) =>
    this.#run('verify', texts.checkingFiles, async () => {
      const report = (done: number, total: number) => this.progress.report(done, total);
      const result = await verifyPickedArchive(picked, password, report);
      if (result.ok) prefs.lastVerifiedAt = Date.now();
      return { result, done: texts.readable };
    });

  fail(kind: ArchiveErrorKind, text = importErrorMessage(kind)) {
    this.failure = { kind, text };
  }

  forgetFailure = () => {
    this.failure = undefined;
  };

  /** Left, or taken away by a lock: who comes back sees its top, and takes the work for done. */
  loseScreen() {
    if (this.work) this.#hasLostScreen = true;
    else this.forgetFailure();
  }

  async #run(
    work: 'import' | 'verify',
    label: string,
    carryOut: () => Promise<{ result: ArchiveActionResult; done: string }>,
  ) {
    if (this.work) return;
    this.forgetFailure();
    this.work = work;
    this.#hasLostScreen = false;
    this.label = label;
    this.progress.start();
    try {
      const { result, done } = await carryOut();
      if (result.ok) {
        await this.progress.finish();
        showToast(done);
      } else {
        const describe = work === 'import' ? importErrorMessage : verifyErrorMessage;
        const text = describe(result.kind);
        this.fail(result.kind, text);
        if (this.#hasLostScreen) showToast(text, { kind: 'failed' });
      }
    } finally {
      this.progress.abandon();
      this.work = undefined;
    }
  }
}

export const archiveRun = new ArchiveRun();
