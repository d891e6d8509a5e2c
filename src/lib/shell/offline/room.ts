/**
 * Browsers don't say how much room there is, but a database refuses what is too large. A cache that finds
 * the device full is worse: Chromium may then delete all that the app has stored, the open journal among it
 * (seen in Chromium, December 2026). So every write to a cache is tried in a database first.
 */
const NAME = 'tavelind-room';
const STORE = 'room';
/** For what a cache stores beside the files. */
const ROOM_FOR_NOTES = 2 ** 18;
/** The most random bytes that the browser gives at once. */
const RANDOM_BYTES = 2 ** 16;

const settled = <Value>(request: IDBRequest<Value>) =>
  new Promise<Value>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Random, since regular bytes would be stored in less room. */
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
  // A worker that was ended halfway has left its database behind.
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
