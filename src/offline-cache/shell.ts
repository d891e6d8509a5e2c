/** The app's own files, as the worker of one release sees them. */
import { SHELL_CACHE_PREFIX } from '#lib/shell/offline/protocol.ts';

export interface Shell {
  readonly store: CacheStorage;
  /** The name of this release's cache. */
  readonly current: string;
  readonly origin: string;
  /** The folder in which the app is served; empty at the top of its address. */
  readonly base: string;
}

export const shellCacheName = (version: string) => SHELL_CACHE_PREFIX + version;

export const listShellCaches = async (store: CacheStorage) =>
  (await store.keys()).filter((name) => name.startsWith(SHELL_CACHE_PREFIX));

/** Where a cache says which windows run its release. */
export const receiptKey = ({ origin, base }: Shell) => `${origin}${base}/.tavelind-shell-clients`;
