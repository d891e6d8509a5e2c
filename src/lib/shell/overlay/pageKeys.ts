/**
 * On the browser's own slider, Page up and Page down change the value. People who read on mean the page.
 */
import { getScrollBehavior } from '../motion/tokens.ts';

const DIRECTIONS: Record<string, -1 | 1> = { PageUp: -1, PageDown: 1 };
/** How much of the page one press scrolls: a little of what was read stays in sight. */
const PART_OF_PAGE = 0.875;

const scrolls = (element: Element) =>
  element.scrollHeight > element.clientHeight &&
  /auto|scroll/.test(getComputedStyle(element).overflowY);

export const scrollByPageKeys = (event: KeyboardEvent) => {
  const direction = DIRECTIONS[event.key];
  if (!direction) return;
  event.preventDefault();
  let region = (event.target as Element).parentElement;
  while (region && !scrolls(region)) region = region.parentElement;
  if (!region) return;
  const top = direction * PART_OF_PAGE * region.clientHeight;
  region.scrollBy({ top, behavior: getScrollBehavior() });
};
