/** The curves of the app's moves, also those that run a little past their end and settle. */
import { cubicOut } from 'svelte/easing';

/**
 * Takes progress from 0 to 1 and answers the share of the travel that is done, which may be above
 * 1 on the way.
 */
export type Easing = (progress: number) => number;
/**
 * In the order x1, y1, x2, y2, as in CSS `cubic-bezier()`.
 */
type ControlPoints = readonly [number, number, number, number];

export const transitionEasing: Easing = cubicOut;
export const EASE_OUT_POINTS: ControlPoints = [0.22, 1, 0.36, 1];
export const SHRINK_EASE_POINTS: ControlPoints = [0.38, 0.32, 0.2, 1];

const OVERSHOOT_RATIO = 0.06;
/**
 * Reached at about 133 px of travel, where 6 % comes to 8 px.
 */
const OVERSHOOT_MAX_PX = 8;
const OVERSHOOT_MIN_TRAVEL_PX = 24;
const LINEAR_EASING_STEPS = 24;

/**
 * One coordinate of a Bézier curve from 0 to 1. The term of the first point is 0 and that of the
 * last is `t ** 3`, so only the two control points are passed.
 */
const bezierAt = (start: number, end: number) => (t: number) =>
  3 * (1 - t) ** 2 * t * start + 3 * (1 - t) * t ** 2 * end + t ** 3;

/** Halves the interval until `isBelow` has told where the value lies. */
const bisect = (steps: number, isBelow: (middle: number) => boolean) => {
  let low = 0;
  let high = 1;
  for (let step = 0; step < steps; step += 1) {
    const middle = (low + high) / 2;
    if (isBelow(middle)) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
};

export const cubicBezierEasing = ([x1, y1, x2, y2]: ControlPoints): Easing => {
  const x = bezierAt(x1, x2);
  const y = bezierAt(y1, y2);
  // `t` isn't the progress: it is searched for first, as the place where x equals the progress.
  // This relies on x rising with `t`, which holds while x1 and x2 lie between 0 and 1.
  return (progress) => y(bisect(32, (t) => x(t) < progress));
};

/** `overshoot` is a fraction of the whole travel. */
export const overshootEasingFunction = (overshoot: number, points: ControlPoints): Easing => {
  const plain = cubicBezierEasing(points);
  if (overshoot <= 0) return plain;
  const samples = Array.from({ length: 201 }, (_, index) => {
    const t = index / 200;
    // The sine wave is 0 at both ends, so adding it lifts the middle and leaves start and end in
    // place.
    return [plain(t), Math.sin(Math.PI * t)] as const;
  });
  const peak = (amplitude: number) =>
    Math.max(...samples.map(([base, wave]) => base + amplitude * wave));
  // The peak rises with the amplitude, so halving finds the amplitude whose peak is 1 + overshoot.
  // It isn't the overshoot itself, because the plain curve is still below 1 where the wave is
  // highest.
  const amplitude = bisect(24, (middle) => peak(middle) <= 1 + overshoot);
  return (t) => (t >= 1 ? 1 : plain(t) + amplitude * Math.sin(Math.PI * t));
};

const roundTo3 = (value: number) => Math.round(value * 1000) / 1000;

export const overshootLinearEasing = (overshoot: number, points: ControlPoints): string => {
  const ease = overshootEasingFunction(overshoot, points);
  // 25 evenly spaced stops for 24 steps; the last is written as 1, so that the move ends on its
  // target.
  const stops = Array.from({ length: LINEAR_EASING_STEPS + 1 }, (_, index) =>
    index === LINEAR_EASING_STEPS ? 1 : roundTo3(ease(index / LINEAR_EASING_STEPS)),
  );
  return `linear(${stops.join(', ')})`;
};

/** In px; short moves don't overshoot. */
export const blindOvershoot = (travel: number) =>
  travel >= OVERSHOOT_MIN_TRAVEL_PX ? Math.min(travel * OVERSHOOT_RATIO, OVERSHOOT_MAX_PX) : 0;

/**
 * Turns px back into a fraction: 400 px overshoot by 8, which is 0.02. A travel of 0 is caught
 * first, since 0 / 0 would be NaN.
 */
export const sheetSlideEasing = (travel: number, { closes }: { closes: boolean }): Easing =>
  overshootEasingFunction(
    closes || travel === 0 ? 0 : blindOvershoot(travel) / travel,
    SHRINK_EASE_POINTS,
  );

export const blindMoveEasing = ({ from, to }: { from: number; to: number }) => {
  const travel = Math.abs(to - from);
  const shrinks = to < from;
  // Only a shrink that stops above 0 goes without overshoot; one that closes fully may have it.
  const overshoot = shrinks && to !== 0 ? 0 : blindOvershoot(travel);
  const plain = shrinks ? 'var(--ease-out-soft)' : 'var(--ease-out)';
  const points = shrinks ? SHRINK_EASE_POINTS : EASE_OUT_POINTS;
  // No travel means no overshoot, so equal heights take the plain curve and never divide by 0.
  const easing = overshoot > 0 ? overshootLinearEasing(overshoot / travel, points) : plain;
  return { travel, overshoot, easing };
};

/** Carried by a field whose lower edge moves. */
export const blindMoveVariables = ({ from, to }: { from: number; to: number }) => ({
  '--blind-from': `${from}px`,
  '--blind-to': `${to}px`,
  '--blind-delta': `${from - to}px`,
  '--blind-ease': blindMoveEasing({ from, to }).easing,
  '--part-travel': to > from ? '12px' : '-12px',
});
