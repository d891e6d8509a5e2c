/** What each step asks, and what somebody should know before answering. */
import { folderPickerAvailable } from '#lib/backup/folder/folderPicker.ts';
import { describeAccessMode } from '#lib/lock/gates/access-mode/accessModeTexts.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { accessModeLocks } from '#lib/lock/keys/accessMode.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import type { Setup } from './flow/setup.svelte.ts';
import { texts } from './texts.ts';

export const journalLocks = () => accessModeLocks(bootState.accessMode, isNative());

const lockQuestion = ({ mustChooseLock, chosenMode }: Setup) => {
  if (!mustChooseLock) return journalLocks() ? texts.questions.lock : texts.lockOff;
  return chosenMode ? describeAccessMode(chosenMode) : accessMessages.chooseForSetup;
};

const doneQuestion = ({ bringsBackup, answers }: Setup) => {
  const name = answers.name.trim();
  if (bringsBackup) return texts.backupReady;
  return name ? texts.doneNamed(name) : texts.questions.done;
};

export const questionOf = (setup: Setup): string => {
  if (setup.step === 'lock') return lockQuestion(setup);
  return setup.step === 'done' ? doneQuestion(setup) : texts.questions[setup.step];
};

/** Scheduled backups have to be set up again on this device, and no other screen says so. */
const restoreLine = () =>
  isNative() || folderPickerAvailable()
    ? `${texts.backupReadyLine} ${texts.backupsBeginAnew}`
    : texts.backupReadyLine;

/** The ways to open a journal bring their own explanation. */
export const lineOf = ({ step, mustChooseLock, bringsBackup }: Setup): string | undefined => {
  if (step === 'lock') return mustChooseLock || journalLocks() ? undefined : texts.lockOffLine;
  if (step === 'done') return bringsBackup ? restoreLine() : undefined;
  return step === 'welcome' ? undefined : texts.lines[step];
};
