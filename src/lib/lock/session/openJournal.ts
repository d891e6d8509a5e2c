/** Opens the journal with a key in hand, and opens it again after a lock. */
import { announceTablesWritten } from '#lib/data/live/announcements.svelte.ts';
import { sweepDrafts } from '#lib/data/files/replaceFile.ts';
import { classifyJournal } from '#lib/data/journal/classifiedJournal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { attachJournal, journalIsClosing, journalIsOpen } from '#lib/data/journal.ts';
import {
  beginJournalWrite,
  createJournalDriver,
  giveUpSpareRoom,
  JOURNAL_FILE_NAME,
  keepSpareRoom,
  migrateToLatest,
  openJournalDatabase,
  prewarmDatabaseWorker,
  runHousekeeping,
  withSpareRoom,
  type DatabaseDriver,
  type DatabaseFileOps,
} from '#lib/data/journal/journalStorage.ts';
import { createPhotoStore } from '#lib/data/photos/photoStore.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { shouldSweepOrphans, sweepOrphanPhotos } from '#lib/data/photos/orphanSweep.ts';
import { makeBootMirror, readCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import { activateLanguagePreference } from '#lib/data/prefs/language.ts';
import { openPreferenceStore } from '#lib/data/prefs/preferenceStore.ts';
import { attachPreferences, detachPreferences } from '#lib/data/prefs/prefs.svelte.ts';
import { clearReferenceData, loadReferenceData } from '#lib/data/referenceData.svelte.ts';
import { classifiedWriteGroups } from '#lib/data/journal/repositoryContract.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { isNative } from '#lib/native/platform.ts';
import { accessModeLocks } from '../keys/accessMode.ts';
import { currentBoot, dispatchBootEvent, dispatchFailure } from '../start/boot.svelte.ts';
import { queueCredentialOperation } from '../keys/credentialLock.ts';
import { removeDeviceBoundKey } from '../keys/deviceKey.ts';
import { makeRoomOnFullDevice } from '../keys/deviceKeyDatabase.ts';
import { journalHasBegun, journalWasHere } from '../keys/journalPresence.ts';
import { readKeystore } from '../keys/keystoreFile.ts';
import { moveLegacyKeys } from '../start/legacyKeys.ts';
import { recoveryUnlock, settleRecoverySession } from '../recovery/recoverySession.svelte.ts';
import { createSessionLock } from './sessionLock.ts';
import { waitForSplashGone, whenScreenStands } from '../start/splash.ts';
import { noCheck, UnlockCancelledError, type Check } from '../keys/unlockGuard.ts';
import { beginUnlock } from './unlockState.svelte.ts';
import type { DataKey } from '../keys/keyWrapping.ts';

/**
 * Carries the file operations along with the cause, since the driver is already closed when this
 * reaches a handler. `reopenJournalEffect` reports the failure with them and then rethrows the
 * bare cause.
 */
export class JournalPrepareError extends Error {
  constructor(
    cause: unknown,
    readonly fileOps: DatabaseFileOps,
  ) {
    super('the private journal could not be prepared', { cause });
  }
}

/** The one open database, also while its open is still under way or has failed. */
let currentDriver: DatabaseDriver | null = null;
/** Outlives a failed open, so that the copy from before an update can be put back. */
let failedBootFileOps: DatabaseFileOps | null = null;
let runningReopen: Promise<void> = Promise.resolve();
let isReopening = false;
/**
 * Handed from `reopenAfterUnlock` to `reopenJournalEffect`, because the boot event between them
 * carries the key but not the check.
 */
let reopenCheck: Check = noCheck;

/**
 * Not null after a successful open either: the file operations stay until the journal is released
 * or a failed try is cleared away.
 */
export const openFileOps = () => failedBootFileOps;

/** Also forgets what a failed try has left. */
export const closeCurrentDriver = async () => {
  const driver = currentDriver;
  currentDriver = null;
  await driver?.close();
};

export const closeFailedTry = async () => {
  await closeCurrentDriver().catch(() => undefined);
  failedBootFileOps = null;
};

/**
 * Drops references but closes nothing, so the driver must be closed first, as the session lock and
 * `undoCancelledOpen` do. With a key kept for the browser's page cache, the reset hooks are
 * skipped.
 */
export const releaseJournal = (keptForNavigation: boolean) => {
  currentDriver = null;
  failedBootFileOps = null;
  setActivePhotoStore(undefined);
  clearReferenceData();
  if (!keptForNavigation) runSessionResetHooks();
};

/** Large, and only needed once there is a key: it comes while the person still types. */
const loadRegistry = () => import('#lib/data/journal/journalRegistry.ts');

export const prewarmJournal = () => {
  // The lock screen is drawn first. If the load fails, opening the journal tries again.
  const mayLoad = readCachedAccessMode() ? waitForSplashGone() : Promise.resolve();
  void mayLoad.then(loadRegistry).catch(() => undefined);
  try {
    prewarmDatabaseWorker(JOURNAL_FILE_NAME);
  } catch {
    // The open starts its own worker.
  }
  if (!isNative() && readCachedAccessMode()) void makeRoomOnFullDevice();
};

export const sessionLock = createSessionLock({
  async suspend() {
    dispatchBootEvent({ type: 'journal-closed' });
    // Waits for both even if one fails. A failed detach of the preferences is passed on; a
    // rejection from `journalIsClosing` is dropped.
    const [, detached] = await Promise.allSettled([journalIsClosing(), detachPreferences()]);
    if (detached.status === 'rejected') throw detached.reason;
  },
  // Wrapped in a function because `reopenJournal` is a `const` further down: naming it directly
  // here would throw while the module loads.
  open: (key, check, onDriver) => reopenJournal(key, check, onDriver),
  release: releaseJournal,
  prewarm: prewarmJournal,
});

/** Waits for an open journal. */
export const nextDataKey = () => sessionLock.key.next();

/**
 * Calls the check after each wait, so a lock in the meantime stops the open at the next step.
 * `journalHasBegun` comes before the first check, so it runs even for an open that is then
 * cancelled.
 */
const attachStoredPreferences = async (driver: DatabaseDriver, check: Check) => {
  const store = await openPreferenceStore(driver, makeBootMirror());
  journalHasBegun();
  check();
  await moveLegacyKeys(store);
  check();
  await attachPreferences(store);
  check();
  activateLanguagePreference();
};

/**
 * Builds the driver and a working registry, lets `openJournalDatabase` prepare the file, then
 * attaches the preferences and hands key and driver to the session lock. An open that ends in the
 * error phase is reported and returns normally, so a resolved promise doesn't prove an open
 * journal.
 */
export const openJournal = async (dataKey: DataKey, check: Check) => {
  await closeFailedTry();
  const { makeJournalFacade, makeJournalRegistry } = await loadRegistry();
  check();
  const photos = createPhotoStore(dataKey);
  const openWorkingJournal = (driver: DatabaseDriver) =>
    classifyJournal(makeJournalRegistry(driver, photos), announceTablesWritten);
  // These are filled in by `createDriver`, so `openJournalDatabase` has to call it before the
  // steps that use them. `fileOps` is a function for the same reason: when the options are built,
  // there is no bundle yet.
  let working: ReturnType<typeof openWorkingJournal>;
  let requestPersistence = async () => true;
  let startHousekeeping: (() => void) | undefined;
  const fileOps = () => failedBootFileOps!;

  const result = await openJournalDatabase({
    createDriver() {
      const bundle = createJournalDriver(dataKey);
      // Recorded as soon as they exist, so that a later failure or cancellation can still find the
      // driver to close and the copy to restore.
      currentDriver = bundle.driver;
      failedBootFileOps = bundle.fileOps;
      requestPersistence = () => bundle.requestPersistentStorage();
      working = openWorkingJournal(bundle.driver);
      return bundle.driver;
    },
    prepareDatabase: (driver, files) => migrateToLatest(driver, files, journalWasHere),
    fileOps: {
      preMigrationCopyIsUsable: () => fileOps().preMigrationCopyIsUsable(),
      copyDatabaseFile: () => fileOps().copyDatabaseFile(),
      restorePreMigrationCopy: () => fileOps().restorePreMigrationCopy(),
      cleanupPreMigrationCopy: () => fileOps().cleanupPreMigrationCopy(),
    },
    requestPersistentStorage: () => requestPersistence(),
    async loadReferenceData() {
      check();
      await working.reconcileBuiltIns({ unlessCurrent: true });
      await loadReferenceData(working, check);
    },
    async purgeExpiredTrash(driver) {
      const { purgeExpiredTrash } = await import('#lib/data/entries/trash.ts');
      const purged = await purgeExpiredTrash(driver, photos);
      if (purged > 0) announceTablesWritten(classifiedWriteGroups('entries', 'deleteEntry'));
    },
    sweepOrphanPhotos: (driver) => sweepOrphanPhotos(driver, photos),
    shouldSweepOrphans,
    sweepDrafts: isNative() ? undefined : sweepDrafts,
    // On the phone, answers to reminders come first, and they wait until the journal shows.
    autoLogDueDoses: isNative() ? undefined : () => working.doses.autoLogDueDoses(todayEpochDay()),
    // The phone's own store of keys opens without any room.
    keepSpareRoom: isNative() ? undefined : keepSpareRoom,
    giveUpSpareRoom: isNative() ? undefined : giveUpSpareRoom,
    // Keeps the starter instead of running it: housekeeping begins once the journal has been
    // shown, and not at all when the open fails before that.
    scheduleHousekeeping: (start) => (startHousekeeping = start),
  });

  if (result.phase === 'error') {
    // Leaves `failedBootFileOps` set, which `restoreFailedJournal` needs. The key wasn't adopted,
    // so `openJournalEffect` overwrites it with zeros.
    await dispatchFailure({ type: 'journal-open-failed', error: result.error });
    return;
  }
  check();
  void result.persistRequest.then((denied) => {
    if (denied) dispatchBootEvent({ type: 'persist-request-denied' });
  });
  await attachStoredPreferences(result.driver, check);

  // The working registry sat on the driver itself. The attached one goes through the session's
  // connection gate, which a lock closes and a reopen fills with a new driver.
  const facade = makeJournalFacade(sessionLock.connection);
  const journal = attachJournal(makeJournalRegistry(facade, photos));
  settleRecoverySession(dataKey);
  // Nothing is awaited from here to the event, so a lock can't slip in between adopting the driver
  // and showing the journal.
  sessionLock.adopt(dataKey, result.driver);
  setActivePhotoStore(photos);
  journalIsOpen();
  dispatchBootEvent({ type: 'journal-opened', journal });
  if (startHousekeeping) runAfterFirstScreen(startHousekeeping);
};

const runAfterFirstScreen = (work: () => void) => whenScreenStands(() => runWhenIdle(work));

export const openJournalEffect = async (dataKey: DataKey, sweepDeviceBound = false) => {
  const locksHere = !isNative() && accessModeLocks(currentBoot().accessMode, false);
  const check = locksHere ? beginUnlock() : noCheck;
  try {
    if (sweepDeviceBound) await sweepQuietly(check);
    await openJournal(dataKey, check);
  } catch (error) {
    if (!(error instanceof UnlockCancelledError)) throw error;
    // Cleans up before the event is sent. Other errors skip this and go to the caller, though the
    // key is overwritten either way.
    await undoCancelledOpen();
    recoveryUnlock.used = false;
    dispatchBootEvent({ type: 'journal-open-cancelled' });
  } finally {
    // The journal didn't open, and the person will be asked again: nothing needs this key.
    if (sessionLock.key.current !== dataKey) dataKey.fill(0);
  }
};

/**
 * The nested `finally` blocks make each step run even when the one before it fails; if two fail,
 * the later error is the one that is thrown.
 */
const undoCancelledOpen = async () => {
  try {
    await detachPreferences();
  } finally {
    try {
      await closeCurrentDriver();
    } finally {
      releaseJournal(false);
    }
  }
};

const sweepQuietly = async (check: Check) => {
  try {
    await sweepDeviceBoundKey(check);
  } catch (error) {
    // A cancellation must still stop the open; other failures leave the key for a later sweep.
    if (error instanceof UnlockCancelledError) throw error;
    console.warn('could not remove the leftover device-bound key; the next boot will retry', error);
  }
};

/** A key that opens without a secret must not outlive the switch to one. */
export const sweepDeviceBoundKey = (check: Check) =>
  queueCredentialOperation(async () => {
    check();
    const keystore = await readKeystore();
    check();
    if (keystore) await removeDeviceBoundKey();
    check();
  });

/** For the lock screen: completes once the closed journal is open again. */
export const reopenAfterUnlock = (dataKey: DataKey, check: Check = noCheck): Promise<void> => {
  const { status, accessMode } = currentBoot();
  // In other states no event is sent, and the promise resolves without opening anything.
  if (status !== 'ready') return Promise.resolve();
  check();
  // Set before the dispatch, since the effect it starts picks the check up in its first line.
  reopenCheck = check;
  dispatchBootEvent({
    type: 'key-obtained',
    dataKey,
    accessMode: accessMode ?? 'device-bound',
    unlocked: true,
  });
  // `isReopening` is already true here if the dispatch ran the effect at once, and then the lock
  // screen waits for the real reopen.
  return isReopening ? runningReopen : Promise.resolve();
};

/** Sets the running reopen before anything is awaited: the lock screen asks for it right away. */
export const reopenJournalEffect = async (dataKey: DataKey) => {
  const check = reopenCheck;
  reopenCheck = noCheck;
  isReopening = true;
  runningReopen = sessionLock.unlock(dataKey, check).catch(async (error) => {
    if (!(error instanceof JournalPrepareError)) throw error;
    await reportPrepareFailure(error, check);
    throw error.cause;
  });
  // The failure reaches the lock screen through `runningReopen`; here it is swallowed so that the
  // flag is still reset and the end event sent.
  await runningReopen.catch(() => undefined);
  isReopening = false;
  dispatchBootEvent({ type: 'journal-reopen-ended' });
};

export const reportPrepareFailure = async (failure: JournalPrepareError, check: Check) => {
  check();
  // A failed reopen is released by the session lock, which clears this variable. The operations
  // carried by the error set it again for `restoreFailedJournal`. The check comes first, so a
  // superseded failure changes nothing.
  failedBootFileOps = failure.fileOps;
  await dispatchFailure({ type: 'journal-open-failed', error: failure.cause });
};

const prepareAgain = async (driver: DatabaseDriver, fileOps: DatabaseFileOps) => {
  const end = beginJournalWrite();
  try {
    const needsTidying = await migrateToLatest(driver, fileOps, journalWasHere);
    end();
    return needsTidying;
  } catch (error) {
    end(false);
    // An open driver would keep the next try from the files.
    await driver.close().catch(() => undefined);
    throw new JournalPrepareError(error, fileOps);
  }
};

const reopenJournal = async (
  dataKey: DataKey,
  check: Check,
  onDriver: (driver: DatabaseDriver) => void,
): Promise<DatabaseDriver> => {
  const { makeJournalFacade, makeJournalRegistry } = await loadRegistry();
  const { driver, fileOps, needsTidying } = await withSpareRoom(async () => {
    check();
    const bundle = createJournalDriver(dataKey);
    // Reported before the migration, so that the session lock can close this driver if the reopen
    // is cancelled or fails; `currentDriver` isn't set until later.
    onDriver(bundle.driver);
    return { ...bundle, needsTidying: await prepareAgain(bundle.driver, bundle.fileOps) };
  });
  check();
  const photos = createPhotoStore(dataKey);
  await loadReferenceData(makeJournalRegistry(driver, photos).areas, check);
  check();
  await attachStoredPreferences(driver, check);

  const facade = makeJournalFacade(sessionLock.connection);
  const journal = attachJournal(makeJournalRegistry(facade, photos));
  currentDriver = driver;
  failedBootFileOps = fileOps;
  setActivePhotoStore(photos);
  // Opened ahead of the event because the attached journal works through this gate. The session
  // lock opens the key gate and counts itself unlocked after this function has returned.
  sessionLock.connection.open(driver);
  journalIsOpen();
  dispatchBootEvent({ type: 'journal-reopened', journal });
  runAfterFirstScreen(() => void runHousekeeping({ fileOps }, driver, needsTidying));
  return driver;
};

/** Puts back the journal as it was before the last update, and starts anew. */
export const restoreFailedJournal = async () => {
  if (!failedBootFileOps) throw new Error('there is no failed boot to recover from');
  const { restorePreMigrationCopy } = failedBootFileOps;
  await withSpareRoom(restorePreMigrationCopy);
  await closeCurrentDriver().catch(() => undefined);
  location.reload();
};
