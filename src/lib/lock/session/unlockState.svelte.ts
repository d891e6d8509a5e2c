/** Whether the person has got past the lock screen since the app was last left. */
import { setLockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { isNative } from '#lib/native/platform.ts';
import { accessModeLocks, type AccessMode } from '../keys/accessMode.ts';
import { UnlockGuard } from '../keys/unlockGuard.ts';

export const unlockState = $state({ unlocked: false });

const guard = new UnlockGuard();
let unlockedSinceLock = false;

/** Reactive: screens follow it. */
export const needsUnlock = (mode: AccessMode | null) =>
  accessModeLocks(mode, isNative()) && !unlockState.unlocked;

export const needsUnlockNow = (mode: AccessMode | null) =>
  accessModeLocks(mode, isNative()) && !unlockedSinceLock;

/** The check fails once the app has locked again. */
export const beginUnlock = () => guard.begin();

export const markUnlocked = () => {
  unlockState.unlocked = true;
  unlockedSinceLock = true;
  setLockedSinceLeave(false);
};

/** Cancels running unlocks at once; `showLock` comes later, when the screen is ready for it. */
export const markLocked = () => {
  guard.lock();
  unlockedSinceLock = false;
  setLockedSinceLeave(true);
  return {
    showLock() {
      unlockState.unlocked = false;
    },
  };
};
