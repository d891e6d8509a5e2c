/** What a press on an add button does to the quick-add fan. */
import { chromeState } from '../chromeState.svelte.ts';

const DOUBLE_TAP_MS = 400;

let openedAt = -Infinity;

/** Who taps twice wants the fan, and not to see it come and go. */
export const isDoubleTap = ({ timeStamp }: Event) => timeStamp < openedAt + DOUBLE_TAP_MS;

export const pressAddButton = (press: Event) => {
  if (chromeState.chooserOpen) {
    chromeState.chooserOpen = isDoubleTap(press);
    return;
  }
  openedAt = press.timeStamp;
  chromeState.chooserOpen = true;
  chromeState.chooserPressing = true;
};
