/** Answers the pages from what is kept, and asks the network only for the rest. */
import { listShellCaches, receiptKey, type Shell } from './shell.ts';
import { isOcrGenerationPath } from './shellFiles.ts';

/** The files are the same for everybody, whatever headers a host says they vary by. */
const MATCH: CacheQueryOptions = { ignoreVary: true };

export const respondFromShell = async (request: Request, shell: Shell): Promise<Response> => {
  // With a network, a store that fails must keep nobody from the app.
  const kept = await findKept(request, shell).catch(() => undefined);
  if (!kept) return fetch(request);
  // Without what a browser may keep beside a stored script, such as its compiled form.
  return request.destination === 'script' ? new Response(kept.body, kept) : kept;
};

const findKept = async (request: Request, shell: Shell) => {
  const cache = await shell.store.open(shell.current);
  const startPage =
    request.mode === 'navigate' ? await cache.match(`${shell.base}/`, MATCH) : undefined;
  return (
    startPage ?? (await cache.match(request, MATCH)) ?? (await findInOtherReleases(request, shell))
  );
};

/** What is named after its content is the same in every release. */
const findInOtherReleases = async (request: Request, shell: Shell) => {
  const { store, current, base } = shell;
  const { pathname } = new URL(request.url);
  const isImmutable = pathname.startsWith(`${base}/_app/immutable/`);
  if (!isImmutable && !isOcrGenerationPath(pathname, base)) return undefined;

  for (const name of await listShellCaches(store)) {
    if (name === current) continue;
    const cache = await store.open(name);
    // Without a receipt the cache is being filled or emptied.
    if (isImmutable && !(await cache.match(receiptKey(shell)))) continue;
    const kept = await cache.match(request, MATCH);
    if (kept) return kept;
  }
  return undefined;
};
