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

/** The folder of files that a worker is still writing. */
export const DRAFTS_FOLDER = 'unfinished';
/** Writers share this lock; `sweepDrafts` needs it alone. */
export const DRAFTS_LOCK = 'tavelind-unfinished-files';

/**
 * When a page's stream finds the device full, Chromium may delete all that the app has stored, also the
 * open journal (seen in December 2026). A worker's write just fails there. Safari before 26 has no stream.
 */
const pageMayWrite = () => pageCanWrite() && !isChromium();
const pageCanWrite = () => 'createWritable' in FileSystemFileHandle.prototype;
export const isChromium = () => 'storageBuckets' in navigator;

type OpenDraft = (path: string) => Promise<FileDraft>;

/** Finds the folder of a file, and makes it where there is none. */
export const locateFile = async (path: string) => {
  const folders = path.split('/');
  const name = folders.pop()!;
  let folder = await navigator.storage.getDirectory();
  for (const part of folders) folder = await folder.getDirectoryHandle(part, { create: true });
  return { folder, name };
};

export const openInPage: OpenDraft = async (path) => {
  const { folder, name } = await locateFile(path);
  const file = await folder.getFileHandle(name, { create: true });
  return (await file.createWritable()) as FileDraft;
};

const openInWorker: OpenDraft = async (path) => {
  const { openDraftInWorker } = await import('./workerDraft.ts');
  return openDraftInWorker(path);
};

/** The file takes its place once `fill` is done, and doesn't if that fails. */
export const replaceFile = async (path: string, fill: (draft: FileDraft) => Promise<unknown>) => {
  const replace = async (open: OpenDraft) => {
    const draft = await open(path);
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
 * Chromium counts how much room the app uses. It subtracts each deleted file, but never adds what a worker
 * has written. Once the count is below zero, the app seems to use 4 GB from the browser's next start on:
 * small devices then refuse every write, and others may delete the app's data first. So a file is emptied
 * before it goes: then there is nothing to subtract (seen in Chromium 150).
 */
export const removeFile = async (path: string) => {
  if (!pageMayWrite()) {
    await import('./workerDraft.ts')
      .then(({ emptyInWorker }) => emptyInWorker(path))
      .catch(() => undefined);
  }
  const { folder, name } = await locateFile(path);
  await folder.removeEntry(name);
};

/** Removes the drafts of writes that were cut short. */
export const sweepDrafts = () =>
  navigator.locks.request(DRAFTS_LOCK, { ifAvailable: true }, async (alone) => {
    if (!alone) return;
    const root = await navigator.storage.getDirectory();
    try {
      const names: string[] = [];
      const folder = await root.getDirectoryHandle(DRAFTS_FOLDER);
      for await (const name of folder.keys()) names.push(name);
      for (const name of names) await removeFile(`${DRAFTS_FOLDER}/${name}`);
      await root.removeEntry(DRAFTS_FOLDER, { recursive: true });
    } catch (error) {
      if ((error as Error).name !== 'NotFoundError') throw error;
    }
  });
