import { TRASH_RETENTION_DAYS } from '#lib/data/entries/trashAge.ts';

const DAY_MS = 24 * 60 * 60 * 1000;

/** By the clock, as the journal counts when it empties the trash. */
export const trashDaysLeft = (trashedAt: number, now = Date.now()): number =>
  Math.max(0, TRASH_RETENTION_DAYS - Math.floor((now - trashedAt) / DAY_MS));
