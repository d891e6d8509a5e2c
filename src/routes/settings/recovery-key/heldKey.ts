/**
 * A lock takes the screen away while a new recovery key stands on it, to be written down. The key
 * waits here until the journal is open again, sealed under the journal's own key.
 */
import { openSealedBytes, sealBytes } from '#lib/data/rules/sealedBytes.ts';
import { nextDataKey } from '#lib/lock/session/openJournal.ts';

let held: Promise<Uint8Array> | undefined;

export const hasHeldKey = () => held !== undefined;

export const holdKey = (dataKey: Uint8Array, text: string) => {
  held = sealBytes(dataKey, new TextEncoder().encode(text));
  // Whoever opens it hears of a failure.
  held.catch(() => undefined);
};

export const dropHeldKey = () => {
  held = undefined;
};

/** Waits for the unlock. Undefined when the key was dropped meanwhile. */
export const openHeldKey = async (): Promise<string | undefined> => {
  const mine = held;
  if (!mine) return undefined;
  try {
    const text = new TextDecoder().decode(await openSealedBytes(await nextDataKey(), await mine));
    return held === mine ? text : undefined;
  } catch (error) {
    console.error('could not open the recovery key held across the lock', error);
    if (held === mine) dropHeldKey();
    return undefined;
  }
};
