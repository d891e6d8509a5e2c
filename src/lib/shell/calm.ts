/**
 * How long after a press another one is ignored, where the first has changed what lies under the finger.
 */

/** For what can be taken back in one step. Nobody reacts to something new any sooner. */
export const CALM_MS = 250;
/** For buttons that act only once. Longer than the slowest double taps. */
export const LONG_CALM_MS = 700;

/**
 * Buttons that save, delete, record or send. Most are known by their look. A "continue" looks the same, but
 * only leads on to the next step. All others carry `data-acts-once`.
 */
export const ACTS_ONCE =
  '.btn-primary:not([data-next], [href]), .btn-danger, button:has([data-drawing="trash"]), [data-acts-once]';
