/** A second tap that comes when it should, however slow the machine is. */
import { userEvent } from 'vitest/browser';

const PRESSES = ['pointerdown', 'mousedown', 'click'];

/**
 * Gives presses the times that they would have on a person's device. Call it before the guard against second
 * taps starts, which reads these times. `busy` says how long the page has kept the press waiting.
 */
export const timeSecondTaps = (wait = 400, busy = 0) => {
  let first = 0;
  let isSecond = false;
  const listeners = new AbortController();
  const tell = (event: Event) => {
    if (isSecond) {
      Object.defineProperty(event, 'timeStamp', { value: first + wait });
      performance.now = () => first + wait + busy;
      setTimeout(() => Reflect.deleteProperty(performance, 'now'));
    } else if (event.type === 'pointerdown') first = event.timeStamp;
  };
  for (const type of PRESSES) {
    addEventListener(type, tell, { capture: true, signal: listeners.signal });
  }
  return {
    async tapAgain(...target: Parameters<typeof userEvent.click>) {
      isSecond = true;
      await userEvent.click(...target);
      isSecond = false;
    },
    stop: () => listeners.abort(),
  };
};
