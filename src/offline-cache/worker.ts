/**
 * Keeps one release of the app on the device, and answers its pages from there. A newer release is
 * stored beside it and waits until a page asks for it, or until no page is left.
 */
import { SKIP_WAITING } from '../boot/nextRelease.ts';
import { CACHE_PDF_WORKER, isClientRelease } from '#lib/shell/offline/protocol.ts';
import { createShellLedger, type WindowList } from './ledger.ts';
import { respondFromShell } from './respond.ts';
import { shellCacheName, type Shell } from './shell.ts';
import { isReleaseStored, storeFiles, storeRelease } from './store.ts';

/** Put in by the build, from the finished release. */
declare const SHELL_FILES: readonly string[];
declare const PDF_WORKER_FILES: readonly string[];
declare const START_PAGE_MARK: string;

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}
interface Fetch extends WorkerEvent {
  readonly request: Request;
  respondWith(answer: Promise<Response>): void;
}
interface Message extends WorkerEvent {
  readonly data: unknown;
  readonly source: { readonly id?: string; readonly type?: string } | null;
}
/** What this worker uses of its surroundings; the page's types don't know them. */
interface Surroundings {
  readonly clients: WindowList;
  skipWaiting(): Promise<void>;
  addEventListener(type: 'install' | 'activate', listener: (event: WorkerEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: Fetch) => void): void;
  addEventListener(type: 'message', listener: (event: Message) => void): void;
}
const worker = globalThis as unknown as Surroundings;

const shell: Shell = {
  store: caches,
  current: shellCacheName(APP_VERSION),
  origin: location.origin,
  base: location.pathname.replace(/\/[^/]*$/, ''),
};
const ledger = createShellLedger(shell, worker.clients);

const toRequest = (file: string) => new Request(shell.base + file);

const storePdfWorker = async () => {
  const cache = await caches.open(shell.current);
  await storeFiles(cache, PDF_WORKER_FILES.map(toRequest));
};

const storeShell = () => storeRelease(shell, SHELL_FILES.map(toRequest), START_PAGE_MARK);

let refilling: Promise<void> | undefined;
/** Programs that tidy up a computer may delete the stored files, but leave this worker. */
const refill = async () => {
  if (await isReleaseStored(shell)) return;
  await storeShell();
  await ledger.activate();
};

worker.addEventListener('install', (event) => event.waitUntil(storeShell()));

worker.addEventListener('activate', (event) => event.waitUntil(ledger.activate()));

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  if (request.method !== 'GET' || new URL(request.url).origin !== shell.origin) return;
  event.respondWith(respondFromShell(request, shell));
  if (request.mode === 'navigate') event.waitUntil(ledger.collect());
});

worker.addEventListener('message', (event) => {
  const { data, source } = event;
  if (data === SKIP_WAITING) void worker.skipWaiting();
  if (data === CACHE_PDF_WORKER) event.waitUntil(storePdfWorker().catch(() => undefined));
  if (isClientRelease(data) && source?.type === 'window' && source.id) {
    event.waitUntil(ledger.release(source.id, data.version));
    refilling ??= refill()
      .catch(() => undefined)
      .finally(() => (refilling = undefined));
    event.waitUntil(refilling);
  }
});
