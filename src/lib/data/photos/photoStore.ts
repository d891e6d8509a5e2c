/** Photos, recordings, videos and documents: files beside the journal, sealed with its key. */
import { isNative } from '#lib/native/platform.ts';
import {
  importSealingKey,
  openSealedBytes,
  SEALED_OVERHEAD_BYTES,
  sealBytes,
} from '../rules/sealedBytes.ts';
import { freeBytes } from '../rules/freeBytes.ts';
import { nativePhotoFiles } from './nativeBridge.ts';
import { requestOrphanSweepRetry } from './sweepStamps.ts';
import { webPhotoFiles } from './webPhotoFiles.ts';

export interface PhotoStore {
  write(name: string, bytes: Uint8Array): Promise<void>;
  /** The bytes are the caller's own, who may free them. */
  read(name: string): Promise<Uint8Array | undefined>;
  readMany?(names: readonly string[]): Promise<(Uint8Array | undefined)[]>;
  /** In bytes, as they were written. */
  size(name: string): Promise<number | undefined>;
  sizeMany?(names: readonly string[]): Promise<(number | undefined)[]>;
  remove(name: string): Promise<void>;
  list(): Promise<string[]>;
}

/** The names of the files that running backups still have to read. */
const listed = new Set<ReadonlySet<string>>();

/**
 * Keeps these files until the function that this gives is called: a backup fails when a file that it has
 * listed is gone. Files that are removed meanwhile wait for the next sweep.
 */
export const keepFilesForBackup = (names: readonly string[]) => {
  const wanted = new Set(names);
  listed.add(wanted);
  return () => void listed.delete(wanted);
};

const sealedFiles = () => (isNative() ? nativePhotoFiles() : webPhotoFiles());

export const createPhotoStore = (dataKey: Uint8Array): PhotoStore =>
  encryptingPhotoStore(sealedFiles(), dataKey);

/** Without a key: whether any are there can be seen before the journal is open. */
export const photoFileNames = () => sealedFiles().list();

/** The file's name is sealed in with it, so that one file cannot be passed off as another. */
export const encryptingPhotoStore = (raw: PhotoStore, dataKey: Uint8Array) => {
  // Imported once: a write that waits through a lock still has this key.
  const key = importSealingKey(dataKey);
  const nameBytes = (name: string) => new TextEncoder().encode(name);
  const open = async (name: string, sealed: Uint8Array | undefined) => {
    if (!sealed) return undefined;
    const bytes = await openSealedBytes(await key, sealed, nameBytes(name));
    freeBytes(sealed);
    return bytes;
  };
  const plainSize = (size: number | undefined) =>
    size === undefined ? undefined : size - SEALED_OVERHEAD_BYTES;

  const read = async (name: string) => open(name, await raw.read(name));
  const size = async (name: string) => plainSize(await raw.size(name));

  return {
    read,
    size,
    async write(name: string, bytes: Uint8Array) {
      const sealed = await sealBytes(await key, bytes, nameBytes(name));
      await raw.write(name, sealed);
      freeBytes(sealed);
    },
    async remove(name: string) {
      const isWanted = [...listed].some((names) => names.has(name));
      if (isWanted) requestOrphanSweepRetry();
      else await raw.remove(name);
    },
    list: () => raw.list(),

    async readMany(names: readonly string[]) {
      if (names.length === 0) return [];
      if (!raw.readMany) return Promise.all(names.map(read));
      const sealed = await raw.readMany(names);
      return Promise.all(sealed.map((bytes, index) => open(names[index], bytes)));
    },

    async sizeMany(names: readonly string[]) {
      if (names.length === 0) return [];
      if (!raw.sizeMany) return Promise.all(names.map(size));
      return (await raw.sizeMany(names)).map(plainSize);
    },
  } satisfies PhotoStore;
};
