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
const pageMayWrite = () => pageCanWrite() && !isChromium();
const pageCanWrite = () => 'createWritable' in FileSystemFileHandle.prototype;
export const isChromium = () => 'storageBuckets' in navigator;

type OpenDraft = (folder: FileSystemDirectoryHandle, name: string) => Promise<FileDraft>;

export const openInPage: OpenDraft = async (folder, name) => {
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
