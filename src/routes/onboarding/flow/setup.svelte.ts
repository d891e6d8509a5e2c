/** The first-run setup: where the person is in it, and what each of their steps does. */
import { letRestoredRemindersRing } from '#lib/backup/archive/restoredReminders.ts';
import { activateLanguagePreference } from '#lib/data/prefs/language.ts';
import { flushPreferences, prefs, setPreferenceDurably } from '#lib/data/prefs/prefs.svelte.ts';
import { describeAccessSetupFailure } from '#lib/lock/gates/access-mode/accessModeTexts.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { setUpAccessMode } from '#lib/lock/ways-in/accessSetup.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { AccessMode } from '#lib/lock/keys/accessMode.ts';
import { SetupAnswers } from './answers.svelte.ts';
import { SetupBackup } from './backup.svelte.ts';
import { finishSetup, writeAnswers } from './finish.ts';
import { forgetSetup, type KeptSetup } from './keptSetup.ts';
import {
  isSkippableStep,
  nextStep,
  previousStep,
  restoreSetupSteps,
  setupSteps,
  type SetupStep,
} from './steps.ts';
import { texts } from '../texts.ts';

interface SetupOptions {
  /** Begins where a backup is asked for. */
  readonly restores: boolean;
  /** Goes on where the app was ended. */
  readonly kept?: KeptSetup;
  /** Goes to Today for good. */
  readonly leave: () => Promise<void>;
}

export class Setup {
  step = $state<SetupStep>('welcome');
  /** The journal comes from a backup, which answers most questions itself. */
  restoring = $state(false);
  finishing = $state(false);
  finishFailed = $state(false);
  askingToReplace = $state(false);

  /** The way to open the journal that is being looked at. */
  chosenMode = $state<AccessMode | null>(null);
  accessError = $state('');
  #settingUpAccess = $state(false);
  /** The chooser's own way back. */
  chooserBack: (() => boolean) | undefined;

  readonly answers = new SetupAnswers();
  readonly backup = new SetupBackup();
  readonly #leave: () => Promise<void>;

  constructor({ restores, kept, leave }: SetupOptions) {
    this.#leave = leave;
    if (kept && !restores) {
      this.step = kept.step;
      Object.assign(this.answers, kept.answers);
    }
    if (!restores) return;
    this.restoring = true;
    this.step = 'restore';
  }

  get steps() {
    return this.restoring ? restoreSetupSteps() : setupSteps();
  }
  get hasJournal() {
    return bootState.status === 'ready';
  }
  /** Here the person has to choose how the journal opens, or there is none. */
  get mustChooseLock() {
    return this.step === 'lock' && !this.hasJournal;
  }
  get bringsBackup() {
    return this.restoring && this.backup.checked;
  }
  /** Also until the new journal has opened. */
  get accessBusy() {
    return this.#settingUpAccess && !this.hasJournal;
  }
  get busy() {
    return this.finishing || this.backup.busy || this.accessBusy;
  }

  goOn = () => {
    if (!this.busy) this.step = nextStep(this.steps, this.step);
  };

  skip = () => {
    if (this.busy || !isSkippableStep(this.step)) return;
    this.answers.forget(this.step);
    this.goOn();
  };

  startRestore = () => {
    if (this.busy) return;
    this.restoring = true;
    this.answers.forgetFeatures();
    this.backup.forgetFailure();
    this.step = 'restore';
  };

  abandonRestore = () => {
    if (this.busy) return;
    this.step = 'welcome';
    this.restoring = false;
    this.backup.forgetFailure();
  };

  checkBackup = async () => {
    if (!this.busy && (await this.backup.check())) this.step = nextStep(this.steps, 'restore');
  };

  chooseAccessMode = async (mode: AccessMode, secret: string) => {
    if (this.#settingUpAccess) return;
    this.#settingUpAccess = true;
    this.accessError = '';
    // Already now: else the lock screen would show the app's name, and the widget the flag.
    if (this.answers.disguise) prefs.disguise = true;
    const result = await setUpAccessMode(mode, secret);
    if (result === 'ok') return;
    this.#settingUpAccess = false;
    this.accessError = describeAccessSetupFailure(result);
  };

  leaveEarly = () => {
    if (this.busy) return;
    if (this.restoring && !this.backup.checked) this.abandonRestore();
    if (this.hasJournal) this.finish();
    else this.step = 'lock';
  };

  /** True when the press is dealt with, even if nothing came of it. */
  back = (): boolean => {
    if (this.busy) return true;
    if (this.mustChooseLock) {
      if (!this.chooserBack?.()) showToast(texts.chooseFirst);
      return true;
    }
    if (this.step === 'welcome') return false;
    if (this.step === 'restore') this.abandonRestore();
    else this.step = previousStep(this.steps, this.step);
    return true;
  };

  /** A journal in use is only replaced by somebody who has said so. */
  finish = () => {
    if (this.busy) return;
    if (this.bringsBackup && prefs.onboarded) this.askingToReplace = true;
    else void this.finishNow();
  };

  finishNow = async () => {
    if (this.busy) return;
    const situation = { restoring: this.restoring, wasOnboarded: prefs.onboarded };
    const { answers, backup, bringsBackup } = this;
    this.finishing = true;
    this.finishFailed = false;
    try {
      if (bringsBackup && !(await backup.bringIn())) return;
      await finishSetup({
        writeAnswers: () => writeAnswers(answers, situation),
        flushWrites: flushPreferences,
        disguise: answers.disguise,
        turnOnDisguise: () => setPreferenceDurably('disguise', true),
        leaveSetup: async () => {
          await backup.shownFull;
          // Before the setup is left: then the phone may end the app, and its question about notifications.
          if (bringsBackup) await letRestoredRemindersRing();
          await this.#leave();
        },
      });
      void forgetSetup().catch((error) => console.warn('could not forget the setup', error));
      if (bringsBackup) {
        // The backup's language may reload the page, which must find the setup behind it.
        await flushPreferences();
        activateLanguagePreference();
      }
    } catch (error) {
      console.error('Could not finish setup', error);
      this.finishFailed = true;
    } finally {
      this.finishing = false;
    }
  };
}
