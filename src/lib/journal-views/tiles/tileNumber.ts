/** A number on a tile counts up to what it is. */
import { cubicOut } from 'svelte/easing';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';

/** Only what reads the same when it is written as a plain number again. */
export const readTileNumber = (value: string | undefined): number | undefined => {
  const number = /^\d+$/.test(value ?? '') ? Number(value) : undefined;
  return String(number) === value ? number : undefined;
};

/** Shows each whole number on the way, and answers how to stop. */
export const countTileNumber = (from: number, to: number, show: (step: number) => void) => {
  const duration = getMotionDuration('--dur-authored');
  const start = performance.now();
  let frame = 0;
  const step = () => {
    const progress = duration > 0 ? Math.min(1, (performance.now() - start) / duration) : 1;
    show(Math.round(from + (to - from) * cubicOut(progress)));
    if (progress < 1) frame = requestAnimationFrame(step);
  };
  step();
  return () => cancelAnimationFrame(frame);
};
