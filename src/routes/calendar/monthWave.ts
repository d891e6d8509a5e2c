/** A new month runs over the grid from corner to corner, the way the person steps. */
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import type { Directed } from '#lib/shell/motion/directed.ts';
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
  const orders = cells.map(({ dataset }) => Number(strip ? dataset.calDay : dataset.calWave));
  const last = Math.max(1, ...orders);
  cells.forEach((cell, index) => {
    const order = step > 0 ? orders[index] : last - orders[index];
    const shown = leaving ? Number(getComputedStyle(cell).opacity) : 1;
    cell.getAnimations().forEach((animation) => animation.cancel());
    cell.animate(
      { opacity: leaving ? [shown, 0] : [0, 1] },
      {
        duration: fast,
        delay: (order / last) * spread,
        easing: EASE_OUT_CURVE,
        fill: leaving ? 'forwards' : 'backwards',
      },
    );
  });
  return { duration: fast + spread };
};
