/** Photos picked or shared into the app, held until the screen that asked for them takes them. */

const HOLD_MS = 10 * 60 * 1000;

interface PendingPhotos {
  readonly tokens: readonly string[];
  readonly at: number;
  readonly shared: boolean;
}

/** Each screen has its own: photos for one screen don't replace those for another. */
const held = new Map<string, PendingPhotos>();
const listeners = new Set<() => void>();

const keyOf = (claimBy: string, path: string) => `${claimBy} ${path}`;

/** Not called by a lock: photos that were picked or shared wait for the unlock. */
export const clearPendingPhotos = () => held.clear();

export const holdPendingPhotos = (
  claimBy: string,
  path: string,
  tokens: readonly string[],
  at = Date.now(),
  shared = false,
) => {
  // Somebody who shares several photos one after another wants all of them.
  const earlier = shared ? takePendingPhotos(claimBy, path, at)?.tokens : undefined;
  const hold = { tokens: [...(earlier ?? []), ...tokens], at, shared };
  const key = keyOf(claimBy, path);
  held.set(key, hold);
  listeners.forEach((listener) => listener());
  // Shared photos stay: their originals may be gone, and the person may still be writing.
  if (shared) return;
  setTimeout(() => {
    if (held.get(key) === hold) held.delete(key);
  }, HOLD_MS + 1000);
};

export const hasPendingPhotos = (claimBy: string, path: string) => held.has(keyOf(claimBy, path));

/** Gives the photos once, and only to their own screen. */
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
