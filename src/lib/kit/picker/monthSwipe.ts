/** When a swipe turns the month. Offsets are in px, times in ms; to the left is forward. */

export type Step = -1 | 0 | 1;

export interface SwipeSample {
  readonly time: number;
  readonly offset: number;
}

const VELOCITY_WINDOW = 80;
const SWIPE_SHARE = 0.25;
const FLICK_DISTANCE = 8;
const FLICK_VELOCITY = 0.35;
const RUBBER_BAND = 0.55;

/** Over the end of the movement only: somebody may have stopped on the way. */
export const swipeVelocity = (samples: readonly SwipeSample[]): number => {
  const last = samples.at(-1);
  if (!last) return 0;
  const from = samples.find(({ time }) => last.time - time <= VELOCITY_WINDOW) ?? last;
  return last.time === from.time ? 0 : (last.offset - from.offset) / (last.time - from.time);
};

interface Swipe {
  readonly offset: number;
  readonly velocity: number;
  readonly width: number;
  readonly canGoBack: boolean;
  readonly canGoForward: boolean;
}

export const swipeOutcome = ({ offset, velocity, width, canGoBack, canGoForward }: Swipe): Step => {
  const isFast = Math.abs(velocity) > FLICK_VELOCITY;
  const isFar = Math.abs(offset) > SWIPE_SHARE * width;
  const isFlick = Math.abs(offset) > FLICK_DISTANCE && isFast;
  const isTakenBack = isFast && Math.sign(velocity) !== Math.sign(offset);
  if (!(isFar || isFlick) || isTakenBack) return 0;
  if (offset < 0) return canGoForward ? 1 : 0;
  return canGoBack ? -1 : 0;
};

/** Follows the finger ever less, and never a whole page far. */
export const rubberBand = (offset: number, width: number): number =>
  Math.sign(offset) * (1 - 1 / ((Math.abs(offset) * RUBBER_BAND) / width + 1)) * width;
