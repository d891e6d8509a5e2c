/** A column of numbers that is turned until one of them rests under the band in its middle. */
import { tick } from 'svelte';
import { getCrossfadeDuration, isMotionReduced } from '#lib/shell/motion/tokens.ts';

const SETTLE_MS = 140;
/** In px, while the height of a row can't be measured. */
const ROW_HEIGHT = 48;

interface Hearer {
  /** The person turns the drum by hand. */
  onHand(): void;
  onRest(): void;
}

export class TimeDrum {
  row = $state(0);

  #element!: HTMLElement;
  /** Where the drum was sent. Those that it passes on the way don't count. */
  #target: number | undefined;
  /** Without motion the drum fades, jumps to this offset, and comes back. */
  #jump: { top: number } | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly count: number,
    row: number,
    private readonly hearer: Hearer,
  ) {
    this.row = row;
  }

  attach = (element: HTMLElement) => {
    this.#element = element;
    // The panel first moves to its place in the page, which would undo this.
    void tick().then(() => (element.scrollTop = this.#topOf(this.row)));

    const listening = new AbortController();
    const { signal } = listening;
    element.addEventListener('scroll', this.#follow, { signal, passive: true });
    element.addEventListener('scrollend', this.#settle, { signal });
    element.addEventListener('pointerdown', this.#takeOver, { signal });
    element.addEventListener('wheel', this.#takeOver, { signal, passive: true });
    return () => {
      listening.abort();
      clearTimeout(this.#timer);
    };
  };

  sendTo(row: number) {
    this.row = row;
    const top = this.#topOf(row);
    const isThere = Math.abs(this.#element.scrollTop - top) <= 1;
    this.#target = isThere ? undefined : row;
    if (this.#jump) this.#jump.top = top;
    else if (isThere || !isMotionReduced()) {
      // Also when the drum stands there already: it may just be leaving for another row.
      this.#element.scrollTo({ top, behavior: isThere ? 'instant' : 'smooth' });
    } else void this.#jumpTo(top);
  }

  async #jumpTo(top: number) {
    const element = this.#element;
    const jump = (this.#jump = { top });
    const duration = getCrossfadeDuration() / 2;
    const fadeOut = element.animate({ opacity: [1, 0] }, { duration, fill: 'forwards' });
    await fadeOut.finished;
    this.#jump = undefined;
    element.scrollTop = jump.top;
    fadeOut.cancel();
    element.animate({ opacity: [0, 1] }, duration);
    this.#settle();
  }

  get #rowHeight() {
    return (this.#element.firstElementChild as HTMLElement | null)?.offsetHeight || ROW_HEIGHT;
  }

  #topOf(row: number) {
    return row * this.#rowHeight;
  }

  #rowUnderBand() {
    const row = Math.round(this.#element.scrollTop / this.#rowHeight);
    return Math.max(0, Math.min(this.count - 1, row));
  }

  #follow = () => {
    if (this.#target === undefined) this.row = this.#rowUnderBand();
    clearTimeout(this.#timer);
    this.#timer = setTimeout(this.#settle, SETTLE_MS);
  };

  #settle = () => {
    clearTimeout(this.#timer);
    if (this.#jump) return;
    const row = this.#rowUnderBand();
    // The scroll that has ended may be an earlier one, or one that the browser broke off.
    if (this.#target !== undefined && row !== this.#target) return this.sendTo(this.#target);
    this.#target = undefined;
    this.row = row;
    this.hearer.onRest();
  };

  #takeOver = () => {
    this.#target = undefined;
    if (this.#jump) this.#jump.top = this.#element.scrollTop;
    this.hearer.onHand();
  };
}
