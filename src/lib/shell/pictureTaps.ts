/**
 * While the whole page moves as a picture, a press meets the picture and not the control below it. So a
 * press ends the movement at once, and the finger's click, which comes later, finds the control. A mouse's
 * click belongs to the place where the button went down, so it is passed on.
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

/** Only a press on the picture has the root element as its target. */
const meetsPicture = ({ isTrusted, target }: Event) =>
  isTrusted && target === document.documentElement;

const onPress = (event: Event) => {
  if (meetsPicture(event)) movement?.skipTransition();
};

/** A slider follows a drag only from where it heard the finger go down. */
const tellSlider = (event: PointerEvent) => {
  const slider = meetsPicture(event) && pressableAt(event)?.closest('[data-slider]');
  if (slider) slider.dispatchEvent(new PointerEvent(event.type, event));
};

const onClick = (event: MouseEvent) => {
  const control = meetsPicture(event) && pressableAt(event);
  if (!(control instanceof HTMLElement)) return;
  control.focus({ preventScroll: true });
  control.click();
};

/** To be called before `refuseSecondTaps`, which looks for the control that a press meets. */
export const reachThroughPictures = (): (() => void) => {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  addEventListener('pointerdown', onPress, options);
  // On the document, so that second taps, which are stopped before, never get here.
  document.addEventListener('pointerdown', tellSlider, options);
  document.addEventListener('click', onClick, options);
  return () => listeners.abort();
};
