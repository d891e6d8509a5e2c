/** When a press counts on what another has just brought to the same place. */

/** Since that other one: as long as the slowest double clicks that systems take for one. */
export const DOUBLE_TAP_MS = 550;
/** Since all stands still: nobody reacts to what they see any sooner. */
export const CALM_MS = 300;
/** Some double taps are slow, and what they delete may be gone for good. */
export const CALM_BEFORE_DELETING_MS = 700;

/** "Discard" isn't among them: whoever leaves has just been asked, and answers. */
export const DELETES =
  '.btn-danger:not([data-discard-record]), [data-delete-forever], button:has([data-drawing="trash"])';
