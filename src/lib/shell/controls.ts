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

/** A finger is never quite still: up to here it taps, beyond it drags. */
const TAP_SLOP_PX = 10;

export const isDragged = (from: Place, { x, y }: Place) =>
  Math.hypot(x - from.x, y - from.y) > TAP_SLOP_PX;

/** The control at a place, or the bare element where there is none. */
export const pressableAt = ({ x, y }: Place): Element | null => {
  const element = document.elementFromPoint(x, y);
  return element?.closest(CONTROLS) ?? element;
};
