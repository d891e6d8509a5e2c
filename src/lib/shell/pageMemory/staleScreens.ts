/** Removes screens that are still fading out when they must not be seen any more. */
import { SCROLL_REGION } from '../overlay/scrollRegion.ts';
import { forgetPresses } from '../secondTap.ts';

const LEAVING_SAVE_BAR = '[data-app-column] [data-app-savebar][data-savebar-leaving]';

const topLevelScreens = (root: ParentNode) =>
  [...root.querySelectorAll(`${SCROLL_REGION} .screen`)].filter(
    (screen) => !screen.parentElement?.closest('.screen'),
  );

const removeAll = (elements: readonly Element[]) => {
  elements.forEach((element) => element.remove());
  return elements.length;
};

const removeLeavingSaveBars = (root: ParentNode) =>
  removeAll([...root.querySelectorAll(LEAVING_SAVE_BAR)]);

/** Keeps the newest screen. */
export const pruneStaleScreens = (root: ParentNode = document): number => {
  const screens = topLevelScreens(root);
  const outside = screens.filter((screen) => !screen.closest('[data-retained-door]'));
  const doorIsActive = screens.some((screen) => screen.closest('[data-retained-active]'));
  return removeAll(doorIsActive ? outside : outside.slice(0, -1)) + removeLeavingSaveBars(root);
};

const topLevelDoors = (root: ParentNode) =>
  [...root.querySelectorAll(`${SCROLL_REGION} [data-retained-door]`)].filter(
    (door) => !door.parentElement?.closest('.screen, [data-retained-door]'),
  );

export const removeRetainedDoors = (root: ParentNode = document) => removeAll(topLevelDoors(root));

/**
 * The router remembers the link that was last pointed at, and with it the whole screen around the link. So
 * a link to the open screen takes its place: for any other, the router would load files, and a failure
 * without a network would count as a crash. The address differs a little, since the router passes over a
 * link to the very same one.
 */
const forgetPointedLink = () => {
  const link = document.createElement('a');
  link.href = `${location.pathname}?locked`;
  link.dataset.sveltekitPreloadData = 'hover';
  document.body.append(link);
  link.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
  link.remove();
};

/**
 * The browser remembers the text in which a pattern was last found, and anybody could read that in
 * `RegExp.input`.
 */
const forgetSearchedText = () => void /^/.test('');

/** A lock screen takes over: nothing of the journal may stay in the page. */
export const clearScreensForGate = (root: ParentNode = document): number => {
  forgetPresses();
  forgetPointedLink();
  forgetSearchedText();
  const doors = removeRetainedDoors(root);
  const screens = topLevelScreens(root).filter((screen) => !screen.matches('[data-gate-frame]'));
  return doors + removeAll(screens) + removeLeavingSaveBars(root);
};
