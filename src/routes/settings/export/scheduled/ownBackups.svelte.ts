/** The backups that run by themselves, as the screen shows and changes them. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import {
  describeBackupFailure,
  type BackupEnd,
  type BackupKeeper,
  type BackupSettings,
  type KeptBackups,
} from './backupKeeper.ts';
import { exportTexts } from '../texts.ts';
import { texts } from './texts.ts';

const fail = (message: string, error?: unknown) => {
  if (error !== undefined) console.error('the backup settings failed', error);
  showToast(message, { kind: 'failed' });
};

export class OwnBackups {
  /** Undefined until it has been read. */
  kept = $state.raw<KeptBackups>();
  unreadable = $state(false);
  /** The folder is being picked, or a backup is being made. */
  busy = $state(false);
  backingUp = $state(false);
  label = $state(exportTexts.packingJournal);
  /** "switch-on": the schedule waits for the password. */
  asksPassword = $state<'save' | 'switch-on'>();
  readonly progress = createProgressReporter();

  #reads = 0;

  constructor(readonly keeper: BackupKeeper) {}

  refresh = async () => {
    const read = (this.#reads += 1);
    const isLatest = () => read === this.#reads;
    try {
      const kept = await this.keeper.read();
      if (isLatest()) [this.kept, this.unreadable] = [kept, false];
    } catch (error) {
      console.error('could not read the backup settings', error);
      if (isLatest()) this.unreadable = true;
    }
  };

  // Settings

  /** The keeper's answer is what shows. */
  async #change(change: () => Promise<unknown>) {
    await change().catch((error) => fail(texts.couldNotUpdate, error));
    await this.refresh();
  }

  configure = (changes: Partial<BackupSettings>) => {
    const { autoExportEnabled: enabled, autoExportSchedule: schedule } = prefs;
    return this.#change(() => this.keeper.configure({ enabled, schedule, ...changes }));
  };

  setEnabled = async (enabled: boolean) => {
    if (enabled && !this.kept?.hasPassword) this.asksPassword = 'switch-on';
    else await this.#enable(enabled);
  };

  async #enable(enabled: boolean) {
    await this.configure({ enabled });
    if (!enabled) return;
    if (this.kept && !this.kept.folder) fail(texts.chooseFolderFirst);
    else this.keeper.runWhatIsDue();
  }

  setMerging = (enabled: boolean) => this.#change(() => this.keeper.setMerging(enabled));

  /** Throws when it wasn't saved. */
  savePassword = async (password: string) => {
    await this.keeper.savePassword(password);
    const switchesOn = this.asksPassword === 'switch-on';
    this.asksPassword = undefined;
    showToast(this.kept?.hasPassword ? texts.backupPasswordChanged : texts.backupPasswordSaved);
    await this.refresh();
    if (switchesOn) await this.#enable(true);
    this.keeper.runWhatIsDue();
  };

  async #whileBusy(work: () => Promise<unknown>) {
    if (this.busy) return;
    this.busy = true;
    await this.#change(work);
    this.busy = false;
  }

  pickFolder = () =>
    this.#whileBusy(async () => {
      if (!(await this.keeper.pickFolder())) return;
      showToast(texts.folderSaved);
      this.keeper.runWhatIsDue();
    });

  allowAgain = () =>
    this.#whileBusy(async () => {
      if (await this.keeper.regainAccess()) this.keeper.runWhatIsDue();
    });

  // A backup at once

  /** `typed` stands in the field for exports: another password there may be meant for this, too. */
  backUpNow = (typed: string) =>
    this.#whileBusy(async () => {
      try {
        if (await this.#mayBackUp(typed)) this.#tell(await this.#backUp());
      } catch (error) {
        fail(texts.backupFailed, error);
      } finally {
        this.progress.abandon();
        this.backingUp = false;
      }
    });

  async #mayBackUp(typed: string): Promise<boolean> {
    const { kept, keeper } = this;
    if (!kept?.folder) fail(texts.chooseFolderFirst);
    // Without access, the screen says so in its own place.
    else if (!(await keeper.regainAccess())) return false;
    else if (!kept.hasPassword) this.asksPassword = 'save';
    else if (typed && !(await keeper.matchesPassword(typed))) fail(texts.otherPasswordTyped);
    else return true;
    return false;
  }

  async #backUp(): Promise<BackupEnd | 'locked'> {
    const { keeper, progress } = this;
    const stop = new AbortController();
    this.backingUp = true;
    this.label = exportTexts.packingJournal;
    progress.start({ onCancel: () => stop.abort() });
    const end = await keeper.backUp({
      signal: stop.signal,
      onProgress: (done, total) => {
        const isPacked = done === total;
        if (isPacked) this.label = texts.savingToFolder;
        // Nobody knows how long the folder takes.
        progress.report(isPacked ? 0 : done, isPacked ? 0 : total);
      },
    });
    if (end === 'saved') await progress.finish();
    // The person has left the app, and would think that the backup was made.
    return end === 'cancelled' && !stop.signal.aborted ? 'locked' : end;
  }

  #tell(end: BackupEnd | 'locked') {
    if (typeof end === 'object') {
      console.error('the backup failed', end.failure);
      fail(describeBackupFailure(end.failure));
    } else if (end === 'saved') showToast(texts.backupSaved);
    else if (end === 'cancelled') showToast(sharedMessages.exportCancelled);
    else if (end === 'lost-access') fail(this.keeper.accessLostText);
    else if (end === 'locked') fail(texts.lockedBefore);
  }
}
