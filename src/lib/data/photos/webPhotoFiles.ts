/** The raw files on the web, in a folder of the browser's private file area. */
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

  const writeAll = async (handle: FileSystemFileHandle, bytes: Uint8Array) => {
    const stream = await handle.createWritable();
    try {
      await stream.write(bytes as Uint8Array<ArrayBuffer>);
      await stream.close();
    } catch (error) {
      await stream.abort().catch(() => undefined);
      throw error;
    }
  };

  /** A stream writes aside: after a failure a file holds what it held before, a new one nothing. */
  const removeIfEmpty = async (from: FileSystemDirectoryHandle, file: FileSystemFileHandle) => {
    if ((await file.getFile()).size === 0) await from.removeEntry(file.name);
  };

  return {
    async write(name, bytes) {
      const target = await folder();
      const file = await target.getFileHandle(name, { create: true });
      try {
        await writeAll(file, bytes);
      } catch (error) {
        await removeIfEmpty(target, file).catch(() => undefined);
        throw error;
      }
    },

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

    remove: async (name) => void (await noneIfMissing((await folder()).removeEntry(name))),

    async list() {
      const names: string[] = [];
      for await (const name of (await folder()).keys()) names.push(name);
      return names;
    },
  };
};
