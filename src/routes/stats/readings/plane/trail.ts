/** The latest points up to the head; the older one is, the fainter it gets. */
import type { PlanePoint } from './planePairs.ts';

const TRAIL_LENGTH = 120;
/** In points: how far back the weight above the floor has halved. */
const TRAIL_HALF_LIFE = 12;
const TRAIL_FLOOR = 0.25;

export interface TrailPoint extends PlanePoint {
  readonly weight: number;
  /** Tells the points apart while the trail moves on. */
  readonly slot: number;
}

export const buildTrail = (points: readonly PlanePoint[], head: number): TrailPoint[] => {
  const last = Math.min(Math.max(0, head), points.length - 1);
  const first = Math.max(0, last - TRAIL_LENGTH + 1);
  return points.slice(first, last + 1).map((point, index) => {
    const age = last - first - index;
    return {
      ...point,
      weight: TRAIL_FLOOR + (1 - TRAIL_FLOOR) * 0.5 ** (age / TRAIL_HALF_LIFE),
      slot: (first + index) % TRAIL_LENGTH,
    };
  });
};
