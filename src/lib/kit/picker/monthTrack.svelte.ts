/**
 * Three months side by side, moved by arrows, jumps and swipes. However far the month lies, it
 * comes in as the neighbour: every change is one short slide.
 */
import { flushSync } from 'svelte';
import {
  EASE_OUT_CURVE,
  getCrossfadeDuration,
  getMotionDuration,
  isMotionReduced,
} from '#lib/shell/motion/tokens.ts';
import {
  rubberBand,
  swipeOutcome,
  swipeVelocity,
  type Step,
  type SwipeSample,
} from './monthSwipe.ts';

/** Between the pages; their style has it, too. */
const GUTTER = 16;
/**
 * Also used for a clientWidth of 0, as when nothing is laid out.
 */
const UNMEASURED_WIDTH = 320;

interface Months {
  readonly first: number;
  readonly last: number;
}

const placed = (offset: number) => `translate3d(${offset}px, 0, 0)`;

/**
 * At rest the offset is 0 and the shown month lies between its neighbours. A move begins in
 * settle(), which sets the title at once, and ends in #arrive(), which shifts the pages and puts
 * the offset back to 0. A move under way has to be ended by interrupt() before the next, or its
 * onfinish would shift the pages once more.
 */
export class MonthTrack {
  element = $state<HTMLElement>();
  /** Changes as a move begins: the title and the keyboard go ahead. */
  title = $state.raw<{ readonly month: number; readonly step: 1 | -1 }>({ month: 0, step: 1 });
  #offset = $state(0);
  /**
   * For a jump, goTo() may put a distant month here or in #forward; #arrive() makes both true
   * neighbours again.
   */
  #back = $state(0);
  #shown = $state(0);
  #forward = $state(0);
  /** Stops the move under way where it is. */
  #stop: (() => void) | undefined;

  constructor(
    month: number,
    private readonly allowed: () => Months,
  ) {
    this.title = { month, step: 1 };
    this.#show(month);
  }

  /**
   * The shown month keeps its page even outside the allowed range; a neighbour outside it gets
   * none.
   */
  get pages() {
    const { first, last } = this.allowed();
    return [
      { month: this.#back, position: -1 },
      { month: this.#shown, position: 0 },
      { month: this.#forward, position: 1 },
    ].filter(({ month, position }) => position === 0 || (month >= first && month <= last));
  }

  get transform() {
    return placed(this.#offset);
  }

  get offset() {
    return this.#offset;
  }

  /** Follows a finger, with resistance where there is no other month. */
  drag(offset: number) {
    const width = this.#width();
    // At a width of 336, a pull of 100 px towards a closed end moves the track by about 47 px. An
    // open side follows one to one, up to a whole page.
    const isBlocked = (offset < 0 && !this.#canMove(1)) || (offset > 0 && !this.#canMove(-1));
    this.#offset = isBlocked
      ? rubberBand(offset, width)
      : Math.min(width, Math.max(-width, offset));
  }

  release(samples: readonly SwipeSample[]) {
    this.settle(
      swipeOutcome({
        offset: this.#offset,
        velocity: swipeVelocity(samples),
        width: this.#width(),
        canGoBack: this.#canMove(-1),
        canGoForward: this.#canMove(1),
      }),
    );
  }

  step(step: 1 | -1) {
    this.interrupt();
    // Asked only after interrupt(), which may have made another month the shown one.
    this.settle(this.#canMove(step) ? step : 0);
  }

  goTo(month: number) {
    this.interrupt();
    // From March 2026 to May 2028, May 2028 takes the place of April 2026, and the slide is still
    // one page long.
    if (month > this.#shown) this.#forward = month;
    if (month < this.#shown) this.#back = month;
    this.settle(Math.sign(month - this.#shown) as Step);
  }

  interrupt() {
    this.#stop?.();
    this.#stop = undefined;
  }

  settle(step: Step) {
    const month = { [-1]: this.#back, 0: this.#shown, 1: this.#forward }[step];
    if (month !== this.title.month) {
      this.title = { month, step: month > this.title.month ? 1 : -1 };
    }
    // At a width of 336 a step forward leads to -336. Step 0 gives -0, which equals 0 here, so a
    // track at rest arrives without an animation.
    const target = -step * this.#width();
    if (this.#offset === target) this.#arrive(step);
    else if (isMotionReduced()) this.#fade(step);
    else this.#slide(step, target);
  }

  #width() {
    return (this.element?.parentElement?.clientWidth || UNMEASURED_WIDTH) + GUTTER;
  }

  #canMove(step: 1 | -1) {
    const { first, last } = this.allowed();
    return step > 0 ? this.#forward <= last : this.#back >= first;
  }

  #show(month: number) {
    this.#back = month - 1;
    this.#shown = month;
    this.#forward = month + 1;
  }

  #arrive(step: Step) {
    this.#offset = 0;
    this.#shift(step);
    // After a jump the page left behind isn't the month before, so the neighbours are counted
    // anew.
    this.#show(this.#shown);
  }

  #shift(step: Step) {
    const [back, shown, forward] = [this.#back, this.#shown, this.#forward];
    if (step > 0) [this.#back, this.#shown, this.#forward] = [shown, forward, forward + 1];
    if (step < 0) [this.#back, this.#shown, this.#forward] = [back - 1, back, shown];
  }

  #slide(step: Step, target: number) {
    const slide = this.element?.animate(
      { transform: [placed(this.#offset), placed(target)] },
      { duration: getMotionDuration('--dur-med'), easing: EASE_OUT_CURVE, fill: 'forwards' },
    );
    if (!slide) return this.#arrive(step);
    slide.onfinish = () => {
      this.#stop = undefined;
      // Pages and offset change in one frame, and only then does the slide let go.
      flushSync(() => this.#arrive(step));
      slide.cancel();
    };
    // The place has to be read first: once the slide is cancelled, the computed transform falls
    // back to #offset.
    this.#stop = () => {
      this.#catch();
      slide.cancel();
    };
  }

  /** The nearer month is the one under the finger. */
  #catch() {
    const width = this.#width();
    const offset = new DOMMatrixReadOnly(getComputedStyle(this.element!).transform).m41;
    // From halfway on, the pages shift and the offset is corrected by one width, so that nothing
    // jumps: at a width of 336, -200 becomes 136 with the next month as the shown one, while -100
    // stays.
    const passed = Math.abs(offset) >= width / 2 ? (-Math.sign(offset) as Step) : 0;
    this.#shift(passed);
    this.#offset = offset + passed * width;
  }

  #fade(step: Step) {
    const viewport = this.element?.parentElement;
    if (!viewport) return this.#arrive(step);
    const timing = { duration: getCrossfadeDuration() / 2 };
    const fade = viewport.animate({ opacity: [1, 0] }, { ...timing, fill: 'forwards' });
    const turn = () => {
      this.#stop = undefined;
      // Keeps a fade that is interrupted just as it ends from turning the month twice.
      fade.onfinish = null;
      flushSync(() => this.#arrive(step));
      fade.cancel();
      viewport.animate({ opacity: [0, 1] }, timing);
    };
    fade.onfinish = turn;
    // A fade isn't caught halfway but completed at once, so a second press counts from the new
    // month.
    this.#stop = turn;
  }
}
