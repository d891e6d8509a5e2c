/** Media files in memory, for tests. */
import type { PhotoStore } from './photoStore.ts';

export const makeMemoryPhotoStore = (): PhotoStore & { names(): string[] } => {
  const files = new Map<string, Uint8Array>();
  return {
    // Copied here and again in read, since callers may free their bytes: encryptingPhotoStore does
    // so with the sealed ones after each write and each opening.
    write: async (name, bytes) => void files.set(name, bytes.slice()),
    read: async (name) => files.get(name)?.slice(),
    size: async (name) => files.get(name)?.length,
    remove: async (name) => void files.delete(name),
    list: async () => [...files.keys()],
    names: () => [...files.keys()].sort(),
  };
};
