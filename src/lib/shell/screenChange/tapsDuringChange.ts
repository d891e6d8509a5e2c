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

let stopGuarding = () => {};

/** The result is to be called when the change is over; `isNewest`: no other has followed it. */
export const passTapsOn = (change: ViewTransition) => {
  // The second tap of a double tap was meant for the old screen.
  stopGuarding = guardNewcomer(document.documentElement);
  const taps = replayTapAfterGesture((place) => {
    const link = navigationLinkAt(place);
    // The next change goes on from this one; any other tap needs the new screen at once.
    if (link) link.click();
    else change.skipTransition();
    return link !== undefined;
  });
  return (isNewest: boolean) => {
    if (isNewest) stopGuarding();
    taps.finish();
  };
};
