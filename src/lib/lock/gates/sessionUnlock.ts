/** From an accepted credential back into the app, unless it locks again on the way. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { runOpenTransition } from '#lib/shell/screenChange/openTransition.ts';
import { reopenAfterUnlock } from '../session/openJournal.ts';
import { UnlockCancelledError, type Check } from '../keys/unlockGuard.ts';
import { beginUnlock, markUnlocked } from '../session/unlockState.svelte.ts';
import type { DataKey } from '../keys/keyWrapping.ts';

/** False when the key was right and the journal still didn't open. */
export const reopenJournal = async (dataKey: DataKey, check: Check): Promise<boolean> => {
  check();
  try {
    await reopenAfterUnlock(dataKey, check);
  } catch (error) {
    if (error instanceof UnlockCancelledError) throw error;
    console.error('the journal did not open again after the unlock', error);
    return false;
  }
  check();
  return true;
};

/** The journal's screens appear only once the last check has passed, inside the transition. */
export const openAppAfterUnlock = async (check: Check) => {
  const stillOpen = beginUnlock();
  check();
  chromeState.appOpening = true;
  let committed = false;
  const commit = () => {
    try {
      check();
    } catch (error) {
      if (error instanceof UnlockCancelledError) return;
      throw error;
    }
    markUnlocked();
    committed = true;
  };
  try {
    await runOpenTransition(commit);
  } finally {
    chromeState.appOpening = false;
  }
  if (!committed) throw new UnlockCancelledError();
  stillOpen();
};
