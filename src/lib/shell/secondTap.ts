/**
 * Somebody who taps twice means what they saw at the first tap. So for a moment after a press, another one
 * near it counts only on a control that stood there at the first one, and said the same.
 */
import { ACTS_ONCE, CALM_MS, LONG_CALM_MS } from './calm.ts';
import { isControl, pressableAt, pressableMetBy, TAP_SLOP_PX, type Place } from './controls.ts';

const REACH_PX = 32;
/**
 * Where to look for controls around a press: no control is smaller than these steps. Each look takes time
 * that the press waits for.
 */
const LOOKS_PX = [-REACH_PX, 0, REACH_PX];
/** Typing comes in quick succession, and can be taken back. */
const ALWAYS_COUNTS = 'input:not([type="range"]), textarea, [contenteditable], [data-pin-pad] *';
const STATES = ['aria-label', 'aria-pressed', 'aria-checked', 'aria-selected', 'aria-expanded'];

interface Press extends Place {
  readonly at: number;
  readonly control: Element | null;
  /** Where each control around it stood, and what it said. */
  readonly around: Map<Element, { readonly box: DOMRect; readonly words: string }>;
}

/** The last press that counted. */
let last: Press | undefined;
/** The press under way, until its click, and the press that counted before it. */
let current: Press | undefined;
let earlier: Press | undefined;
let isRefused = false;

/** Only of controls: an element beside them may be a whole screen. */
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
  // Somebody who pressed while the page was too busy to answer hadn't seen its latest changes.
  const waited = performance.now() - at;
  const calm = actsOnce ? LONG_CALM_MS : Math.min(CALM_MS + waited, LONG_CALM_MS);
  if (at - first.at >= calm) return false;
  if (Math.hypot(place.x - first.x, place.y - first.y) > REACH_PX) return false;
  return (actsOnce && control === first.control) || !stoodThere(first, control, place);
};

/** Also called at a lock: nothing of a screen may outlast that. */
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

/**
 * A finger's click goes to a control that has come since the finger went down, or to one beside that place.
 */
const isAstray = (press: Press, control: Element | null) =>
  control !== null &&
  control !== press.control &&
  (!stoodThere(press, control, press) ||
    (earlier !== undefined && isSecondTap(earlier, { ...press, control })));

/**
 * Clicks by keys and screen readers come from no pointer. The count doesn't tell: Enter on a link has 1 (seen in
 * Firefox 153), and so has a screen reader's click.
 */
const isByPointer = ({ type, detail, pointerType }: MouseEvent & { pointerType?: string }) =>
  pointerType !== '' && (type === 'pointerdown' || detail > 0);

const judge = (event: MouseEvent) => {
  // Other clicks leave `current` alone, since a long press or a drag may still wait for its own click.
  if (!event.isTrusted || !isByPointer(event)) return;
  if (event.type === 'pointerdown') begin(event as PointerEvent);
  else if (current) isRefused ||= isAstray(current, pressableMetBy(event));
  if (current && isRefused) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  // Further clicks follow from this one, or come from keys and screen readers: they all count.
  if (event.type === 'click') current = undefined;
};

/** Hears every press before the app does. */
export const refuseSecondTaps = (): (() => void) => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  for (const type of ['pointerdown', 'mousedown', 'click'] as const) {
    addEventListener(type, judge, options);
  }
  // Somebody who has scrolled has seen the new controls.
  addEventListener('pointercancel', forgetPresses, options);
  return () => listeners.abort();
};
