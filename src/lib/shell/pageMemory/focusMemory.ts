/** Which link led away from each screen, so that the keyboard goes on from there after Back. */
import { inActiveDoor } from '../motion/arrival.ts';
import { isFocusable, moveFocusTo } from '../overlay/focus.ts';
import { hasFocusTrap } from '../overlay/focusTraps.ts';
import { findScrollRegion } from '../overlay/scrollRegion.ts';
import { MOST_FRAMES } from './scrollMemory.ts';

interface Place {
  readonly address: string;
  /** Among the links to the same address. */
  readonly index: number;
}

const places = new Map<string, Place>();

const linksTo = (address: string) =>
  [...(findScrollRegion()?.querySelectorAll<HTMLElement>('a[href]') ?? [])].filter(
    (link) => link.getAttribute('href') === address && inActiveDoor(link),
  );

export const saveFocusedLink = (path: string) => {
  const link = document.activeElement as HTMLElement | null;
  const address = link?.getAttribute('href');
  const index = address ? linksTo(address).indexOf(link!) : -1;
  if (address && index >= 0) places.set(path, { address, index });
  else places.delete(path);
};

/** A long list's rows come late. Somebody who has gone on by then stays where they are. */
export const returnToLink = (path: string, type: string) => {
  const place = type === 'popstate' ? places.get(path) : undefined;
  if (!place || hasFocusTrap()) return;
  let frames = 0;
  let start: Element | null | undefined;
  const look = () => {
    if (frames > 1 && document.activeElement !== start) return;
    start = document.activeElement;
    const link = linksTo(place.address)[place.index];
    // The calendar may have folded by then, and its days can't take the focus.
    if (link && isFocusable(link)) return moveFocusTo(link);
    frames += 1;
    if (frames < MOST_FRAMES) requestAnimationFrame(look);
  };
  look();
};
