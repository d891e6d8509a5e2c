/** Lets the series of a chart turn into others, instead of jumping. */
import { morph } from './morph.svelte.ts';
import type { Values } from './seriesShape.ts';

/** The same course, told by another number of values. */
export const resampleSeries = (values: Values, count: number): number[] => {
  const known = values.flatMap((y, x) => (y === null ? [] : [{ x, y }]));
  if (known.length === 0) return [];
  const [first, last] = [known[0], known.at(-1)!];
  return Array.from({ length: count }, (_, place) => {
    // Places are spread evenly from the first known value to the last, so gaps at the ends are
    // dropped. A count of 1 takes the last value, which also avoids dividing by 0.
    const x = count > 1 ? first.x + ((last.x - first.x) * place) / (count - 1) : last.x;
    const after = known.findIndex((point) => point.x >= x);
    if (after < 0 || first === last) return last.y;
    if (after === 0) return first.y;
    const [from, to] = [known[after - 1], known[after]];
    return from.y + ((to.y - from.y) * (x - from.x)) / (to.x - from.x);
  });
};

export const lerpSeries = (from: Values, to: Values, progress: number): Values =>
  from.length !== to.length
    ? to
    : to.map((target, index) => {
        // A null on either side leaves nothing to blend, so the target holds from the first step.
        const start = from[index];
        return target === null || start === null ? target : start + (target - start) * progress;
      });

export const morphSeries = (readTargets: () => readonly Values[]) =>
  morph(readTargets, (shown, next) => {
    // Taken once for each change and resampled to the next length, as lerpSeries jumps where
    // lengths differ. A series that was not shown before starts as its own target and stands
    // still.
    const starts = next.map((values, index) =>
      shown[index] ? resampleSeries(shown[index], values.length) : values,
    );
    return (progress) => next.map((values, index) => lerpSeries(starts[index], values, progress));
  });
