/**
 * Moves from one screen to the next. The browser keeps a picture of the old screen and shows the new
 * one as a living picture above it. The newest change wins: it goes on from what is to be seen, and
 * only it cleans up.
 */
import { isNative } from '#lib/native/platform.ts';
import { chromeState } from '../chromeState.svelte.ts';
import { pauseRunningAnimations } from '../motion/calmFrames.ts';
import { captureOpenTransition } from '../motion/openState.ts';
import {
  EASE_OUT_CURVE,
  fastDuration,
  getCrossfadeDuration,
  getMotionDistance,
  getMotionDuration,
  isMotionReduced,
  NEAR_ZERO_OPACITY,
} from '../motion/tokens.ts';
import { endAtPress } from '../pictureTaps.ts';
import { prepareFieldChange, type FieldOptions } from './fieldChange.ts';
import { forgetMovements, movePicture, readPicture } from './pictures.ts';
import type { ScreenMotion } from './screenMotion.ts';

interface ScreenChange {
  readonly motion: ScreenMotion | 'open';
  /** Puts the new screen in the place of the old one. */
  show(): void | Promise<void>;
  readonly field?: FieldOptions;
}

let current: ViewTransition | undefined;
/** The change whose pictures cover the page by now. */
let pictured: ViewTransition | undefined;

export const canMoveScreens = () =>
  typeof document !== 'undefined' && typeof document.startViewTransition === 'function';

/** Ends with the movement; fails when `show` does. */
export const changeScreen = async ({ motion, show, field = {} }: ScreenChange) => {
  const root = document.documentElement;
  const reduced = isMotionReduced();
  const leftBehind = current && !reduced ? readLeftBehind() : undefined;
  const fieldChange = reduced ? undefined : prepareFieldChange(field, current !== undefined);
  root.dataset.nav = motion;
  root.toggleAttribute('data-holds-sun', field.holdsSun === true);
  chromeState.screenMoving = true;

  const isNewest = () => current === transition;
  const transition: ViewTransition = document.startViewTransition(async () => {
    try {
      await show();
    } finally {
      if (isNewest()) fieldChange?.swap();
    }
  });
  current = transition;
  endAtPress(transition);

  transition.ready.then(
    () => {
      pictured = transition;
      forgetMovements();
      if (reduced) return crossfade();
      moveScreens(motion, leftBehind);
      fieldChange?.play();
      if (isNative()) pauseRunningAnimations(document);
    },
    // Skipped, or overtaken by the next: the new screen is simply there.
    () => undefined,
  );
  await transition.finished.catch(() => undefined);
  if (isNewest()) {
    // A finished change still holds the old screen, with all that it says.
    current = pictured = undefined;
    forgetMovements();
    delete root.dataset.nav;
    root.removeAttribute('data-holds-sun');
    chromeState.screenMoving = false;
    fieldChange?.release();
  }
  await transition.updateCallbackDone;
};

/** To be called before a lock screen is drawn: no picture of the journal may stay above it. */
export const endChangeForLock = () => {
  captureOpenTransition();
  current?.skipTransition();
};

/** An overlay that opens now is in none of the pictures, which would lie above it until they go. */
export const endChangeForOverlay = () => {
  if (current && current === pictured) current.skipTransition();
};

/** The screen that was still arriving leaves from where it is. */
const readLeftBehind = (): Keyframe => {
  const { opacity, transform, translate } = readPicture('new(screen)');
  return { opacity, transform, translate };
};

const crossfade = () => {
  const timing = { duration: getCrossfadeDuration(), easing: 'linear' };
  movePicture('old(screen)', { opacity: [1, 0] }, timing);
  movePicture('new(screen)', { opacity: [0, 1] }, { ...timing, delay: timing.duration });
};

const moveScreens = (motion: ScreenMotion | 'open', from: Keyframe = {}) => {
  const distance = getMotionDistance('--motion-distance-md');
  const aside = (side: number) => ({ transform: `translateX(${side * distance}px)` });
  const ways: Record<typeof motion, { leave?: Keyframe; enter?: Keyframe; hold?: number }> = {
    'fade-through': { leave: { transform: 'scale(0.97)' }, enter: { transform: 'scale(1.03)' } },
    'shared-axis': { leave: aside(-1), enter: aside(1), hold: 0.25 },
    'shared-axis-back': { leave: aside(1), enter: aside(-1), hold: 0.25 },
    container: { hold: 0.25 },
    open: {},
  };
  const { leave, enter, hold = 0 } = ways[motion];
  const opens = motion === 'open';
  const fast = { duration: fastDuration(), easing: opens ? 'ease-in-out' : EASE_OUT_CURVE };

  movePicture('old(screen)', [from, { ...leave, opacity: 0 }], fast);
  const arrival = [
    { opacity: NEAR_ZERO_OPACITY, offset: 0 },
    { opacity: NEAR_ZERO_OPACITY, offset: hold },
    { opacity: 1, offset: 1 },
  ];
  const timing = {
    duration: getMotionDuration('--dur-med'),
    easing: EASE_OUT_CURVE,
    delay: opens ? fast.duration : 0,
  };
  movePicture('new(screen)', arrival, timing);
  if (enter) movePicture('new(screen)', [enter, { transform: 'none' }], timing);
  if (opens) movePicture('new(nav)', { translate: ['0 calc(100% + 8px)', '0 0'] }, timing);
};
