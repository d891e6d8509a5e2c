/**
 * Browsers don't say how much room there is, but refuse what is too large. Once a cache finds the device
 * full, though, Chromium may delete all that the app has stored, the open journal among it. So every
 * write to a cache is tried in a database first.
 */
const NAME = 'tavelind-room';
const STORE = 'room';
/** What a cache notes beside the files takes some, too. */
const ROOM_FOR_NOTES = 2 ** 18;
/** As much as the browser gives at once. */
const RANDOM_BYTES = 2 ** 16;

const settled = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Anything more regular would be stored in less room. */
const noise = (size: number) => {
  const bytes = new Uint8Array(size);
  for (let start = 0; start < size; start += RANDOM_BYTES) {
    crypto.getRandomValues(bytes.subarray(start, start + RANDOM_BYTES));
  }
  return bytes;
};

const fill = (database: IDBDatabase, size: number) =>
  new Promise<void>((resolve, reject) => {
    const transaction = database.transaction(STORE, 'readwrite');
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
    transaction.objectStore(STORE).put(noise(size), 0);
  });

export const assertRoomFor = async (size: number) => {
  // A worker that was ended halfway has left one.
  await settled(indexedDB.deleteDatabase(NAME));
  const opening = indexedDB.open(NAME);
  opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
  const database = await settled(opening);
  try {
    await fill(database, size + ROOM_FOR_NOTES);
  } finally {
    database.close();
    await settled(indexedDB.deleteDatabase(NAME));
  }
};
