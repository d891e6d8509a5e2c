/** The backup that a journal comes back from: chosen, checked, and brought in at the end. */
import { restorePickedArchive, verifyPickedArchive } from '#lib/backup/archive/archiveActions.ts';
import {
  importErrorMessage,
  verifyErrorMessage,
  type ArchiveErrorKind,
} from '#lib/backup/archive/archiveFailures.ts';
import { pickArchiveFile, type PickedArchive } from '#lib/backup/archive/archivePicking.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import type { OnRestoreProgress } from '#lib/data/archive/restoreArchive.ts';

interface Failure {
  readonly kind: ArchiveErrorKind;
  readonly text: string;
}

export class SetupBackup {
  picked = $state.raw<PickedArchive>();
  /** This very file has opened with this very password. */
  checked = $state(false);
  busy = $state(false);
  failure = $state.raw<Failure>();
  readonly progress = createProgressReporter();
  /** Ends once the bar of the restore has been seen full. */
  shownFull: Promise<void> = Promise.resolve();
  #password = $state('');

  get password() {
    return this.#password;
  }
  set password(value: string) {
    this.#password = value;
    this.#forgetCheck();
  }

  #forgetCheck() {
    this.checked = false;
    this.failure = undefined;
  }

  pick = async () => {
    if (this.busy) return;
    try {
      const answer = await pickArchiveFile();
      if (!answer) return;
      this.#forgetCheck();
      if ('picked' in answer) this.picked = answer.picked;
      else this.failure = { kind: answer.kind, text: verifyErrorMessage(answer.kind) };
    } catch (error) {
      console.error('the file picker failed', error);
      this.failure = { kind: 'failed', text: kitMessages.couldNotOpenFilePicker };
    }
  };

  /** True when the backup can be read to its end. */
  async check(): Promise<boolean> {
    const { picked, password } = this;
    const passed = await this.#run(verifyErrorMessage, async () => {
      const report = (done: number, total: number) => this.progress.report(done, total);
      const result = await verifyPickedArchive(picked, password, report);
      if (result.ok) await this.progress.finish();
      return result;
    });
    // Only a file that is still the chosen one, with the password that is still there, counts.
    this.checked = passed && picked === this.picked && password === this.password;
    return this.checked;
  }

  /** True once the journal is the one of the backup. Its language still has to be taken up. */
  bringIn = () =>
    this.#run(importErrorMessage, async () => {
      const report: OnRestoreProgress = ({ done, total }) => this.progress.report(done, total);
      const options = { keepsLanguage: true };
      const { picked, password } = this;
      const result = await restorePickedArchive(picked, password, 'replace', report, options);
      // Nobody waits for the bar: the restored journal must not stay without the answers.
      if (result.ok) this.shownFull = this.progress.finish();
      return result;
    });

  async #run(
    describe: (kind: ArchiveErrorKind) => string,
    work: () => ReturnType<typeof verifyPickedArchive>,
  ) {
    this.busy = true;
    this.failure = undefined;
    this.progress.start();
    try {
      const result = await work();
      if (!result.ok) {
        this.progress.abandon();
        this.failure = { kind: result.kind, text: describe(result.kind) };
      }
      return result.ok;
    } finally {
      this.busy = false;
    }
  }

  forgetFailure() {
    this.failure = undefined;
  }
}
