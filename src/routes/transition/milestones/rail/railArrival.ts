/** The rail draws itself from the top; what stands on it appears when the line gets there. */
import {
  EASE_OUT_CURVE,
  getCrossfadeDuration,
  getMotionDuration,
  isMotionReduced,
  NEAR_ZERO_OPACITY,
} from '#lib/shell/motion/tokens.ts';

interface Entrance {
  readonly frames: Keyframe[] | PropertyIndexedKeyframes;
  readonly after?: number;
}

const wipe = { clipPath: ['inset(0 100% 0 0)', 'inset(0 0 0 0)'] };
const ENTRANCES: Readonly<Record<string, Entrance>> = {
  mark: {
    frames: [
      { scale: 0.2, opacity: 0 },
      { scale: 1.18, opacity: 1, offset: 0.6 },
      { scale: 1, opacity: 1 },
    ],
  },
  stub: { frames: wipe },
  text: { frames: wipe, after: 60 },
  photo: { frames: { translate: ['0 -24px', '0 0'], opacity: [0, 1] }, after: 260 },
  bars: { frames: { scale: ['0 1', '1 1'] } },
};

const SPINE_POWER = 2.4;
const SPINE_STEPS = 16;
/** The line is a little ahead of what it brings. */
const LINE_AHEAD = 6;

/** How much of the line is there after a share of the time, and the other way round. */
const drawnAfter = (time: number) => 1 - (1 - time) ** SPINE_POWER;
const timeUntil = (drawn: number) => 1 - (1 - drawn) ** (1 / SPINE_POWER);

/** An item's mark and texts, or some bars. */
export const letArrive = (element: Element, delay = 0): Animation[] => {
  if (isMotionReduced()) return [];
  const parts = [element, ...element.querySelectorAll('[data-arrives]')];
  return parts.flatMap((part) => {
    const entrance = ENTRANCES[part.getAttribute('data-arrives') ?? ''];
    if (!entrance) return [];
    return part.animate(entrance.frames, {
      delay: delay + (entrance.after ?? 0),
      duration: getMotionDuration('--dur-slow'),
      easing: EASE_OUT_CURVE,
      fill: 'backwards',
    });
  });
};

interface Drawing {
  /** In ms, until the line reaches each item that can be seen. */
  readonly delays: ReadonlyMap<string, number>;
  readonly ended: Promise<unknown>;
}

const endOf = (animations: readonly Animation[]) =>
  Promise.allSettled(animations.map(({ finished }) => finished));

/** Each item and run of bars carries its place as `data-rail-y`. */
export const drawRail = (rail: HTMLElement, spine: Element): Drawing => {
  if (isMotionReduced()) {
    const fade = rail.animate({ opacity: [NEAR_ZERO_OPACITY, 1] }, getCrossfadeDuration());
    return { delays: new Map(), ended: endOf([fade]) };
  }
  const { top, height } = rail.getBoundingClientRect();
  const reach = Math.max(1, Math.min(height, innerHeight - top));
  const duration = getMotionDuration('--dur-rail-draw');

  const frames = Array.from({ length: SPINE_STEPS + 1 }, (_, step) => {
    const hidden = height - drawnAfter(step / SPINE_STEPS) * reach;
    return { clipPath: `inset(0 0 ${hidden}px 0)` };
  });
  const animations = [spine.animate(frames, { duration })];

  const delays = new Map<string, number>();
  for (const element of rail.querySelectorAll<HTMLElement>('[data-rail-y]')) {
    const y = Number(element.dataset.railY) - LINE_AHEAD;
    if (y > reach) continue;
    const delay = timeUntil(Math.max(0, y) / reach) * duration;
    animations.push(...letArrive(element, delay));
    if (element.dataset.railItem) delays.set(element.dataset.railItem, delay);
  }
  return { delays, ended: endOf(animations) };
};
