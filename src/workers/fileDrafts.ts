/**
 * Writes files of the private file area for pages that leave it to a worker: each in a folder of its
 * own, from where it is moved to its place in one step, also onto the file that stood there.
 */
import { DRAFTS_FOLDER, DRAFTS_LOCK } from '#lib/data/files/replaceFile.ts';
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

/** Keeps the sweep away until it is let go of. */
const holdDrafts = () =>
  new Promise<() => void>((held, refused) => {
    const hold = () => new Promise<void>((release) => held(release));
    navigator.locks.request(DRAFTS_LOCK, { mode: 'shared' }, hold).catch(refused);
  });

const openDraft = async (name: string) => {
  const letGo = await holdDrafts();
  try {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle(DRAFTS_FOLDER, { create: true });
    const file = (await folder.getFileHandle(name, { create: true })) as WorkerFile;
    const open = await file.createSyncAccessHandle();
    return { folder, file, open, letGo, end: 0 };
  } catch (error) {
    letGo();
    throw error;
  }
};

const findFolder = async (path: readonly string[]) => {
  let folder = await navigator.storage.getDirectory();
  for (const part of path) folder = await folder.getDirectoryHandle(part);
  return folder;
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

const drafts = new Map<string, ReturnType<typeof openDraft>>();

const run = async (request: DraftRequest) => {
  if (request.step === 'empty') return empty(await findFolder(request.path), request.name);
  const { draft: name } = request;
  const opening = drafts.get(name) ?? openDraft(name);
  drafts.set(name, opening);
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
      await draft.file.move(await findFolder(request.path), request.name);
      drafts.delete(name);
      return draft.letGo();
    }
    case 'discard':
      drafts.delete(name);
      draft.open.close();
      draft.letGo();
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
