/** Moves from screen to screen as the router goes from address to address. */
import { askAhead, type VisitedPlace } from '#lib/data/live/askedAhead.ts';
import { isNative } from '#lib/native/platform.ts';
import { sharesSun } from '#lib/theme/sunPath.ts';
import { clearEntryOpening } from '../motion/entryOpening.svelte.ts';
import { isMotionReduced } from '../motion/tokens.ts';
import type { NavigationStep } from '../navigation/navigation.ts';
import { getChromeOrigin } from '../navigation/tabs.svelte.ts';
import { savedScrollOffset } from '../pageMemory/scrollMemory.ts';
import type { FieldOptions } from './fieldChange.ts';
import { canMoveScreens, changeScreen } from './screenChange.ts';
import { chooseScreenMotion, isTabRoot, type ScreenMotion } from './screenMotion.ts';
import { moveTab, takeTabMove } from './tabMove.ts';

interface Place extends VisitedPlace {
  readonly url: URL;
}

interface Navigation extends NavigationStep {
  readonly from: Place | null;
  readonly to: Place | null;
  /** Once the new screen stands; fails when the next navigation has overtaken this one. */
  readonly complete: Promise<void>;
}

const OPEN_SHEET = '[role="dialog"][aria-modal="true"]';

/** Until the router has put in the screen of the last navigation. */
let earlier: Promise<unknown> = Promise.resolve();

/**
 * The router waits for the result before it puts in the new screen. It also puts in one that has been
 * overtaken, so each waits for those before it: otherwise the older screen would stay.
 */
export const moveToRoute = async (navigation: Navigation, gateActive: boolean): Promise<void> => {
  const { from, to } = navigation;
  if (from?.url.pathname !== to?.url.pathname) askAhead(from, to);
  const interrupted = takeTabMove();
  const ready = startMove(navigation, gateActive);
  interrupted?.giveWayTo(ready);
  const turn = Promise.allSettled([ready, earlier]);
  earlier = turn.then(() => new Promise((resolve) => setTimeout(resolve)));
  await turn;
};

const startMove = (navigation: Navigation, gateActive: boolean) => {
  const { type, delta, complete } = navigation;
  const from = navigation.from?.url.pathname;
  const to = navigation.to?.url.pathname;
  if (to === undefined) return undefined;
  const motion = chooseScreenMotion(
    { from, to, type, delta, origin: getChromeOrigin() },
    { gateActive, sheetOpen: document.querySelector(OPEN_SHEET) !== null },
  );
  if (motion !== 'container') clearEntryOpening();
  if (!motion) return undefined;

  const isTabMove = motion === 'fade-through' && isTabRoot(from) && isTabRoot(to);
  if (isNative() && isTabMove && !isMotionReduced()) return moveTab(complete);
  const field = {
    holdsSun: sharesSun(from, to),
    restoresScroll: savedScrollOffset(to, type) > 1,
    quick: from === '/' && to.startsWith('/entry/new'),
  };
  return canMoveScreens() ? movePictures(motion, field, complete) : undefined;
};

const movePictures = (motion: ScreenMotion, field: FieldOptions, complete: Promise<void>) =>
  new Promise<void>((letRouterGoOn) => {
    const show = () => {
      letRouterGoOn();
      // A change that is given up for the next one leaves the screen to it.
      return complete.catch(() => undefined);
    };
    void changeScreen({ motion, field, show });
  });
