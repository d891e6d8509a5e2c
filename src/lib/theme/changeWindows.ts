/**
 * The stretches of a repeating animation in which anything changes. Between them it may stand
 * paused, and nobody sees a difference but the battery. All times are in ms.
 */

/** As fractions of the cycle. */
export interface ChangeWindow {
  readonly from: number;
  readonly to: number;
}

export interface Cycle {
  readonly duration: number;
  readonly delay: number;
  readonly windows: readonly ChangeWindow[];
}

/** Timers are late and early by some ms: the windows are taken wider on both sides. */
const WINDOW_MARGIN_MS = 40;

const TIMING_FIELDS = ['offset', 'computedOffset', 'easing', 'composite'];

const animatedValue = (keyframe: ComputedKeyframe) =>
  JSON.stringify(Object.entries(keyframe).filter(([name]) => !TIMING_FIELDS.includes(name)));

export const changeWindowsOf = (keyframes: readonly ComputedKeyframe[]): ChangeWindow[] => {
  const windows: { from: number; to: number }[] = [];
  const stops = keyframes.map((keyframe) => ({
    at: keyframe.computedOffset ?? keyframe.offset ?? 0,
    value: animatedValue(keyframe),
  }));
  stops.slice(1).forEach((stop, index) => {
    const before = stops[index];
    if (before.value === stop.value) return;
    const last = windows.at(-1);
    if (last && before.at <= last.to) last.to = stop.at;
    else windows.push({ from: before.at, to: stop.at });
  });
  return windows;
};

const startOf = (cycle: Cycle, { from }: ChangeWindow) => from * cycle.duration - WINDOW_MARGIN_MS;
const endOf = (cycle: Cycle, { to }: ChangeWindow) => to * cycle.duration + WINDOW_MARGIN_MS;

/** Where in its cycle the animation stands; undefined before it has begun. */
const placeAt = ({ delay, duration }: Cycle, time: number) =>
  time < delay ? undefined : (time - delay) % duration;

/** How long the window lasts that holds this time; undefined outside of all. */
const remainingInWindow = (cycle: Cycle, place: number) => {
  for (const window of cycle.windows) {
    // A widened window can reach over the end of the cycle into the next, or the one before.
    for (const shifted of [place, place + cycle.duration, place - cycle.duration]) {
      const end = endOf(cycle, window);
      if (shifted >= startOf(cycle, window) && shifted <= end) return end - shifted;
    }
  }
  return undefined;
};

export const isInChangeWindow = (cycle: Cycle, time: number) => {
  const place = placeAt(cycle, time);
  if (place !== undefined) return remainingInWindow(cycle, place) !== undefined;
  return (
    cycle.delay - time <= WINDOW_MARGIN_MS && cycle.windows.some((window) => window.from === 0)
  );
};

export const timeToWindowEnd = (cycle: Cycle, time: number) => {
  const place = placeAt(cycle, time);
  return place === undefined ? 0 : (remainingInWindow(cycle, place) ?? 0);
};

export const timeToNextWindow = (cycle: Cycle, time: number) => {
  if (cycle.windows.length === 0) return Infinity;
  if (isInChangeWindow(cycle, time)) return 0;
  const place = placeAt(cycle, time);
  if (place === undefined) {
    return Math.max(0, cycle.delay + startOf(cycle, cycle.windows[0]) - time);
  }
  const waits = cycle.windows.map((window) => {
    const start = startOf(cycle, window);
    return start + (start < place ? cycle.duration : 0) - place;
  });
  return Math.max(0, Math.min(...waits));
};
