/** Whether the person has got past the lock screen since the app was last left. */
import { isNative } from '#lib/native/platform.ts';
import { accessModeLocks, type AccessMode } from '../ways-in/accessMode.ts';
import { UnlockGuard } from './unlockGuard.ts';

export const unlockState = $state({ unlocked: false });

const guard = new UnlockGuard();
let unlockedSinceLock = false;
let lockedByLeaving = false;

/** Reactive: screens follow it. */
export const needsUnlock = (mode: AccessMode | null) =>
  accessModeLocks(mode, isNative()) && !unlockState.unlocked;

export const needsUnlockNow = (mode: AccessMode | null) =>
  accessModeLocks(mode, isNative()) && !unlockedSinceLock;

export const lockedSinceLeave = () => lockedByLeaving;

/** The check fails once the app has locked again. */
export const beginUnlock = () => guard.begin();

export const markUnlocked = () => {
  unlockState.unlocked = true;
  unlockedSinceLock = true;
  lockedByLeaving = false;
};

/** Cancels running unlocks at once; `showLock` comes later, when the screen is ready for it. */
export const markLocked = () => {
  guard.lock();
  unlockedSinceLock = false;
  lockedByLeaving = true;
  return {
    showLock() {
      unlockState.unlocked = false;
    },
  };
};
