/** Reads pictures for the screens: all that are asked for while one is drawn, in one go. */
import { thumbnailFileName } from './fileNames.ts';
import type { PhotoStore } from './photoStore.ts';

type Bytes = Uint8Array | undefined;

interface Waiting {
  resolve(bytes: Bytes): void;
  reject(error: unknown): void;
}

let active: PhotoStore | undefined;
/**
 * Callers by file name, in the order in which the names were first asked for.
 */
let batch = new Map<string, Waiting[]>();

export const setActivePhotoStore = (store: PhotoStore | undefined) => {
  active = store;
};

export const readPhotoFileDirect = async (name: string) => active?.read(name);

export const readPhotoFile = (name: string): Promise<Bytes> =>
  new Promise((resolve, reject) => {
    // Only the first request of a batch queues the flush; later ones in the same run join it.
    if (batch.size === 0) queueMicrotask(flush);
    batch.set(name, [...(batch.get(name) ?? []), { resolve, reject }]);
  });

export const readPhotoThumbnail = (fileName: string) => readPhotoFile(thumbnailFileName(fileName));

const flush = () => {
  const wanted = [...batch];
  // Replaced before any reading starts, so that a request made from now on begins a batch with its
  // own flush.
  batch = new Map();
  const store = active;
  if (store) void readAll(store, wanted);
  else wanted.forEach(([, callers]) => callers.forEach(({ resolve }) => resolve(undefined)));
};

const readAll = async (store: PhotoStore, wanted: [string, Waiting[]][]) => {
  const names = wanted.map(([name]) => name);
  // Undefined if the store has no readMany or if it fails; each file is then read singly.
  const together = await store.readMany?.(names).catch(() => undefined);
  wanted.forEach(([name, callers], index) => {
    // One damaged file must not take the others along.
    const reading = together ? Promise.resolve(together[index]) : store.read(name);
    // Callers of one name share a single read and receive the same array.
    callers.forEach(({ resolve, reject }) => reading.then(resolve, reject));
  });
};
