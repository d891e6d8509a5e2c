/** The phone locks and covers the app by itself, so it has to know what the person chose. */
import { androidLockTiming } from './lock-timing-bridge.ts';
import { androidScreenCapture } from './screen-capture-bridge.ts';
import type { LockAfter } from '#lib/data/prefs/preferenceTables.ts';

export const tellPhoneLockSettings = (timing: LockAfter, allowed: boolean) => {
  androidLockTiming
    .setTiming({ timing })
    .catch((error) => console.error('could not tell the phone when to lock', error));
  androidScreenCapture
    .setAllowed({ allowed })
    .catch((error) => console.error('could not tell the phone about screenshots', error));
};
