/*
 * Runs the ledger, the storing and the answering of the offline cache against the browser's real
 * cache storage; only the network and the list of windows are made up. A test fills the cache of a
 * release, sets which windows are open, lets a ledger act, and then looks at the receipts, the
 * caches left and where an answer comes from. The caches outlive a test, so they are emptied
 * before and after each one. Each ledger queues only its own operations, so calls on two ledgers
 * have to be awaited in order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createShellLedger } from './ledger.ts';
import { respondFromShell } from './respond.ts';
import { shellCacheName, type Shell } from './shell.ts';
import { storeFiles, storeRelease } from './store.ts';

const { origin } = location;
const OCR = `/tesseract/${'a'.repeat(64)}/core.wasm`;
/**
 * In the first test both releases hold this one, while OCR is held by release 1 alone. That
 * difference decides what a prune may delete.
 */
const SHARED_OCR = `/tesseract/${'b'.repeat(64)}/core.wasm`;

const shellOf = (version: string): Shell => ({
  store: caches,
  current: shellCacheName(version),
  origin,
  base: '',
});

let open: string[] = [];
/**
 * Reads open at each call, so giving it a new list is how a test opens and closes windows, even
 * for a ledger that already exists.
 */
const windows = { matchAll: async () => open.map((id) => ({ id })) };
const ledgerOf = (version: string) => createShellLedger(shellOf(version), windows);

/**
 * Each body names its file and release, so an answer shows which cache it came from. No receipt is
 * written; that is left to activate.
 */
const install = async (version: string, ...files: string[]) => {
  const cache = await caches.open(shellCacheName(version));
  for (const file of files) await cache.put(file, new Response(`${file} of ${version}`));
};
/**
 * Takes what follows the last dash of the cache name, so the versions in these tests must have no
 * dash.
 */
const versions = async () => (await caches.keys()).map((name) => name.split('-').at(-1));
const receiptOf = async (version: string) => {
  const cacheName = shellCacheName(version);
  return (await caches.match('/.tavelind-shell-clients', { cacheName }))?.json();
};
const answer = async (version: string, file: string) =>
  (await respondFromShell(new Request(file), shellOf(version))).text();

const clear = async () => {
  for (const name of await caches.keys()) await caches.delete(name);
};
beforeEach(async () => {
  await clear();
  open = [];
  // A new Response for each call, because a body can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('from the network'));
});
afterEach(async () => {
  vi.restoreAllMocks();
  await clear();
});

test('a release stays for the windows that run it, and goes with the last', async () => {
  const lazy = '/_app/immutable/chunks/lazy.js';
  await install('1', '/', lazy, '/icon.png', OCR, SHARED_OCR);
  open = ['one', 'two'];
  const first = ledgerOf('1');
  await first.activate();
  expect(await receiptOf('1')).toEqual({ clients: ['one', 'two'], predecessors: [] });

  await install('2', '/', SHARED_OCR);
  // Release 1 doesn't list cache 2 among its predecessors, so it takes it for a newer one and
  // leaves it alone, receipt or not.
  await first.collect();
  expect(await answer('1', lazy)).toContain('of 1');
  expect(await versions()).toEqual(['1', '2']);

  const second = ledgerOf('2');
  await second.activate();
  // Window 'one' is already on the receipt of release 1, so nothing is added.
  await second.release('one', '1');
  open = ['one', 'three'];
  // The collect at the end of this release finds 'two' closed and strikes it off. Cache 1 stays
  // because 'one' still runs it.
  await second.release('three', '2');
  expect(await receiptOf('1')).toEqual({ clients: ['one'], predecessors: [] });
  expect(await receiptOf('2')).toEqual({
    clients: ['three'],
    predecessors: [shellCacheName('1')],
  });
  expect(await answer('2', lazy)).toContain('of 1');
  // Release 1 holds the icon too, but unlike the lazy chunk it isn't taken from there.
  expect(await answer('2', '/icon.png')).toBe('from the network');

  open = ['three'];
  // With 'one' gone no window runs release 1, so its cache is pruned. Only OCR is left, as release
  // 2 lacks it; SHARED_OCR and the receipt go.
  await second.collect();
  expect(await answer('2', lazy)).toBe('from the network');
  expect(await answer('2', OCR)).toContain('of 1');
  const left = await (await caches.open(shellCacheName('1'))).keys();
  expect(left.map(({ url }) => url)).toEqual([origin + OCR]);
});

test('a window that names an unknown release changes nothing, nor does a spoilt receipt stop the rest', async () => {
  await install('1', '/');
  open = ['one'];
  const ledger = ledgerOf('1');
  await ledger.activate();
  await install('9', '/');
  // Version 9 was installed after the ledger took over, so it is no known predecessor, and 'made
  // up' has no cache at all. Both calls return before anything is written.
  for (const version of ['9', 'made up']) await ledger.release('one', version);
  expect((await receiptOf('1')).clients).toEqual(['one']);
  expect(await receiptOf('9')).toBeUndefined();

  const cache = await caches.open(shellCacheName('1'));
  await cache.put('/.tavelind-shell-clients', new Response('{"clients":[1]}'));
  // A number among the clients makes the receipt invalid. The same ledger is used again below,
  // which shows that its queue goes on after a failure.
  await expect(ledger.collect()).rejects.toThrow('Invalid shell client receipt');
  await cache.delete('/.tavelind-shell-clients');
  // With cache 1 the only one left, activate gives it the unrecorded window. Beside another cache,
  // the current release would not take it.
  await caches.delete(shellCacheName('9'));
  await ledger.activate();
  expect((await receiptOf('1')).clients).toEqual(['one']);
});

test('files are stored all or not at all, and the start page for none of them', async () => {
  const html = { headers: { 'content-type': 'text/html; charset=utf-8' } };
  // A missing script is answered with the start page and status 200, as some hosts do, so only the
  // content type gives it away. A page that is asked for as .html may be HTML.
  const answers: Record<string, () => Response> = {
    '/': () => new Response('start', html),
    '/too-old.html': () => new Response('old', html),
    '/a.js': () => new Response('a', { headers: { 'content-type': 'text/javascript' } }),
    '/missing.js': () => new Response('start', html),
    '/refused.js': () => new Response('', { status: 503 }),
  };
  vi.mocked(fetch).mockImplementation(async (request) =>
    answers[new URL((request as Request).url).pathname](),
  );
  const cache = await caches.open(shellCacheName('1'));
  const store = (...files: string[]) =>
    storeFiles(
      cache,
      files.map((file) => new Request(file)),
    );

  await expect(store('/', '/a.js', '/missing.js')).rejects.toThrow('/missing.js is not there');
  await expect(store('/a.js', '/refused.js')).rejects.toThrow('/refused.js is not there');
  // The files that did arrive, '/' and '/a.js', aren't kept either.
  expect(await cache.keys()).toEqual([]);
  await store('/', '/too-old.html', '/a.js');
  expect(await (await cache.match('/a.js'))?.text()).toBe('a');
});

test('a release that comes back stays when its last old window closes', async () => {
  await install('1', '/', '/a.js');
  open = ['old'];
  await ledgerOf('1').activate();
  await install('2', '/');
  const second = ledgerOf('2');
  await second.activate();
  vi.mocked(fetch).mockImplementation(async () => new Response('mark of 1'));
  // Release 1 is stored anew while release 2 still lists it as a predecessor. Were 'old' still on
  // its receipt, the collect below would find no live window and prune it.
  await storeRelease(shellOf('1'), [new Request('/a.js')], 'mark of 1');

  open = ['new'];
  await second.collect();
  expect(await answer('1', '/a.js')).toBe('mark of 1');
});

test('what can not be stored as a whole changes nothing', async () => {
  await install('1', '/', '/a.js');
  const store = (version: string, mark: string) =>
    storeRelease(shellOf(version), [new Request('/a.js')], mark);
  vi.mocked(fetch).mockImplementation(async () => new Response('mark of 2'));
  // The network already serves release 2, so the expected mark is missing, and the installed files
  // of release 1 stay as they were.
  await expect(store('1', 'mark of 1')).rejects.toThrow('of another release');
  expect(await answer('1', '/')).toBe('/ of 1');

  // Room for the release, but then none for the journal.
  const fillDevice = () => {
    const { put } = IDBObjectStore.prototype;
    vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      value,
      key,
    ) {
      // Only large values fail, so small writes to IndexedDB still go through to the real put.
      if ((value as Uint8Array).length > 1e6) throw new DOMException('full', 'QuotaExceededError');
      return put.call(this, value, key);
    });
  };
  // A cache that finds the device full may cost the whole journal.
  const puts = vi.spyOn(Cache.prototype, 'put');
  fillDevice();
  await expect(store('2', 'mark of 2')).rejects.toThrow('full');
  // The room has to be tried out in IndexedDB before the first file goes into a cache.
  expect(puts).not.toHaveBeenCalled();
  expect(await versions()).toEqual(['1']);
  vi.mocked(IDBObjectStore.prototype.put).mockRestore();
  // Now the trial of the room succeeds and the cache itself refuses the first file; the cache
  // begun for release 2 must be gone afterwards.
  puts.mockRejectedValueOnce(new DOMException('full', 'QuotaExceededError'));
  await expect(store('2', 'mark of 2')).rejects.toThrow('full');
  expect(await versions()).toEqual(['1']);

  // The browser was ended halfway, and then the device is full.
  await install('2', '/b.js');
  fillDevice();
  await expect(store('2', 'mark of 2')).rejects.toThrow('full');
  // The half-filled cache of release 2 is cleared away although the new attempt fails too.
  expect(await versions()).toEqual(['1']);
  const databases = await indexedDB.databases();
  expect(databases.map(({ name }) => name)).not.toContain('tavelind-room');
});

test('a newer release takes the text recognition over without loading it again', async () => {
  await install('1', '/', OCR);
  vi.mocked(fetch).mockImplementation(async () => new Response('mark of 2'));
  const files = [OCR, SHARED_OCR].map((file) => new Request(file));
  await storeRelease(shellOf('2'), files, 'mark of 2');
  // With the cache of release 1 gone, OCR can only come from release 2. Its body still says 'of
  // 1', so it was copied over and not loaded; SHARED_OCR had no older copy and came from the
  // network.
  await caches.delete(shellCacheName('1'));
  expect([await answer('2', OCR), await answer('2', SHARED_OCR)]).toEqual([
    `${OCR} of 1`,
    'mark of 2',
  ]);
});

test('where the store fails, the network answers', async () => {
  // Only open is given, and it rejects, so the cast is needed to pass it off as a cache storage.
  const store = { open: () => Promise.reject(new Error('spoilt')) } as unknown as CacheStorage;
  const answered = await respondFromShell(new Request('/'), { ...shellOf('1'), store });
  expect(await answered.text()).toBe('from the network');
});
