/** Writes of a screen: one of a kind at a time, and what goes wrong is told in plain words. */
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { recordTexts } from './texts.ts';

type Action = () => Promise<unknown>;
type Report = (failureText: string, error: unknown) => void;

export const attemptReported = async (
  action: Action,
  failureText: string,
  report: Report,
): Promise<boolean> => {
  try {
    await action();
    return true;
  } catch (error) {
    console.error(failureText || 'an action failed', error);
    report(failureText, error);
    return false;
  }
};

/** A second call for a key that is at work is refused, not queued. */
export const createKeyedGuardedRunner = (
  report: Report,
  onBusy?: (key: string, busy: boolean) => void,
) => {
  const running = new Set<string>();
  return async (key: string, action: Action, failureText: string): Promise<boolean> => {
    if (running.has(key)) return false;
    running.add(key);
    onBusy?.(key, true);
    try {
      return await attemptReported(action, failureText, report);
    } finally {
      running.delete(key);
      onBusy?.(key, false);
    }
  };
};

export const createGuardedRunner = (report: Report, onBusy?: (busy: boolean) => void) => {
  const run = createKeyedGuardedRunner(report, (_, busy) => onBusy?.(busy));
  return (action: Action, failureText: string) => run('', action, failureText);
};

/** A full device is said to be full, whatever was being saved. */
export const describeFailure = (failureText: string, error: unknown) =>
  storageFullKind(error) ? recordTexts.notEnoughSpace : failureText;

export const showFailure: Report = (failureText, error) => {
  showToast(describeFailure(failureText, error), { kind: 'failed' });
};

export const attemptSave = (action: Action, failureText: string) =>
  attemptReported(action, failureText, showFailure);

class SaveRunner {
  busy = $state(false);
  readonly run = createGuardedRunner(showFailure, (busy) => (this.busy = busy));
}

export const createSaveRunner = () => new SaveRunner();
export const createKeyedSaveRunner = () => createKeyedGuardedRunner(showFailure);

/** For a question that shows its failure itself. */
class DeleteRunner {
  busy = $state(false);
  failed = $state(false);
  readonly #run = createGuardedRunner(
    () => (this.failed = true),
    (busy) => {
      this.busy = busy;
      if (busy) this.failed = false;
    },
  );

  run(action: Action) {
    return this.#run(action, '');
  }
  dismiss() {
    this.failed = false;
  }
}

export const createDeleteRunner = () => new DeleteRunner();
export type { SaveRunner, DeleteRunner };
