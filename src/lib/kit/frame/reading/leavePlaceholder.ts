/** How a placeholder goes: it fades behind what takes its place, or at once where nobody has seen it. */
import { fadeOutOfFlow } from '#lib/shell/motion/listItems.ts';
import { AT_ONCE } from '#lib/shell/motion/transitions.ts';

interface Leaving {
  readonly unseen: boolean;
}

/** Then it isn't measured either: that would lay out the whole new screen in the middle of drawing it. */
export const leavePlaceholder = (placeholder: HTMLElement, { unseen }: Leaving) =>
  unseen ? AT_ONCE : fadeOutOfFlow(placeholder, {}, { direction: 'out' });
