/** Has a worker write a file, for browsers whose pages can't, or where it is dangerous (`replaceFile.ts`). */
import { startWorker } from '../../../boot/startWorker.ts';
import draftsWorker from '../../../workers/fileDrafts.ts?worker&url';
import type { FileDraft } from './replaceFile.ts';

/**
 * What the worker can be asked to do. Only 'place' and 'empty' carry a path.
 */
type DraftStep =
  | { readonly step: 'write'; readonly bytes: Uint8Array }
  | { readonly step: 'truncate'; readonly size: number }
  | { readonly step: 'place'; readonly path: string }
  | { readonly step: 'discard' }
  | { readonly step: 'empty'; readonly path: string };

/**
 * `id` pairs a reply with its request; `draft` ties together the steps of one file.
 */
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

/**
 * The error keeps its name on the way, as `replaceFile` decides by 'NotAllowedError' whether the
 * page should try instead. A reply that nobody waits for is ignored.
 */
const settle = ({ id, error }: DraftReply) => {
  const request = waiting.get(id);
  waiting.delete(id);
  if (error) request?.reject(new DOMException(error.message, error.name));
  else request?.resolve();
};

const startDrafts = () => {
  const started = startWorker(draftsWorker);
  // Fails every waiting request, whichever draft it belongs to, since no reply will come any more.
  // `worker` is cleared so that the next `ask` starts a new one.
  const stop = (error: DraftReply['error']) => {
    started.terminate();
    worker = undefined;
    for (const id of [...waiting.keys()]) settle({ id, error });
  };
  started.onmessage = ({ data }: MessageEvent<DraftReply>) => {
    // The browser has closed the worker's files: only a new worker can open any.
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

/**
 * The request is noted before it is posted. The worker starts with the first request and then
 * serves all drafts.
 */
const ask = (draft: string, step: DraftStep) =>
  new Promise<void>((resolve, reject) => {
    const id = (lastId += 1);
    waiting.set(id, { resolve, reject });
    worker ??= startDrafts();
    worker.postMessage({ id, draft, ...step } satisfies DraftRequest);
  });

export const emptyInWorker = (path: string) => ask(crypto.randomUUID(), { step: 'empty', path });

/**
 * Nothing is sent yet, so a worker that can't write shows only at the first step. The path goes
 * along with `close` alone; until then the draft is known by its random name.
 */
export const openDraftInWorker = (path: string): FileDraft => {
  const draft = crypto.randomUUID();
  return {
    write(data) {
      const bytes = typeof data === 'string' ? new TextEncoder().encode(data) : data;
      return ask(draft, { step: 'write', bytes });
    },
    truncate: (size) => ask(draft, { step: 'truncate', size }),
    close: () => ask(draft, { step: 'place', path }),
    abort: () => ask(draft, { step: 'discard' }),
  };
};
