/** From an accepted credential back into the app, unless it locks again on the way. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { runOpenTransition } from '#lib/shell/screenChange/openTransition.ts';
import { sameBytes } from '../keys/keyWrapping.ts';
import { keepRecoverySession, recoveryUnlock } from '../recovery/recoverySession.svelte.ts';
import { reopenAfterUnlock, sessionLock } from '../session/openJournal.ts';
import { obtainKeyFromRecovery } from '../ways-in/unlocking.ts';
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
  // On a phone the journal has stayed open, with its own copy of the key.
  if (sessionLock.key.current !== dataKey) dataKey.fill(0);
  check();
  return true;
};

/** For somebody who has forgotten the PIN or passphrase. The next screen lets them choose a new way in. */
export const reopenWithRecoveryKey = async (typed: string) => {
  const { dataKey, check, identity } = await obtainKeyFromRecovery(typed);
  const stillOpen = sessionLock.key.current;
  const fits = !stillOpen || sameBytes(stillOpen, dataKey);
  if (!fits || !(await reopenJournal(dataKey, check))) {
    throw new Error('the recovery key did not open the journal again');
  }
  keepRecoverySession(sessionLock.key.current!, check, identity);
  recoveryUnlock.used = true;
  await openAppAfterUnlock(check);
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
