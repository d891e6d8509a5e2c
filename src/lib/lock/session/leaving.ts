/** Locks the journal when the person has been away for longer than they allow. */
import { journalSessionEnded } from '#lib/data/journal.ts';
import { clearLiveCache } from '#lib/data/live/liveCache.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { clearReferenceData } from '#lib/data/referenceData.svelte.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { isNative } from '#lib/native/platform.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { isOnErrand } from '#lib/shell/errands.ts';
import { endChangeForLock } from '#lib/shell/screenChange/screenChange.ts';
import { accessModeLocks } from '../keys/accessMode.ts';
import { currentBoot, dispatchBootEvent } from '../start/boot.svelte.ts';
import { revealLeaveCoverSoon } from './lockTimingBridge.ts';
import { sessionLock } from './openJournal.ts';
import { markLocked } from './unlockState.svelte.ts';
import type { LockAfter } from '#lib/data/prefs/preferenceTables.ts';

/** For a short errand, such as choosing a photo. The phone marks its own. */
const GRACE_MS = 60_000;

const ALLOWED_MS: Record<LockAfter, number> = {
  immediately: 0,
  'one-minute': 60_000,
  'five-minutes': 300_000,
  restart: Infinity,
};

/**
 * Both clocks are noted at leaving, because either can mislead: the wall clock can be set, and a
 * steady clock may come from another source on return.
 */
interface Leave {
  readonly wallTime: number;
  readonly monotonicTime: number;
  /** Times of two clocks can't be compared. */
  readonly fromShell: boolean;
}

interface PhoneCalls {
  __lockOnLeaveFromNative?: (grace?: boolean, monotonicTime?: number) => void;
  __lockOnReturnFromNative?: (monotonicTime?: number) => void;
}

/**
 * The choice, the lock and the clocks come in as functions, so each is asked at the moment it
 * matters and tests can supply their own.
 */
interface LeaveWatch {
  readonly page: Document;
  readonly native?: PhoneCalls;
  readonly lifecycle?: Pick<Window, 'addEventListener' | 'removeEventListener'>;
  lockAfter(): LockAfter;
  lock(): void;
  /** In a browser: whether the person leaves on an errand for the app. */
  onErrand?(): boolean;
  returned?(): void;
  now?(): number;
  monotonic?(): number;
}

/**
 * Notes when the person leaves and decides on return whether that was too long. With a native
 * object the shell's two calls report this; otherwise the page's events do. The returned function
 * ends the watch.
 */
export const watchLeaving = ({
  page,
  native,
  lifecycle,
  lockAfter,
  lock,
  onErrand = () => false,
  returned,
  now = Date.now,
  monotonic = () => performance.now(),
}: LeaveWatch): (() => void) => {
  let away: Leave | undefined;
  let everyLeaveHadGrace = false;

  const leave = (grace = false, shellTime?: number) => {
    // Leaves can be reported more than once before a return. One without grace spoils the grace of
    // the whole absence, and a later one with grace doesn't bring it back.
    everyLeaveHadGrace = grace && (!away || everyLeaveHadGrace);
    if (lockAfter() === 'immediately' && !grace) return lock();
    // Keeps the time of the first leave, so a second report can't shorten the absence.
    away ??= {
      wallTime: now(),
      monotonicTime: shellTime ?? monotonic(),
      fromShell: shellTime !== undefined,
    };
  };

  const comeBack = (shellTime?: number) => {
    if (!away) return;
    const wallElapsed = now() - away.wallTime;
    const sameClock = away.fromShell === (shellTime !== undefined);
    // If only one of the two times came from the shell, the steady difference counts as 0 and the
    // wall clock decides alone.
    const elapsed = sameClock ? (shellTime ?? monotonic()) - away.monotonicTime : 0;
    away = undefined;
    // Read on return, so a choice changed in the meantime applies.
    const choice = lockAfter();
    // Has to come before the comparison, where a wall clock set back would lock even with an
    // infinite allowance.
    if (choice === 'restart') return;
    // Grace matters only for 'immediately': 30 seconds on an errand stay below 60000 ms, while 60
    // seconds lock. The other choices keep their own limits.
    const allowed = choice === 'immediately' && everyLeaveHadGrace ? GRACE_MS : ALLOWED_MS[choice];
    // A clock set back while away would otherwise keep the journal open for hours.
    if (wallElapsed >= allowed || wallElapsed < 0 || elapsed >= allowed) lock();
  };

  const whenAway = new AbortController();
  const { signal } = whenAway;
  if (native) {
    native.__lockOnLeaveFromNative = leave;
    native.__lockOnReturnFromNative = (shellTime) => {
      // The lock comes first. lockOnLeave shows the lock screen before it first waits, so that has
      // happened by the time returned is called.
      comeBack(shellTime);
      returned?.();
    };
  } else {
    page.addEventListener(
      'visibilitychange',
      () => (page.visibilityState === 'hidden' ? leave(onErrand()) : comeBack()),
      { signal },
    );
    lifecycle?.addEventListener(
      'pagehide',
      (event) => {
        // If the page has already been noted as hidden, this must not count as another leave,
        // which would take away an errand's grace.
        if ((event as PageTransitionEvent).persisted && !away) leave();
      },
      { signal },
    );
    lifecycle?.addEventListener(
      'pageshow',
      (event) => {
        if ((event as PageTransitionEvent).persisted) comeBack();
      },
      { signal },
    );
  }
  return () => {
    // One abort takes off all the listeners that were added with this signal.
    whenAway.abort();
    delete native?.__lockOnLeaveFromNative;
    delete native?.__lockOnReturnFromNative;
  };
};

/** No unlock would ever follow, and what waits for one, such as a picked photo, would wait for ever. */
const opensWithoutUnlock = () => {
  // While the access mode is still unknown, or after a failed start, this is false and the lock
  // goes ahead.
  const { status, accessMode } = currentBoot();
  return (
    ['booting', 'ready'].includes(status) &&
    accessMode !== null &&
    !accessModeLocks(accessMode, isNative())
  );
};

/** `close` closes what a lock closes. */
export const lockOnLeave = async (close: () => void | Promise<void>) => {
  if (opensWithoutUnlock()) return;
  const { showLock } = markLocked();
  endChangeForLock();
  showLock();
  clearLiveCache();
  chromeState.chooserOpen = false;
  try {
    // The lock screen is already up, so a failed close is logged and doesn't undo the lock.
    await close();
  } catch (error) {
    console.error('could not close the journal at the lock', error);
  }
};

export const lockJournalNow = async () => {
  const { status, accessMode } = currentBoot();
  if (status !== 'ready' || !accessModeLocks(accessMode, isNative())) return;
  try {
    // A hook that throws doesn't keep the journal open: closing still runs, and then the error
    // goes on to the caller.
    runSessionResetHooks();
  } finally {
    if (!isNative()) await closeForLock();
  }
};

/** In the phone shell the database stays open behind the lock screen. */
const closeForLock = () => {
  journalSessionEnded();
  clearReferenceData();
  dispatchBootEvent({ type: 'journal-closed' });
  return sessionLock.lock();
};

export const startLockAfterLeave = (close: () => void | Promise<void>) =>
  watchLeaving({
    page: document,
    lifecycle: window,
    // A function rather than a value, so that a changed preference works without starting the
    // watch again.
    lockAfter: () => prefs.lockAfter,
    lock: () => void lockOnLeave(close),
    onErrand: isOnErrand,
    ...(isNative() && { native: window as PhoneCalls, returned: revealLeaveCoverSoon }),
  });
