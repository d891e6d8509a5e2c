/** The page's end of a draft that a worker writes, for browsers whose pages can't, or had better not. */
import { startWorker } from '../../../boot/startWorker.ts';
import draftsWorker from '../../../workers/fileDrafts.ts?worker&url';
import type { FileDraft } from './replaceFile.ts';

type DraftStep =
  | { readonly step: 'write'; readonly bytes: Uint8Array }
  | { readonly step: 'truncate'; readonly size: number }
  /** The folders from the root to the file's own, and its name. */
  | { readonly step: 'place'; readonly path: readonly string[]; readonly name: string }
  | { readonly step: 'discard' }
  | { readonly step: 'empty'; readonly path: readonly string[]; readonly name: string };

export type DraftRequest = DraftStep & { readonly id: number; readonly draft: string };

export interface DraftReply {
  readonly id: number;
  readonly error?: { readonly name: string; readonly message: string };
}

interface Waiting {
  resolve(): void;
  reject(error: Error): void;
}

let worker: Worker | undefined;
let lastId = 0;
const waiting = new Map<number, Waiting>();

const settle = ({ id, error }: DraftReply) => {
  const request = waiting.get(id);
  waiting.delete(id);
  if (error) request?.reject(new DOMException(error.message, error.name));
  else request?.resolve();
};

const startDrafts = () => {
  const started = startWorker(draftsWorker);
  const stop = (error: DraftReply['error']) => {
    started.terminate();
    worker = undefined;
    for (const id of [...waiting.keys()]) settle({ id, error });
  };
  started.onmessage = ({ data }: MessageEvent<DraftReply>) => {
    // The browser has closed the files under it: only a new worker can open any.
    if (data.error?.name === 'InvalidStateError') stop(data.error);
    else settle(data);
  };
  started.onerror = (event) => {
    event.preventDefault();
    const message = `the worker that writes files stopped: ${event.message || 'no message'}`;
    stop({ name: 'AbortError', message });
  };
  return started;
};

const ask = (draft: string, step: DraftStep) =>
  new Promise<void>((resolve, reject) => {
    const id = (lastId += 1);
    waiting.set(id, { resolve, reject });
    worker ??= startDrafts();
    worker.postMessage({ id, draft, ...step } satisfies DraftRequest);
  });

/** Safari can't send a folder to a worker. */
const pathTo = async (folder: FileSystemDirectoryHandle) => {
  const path = await (await navigator.storage.getDirectory()).resolve(folder);
  if (!path) throw new DOMException('no folder of the private file area', 'NotFoundError');
  return path;
};

export const emptyInWorker = async (folder: FileSystemDirectoryHandle, name: string) =>
  ask(crypto.randomUUID(), { step: 'empty', path: await pathTo(folder), name });

export const openDraftInWorker = async (
  folder: FileSystemDirectoryHandle,
  name: string,
): Promise<FileDraft> => {
  const path = await pathTo(folder);
  const draft = crypto.randomUUID();
  return {
    write(data) {
      const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
      return ask(draft, { step: 'write', bytes });
    },
    truncate: (size) => ask(draft, { step: 'truncate', size }),
    close: () => ask(draft, { step: 'place', path, name }),
    abort: () => ask(draft, { step: 'discard' }),
  };
};
