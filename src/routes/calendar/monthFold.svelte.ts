/** Folds the month into a strip and back: each day's square moves between its two places. */
import { flushSync } from 'svelte';
import { diffLayouts, measureKeyedBoxes, type ItemBox } from '#lib/kit/frame/layoutAnimations.ts';
import { animateFromHeight } from '#lib/shell/motion/heightFollowing.ts';
import {
  EASE_OUT_CURVE,
  getMotionDuration,
  isMotionReduced,
  SHRINK_EASE_CURVE,
} from '#lib/shell/motion/tokens.ts';

const SQUARES = 'data-cal-cell';
const DATES = 'data-cal-date';
/** What only the unfolded month shows. */
const SITS_OUT = '[data-cal-sits-out], [data-presentation-highlight-row]';

/** The strip holds no dates: they set out from the middle of their squares. */
const datesInStrip = (dates: readonly ItemBox[], squares: readonly ItemBox[]): ItemBox[] => {
  // Keys pair a date with the square of the same day, and a date without a square is dropped.
  const places = new Map(squares.map((square) => [square.key, square]));
  return dates.flatMap((date) => {
    const square = places.get(date.key);
    if (!square) return [];
    // A date 16 px wide in a square 40 px wide at left 100 starts at 100 + 12 = 112.
    return { ...date, top: square.top, left: square.left + (square.width - date.width) / 2 };
  });
};

const isSeen = (element: Element) => Number(getComputedStyle(element).opacity) > 0;

/**
 * `open` decides the layout, and the private fields track a change under way: one locks out a
 * second toggle during the fade, one holds the running moves, and one tells a waiting toggle that
 * it was overtaken by `close`.
 */
export class MonthFold {
  open = $state(false);

  #fading = false;
  #moving = new Set<Animation>();
  #leaving = new AbortController();

  /** At once, whatever is moving. */
  close() {
    // An aborted signal stays aborted, so the next toggle needs a new controller.
    this.#leaving.abort();
    this.#leaving = new AbortController();
    this.#moving.forEach((animation) => animation.cancel());
    this.#moving.clear();
    this.#fading = false;
    this.open = false;
  }

  async toggle(body: HTMLElement | undefined) {
    if (this.#fading) return;
    if (!body || isMotionReduced()) {
      this.open = !this.open;
      return;
    }
    // Taken before the wait: `close` replaces the controller, and a signal read afterwards would
    // not be aborted.
    const { signal } = this.#leaving;
    const fades = this.open ? await this.#fadeOut(body) : [];
    if (!signal.aborted && body.isConnected) this.#morph(body, signal);
    // The fades hold their elements at opacity 0 until they are cancelled. Done before the morph,
    // this would let them flash up again.
    fades.forEach((fade) => fade.cancel());
  }

  async #fadeOut(body: HTMLElement) {
    this.#fading = true;
    const fades = [...body.querySelectorAll(SITS_OUT)].filter(isSeen).map((element) =>
      element.animate(
        { opacity: 0 },
        {
          duration: getMotionDuration('--dur-fast'),
          easing: EASE_OUT_CURVE,
          fill: 'forwards',
        },
      ),
    );
    // `finished` rejects when an animation is cancelled, and `allSettled` waits without throwing.
    await Promise.allSettled(fades.map(({ finished }) => finished));
    this.#fading = false;
    return fades;
  }

  #morph(body: HTMLElement, signal: AbortSignal) {
    const { height } = body.getBoundingClientRect();
    const squares = measureKeyedBoxes(body, SQUARES);
    // The old boxes are measured before this line. `flushSync` updates the page at once, so the
    // next measurements see the new layout.
    flushSync(() => (this.open = !this.open));
    const squaresNow = measureKeyedBoxes(body, SQUARES);
    const datesNow = measureKeyedBoxes(body, DATES);

    const duration = getMotionDuration('--dur-slow');
    void animateFromHeight(body, height, duration, { signal, easing: SHRINK_EASE_CURVE });
    for (const { key, dx, dy, sx, sy } of diffLayouts(squares, squaresNow)) {
      this.#moveFrom(
        body.querySelector(`[${SQUARES}="${key}"]`),
        `translate(${dx}px, ${dy}px) scale(${sx}, ${sy})`,
      );
    }
    for (const { key, dx, dy } of diffLayouts(datesInStrip(datesNow, squares), datesNow)) {
      this.#moveFrom(body.querySelector(`[${DATES}="${key}"]`), `translate(${dx}px, ${dy}px)`);
    }
  }

  #moveFrom(element: Element | null, place: string) {
    // Scaling from the top left corner keeps the offset of the translation true.
    const animation = element?.animate(
      { transform: [place, 'none'], transformOrigin: ['0 0', '0 0'] },
      { duration: getMotionDuration('--dur-slow'), easing: SHRINK_EASE_CURVE },
    );
    if (!animation) return;
    this.#moving.add(animation);
    const forget = () => this.#moving.delete(animation);
    // Cancelling rejects `finished`, so both outcomes need a handler.
    animation.finished.then(forget, forget);
  }
}
