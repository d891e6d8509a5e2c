/** How soon after a press another one counts where the first has changed what lies under the finger. */

/** What one step takes back. Nobody reacts to what they see any sooner. */
export const CALM_MS = 250;
/** What acts only once: longer than the slowest double taps. */
export const LONG_CALM_MS = 700;

/**
 * What saves, deletes, records or sends. Most of it looks like it, as does a "continue" that only leads on to
 * the next step; other controls say it by the attribute.
 */
export const ACTS_ONCE =
  '.btn-primary:not([data-next], [href]), .btn-danger, button:has([data-drawing="trash"]), [data-acts-once]';
