/** Photos picked or shared into the app, held until the screen that asked for them takes them. */

const HOLD_MS = 10 * 60 * 1000;

interface PendingPhotos {
  readonly tokens: readonly string[];
  readonly at: number;
  readonly shared: boolean;
}

/** By who will ask for them: what comes for one screen takes nothing from another. */
const held = new Map<string, PendingPhotos>();
const listeners = new Set<() => void>();

const keyOf = (claimBy: string, path: string) => `${claimBy} ${path}`;

/** Not for a lock: what was picked or shared then waits for the unlock. */
export const clearPendingPhotos = () => held.clear();

export const holdPendingPhotos = (
  claimBy: string,
  path: string,
  tokens: readonly string[],
  at = Date.now(),
  shared = false,
) => {
  // Whoever shares one photo after another means them all.
  const earlier = shared ? takePendingPhotos(claimBy, path, at)?.tokens : undefined;
  const hold = { tokens: [...(earlier ?? []), ...tokens], at, shared };
  const key = keyOf(claimBy, path);
  held.set(key, hold);
  listeners.forEach((listener) => listener());
  // Those that were shared stay: their originals may be gone, and the person may still be writing.
  if (shared) return;
  setTimeout(() => {
    if (held.get(key) === hold) held.delete(key);
  }, HOLD_MS + 1000);
};

export const hasPendingPhotos = (claimBy: string, path: string) => held.has(keyOf(claimBy, path));

/** Gives them once, and only to the screen that they are for. */
export const takePendingPhotos = (claimBy: string, path: string, now = Date.now()) => {
  const key = keyOf(claimBy, path);
  const found = held.get(key);
  held.delete(key);
  if (!found || (!found.shared && now - found.at > HOLD_MS)) return undefined;
  const { tokens, shared } = found;
  return { tokens, shared };
};

export const onPendingPhotos = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};
