/** What the pages and the offline cache worker (`src/offline-cache/`) have agreed on. */

export const OFFLINE_WORKER = '/service-worker.js';

/** Each release keeps its files in a cache of its own: the prefix, and its version. */
export const SHELL_CACHE_PREFIX = 'tavelind-shell-';

/** Has the worker keep the files that draw PDFs, too. */
export const CACHE_PDF_WORKER = 'tavelind:cache-pdf-worker';

export const CLIENT_RELEASE = 'tavelind:client-release';

/** Every window tells which release it runs. */
export interface ClientRelease {
  readonly type: typeof CLIENT_RELEASE;
  readonly version: string;
}

export const isClientRelease = (message: unknown): message is ClientRelease => {
  const { type, version } = (message ?? {}) as Partial<ClientRelease>;
  return type === CLIENT_RELEASE && typeof version === 'string';
};
