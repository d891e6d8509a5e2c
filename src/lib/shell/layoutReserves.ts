/** Remembered heights: a screen keeps the space free that its data will need. */
import { untrack } from 'svelte';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';

/** Today is drawn before the journal opens, so its heights can't lie in there. */
const TODAY_RESERVES = ['above', 'below', 'pinned'];
const TODAY_PREFIX = 'tavelind-home-reserve-';
const MAX_LAYOUT_RESERVE = 4000;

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
