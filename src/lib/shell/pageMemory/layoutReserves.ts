/** Remembered heights: a screen keeps the space free that its data will need. */
import { untrack } from 'svelte';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';

/** Today is drawn before the journal opens, so its heights can't lie in there. */
const TODAY_RESERVES = ['above', 'below', 'pinned'];
const TODAY_PREFIX = 'tavelind-home-reserve-';
const MAX_LAYOUT_RESERVE = 4000;
/** Older builds kept each screen's height under a key of its own. */
const LEGACY_PREFIX = 'tavelind-reserve-';

const validHeight = (height: unknown) =>
  typeof height === 'number' && height > 0 && height <= MAX_LAYOUT_RESERVE ? Math.round(height) : 0;

/** In px; 0 when nothing is remembered. */
export const readLayoutReserve = (name: string): number => {
  try {
    return TODAY_RESERVES.includes(name)
      ? validHeight(Number(localStorage.getItem(TODAY_PREFIX + name)))
      : validHeight(untrack(() => prefs.layoutReserves)[name]);
  } catch {
    return 0;
  }
};

export const saveLayoutReserve = (name: string, height: number) => {
  try {
    if (TODAY_RESERVES.includes(name)) {
      localStorage.setItem(TODAY_PREFIX + name, String(Math.round(height)));
      return;
    }
    const reserves = untrack(() => prefs.layoutReserves);
    const valid = validHeight(height);
    if (valid && reserves[name] !== valid) prefs.layoutReserves = { ...reserves, [name]: valid };
  } catch {
    // The screen then grows as its data arrives.
  }
};

/** What older builds remembered, added to `current`, and the keys that may go once it is saved. */
export const collectLegacyLayoutReserves = (
  storage: Storage,
  current: Readonly<Record<string, number>>,
) => {
  const keys = Object.keys(storage).filter((key) => key.startsWith(LEGACY_PREFIX));
  const next = { ...current };
  for (const key of keys) {
    const height = validHeight(Number(storage.getItem(key)));
    if (height) next[key.slice(LEGACY_PREFIX.length)] ??= height;
  }
  return { next, keys };
};
