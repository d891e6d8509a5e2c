/**
 * Keys that the browser made and keeps. No script can read them out, but they lie readable among the
 * browser's own files: a copy of the whole profile has them, too.
 */
import { withSpareRoom } from '#lib/data/journal/journalStorage.ts';

const DATABASE = 'tavelind-device-key';
const STORE = 'keys';

export class DeviceBoundKeyUnavailableError extends Error {
  override readonly name = 'DeviceBoundKeyUnavailableError';
}

/** On a full device it opens only once the journal has given up some room. */
const openDatabase = () => withSpareRoom(tryToOpen);

const tryToOpen = () =>
  new Promise<IDBDatabase>((resolve, reject) => {
    if (!globalThis.indexedDB) {
      throw new DeviceBoundKeyUnavailableError(
        'this browser cannot keep a device-bound journal key',
      );
    }
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => {
      if (!request.result.objectStoreNames.contains(STORE)) request.result.createObjectStore(STORE);
    };
    request.onsuccess = () => {
      const database = request.result;
      database.onversionchange = () => database.close();
      resolve(database);
    };
    request.onerror = () =>
      reject(request.error ?? new Error('could not open the device-key database'));
  });

/**
 * For the start, before anything is written. A write on a full device can leave the browser unable to find
 * the journal's files (seen in Chromium, December 2026).
 */
export const makeRoomOnFullDevice = async () => {
  try {
    (await openDatabase()).close();
  } catch {
    // What needs the keys, or room, will say so.
  }
};

const inStore = async <Value>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<Value>,
  options?: IDBTransactionOptions,
): Promise<Value> => {
  const database = await openDatabase();
  try {
    return await new Promise<Value>((resolve, reject) => {
      const transaction = database.transaction(STORE, mode, options);
      const request = ask(transaction.objectStore(STORE));
      request.onerror = () =>
        reject(request.error ?? new Error('the browser key-store request failed'));
      const failed = () =>
        reject(transaction.error ?? new Error('the browser key-store transaction failed'));
      transaction.onabort = failed;
      transaction.onerror = failed;
      transaction.oncomplete = () => resolve(request.result);
    });
  } finally {
    database.close();
  }
};

export interface DeviceKeyRecord<Value> {
  load(): Promise<Value | null>;
  save(value: Value): Promise<void>;
  remove(): Promise<void>;
}

export const deviceKeyRecord = <Value = CryptoKey>(name: string): DeviceKeyRecord<Value> => ({
  load: async () => ((await inStore('readonly', (store) => store.get(name))) as Value) ?? null,
  // The key must be on the disk before the file that needs it, also if the power fails in between.
  save: async (value) =>
    void (await inStore('readwrite', (store) => store.put(value, name), { durability: 'strict' })),
  remove: async () => void (await inStore('readwrite', (store) => store.delete(name))),
});

export const deleteDeviceKeyDatabase = () =>
  new Promise<void>((resolve, reject) => {
    if (!globalThis.indexedDB) return resolve();
    const request = indexedDB.deleteDatabase(DATABASE);
    request.onsuccess = () => resolve();
    request.onerror = () => reject(request.error);
  });
