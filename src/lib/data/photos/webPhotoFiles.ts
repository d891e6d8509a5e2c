/** The raw files on the web, in a folder of the browser's private file area. */
import { removeFile, replaceFile } from '../files/replaceFile.ts';
import { isNotFound } from '../sqlite/storageProbes.ts';
import type { PhotoStore } from './photoStore.ts';

export const PHOTOS_DIRECTORY = 'photos';

const noneIfMissing = async <Value>(work: Promise<Value>) => {
  try {
    return await work;
  } catch (error) {
    if (isNotFound(error)) return undefined;
    throw error;
  }
};

export const webPhotoFiles = (directory = PHOTOS_DIRECTORY): PhotoStore => {
  const folder = async () =>
    (await navigator.storage.getDirectory()).getDirectoryHandle(directory, { create: true });

  const readFile = async (name: string, from: FileSystemDirectoryHandle) =>
    noneIfMissing(from.getFileHandle(name).then((handle) => handle.getFile()));
  const readBytes = async (name: string, from: FileSystemDirectoryHandle) => {
    const file = await readFile(name, from);
    return file && new Uint8Array(await file.arrayBuffer());
  };

  /** After a failure an older file is still whole, but a new one may stay behind, empty. */
  const removeIfEmpty = async (name: string) => {
    const from = await folder();
    if ((await readFile(name, from))?.size === 0) await from.removeEntry(name);
  };

  const write = async (name: string, bytes: Uint8Array) => {
    try {
      await replaceFile(`${directory}/${name}`, (draft) => draft.write(bytes));
    } catch (error) {
      await removeIfEmpty(name).catch(() => undefined);
      throw error;
    }
  };

  return {
    /** A second try: some browsers close a file in the middle of a write (December 2026). */
    write: (name, bytes) =>
      write(name, bytes).catch((error: Error) => {
        if (error.name !== 'InvalidStateError') throw error;
        return write(name, bytes);
      }),

    read: async (name) => readBytes(name, await folder()),

    async readMany(names) {
      if (names.length === 0) return [];
      const from = await folder();
      return Promise.all(names.map((name) => readBytes(name, from)));
    },

    size: async (name) => (await readFile(name, await folder()))?.size,

    async sizeMany(names) {
      if (names.length === 0) return [];
      const from = await folder();
      return Promise.all(names.map(async (name) => (await readFile(name, from))?.size));
    },

    remove: async (name) => void (await noneIfMissing(removeFile(`${directory}/${name}`))),

    async list() {
      const names: string[] = [];
      for await (const name of (await folder()).keys()) names.push(name);
      return names;
    },
  };
};
