/**
 * While the whole page moves as a picture, presses meet the picture and not what it shows. So a press ends
 * the movement at once, and the finger's own click finds what lies there. A mouse's click belongs to where
 * it went down, so it is passed on.
 */
import { pressableAt } from './controls.ts';

let movement: ViewTransition | undefined;

export const endAtPress = (next: ViewTransition) => {
  movement = next;
  const forget = () => {
    if (movement === next) movement = undefined;
  };
  next.finished.then(forget, forget);
};

/** The picture belongs to the root, which nothing else lets through. */
const meetsPicture = ({ isTrusted, target }: Event) =>
  isTrusted && target === document.documentElement;

const onPress = (event: Event) => {
  if (meetsPicture(event)) movement?.skipTransition();
};

const onClick = (event: MouseEvent) => {
  const control = meetsPicture(event) && pressableAt(event);
  if (!(control instanceof HTMLElement)) return;
  control.focus({ preventScroll: true });
  control.click();
};

/** To be called before whatever looks for what a press meets. */
export const reachThroughPictures = (): (() => void) => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  addEventListener('pointerdown', onPress, options);
  // On the document, so that it hears only of clicks that count.
  document.addEventListener('click', onClick, options);
  return () => listeners.abort();
};
