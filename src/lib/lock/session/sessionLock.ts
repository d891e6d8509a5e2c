/**
 * Holds the journal's key and database while it is open. A lock takes the key away at once, gives
 * running work a bounded time to settle, and then closes the database whatever that work does.
 */
import { SessionGate } from '#lib/data/journal/sessionGate.ts';
import {
  allChecks,
  noCheck,
  UnlockCancelledError,
  UnlockGuard,
  type Check,
} from '../keys/unlockGuard.ts';
import type { DatabaseDriver } from '#lib/data/journal/journalStorage.ts';
import type { DataKey } from '../keys/keyWrapping.ts';

export interface SessionLockHooks {
  /** Lets the open journal settle. */
  suspend(): Promise<void>;
  /** Reports the driver as soon as there is one, and calls the check between its steps. */
  open(
    key: DataKey,
    check: Check,
    onDriver: (driver: DatabaseDriver) => void,
  ): Promise<DatabaseDriver>;
  /** Forgets what is tied to the closed journal. */
  release(keptForNavigation: boolean): void;
  /** Prepares the next open. */
  prewarm(): void;
}

interface SessionLockOptions {
  readonly suspendLimitMs?: number;
}

/** A promise and the function that resolves it. */
const latch = () => {
  let open!: () => void;
  const opened = new Promise<void>((resolve) => (open = resolve));
  return { opened, open };
};

const warnOnFailure = (work: Promise<unknown>, warning: string) =>
  work.then(
    () => undefined,
    (error) => console.warn(warning, error),
  );

export const createSessionLock = (
  hooks: SessionLockHooks,
  { suspendLimitMs = 5000 }: SessionLockOptions = {},
) => {
  const key = new SessionGate<DataKey>();
  const connection = new SessionGate<DatabaseDriver>();
  const guard = new UnlockGuard();
  let driver: DatabaseDriver | null = null;
  let locked = false;
  /** Survives a stay in the browser's page cache, so that the journal can come back by itself. */
  let retained: { readonly key: DataKey } | null = null;
  let suspended = false;
  let unlockPending = false;
  let stopSettling: (() => void) | undefined;
  let cancelOpen: (() => void) | undefined;
  let chain: Promise<unknown> = Promise.resolve();

  const queue = (step: () => Promise<void>): Promise<void> => {
    const result = chain.then(step);
    chain = result.catch(() => undefined);
    return result;
  };

  const limitOfClose = () => {
    const { opened: reached, open: reach } = latch();
    const timer = setTimeout(() => {
      console.warn(
        `the journal was still busy ${suspendLimitMs} ms into the lock; closing it anyway`,
      );
      reach();
    }, suspendLimitMs);
    return { reached, stop: () => clearTimeout(timer) };
  };

  /** Leaves a key that is in use, or that a page in the browser's cache needs when it comes back. */
  const overwriteUnlessKept = (used: DataKey | undefined) => {
    if (used !== key.current && used !== retained?.key) used?.fill(0);
  };

  const settle = () =>
    warnOnFailure(hooks.suspend(), 'the journal did not settle cleanly before the lock');

  const closeSession = async (
    closing: DatabaseDriver,
    { settled, interruptible = false }: { settled?: Promise<void>; interruptible?: boolean } = {},
  ) => {
    const limit = limitOfClose();
    const waits = [settled ?? settle(), limit.reached];
    if (interruptible && !unlockPending) {
      const release = latch();
      stopSettling = release.open;
      waits.push(release.opened);
    }
    if (!(interruptible && unlockPending)) await Promise.race(waits);
    stopSettling = undefined;

    await Promise.race([connection.close(), limit.reached]);
    const closed = warnOnFailure(
      closing.close(),
      'the journal database was already closed at the lock',
    );
    if (closing.dispose) {
      await Promise.race([closed, limit.reached]);
      await closing.dispose();
    } else {
      await closed;
    }

    limit.stop();
    driver = null;
    locked = true;
    void key.close();
    hooks.release(retained !== null);
    if (!settled && !suspended) hooks.prewarm();
  };

  const reopen = async (dataKey: DataKey, check: Check) => {
    unlockPending = false;
    check();
    if (!locked) return;
    let opening: DatabaseDriver | undefined;
    let cancel!: () => void;
    const cancelled = new Promise<never>((_, reject) => {
      cancel = () => reject(new UnlockCancelledError());
    });
    cancelOpen = cancel;
    try {
      const opened = await Promise.race([
        hooks.open(dataKey, check, (reported) => (opening = reported)),
        cancelled,
      ]);
      opening = opened;
      check();
      driver = opened;
      connection.open(opened);
      locked = false;
      key.open(dataKey);
      suspended = false;
      retained = null;
    } catch (error) {
      if (opening) await closeSession(opening);
      overwriteUnlessKept(dataKey);
      throw error;
    } finally {
      if (cancelOpen === cancel) cancelOpen = undefined;
    }
  };

  const unlock = (dataKey: DataKey, check: Check = noCheck): Promise<void> => {
    const stepCheck = allChecks(guard.begin(), check);
    unlockPending = true;
    stopSettling?.();
    return queue(() => reopen(dataKey, stepCheck));
  };

  return {
    key,
    connection,
    get driver() {
      return driver;
    },
    get locked() {
      return locked;
    },

    /** Takes over what the first open of this page has opened. */
    adopt(dataKey: DataKey, opened: DatabaseDriver) {
      driver = opened;
      key.open(dataKey);
      connection.open(opened);
      locked = false;
    },

    lock(): Promise<void> {
      guard.lock();
      cancelOpen?.();
      const used = retained?.key ?? key.current;
      retained = null;
      void key.close();
      return queue(async () => {
        if (driver) await closeSession(driver, { interruptible: true });
      }).finally(() => overwriteUnlessKept(used));
    },

    suspendForNavigation(keepKey: boolean): Promise<void> {
      suspended = true;
      guard.lock();
      cancelOpen?.();
      const current = retained?.key ?? key.current;
      retained = keepKey && current ? { key: current } : null;
      const settled = warnOnFailure(
        hooks.suspend(),
        'the journal did not settle cleanly before retained navigation',
      );
      const drained = connection.close();
      void key.close();
      return queue(async () => {
        if (driver) await closeSession(driver, { settled });
        else await drained;
      });
    },

    async resumeAfterNavigation(check: Check): Promise<void> {
      const resumed = retained;
      if (!resumed) return;
      const stillRetained = () => {
        if (retained !== resumed) throw new Error('the retained journal session was locked');
      };
      try {
        await unlock(resumed.key, allChecks(check, stillRetained));
      } finally {
        if (retained === resumed) retained = null;
        overwriteUnlessKept(resumed.key);
      }
    },

    unlock,
  };
};
