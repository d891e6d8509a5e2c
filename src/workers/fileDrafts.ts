/**
 * Writes files of the private file area for the page. Each begins in a folder for unfinished files, and is
 * moved to its place in one step once it is whole, also onto an older file.
 */
import { DRAFTS_FOLDER, DRAFTS_LOCK, locateFile } from '#lib/data/files/replaceFile.ts';
import type { DraftReply, DraftRequest } from '#lib/data/files/workerDraft.ts';

interface OpenFile {
  write(bytes: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}

type WorkerFile = FileSystemFileHandle & {
  createSyncAccessHandle(): Promise<OpenFile>;
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
};

/** Keeps `sweepDrafts` away until the function that this gives is called. */
const holdDrafts = () =>
  new Promise<() => void>((held, refused) => {
    const hold = () => new Promise<void>((release) => held(release));
    navigator.locks.request(DRAFTS_LOCK, { mode: 'shared' }, hold).catch(refused);
  });

const takeFolder = async () => {
  const letGo = await holdDrafts();
  try {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle(DRAFTS_FOLDER, { create: true });
    return { folder, letGo };
  } catch (error) {
    letGo();
    throw error;
  }
};

/** Taken once for all files that are written at the same time: a restore writes thousands. */
let taken: ReturnType<typeof takeFolder> | undefined;

const openDraft = async (name: string) => {
  const { folder } = await (taken ??= takeFolder());
  const file = (await folder.getFileHandle(name, { create: true })) as WorkerFile;
  const open = await file.createSyncAccessHandle();
  return { folder, file, open, end: 0 };
};

const drafts = new Map<string, ReturnType<typeof openDraft>>();

const endDraft = (name: string) => {
  drafts.delete(name);
  if (drafts.size > 0) return;
  taken?.then(({ letGo }) => letGo()).catch(() => undefined);
  taken = undefined;
};

const empty = async (folder: FileSystemDirectoryHandle, name: string) => {
  const file = (await folder.getFileHandle(name)) as WorkerFile;
  const open = await file.createSyncAccessHandle();
  try {
    open.truncate(0);
  } finally {
    // Otherwise the file can't be deleted.
    open.close();
  }
};

const run = async (request: DraftRequest) => {
  if (request.step === 'empty') {
    const { folder, name } = await locateFile(request.path);
    return empty(folder, name);
  }
  const { draft: name } = request;
  const opening = drafts.get(name) ?? openDraft(name);
  drafts.set(name, opening);
  // Also a draft that never opened.
  if (request.step === 'discard') endDraft(name);
  const draft = await opening;

  switch (request.step) {
    case 'write': {
      const written = draft.open.write(request.bytes, { at: draft.end });
      draft.end += written;
      if (written === request.bytes.length) return;
      throw new DOMException('no room for the whole file', 'QuotaExceededError');
    }
    case 'truncate':
      return draft.open.truncate(request.size);
    case 'place': {
      draft.open.flush();
      draft.open.close();
      const place = await locateFile(request.path);
      await draft.file.move(place.folder, place.name);
      return endDraft(name);
    }
    case 'discard':
      draft.open.close();
      await empty(draft.folder, name).catch(() => undefined);
      await draft.folder.removeEntry(name);
  }
};

addEventListener('message', async ({ data }: MessageEvent<DraftRequest>) => {
  const answer = (reply: DraftReply) => postMessage(reply);
  try {
    await run(data);
    answer({ id: data.id });
  } catch (error) {
    const { name, message } = error as Error;
    answer({ id: data.id, error: { name, message } });
  }
});
