/**
 * Who taps twice means what they saw at first. So soon after a press, another one near it counts only on
 * what stood there at the first, and said the same.
 */
import { ACTS_ONCE, CALM_MS, LONG_CALM_MS } from './calm.ts';
import { isControl, pressableAt, pressableMetBy, TAP_SLOP_PX, type Place } from './controls.ts';

const REACH_PX = 32;
/** No control is smaller than the steps between them. Each look takes time that the press waits for. */
const LOOKS_PX = [-REACH_PX, 0, REACH_PX];
/** What is typed can be taken back, and comes in quick succession. */
const ALWAYS_COUNTS = 'input:not([type="range"]), textarea, [contenteditable], [data-pin-pad] *';
const STATES = ['aria-label', 'aria-pressed', 'aria-checked', 'aria-selected', 'aria-expanded'];

interface Press extends Place {
  readonly at: number;
  readonly control: Element | null;
  /** Where each control around it stood, and what it said. */
  readonly around: Map<Element, { readonly box: DOMRect; readonly words: string }>;
}

/** The last one that counted. */
let last: Press | undefined;
/** The one under way, until its click, and the one that counted before it. */
let current: Press | undefined;
let earlier: Press | undefined;
let isRefused = false;

/** Of controls only: what lies beside them may be a whole screen. */
const wordsOf = (pressed: Element) =>
  isControl(pressed)
    ? [...STATES.map((name) => pressed.getAttribute(name)), pressed.textContent].join('\n')
    : '';

const lookAround = ({ x, y }: Place): Press['around'] => {
  const places = LOOKS_PX.flatMap((dx) => LOOKS_PX.map((dy) => ({ x: x + dx, y: y + dy })));
  const controls = new Set(places.map(pressableAt).filter((control) => control !== null));
  return new Map(
    [...controls].map((control) => [
      control,
      { box: control.getBoundingClientRect(), words: wordsOf(control) },
    ]),
  );
};

const stoodThere = ({ around }: Press, control: Element, { x, y }: Place) => {
  const before = around.get(control);
  if (!before || before.words !== wordsOf(control)) return false;
  const { left, right, top, bottom } = before.box;
  const isWithin = (at: number, from: number, to: number) =>
    at >= from - TAP_SLOP_PX && at <= to + TAP_SLOP_PX;
  return isWithin(x, left, right) && isWithin(y, top, bottom);
};

const isSecondTap = (first: Press, { control, at, ...place }: Press) => {
  if (!control || control.matches(ALWAYS_COUNTS)) return false;
  const actsOnce = [first.control, control].some((pressed) => pressed?.matches(ACTS_ONCE));
  // What came while the page was too busy to hear the press wasn't seen before it.
  const waited = performance.now() - at;
  const calm = actsOnce ? LONG_CALM_MS : Math.min(CALM_MS + waited, LONG_CALM_MS);
  if (at - first.at >= calm) return false;
  if (Math.hypot(place.x - first.x, place.y - first.y) > REACH_PX) return false;
  return (actsOnce && control === first.control) || !stoodThere(first, control, place);
};

/** To be called at a lock, too, which nothing of a screen may outlast. */
export const forgetPresses = () => {
  last = current = earlier = undefined;
};

const begin = (event: PointerEvent) => {
  const { x, y, timeStamp } = event;
  current = { x, y, at: timeStamp, control: pressableMetBy(event), around: lookAround(event) };
  earlier = last;
  isRefused = earlier !== undefined && isSecondTap(earlier, current);
  if (!isRefused) last = current;
};

/** A finger's click finds what has come since it went down, and may meet a control beside that place. */
const isAstray = (press: Press, control: Element | null) =>
  control !== null &&
  control !== press.control &&
  (!stoodThere(press, control, press) ||
    (earlier !== undefined && isSecondTap(earlier, { ...press, control })));

const judge = (event: MouseEvent) => {
  const isPress = event.type === 'pointerdown';
  // Keys count no clicks. The last press may still wait for its own, if it was a long one or a drag.
  if (!event.isTrusted || (!isPress && event.detail === 0)) return;
  if (isPress) begin(event as PointerEvent);
  else if (current) isRefused ||= isAstray(current, pressableMetBy(event));
  if (current && isRefused) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  // Other clicks follow from this one, or come from keys and screen readers.
  if (event.type === 'click') current = undefined;
};

/** Hears every press before the app does. */
export const refuseSecondTaps = (): (() => void) => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  for (const type of ['pointerdown', 'mousedown', 'click'] as const) {
    addEventListener(type, judge, options);
  }
  // Whoever scrolls has seen what came.
  addEventListener('pointercancel', forgetPresses, options);
  return () => listeners.abort();
};
