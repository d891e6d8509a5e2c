/** Waits until the device has stopped dropping frames; what can wait doesn't add to its load. */

interface CalmFrames {
  /** How many calm frames in a row, once a slow one was seen. */
  readonly count: number;
  /** How many when none was slow. */
  readonly patience?: number;
  readonly capMs: number;
  busy?(): boolean;
}

/** A frame is calm within one and a half times the shortest gap, and between these bounds. */
const SHORTEST_LIMIT_MS = 25;
const LONGEST_LIMIT_MS = 50;

/** Answers with a function that cancels the wait. */
export const waitForCalmFrames = (
  view: Window,
  callback: () => void,
  { count, patience = count, capMs, busy = () => false }: CalmFrames,
): (() => void) => {
  let previous: number | undefined;
  let shortest = Infinity;
  let streak = 0;
  let sawSlow = false;
  let wasBusy = false;
  let frame = 0;

  const stop = () => {
    view.cancelAnimationFrame(frame);
    view.clearTimeout(cap);
  };
  const finish = () => {
    stop();
    callback();
  };
  const cap = view.setTimeout(finish, capMs);

  const next = (now: number) => {
    const isBusy = busy();
    if (previous !== undefined) {
      const gap = now - previous;
      shortest = Math.min(shortest, gap);
      const limit = Math.max(SHORTEST_LIMIT_MS, Math.min(LONGEST_LIMIT_MS, 1.5 * shortest));
      const counts = !isBusy && !wasBusy;
      sawSlow ||= counts && gap >= limit;
      streak = counts && gap < limit ? streak + 1 : 0;
    }
    previous = now;
    wasBusy = isBusy;
    if (streak >= (sawSlow ? count : patience)) finish();
    else frame = view.requestAnimationFrame(next);
  };
  frame = view.requestAnimationFrame(next);
  return stop;
};

/** Once what stands now has been painted. Answers with a function that cancels it. */
export const afterNextPaint = (callback: () => void): (() => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => (timer = setTimeout(callback)));
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
};

const hasFiniteEnd = ({ effect }: Animation) =>
  Number.isFinite(Number(effect?.getComputedTiming().endTime));

/** Gives the first frames of a new screen to the screen itself. */
export const pauseRunningAnimations = (page: Document) => {
  const paused = page
    .getAnimations()
    .filter((animation) => animation.playState === 'running' && hasFiniteEnd(animation));
  paused.forEach((animation) => animation.pause());
  const view = page.defaultView;
  if (!view || paused.length === 0) return;
  const resume = () =>
    paused
      .filter(({ playState }) => playState === 'paused')
      .forEach((animation) => animation.play());
  waitForCalmFrames(view, resume, { count: 2, patience: 6, capMs: 300 });
};
