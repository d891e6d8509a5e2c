/**
 * Who taps twice means what they saw at first. So what a tap has brought under the finger takes no
 * second one before it has stood still for a moment.
 */
import { chromeState } from './chromeState.svelte.ts';

/** Counted from rest: the second tap may come long after the change began. */
const CALM_MS = 700;
const REACH_PX = 48;
/** Digits are typed in quick succession, and one too many can be taken back. */
const ALWAYS_COUNTS = '[data-pin-pad]';
/** They stand still while screens change, so whoever presses another of them means that one. */
const STANDS_STILL = '[data-app-nav] > *, [data-app-rail] > *';

interface Place {
  readonly x: number;
  readonly y: number;
  readonly still: Element | null;
}

interface Arrival {
  /** Where the tap was that brought it, if one did. */
  readonly tap: Place | undefined;
  /** Never, while it still moves. */
  readonly restedAt: number;
}

/** Of the last press that counted, unless keys or a script have been at work since. */
let lastPress: Place | undefined;
const arrivals = new Map<Element, Arrival>();
/** Of the press under way; unknown if something new has come since it began. */
let isRefused: boolean | undefined;

const placeOf = ({ x, y, target }: MouseEvent): Place => ({
  x,
  y,
  still: (target as Element).closest(STANDS_STILL),
});

const isNear = (one: Place, other: Place) =>
  Math.hypot(one.x - other.x, one.y - other.y) <= REACH_PX &&
  (!one.still || !other.still || one.still === other.still);

const isSecondTap = (press: MouseEvent) => {
  const place = placeOf(press);
  return (
    !(press.target as Element).closest(ALWAYS_COUNTS) &&
    [...arrivals.values()].some(
      ({ tap, restedAt }) => tap && press.timeStamp < restedAt + CALM_MS && isNear(tap, place),
    )
  );
};

const judge = (event: MouseEvent) => {
  const isPress = event.isTrusted && (event.type !== 'click' || event.detail > 0);
  if (!isPress) return forgetPress();
  if (event.type === 'pointerdown') isRefused = undefined;
  isRefused ??= isSecondTap(event);
  if (isRefused) {
    event.preventDefault();
    event.stopImmediatePropagation();
  } else {
    if (event.type === 'pointerdown') endEarlierTaps();
    lastPress = placeOf(event);
  }
};

/** Whoever has pressed something else in between has seen what came. */
const endEarlierTaps = () => {
  for (const [newcomer, arrival] of arrivals)
    arrivals.set(newcomer, { ...arrival, tap: undefined });
};

/** What a drag has brought is no answer to a tap. */
const onRelease = ({ x, y }: PointerEvent) => {
  if (lastPress && Math.hypot(x - lastPress.x, y - lastPress.y) > REACH_PX) forgetPress();
};

const forgetPress = () => {
  lastPress = undefined;
};

/** Hears every press before the app does. */
export const refuseSecondTaps = (): (() => void) => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  for (const type of ['pointerdown', 'mousedown', 'click'] as const) {
    addEventListener(type, judge, options);
  }
  addEventListener('pointerup', onRelease, options);
  addEventListener('keydown', forgetPress, options);
  return () => listeners.abort();
};

/** By itself: what plays on inside, like the rings on Today, is decoration. */
const isMoving = (newcomer: Element) =>
  'nav' in document.documentElement.dataset ||
  chromeState.tabMoving ||
  newcomer
    .getAnimations()
    .some(
      ({ playState, effect }) =>
        playState === 'running' && effect?.getComputedTiming().endTime !== Infinity,
    );

const followToRest = (newcomer: Element, calmFrames = 0) => {
  requestAnimationFrame(() => {
    const arrival = arrivals.get(newcomer);
    if (!arrival) return;
    if (isMoving(newcomer)) followToRest(newcomer);
    else if (calmFrames === 0) followToRest(newcomer, 1);
    else arrivals.set(newcomer, { ...arrival, restedAt: performance.now() });
  });
};

/** An attachment for whatever takes its place as a whole: a sheet, a step, a save bar. */
export const guardNewcomer = (newcomer: Element): (() => void) => {
  isRefused = undefined;
  arrivals.set(newcomer, { tap: lastPress, restedAt: Infinity });
  followToRest(newcomer);
  return () => arrivals.delete(newcomer);
};

/** The same for every screen inside, also for a lock screen that gives way to another. */
export const guardScreens = (region: Element) => {
  const observer = new MutationObserver((changes) => {
    for (const { addedNodes, removedNodes } of changes) {
      removedNodes.forEach((node) => arrivals.delete(node as Element));
      addedNodes.forEach((node) => {
        if (node instanceof Element && node.matches('.screen')) guardNewcomer(node);
      });
    }
  });
  observer.observe(region, { childList: true });
  return () => observer.disconnect();
};
