/**
 * Writes files of the browser's private file area. What stood there is whole until the new file is,
 * wherever the write is cut short.
 */

/** As much of the browser's own stream as is used here. */
export interface FileDraft {
  write(data: string | Uint8Array): Promise<void>;
  truncate(size: number): Promise<void>;
  /** Only now the file takes its place. */
  close(): Promise<void>;
  abort(): Promise<void>;
}

/** Holds what a worker is writing. */
export const DRAFTS_FOLDER = 'unfinished';
/** Shared by those who write there: the sweep needs it alone. */
export const DRAFTS_LOCK = 'tavelind-unfinished-files';

/**
 * Once a page's own stream finds the device full, Chromium may delete all that the app has stored, the
 * open journal among it. What a worker writes it only refuses. Safari before 26 has no such stream.
 */
const pageMayWrite = () => pageCanWrite() && !('storageBuckets' in navigator);
const pageCanWrite = () => 'createWritable' in FileSystemFileHandle.prototype;

type OpenDraft = (folder: FileSystemDirectoryHandle, name: string) => Promise<FileDraft>;

const openInPage: OpenDraft = async (folder, name) => {
  const file = await folder.getFileHandle(name, { create: true });
  return (await file.createWritable()) as FileDraft;
};

const openInWorker: OpenDraft = async (folder, name) => {
  const { openDraftInWorker } = await import('./workerDraft.ts');
  return openDraftInWorker(folder, name);
};

/** The file takes its place once `fill` is done, and doesn't if that fails. */
export const replaceFile = async (
  folder: FileSystemDirectoryHandle,
  name: string,
  fill: (draft: FileDraft) => Promise<unknown>,
) => {
  const replace = async (open: OpenDraft) => {
    const draft = await open(folder, name);
    try {
      await fill(draft);
      await draft.close();
    } catch (error) {
      await draft.abort().catch(() => undefined);
      throw error;
    }
  };
  if (pageMayWrite()) return replace(openInPage);
  try {
    await replace(openInWorker);
  } catch (error) {
    // Some builds of Chromium 122 and 123 move no file at all.
    if ((error as Error).name !== 'NotAllowedError' || !pageCanWrite()) throw error;
    await replace(openInPage);
  }
};

/**
 * Chromium takes what is deleted off the room that the app is said to use, but never adds what a worker
 * has written. Below nothing it says 4 GB from its next start on: a small device then lets nothing be
 * written any more, and on others the app looks like the one to delete. An emptied file takes nothing off.
 */
export const removeFile = async (folder: FileSystemDirectoryHandle, name: string) => {
  if (!pageMayWrite()) {
    await import('./workerDraft.ts')
      .then(({ emptyInWorker }) => emptyInWorker(folder, name))
      .catch(() => undefined);
  }
  await folder.removeEntry(name);
};

/** More at once, and a small device would have no room for it. */
const COUNTED_AT_ONCE = 2 ** 26;

/**
 * Has Chromium count again what it took off for files that were deleted without being emptied. The room
 * is only named, not written to. Where nothing else is left: a full device could cost that.
 */
export const countDeleted = async (size: number) => {
  if (pageMayWrite() || !pageCanWrite()) return;
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(DRAFTS_FOLDER, { create: true });
  for (let left = size; left > 0; left -= COUNTED_AT_ONCE) {
    const draft = await openInPage(folder, 'counted');
    await draft.truncate(Math.min(left, COUNTED_AT_ONCE));
    await draft.close();
    await removeFile(folder, 'counted');
  }
  await root.removeEntry(DRAFTS_FOLDER);
};

const COUNTED_FOLDER = 'counted';
const COUNTED_NAMES = Array.from({ length: 100 }, (_, index) => String(index).padEnd(250, '-'));

/**
 * A key file that is replaced is taken off the same count, and can't be emptied first: a dozen changes
 * of the lock brought a small journal below nothing. Chromium counts names, too, so those of some empty
 * files make up for about two hundred. For a device with room left: on a full one, files are out of
 * reach until the next start once a name finds no place.
 */
export const countInAdvance = async () => {
  if (pageMayWrite() || !pageCanWrite()) return;
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(COUNTED_FOLDER, { create: true });
  const isDone = await folder.getFileHandle(COUNTED_NAMES.at(-1)!).catch(() => false);
  if (isDone) return;
  for (const name of COUNTED_NAMES) await folder.getFileHandle(name, { create: true });
};

/** Removes what a write has left that was cut short, also one from before the browser's update. */
export const sweepDrafts = () =>
  navigator.locks.request(DRAFTS_LOCK, { ifAvailable: true }, async (alone) => {
    if (!alone) return;
    const root = await navigator.storage.getDirectory();
    try {
      const names: string[] = [];
      const folder = await root.getDirectoryHandle(DRAFTS_FOLDER);
      for await (const name of folder.keys()) names.push(name);
      for (const name of names) await removeFile(folder, name);
      await root.removeEntry(DRAFTS_FOLDER, { recursive: true });
    } catch (error) {
      if ((error as Error).name !== 'NotFoundError') throw error;
    }
  });
