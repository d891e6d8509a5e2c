/**
 * Who taps twice means what they saw at first. So what a tap has brought under the finger takes no
 * second one before it has stood still for a moment.
 */
import { CALM_BEFORE_DELETING_MS, CALM_MS, DELETES, DOUBLE_TAP_MS } from './calm.ts';
import { chromeState } from './chromeState.svelte.ts';

const REACH_PX = 48;
/** Digits are typed in quick succession, and one too many can be taken back. */
const ALWAYS_COUNTS = '[data-pin-pad]';
/** They stand still side by side, so whoever presses another of them means that one. */
const STANDS_STILL = '[data-app-nav] > *, [data-app-rail] > *, [data-mood], [data-log-dose]';
/** A slider, too, is one: its thumb moves under the finger. */
const CONTROLS = 'button, a, label, summary, [role]';

/** Where and when somebody pressed. */
interface Place {
  readonly x: number;
  readonly y: number;
  readonly at: number;
  readonly still: Element | null;
  readonly control: Element;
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
/** When it began: on a busy device its click comes much later. */
let beganAt = 0;
/** Not since the last key: in Firefox, Enter on a link also makes a click that counts as one. */
let byPointer = false;
/** There, a screen reader's press is a mouse's in all but this: no pointer goes down before it. */
let isPointerDown = false;

const placeOf = ({ x, y, target }: MouseEvent): Place => ({
  x,
  y,
  at: beganAt,
  still: (target as Element).closest(STANDS_STILL),
  control: (target as Element).closest(CONTROLS) ?? (target as Element),
});

const isNeighbour = ({ still: one }: Place, { still: other }: Place) =>
  one && other && one !== other && one.parentElement === other.parentElement;

const isNear = (one: Place, other: Place) =>
  Math.hypot(one.x - other.x, one.y - other.y) <= REACH_PX && !isNeighbour(one, other);

/** Beside what has come, such as "continue": whoever presses it steadily knows it, and means each press. */
const isPressedAgain = (newcomer: Element, { control }: Place, next: Place) =>
  control === next.control && !newcomer.contains(control);

/** A sheet grows upwards, and it closes: what was pressed in it has gone from under the finger. */
const hasGivenWay = (tap: Place, next: Place) =>
  next.at > tap.at &&
  next.at < tap.at + DOUBLE_TAP_MS &&
  isNear(tap, next) &&
  tap.control !== next.control &&
  tap.control.closest('[data-sheet-scrim]') !== null &&
  !tap.control.contains(document.elementFromPoint(tap.x, tap.y));

/** Counted from rest: the second tap may come long after the change began. */
const isSecondTap = (press: MouseEvent) => {
  const place = placeOf(press);
  const pressed = press.target as Element;
  const calm = pressed.closest(DELETES) ? CALM_BEFORE_DELETING_MS : CALM_MS;
  if (pressed.closest(ALWAYS_COUNTS)) return false;
  return (
    (lastPress && hasGivenWay(lastPress, place)) ||
    [...arrivals].some(([newcomer, { tap, restedAt }]) => {
      if (!tap || !isNear(tap, place)) return false;
      const calmAt = isPressedAgain(newcomer, tap, place) ? -Infinity : restedAt + calm;
      return place.at < Math.max(tap.at + DOUBLE_TAP_MS, calmAt);
    })
  );
};

const judge = (event: MouseEvent) => {
  if (event.type === 'pointerdown') byPointer = true;
  else if (event.type === 'mousedown' && !isPointerDown) byPointer = false;
  isPointerDown = event.type === 'pointerdown';
  const isPress = event.isTrusted && byPointer && (event.type !== 'click' || event.detail > 0);
  if (!isPress) return forgetPress();
  if (event.type === 'pointerdown') {
    isRefused = undefined;
    beganAt = event.timeStamp;
  }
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

/** What a drag has brought is no answer to a tap, nor what has been scrolled there. */
const onRelease = ({ x, y }: PointerEvent) => {
  if (lastPress && Math.hypot(x - lastPress.x, y - lastPress.y) > REACH_PX) forgetPress();
};

const forgetPress = () => {
  lastPress = undefined;
};

const onKey = () => {
  byPointer = false;
  forgetPress();
};

/** Hears every press before the app does. */
export const refuseSecondTaps = (): (() => void) => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  for (const type of ['pointerdown', 'mousedown', 'click'] as const) {
    addEventListener(type, judge, options);
  }
  addEventListener('pointerup', onRelease, options);
  addEventListener('pointercancel', forgetPress, options);
  addEventListener('keydown', onKey, options);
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

const followToRest = (newcomer: Element, calmSince?: number) => {
  requestAnimationFrame(() => {
    const arrival = arrivals.get(newcomer);
    if (!arrival) return;
    if (isMoving(newcomer)) followToRest(newcomer);
    else if (calmSince === undefined) followToRest(newcomer, performance.now());
    else arrivals.set(newcomer, { ...arrival, restedAt: calmSince });
  });
};

/** An attachment for whatever takes its place as a whole: a sheet, a step, a save bar. */
export const guardNewcomer = (newcomer: Element): (() => void) => {
  isRefused = undefined;
  arrivals.set(newcomer, { tap: lastPress, restedAt: Infinity });
  followToRest(newcomer);
  return () => arrivals.delete(newcomer);
};

/**
 * For what a press changes in its place, or lets move up there, and what can be taken back: whoever
 * clears a list steadily means each press. So only the time since the last one counts, however late the
 * list has changed, and however often it is read again.
 */
export const guardNextPress = (changed: Element): (() => void) => {
  arrivals.set(changed, { tap: lastPress, restedAt: -Infinity });
  return () => arrivals.delete(changed);
};

/**
 * An attachment that does so whenever what `read` gives has changed: a second tap would take a choice back,
 * or remove the next row, too, which has moved to where the first one was.
 */
export const guardChangesOf = (read: () => unknown) => (changed: Element) => {
  read();
  return guardNextPress(changed);
};

/** `guardNewcomer` for every lock screen inside, also for one that gives way to another. */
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
