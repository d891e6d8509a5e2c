/** Folds the month into a strip and back: each day's square moves between its two places. */
import { flushSync } from 'svelte';
import { diffLayouts, measureKeyedBoxes } from '#lib/kit/frame/layoutAnimations.ts';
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

const isSeen = (element: Element) => Number(getComputedStyle(element).opacity) > 0;

export class MonthFold {
  open = $state(false);

  #fading = false;
  #moving = new Set<Animation>();
  #leaving = new AbortController();

  /** At once, whatever is moving. */
  close() {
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
    const { signal } = this.#leaving;
    const fades = this.open ? await this.#fadeOut(body) : [];
    if (!signal.aborted && body.isConnected) this.#morph(body, signal);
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
    await Promise.allSettled(fades.map(({ finished }) => finished));
    this.#fading = false;
    return fades;
  }

  #morph(body: HTMLElement, signal: AbortSignal) {
    const measure = () => ({
      height: body.getBoundingClientRect().height,
      squares: measureKeyedBoxes(body, SQUARES),
      dates: measureKeyedBoxes(body, DATES),
    });
    const before = measure();
    flushSync(() => (this.open = !this.open));
    const duration = getMotionDuration('--dur-slow');
    void animateFromHeight(body, before.height, duration, { signal, easing: SHRINK_EASE_CURVE });

    const after = measure();
    for (const { key, dx, dy, sx, sy } of diffLayouts(before.squares, after.squares)) {
      this.#moveFrom(
        body.querySelector(`[${SQUARES}="${key}"]`),
        `translate(${dx}px, ${dy}px) scale(${sx}, ${sy})`,
      );
    }
    for (const { key, dx, dy } of diffLayouts(before.dates, after.dates)) {
      this.#moveFrom(body.querySelector(`[${DATES}="${key}"]`), `translate(${dx}px, ${dy}px)`);
    }
  }

  #moveFrom(element: Element | null, place: string) {
    const animation = element?.animate(
      { transform: [place, 'none'], transformOrigin: ['0 0', '0 0'] },
      { duration: getMotionDuration('--dur-slow'), easing: SHRINK_EASE_CURVE },
    );
    if (!animation) return;
    this.#moving.add(animation);
    const forget = () => this.#moving.delete(animation);
    animation.finished.then(forget, forget);
  }
}
