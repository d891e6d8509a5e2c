/** Deletes everything that the app keeps on this device, and begins anew. */
import {
  deleteNativeJournal,
  discardPrewarmedWorker,
  isNotFound,
  JOURNAL_FILE_NAME,
  poolDirectoryName,
} from '#lib/data/journal/journalStorage.ts';
import { countDeleted } from '#lib/data/files/countedRoom.ts';
import { clearLiveCache } from '#lib/data/live/liveCache.ts';
import { nativeDeviceReset } from './session/nativeDeviceResetBridge.ts';
import { deleteNativePhotos } from '#lib/data/photos/nativeBridge.ts';
import { makeBootMirror } from '#lib/data/prefs/bootCache.ts';
import { isNative } from '#lib/native/platform.ts';
import { SHELL_CACHE_PREFIX } from '#lib/shell/offline/protocol.ts';
import { claimCredentialChange, markCredentialChange } from './keys/credentialLock.ts';
import { deleteDeviceKeyDatabase } from './keys/deviceKey.ts';
import { nativeKeystore } from './keys/keystoreBridge.ts';
import { closeCurrentDriver } from './session/openJournal.ts';
import { removePinBindings } from './ways-in/pin.ts';
import { dropRecoverySession } from './recovery/recoverySession.svelte.ts';
import { clearOwnStorageKeys } from './session/ownStorage.ts';

export const ERASE_DESTINATIONS = {
  welcome: '/',
  restore: '/onboarding?restore=1',
  erased: '/onboarding?erased=1',
} as const;

export type EraseDestination = keyof typeof ERASE_DESTINATIONS;

type Step = () => void | Promise<unknown>;

interface EraseHooks {
  /** Runs first: nothing may write while files disappear. Its failure stops the erase. */
  readonly stop?: Step;
  /** Forgets what lies outside the journal's own stores. */
  readonly forget?: { readonly run: Step; readonly warning: string };
}

const hooks: EraseHooks[] = [];

/** For parts that keep something of their own on the device, such as backups. */
export const onErase = (hook: EraseHooks) => {
  hooks.push(hook);
};

export const stopBackgroundTransfers = async () => {
  for (const { stop } of hooks) await stop?.();
};

export const eraseLocalData = async (destination: EraseDestination = 'welcome') => {
  markCredentialChange();
  dropRecoverySession();
  await claimCredentialChange(() => wipeDevice(destination));
};

const attempt = async (run: Step, warning: string) => {
  try {
    await run();
  } catch (error) {
    console.warn(warning, error);
  }
};

export const wipeDevice = async (destination: EraseDestination) => {
  await stopBackgroundTransfers();
  clearLiveCache();
  await resetDeviceStorage({
    clearBrowserMirrors() {
      clearOwnStorageKeys(localStorage);
      clearOwnStorageKeys(sessionStorage);
    },
    async closeDatabase() {
      discardPrewarmedWorker();
      await closeCurrentDriver();
    },
    ...(isNative() && {
      async wipePlatformStorage() {
        await deleteNativeJournal(JOURNAL_FILE_NAME);
        await deleteNativePhotos();
        await nativeKeystore.erase();
      },
      wipeDeviceState: () => nativeDeviceReset.wipe(),
    }),
    storageRoot: await navigator.storage.getDirectory(),
    clearBootCache: () => makeBootMirror().clear(),
  });

  await attempt(
    deleteDeviceKeyDatabase,
    'could not remove the browser device keys during the reset',
  );
  for (const { forget } of hooks) if (forget) await attempt(forget.run, forget.warning);
  await attempt(removePinBindings, 'could not remove the PIN binding key during the reset');
  await attempt(async () => {
    await clearBrowserStorage();
    if (isNative()) await nativeDeviceReset.clearWebStorage();
  }, 'could not clear the remaining browser storage during the reset');
  location.replace(ERASE_DESTINATIONS[destination]);
};

interface StoresToReset {
  clearBrowserMirrors(): void;
  closeDatabase(): Promise<void>;
  wipePlatformStorage?(): Promise<void>;
  wipeDeviceState?(): Promise<void>;
  readonly storageRoot: FileSystemDirectoryHandle;
  clearBootCache(): void;
}

const KEY_FILES = [
  'keystore.json',
  'device-key.json',
  'recovery-key.json',
  'recovery-key-pending.json',
];

export const resetDeviceStorage = async (stores: StoresToReset) => {
  await attempt(
    () => stores.closeDatabase(),
    'could not close the database before resetting; deleting anyway',
  );
  await stores.wipePlatformStorage?.();
  await stores.wipeDeviceState?.();
  await emptyFolder(stores.storageRoot);
  // Unsaved text is among them: it stays as long as the journal does.
  stores.clearBrowserMirrors();
  stores.clearBootCache();
};

const LONGEST_WAIT_MS = 800;

/** The database's worker lets go of its files only a moment after it has ended. */
const removeWhenFree = async (root: FileSystemDirectoryHandle, name: string) => {
  for (let wait = 50; ; wait *= 2) {
    try {
      await root.removeEntry(name, { recursive: true });
      return;
    } catch (error) {
      // Something still being written as the erase began has its name only until it is done.
      if (isNotFound(error)) return;
      const inUse = (error as DOMException).name === 'NoModificationAllowedError';
      if (!inUse || wait > LONGEST_WAIT_MS) throw error;
      await new Promise((resolve) => setTimeout(resolve, wait));
    }
  }
};

/**
 * The database goes first: while another tab has it open it stays, and nothing else may be lost then.
 * Keys go last: a journal without its key would be lost, a key without a journal is nothing.
 */
const emptyFolder = async (root: FileSystemDirectoryHandle) => {
  const names: string[] = [];
  for await (const name of root.keys()) names.push(name);
  const size = await sizeOf(root).catch(() => 0);
  const database = poolDirectoryName(JOURNAL_FILE_NAME);
  const turn = (name: string) => (name === database ? 0 : KEY_FILES.includes(name) ? 2 : 1);
  names.sort((one, other) => turn(one) - turn(other));
  for (const name of names) await removeWhenFree(root, name);
  await attempt(
    () => countDeleted(size + REPLACED_KEY_FILES),
    'could not have the browser count the room that became free',
  );
};

/** Bytes for key files that were replaced: the browser's count lacks them, too (`countDeleted`). */
const REPLACED_KEY_FILES = 2 ** 20;

const sizeOf = async (found: FileSystemHandle): Promise<number> => {
  if (found instanceof FileSystemFileHandle) return (await found.getFile()).size;
  const sizes: Promise<number>[] = [];
  for await (const part of (found as FileSystemDirectoryHandle).values()) sizes.push(sizeOf(part));
  return (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
};

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve) => {
    const request = indexedDB.deleteDatabase(name);
    request.onsuccess = () => resolve();
    request.onerror = () => resolve();
    request.onblocked = () => resolve();
  });

/** The offline copy of the app itself stays. */
export const clearBrowserStorage = async () => {
  localStorage.clear();
  sessionStorage.clear();
  const databases = (await indexedDB.databases?.()) ?? [];
  await Promise.all(databases.flatMap(({ name }) => (name ? [deleteDatabase(name)] : [])));
  if (!('caches' in globalThis)) return;
  const names = (await caches.keys()).filter((name) => !name.startsWith(SHELL_CACHE_PREFIX));
  await Promise.all(names.map((name) => caches.delete(name)));
};
