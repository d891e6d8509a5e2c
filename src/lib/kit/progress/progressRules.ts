/** When a progress bar shows, how far it stands, and how long it stays when all is done. */

/** Work that ends sooner never shows a bar. */
export const PROGRESS_SHOW_DELAY_MS = 300;
export const PROGRESS_MIN_VISIBLE_MS = 300;
export const PROGRESS_REFRESH_MS = 400;

/** From 0 to 1; undefined while nobody knows how much there is to do. */
export const progressFraction = (done: number, total: number) =>
  total > 0 ? Math.min(1, Math.max(0, done / total)) : undefined;

export const toPercent = (fraction: number | undefined) =>
  fraction === undefined ? undefined : Math.round(fraction * 100);

/** A full bar stays long enough to be drawn full and to be seen at all. */
export const finishHoldMs = (visibleMs: number, slowMs: number, mediumMs: number) =>
  Math.max(0, slowMs + mediumMs, PROGRESS_MIN_VISIBLE_MS - visibleMs);
