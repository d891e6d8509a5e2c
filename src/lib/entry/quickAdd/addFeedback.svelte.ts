/**
 * How the add button answers to a record written from the fan: what was chosen flies to it and it
 * shows a check, or it shakes and shows an alert.
 */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { getMotionDuration, isMotionReduced } from '#lib/shell/motion/tokens.ts';

const HOLD_MS = 700;

/** In px: from the chosen item, as seen from the app's corner, to the add button. */
export interface Flight {
  readonly x: number;
  readonly y: number;
  readonly dx: number;
  readonly dy: number;
}

const centreOf = (element: Element) => {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
};

/** To be measured while the fan is open; none where no add button shows. */
export const measureFlight = (item: Element): Flight | undefined => {
  const app = item.closest('[data-app-root]');
  const button = [...document.querySelectorAll('[data-nav-fab], [data-rail-add]')].find(
    (candidate) => candidate.getClientRects().length > 0,
  );
  if (!app || !button || isMotionReduced()) return undefined;
  const corner = app.getBoundingClientRect();
  const [from, to] = [centreOf(item), centreOf(button)];
  return { x: from.x - corner.left, y: from.y - corner.top, dx: to.x - from.x, dy: to.y - from.y };
};

export class AddFeedback {
  flight = $state.raw<Flight>();
  #timers: ReturnType<typeof setTimeout>[] = [];

  confirm(flight: Flight | undefined) {
    this.end();
    const landing = getMotionDuration('--dur-fast') + getMotionDuration('--dur-slow');
    this.flight = flight;
    chromeState.chooserConfirming = true;
    this.#after(landing, () => (chromeState.chooserCaught = true));
    this.#after(landing + HOLD_MS, () => this.end());
  }

  refuse() {
    this.end();
    chromeState.chooserFailed = true;
    this.#after(HOLD_MS, () => this.end());
  }

  end() {
    this.#timers.forEach(clearTimeout);
    this.#timers = [];
    this.flight = undefined;
    chromeState.chooserConfirming = false;
    chromeState.chooserCaught = false;
    chromeState.chooserFailed = false;
  }

  #after(wait: number, step: () => void) {
    this.#timers.push(setTimeout(step, wait));
  }
}
