/**
 * Windows can go on running an older release, and still load files that only its cache holds. So
 * each cache keeps a receipt of the windows that run its release, and goes when none is left.
 */
import { assertRoomFor } from '#lib/shell/offline/room.ts';
import { listShellCaches, receiptKey, shellCacheName, type Shell } from './shell.ts';
import { isOcrGenerationPath } from './shellFiles.ts';

interface Receipt {
  /** The ids of the windows that run this release. */
  readonly clients: readonly string[];
  /** The caches that were there when this release took over. */
  readonly predecessors: readonly string[];
}

export interface WindowList {
  matchAll(options: {
    readonly type: 'window';
    readonly includeUncontrolled: boolean;
  }): Promise<readonly { readonly id: string }[]>;
}

const NO_RECEIPT: Receipt = { clients: [], predecessors: [] };

const isTextList = (value: unknown) =>
  Array.isArray(value) && value.every((item) => typeof item === 'string');

const isReceipt = (value: Partial<Receipt> | null) =>
  isTextList(value?.clients) && isTextList(value?.predecessors);

export const createShellLedger = (shell: Shell, windows: WindowList) => {
  const { store, current } = shell;
  const key = receiptKey(shell);

  const readReceipt = async (name: string): Promise<Receipt | undefined> => {
    const entry = await store.match(key, { cacheName: name });
    if (!entry) return undefined;
    const receipt = await entry.json();
    if (!isReceipt(receipt)) throw new Error('Invalid shell client receipt');
    return receipt;
  };
  const writeReceipt = async (name: string, { clients, predecessors }: Receipt) => {
    const receipt: Receipt = { clients: [...new Set(clients)], predecessors };
    const text = JSON.stringify(receipt);
    await assertRoomFor(text.length);
    await (await store.open(name)).put(key, new Response(text));
  };
  const listWindows = async () =>
    (await windows.matchAll({ type: 'window', includeUncontrolled: true })).map(({ id }) => id);

  const activate = async () => {
    const live = await listWindows();
    const names = await listShellCaches(store);
    const receipts = await Promise.all(names.map(readReceipt));
    const recorded = new Set(receipts.flatMap((receipt) => receipt?.clients ?? []));
    const unrecorded = live.filter((id) => !recorded.has(id));

    for (const [index, name] of names.entries()) {
      const { clients, predecessors } = receipts[index] ?? NO_RECEIPT;
      // A window that hasn't named its release yet runs an older one, if there is any.
      const takesUnrecorded = name !== current || names.length === 1;
      await writeReceipt(name, {
        clients: takesUnrecorded ? [...clients, ...unrecorded] : clients,
        predecessors: name === current ? names.filter((other) => other !== current) : predecessors,
      });
    }
    await collect();
  };

  const release = async (id: string, version: string) => {
    const target = shellCacheName(version);
    const own = await readReceipt(current);
    if (!own) return;
    const isKnown = (name: string) => name === current || own.predecessors.includes(name);
    const known = (await listShellCaches(store)).filter(isKnown);
    if (!known.includes(target)) return;
    const receipt = await readReceipt(target);
    if (!receipt) return;

    if (!receipt.clients.includes(id)) {
      await writeReceipt(target, { ...receipt, clients: [...receipt.clients, id] });
    }
    for (const name of known.filter((other) => other !== target)) {
      const other = await readReceipt(name);
      if (!other?.clients.includes(id)) continue;
      await writeReceipt(name, { ...other, clients: other.clients.filter((one) => one !== id) });
    }
    await collect();
  };

  const collect = async () => {
    const own = await readReceipt(current);
    if (!own) return;
    const live = new Set(await listWindows());
    const keep = new Set<string>();

    for (const name of await listShellCaches(store)) {
      // A cache that this release doesn't know belongs to a newer one.
      const isKnown = name === current || own.predecessors.includes(name);
      const receipt = isKnown ? await readReceipt(name) : undefined;
      const clients = receipt?.clients.filter((id) => live.has(id));
      if (receipt && clients && clients.length < receipt.clients.length) {
        await writeReceipt(name, { ...receipt, clients });
      }
      if (!clients || clients.length > 0) keep.add(name);
    }
    await pruneShellCache(shell, keep);
  };

  let last: Promise<unknown> = Promise.resolve();
  /** Strictly one after another, and a failed one doesn't stop the next. */
  const inTurn = (operation: () => Promise<void>): Promise<void> => {
    const run = last.then(operation, operation);
    last = run.catch(() => undefined);
    return run;
  };

  return {
    /** This release takes over. */
    activate: () => inTurn(activate),
    /** A window has said which release it runs. */
    release: (id: string, version: string) => inTurn(() => release(id, version)),
    /** Lets go of the releases that no window runs any more. */
    collect: () => inTurn(collect),
  };
};

/** Leaves nothing of other releases but text recognition that this one doesn't hold itself. */
export const pruneShellCache = async (
  { store, current, base }: Shell,
  keep: ReadonlySet<string> = new Set(),
) => {
  const isHeldHere = async (request: Request) =>
    (await store.match(request, { cacheName: current })) !== undefined;

  for (const name of await listShellCaches(store)) {
    if (name === current || keep.has(name)) continue;
    const cache = await store.open(name);
    let left = 0;
    // The receipt was written last, so it goes last: a prune that is cut short begins again.
    for (const request of await cache.keys()) {
      const isOcr = isOcrGenerationPath(new URL(request.url).pathname, base);
      if (isOcr && !(await isHeldHere(request))) left += 1;
      else await cache.delete(request);
    }
    if (left === 0) await store.delete(name);
  }
};
