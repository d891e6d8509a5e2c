/** What can be pressed, as a finger finds it. */

const CONTROLS = [
  ...['button', 'a[href]', 'input', 'select', 'textarea', 'summary', 'label'],
  ...['button', 'radio', 'switch', 'tab', 'checkbox', 'menuitem', 'option', 'slider'].map(
    (role) => `[role='${role}']`,
  ),
].join();

export const isControl = (element: Element) => element.matches(CONTROLS);

export interface Place {
  readonly x: number;
  readonly y: number;
}

/** A finger is never quite still: within this distance it taps, beyond it drags. */
export const TAP_SLOP_PX = 10;

export const isDragged = (from: Place, { x, y }: Place) =>
  Math.hypot(x - from.x, y - from.y) > TAP_SLOP_PX;

/** The control that an element belongs to, or the bare element where there is none. */
const pressableOf = (element: Element | null) => element?.closest(CONTROLS) ?? element;

export const pressableAt = ({ x, y }: Place): Element | null =>
  pressableOf(document.elementFromPoint(x, y));

/**
 * The control that the browser takes a press for: a finger also meets a control that it only touches with
 * its edge. Where a moving picture got the press, the control lies below the picture.
 */
export const pressableMetBy = (press: MouseEvent): Element | null =>
  press.target === document.documentElement
    ? pressableAt(press)
    : pressableOf(press.target as Element);
