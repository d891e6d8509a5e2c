/** Keeps an element where it is on the screen while what stands above it changes its height. */
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';

/** For what is read and drawn only after the change. */
const MARGIN_MS = 150;

export const holdInPlace = (element: HTMLElement) => {
  const region = element.closest('[data-app-scroll-region]');
  if (!region) return;
  const { top } = element.getBoundingClientRect();
  const end = performance.now() + getMotionDuration('--dur-slow') + MARGIN_MS;
  // The screen grows and shrinks by steps, and only has room to scroll as far as it has come.
  const hold = () => {
    if (!element.isConnected) return;
    region.scrollTop += element.getBoundingClientRect().top - top;
    if (performance.now() < end) requestAnimationFrame(hold);
  };
  requestAnimationFrame(hold);
};
