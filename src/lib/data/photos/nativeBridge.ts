/** The raw files inside the phone shell, in a folder of the app's own storage. */
import { nativeFileAddress } from '#lib/native/fileAddress.ts';
import { registerNativePlugin } from '#lib/native/registry.ts';
import { encodeBase64 } from '../rules/base64.ts';
import { writeThroughPhotoChannel, PhotoChannelTimeoutError } from './photoWriteChannel.ts';
import type { PhotoStore } from './photoStore.ts';

interface PhotosPlugin {
  directoryPath(options: { directory: string }): Promise<{ path: string }>;
  writeFile(options: { name: string; base64: string; directory: string }): Promise<void>;
  sizeFile(options: { name: string; directory: string }): Promise<{ size: number | null }>;
  sizeFiles(options: {
    names: readonly string[];
    directory: string;
  }): Promise<{ sizes: (number | null)[] }>;
  removeFile(options: { name: string; directory: string }): Promise<void>;
  listFiles(options: { directory: string }): Promise<{ names: string[] }>;
  removeDirectory(options: { directory: string }): Promise<void>;
}

interface PickedVideo {
  readonly token?: string | null;
  /** The shell has kept only the first minute. */
  readonly trimmed?: boolean;
}

/** What the person picks stays with the shell; a token stands for each file, to be read once. */
interface PhotoPickers {
  pickImages(options: { multiple: boolean }): Promise<{ tokens: string[] }>;
  captureImage(): Promise<{ token?: string | null }>;
  pickDocument(): Promise<{ token?: string | null }>;
  captureVideo(): Promise<PickedVideo>;
  pickVideo(): Promise<PickedVideo>;
  /** Files that another app has shared with this one. */
  takeShared(): Promise<{ tokens: string[] }>;
  readPickedChunk(options: { token: string }): Promise<{ base64: string; done: boolean }>;
  /** Lets a token be read once more, from its start. */
  reopenPicked(options: { token: string }): Promise<{ reopened: boolean }>;
}

const photos = registerNativePlugin<PhotosPlugin & PhotoPickers>('data/photos/nativeBridge');

export const nativePhotos: PhotoPickers = photos;

/** Removes the whole folder, for an erase of the journal. */
export const deleteNativePhotos = () => photos.removeDirectory({ directory: 'photos' });

export const nativePhotoFiles = (directory = 'photos'): PhotoStore => {
  let location: Promise<string> | undefined;
  const locate = () => {
    location ??= photos.directoryPath({ directory }).then(({ path }) => nativeFileAddress(path));
    location.catch(() => (location = undefined));
    return location;
  };

  const read = async (name: string) => {
    const response = await fetch(`${await locate()}/${encodeURIComponent(name)}`);
    return response.ok ? new Uint8Array(await response.arrayBuffer()) : undefined;
  };

  return {
    async write(name, bytes) {
      try {
        const throughChannel = writeThroughPhotoChannel(name, directory, bytes);
        if (throughChannel) return await throughChannel;
      } catch (error) {
        if (!(error instanceof PhotoChannelTimeoutError)) throw error;
      }
      await photos.writeFile({ name, base64: encodeBase64(bytes), directory });
    },

    read,
    readMany: (names) => Promise.all(names.map(read)),
    size: async (name) => (await photos.sizeFile({ name, directory })).size ?? undefined,

    async sizeMany(names) {
      if (names.length === 0) return [];
      const { sizes } = await photos.sizeFiles({ names, directory });
      return sizes.map((size) => size ?? undefined);
    },

    remove: (name) => photos.removeFile({ name, directory }),
    list: async () => (await photos.listFiles({ directory })).names,
  };
};
