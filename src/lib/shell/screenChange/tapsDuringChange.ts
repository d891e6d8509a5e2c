/** While screens change, taps meet pictures of them. They still do what the person means. */
import { replayTapAfterGesture, type Place } from '../replayTap.ts';
import { guardNewcomer } from '../secondTap.ts';

const NAVIGATION_LINKS = ':is([data-app-nav], [data-app-rail]) a[href]';

/** The navigation stands still, so its links can be found by their place. */
const navigationLinkAt = ({ x, y }: Place) =>
  [...document.querySelectorAll<HTMLElement>(NAVIGATION_LINKS)].find((link) => {
    const { left, right, top, bottom } = link.getBoundingClientRect();
    return x >= left && x < right && y >= top && y < bottom && !link.closest('[inert]');
  });

/** The second tap of a double tap was meant for the old screen, also once the new one stands. */
export const guardNewScreen = () =>
  guardNewcomer(document.documentElement, { answersWithin: 1000 });

/** The result is to be called when the change is over. */
export const passTapsOn = (change: ViewTransition) => {
  guardNewScreen();
  const taps = replayTapAfterGesture((place) => {
    const link = navigationLinkAt(place);
    // The next change goes on from this one; any other tap needs the new screen at once.
    if (link) link.click();
    else change.skipTransition();
    return link !== undefined;
  });
  return () => taps.finish();
};
