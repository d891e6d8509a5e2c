/** Photos picked or shared into the app, held until the screen that asked for them takes them. */

const HOLD_MS = 10 * 60 * 1000;

interface PendingPhotos {
  readonly claimBy: string;
  readonly path: string;
  readonly tokens: readonly string[];
  readonly at: number;
  readonly shared: boolean;
}

let held: PendingPhotos | undefined;
const listeners = new Set<() => void>();

/** Not for a lock: what was picked or shared then waits for the unlock. */
export const clearPendingPhotos = () => {
  held = undefined;
};

export const holdPendingPhotos = (
  claimBy: string,
  path: string,
  tokens: readonly string[],
  at = Date.now(),
  shared = false,
) => {
  // Whoever shares one photo after another means them all.
  const earlier = shared ? takePendingPhotos(claimBy, path, at)?.tokens : undefined;
  const hold = { claimBy, path, tokens: [...(earlier ?? []), ...tokens], at, shared };
  held = hold;
  listeners.forEach((listener) => listener());
  setTimeout(() => {
    if (held === hold) held = undefined;
  }, HOLD_MS + 1000);
};

/** Gives them once, and only to the screen that they are for. */
export const takePendingPhotos = (claimBy: string, path: string, now = Date.now()) => {
  if (!held) return undefined;
  if (now - held.at > HOLD_MS) {
    held = undefined;
    return undefined;
  }
  if (held.claimBy !== claimBy || held.path !== path) return undefined;
  const { tokens, shared } = held;
  held = undefined;
  return { tokens, shared };
};

export const onPendingPhotos = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};
