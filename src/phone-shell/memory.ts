/** What the emulated phone remembers across reloads, apart from all that the app itself stores. */

export interface ShellMemory {
  /** Tells this run of the app from those before it. */
  readonly run: string;
  get<Value>(key: string): Promise<Value | undefined>;
  set(key: string, value: unknown): Promise<void>;
  delete(key: string): Promise<void>;
}

const storeName = 'values';

const settled = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Opens the memory; calls made before it is ready wait for it. */
export const openShellMemory = (name = 'emulated-phone'): ShellMemory => {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => request.result.createObjectStore(storeName);
  const opened = settled(request);

  const store = async (mode: IDBTransactionMode) =>
    (await opened).transaction(storeName, mode).objectStore(storeName);

  return {
    run: crypto.randomUUID(),
    get: async (key) => settled((await store('readonly')).get(key)),
    async set(key, value) {
      await settled((await store('readwrite')).put(value, key));
    },
    async delete(key) {
      await settled((await store('readwrite')).delete(key));
    },
  };
};
