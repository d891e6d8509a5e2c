/** A new month runs over the grid from corner to corner, the way the person steps. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import type { Directed } from '#lib/shell/motion/directed.ts';
import { measureThenMove } from '#lib/shell/motion/readsFirst.ts';
import {
  EASE_OUT_CURVE,
  getCrossfadeDuration,
  getMotionDuration,
  isMotionReduced,
} from '#lib/shell/motion/tokens.ts';
import type { TransitionConfig } from 'svelte/transition';

interface Wave {
  /** The strip runs from day to day, the grid from diagonal to diagonal. */
  readonly strip: boolean;
  /** Forward in time, or back. */
  readonly step: 1 | -1;
}

const LAID_OVER = { position: 'absolute', inset: '0 0 auto', zIndex: '1' };
const IN_PLACE = { position: '', inset: '', zIndex: '' };

/** The old month lies over the new one while both are there. It may be wanted back before it is gone. */
const place = (month: HTMLElement, leaving: boolean, strip: boolean) => {
  Object.assign(month.style, leaving ? LAID_OVER : IN_PLACE);
  month.setAttribute('aria-hidden', String(leaving || strip));
};

/** By day. Asked for its animations, the browser would bring the whole page up to date first. */
const waves = new WeakMap<Element, Animation>();

const opacityOf = (cell: Element) =>
  waves.get(cell)?.playState === 'running' ? Number(getComputedStyle(cell).opacity) : 1;

export const animateMonthWave = (
  month: HTMLElement,
  { strip, step }: Wave,
  { direction }: Directed = {},
): TransitionConfig => {
  const leaving = direction === 'out';
  place(month, leaving, strip);
  if (!leaving && chromeState.tabMoving) return { duration: 0 };
  if (isMotionReduced()) {
    return { duration: getCrossfadeDuration(), css: (t) => `opacity: ${t}` };
  }

  const fast = getMotionDuration('--dur-fast');
  const spread = Math.max(0, getMotionDuration('--dur-med') - fast);
  const cells = [...month.querySelectorAll<HTMLElement>('[data-cal-wave]')];
  const orderOf = ({ dataset }: HTMLElement) => Number(strip ? dataset.calDay : dataset.calWave);
  const last = Math.max(1, ...cells.map(orderOf));
  const move = (cell: HTMLElement, from: number) => {
    const order = step > 0 ? orderOf(cell) : last - orderOf(cell);
    waves.get(cell)?.cancel();
    const wave = cell.animate(
      { opacity: [from, leaving ? 0 : 1] },
      {
        duration: fast,
        delay: (order / last) * spread,
        easing: EASE_OUT_CURVE,
        fill: leaving ? 'forwards' : 'backwards',
      },
    );
    waves.set(cell, wave);
  };
  measureThenMove(cells, (cell) => (leaving ? opacityOf(cell) : 0), move);
  return { duration: fast + spread };
};
