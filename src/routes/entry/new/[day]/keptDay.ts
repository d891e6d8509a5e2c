/** Unsaved work comes back for its own day, also when a lock or a reload lasts over midnight. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { routerIndex } from '#lib/shell/overlay/overlayHistory.ts';

/** Beside the router's number of the screen that the day belongs to. */
const KEY = 'tavelind-entry-day';

export const readKeptDay = (): EpochDay | undefined => {
  try {
    const [index, day] = sessionStorage.getItem(KEY)?.split(' ') ?? [];
    return day && index === String(routerIndex()) ? Number(day) : undefined;
  } catch {
    return undefined;
  }
};

export const keepDay = (day: EpochDay | undefined) => {
  try {
    if (day === undefined) sessionStorage.removeItem(KEY);
    else sessionStorage.setItem(KEY, `${routerIndex()} ${day}`);
  } catch {
    // Then the work waits where an entry for its day is begun.
  }
};
