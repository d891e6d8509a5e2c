/**
 * From tab to tab inside the phone shell, where pictures of whole screens cost too many frames: the
 * old tab fades before the new one is put in, which then comes in under the moving colour.
 */
import { chromeState } from '../chromeState.svelte.ts';
import { endArrival, replayAnimations, startArrival } from '../motion/arrival.ts';
import { blindMoveEasing } from '../motion/easing.ts';
import { BLIND_SELECTOR, FIELD_PART_SELECTOR, FIELD_SELECTOR, sunRings } from '../motion/field.ts';
import {
  EASE_OUT_CURVE,
  fastDuration,
  getMotionDuration,
  NEAR_ZERO_OPACITY,
  SHRINK_EASE_CURVE,
} from '../motion/tokens.ts';

const RING_STAGGER_MS = 30;
const ARRIVING_OPACITY = 0.35;

interface TabMove {
  /** The old tab stays faded until the next change of screens has its turn. */
  giveWayTo(turn: Promise<void> | undefined): void;
}

let current: TabMove | undefined;

/** The one under way, if a new change interrupts it. */
export const takeTabMove = (): TabMove | undefined => {
  const interrupted = current;
  if (interrupted) endMove();
  return interrupted;
};

const endMove = () => {
  current = undefined;
  chromeState.tabMoving = false;
  endArrival();
};

/** Ends when the new tab may be put in. `complete`: it stands. */
export const moveTab = async (complete: Promise<void>) => {
  const edge = heightOf(findField());
  const leaving = leave();
  let goOnWith!: (turn: Promise<void> | undefined) => void;
  const overtaken = new Promise<void>((resolve) => (goOnWith = resolve));
  const move: TabMove = {
    giveWayTo(turn) {
      leaving.forEach((animation) => animation.pause());
      goOnWith(turn);
    },
  };
  current = move;
  chromeState.tabMoving = true;

  const arrive = async () => {
    leaving.forEach((animation) => animation.cancel());
    if (current !== move) return;
    await comeIn(edge);
    if (current === move) endMove();
  };
  void complete.catch(() => undefined).then(arrive);

  const faded = Promise.allSettled(leaving.map(({ finished }) => finished));
  await Promise.race([faded, overtaken]);
};

const findField = () => document.querySelector<HTMLElement>(FIELD_SELECTOR);
const heightOf = (field: HTMLElement | null) => field?.getBoundingClientRect().height ?? 0;

/** All of the screen but the colour itself: what stands beside it, level by level. */
const besideBlind = (): HTMLElement[] => {
  const field = findField();
  const blind = field?.querySelector(BLIND_SELECTOR) ?? field;
  const screen = blind?.closest('.screen');
  const found: Element[] = [];
  for (let inner = blind; inner && inner !== screen; inner = inner.parentElement) {
    found.push(...[...inner.parentElement!.children].filter((sibling) => sibling !== inner));
  }
  return found as HTMLElement[];
};

/** All within the same short time: the new tab waits for it. */
const leave = () => {
  const fast = fastDuration();
  const timing = { easing: EASE_OUT_CURVE, fill: 'forwards' } as const;
  const rings = sunRings(findField() ?? document.createElement('i'));
  return [
    ...besideBlind().map((element) =>
      element.animate({ opacity: 0 }, { ...timing, duration: fast }),
    ),
    ...rings.map((ring, index) =>
      ring.animate(
        { scale: 0 },
        { ...timing, duration: fast / 2, delay: (fast / 2) * (index / rings.length) },
      ),
    ),
  ];
};

const comeIn = async (edge: number) => {
  const field = findField();
  const screen = field?.closest('.screen');
  const blind = field?.querySelector<HTMLElement>(BLIND_SELECTOR);
  if (!field || !screen || !blind) return;
  startArrival();
  const to = heightOf(field);
  const { overshoot, easing } = blindMoveEasing({ from: edge, to });
  const plain = to < edge ? SHRINK_EASE_CURVE : EASE_OUT_CURVE;
  const edgeMove = {
    duration: getMotionDuration('--dur-slow'),
    easing: overshoot > 0 ? easing : plain,
  };
  const parts = [...field.querySelectorAll<HTMLElement>(FIELD_PART_SELECTOR)];
  const fast = fastDuration();

  const colour = blind.animate({ bottom: [`${to - edge}px`, '0px'] }, edgeMove);
  const animations = [
    colour,
    ...besideBlind()
      .filter((element) => !field.contains(element))
      .flatMap((element) => [
        element.animate(
          { opacity: [ARRIVING_OPACITY, 1] },
          { duration: getMotionDuration('--dur-med'), easing: EASE_OUT_CURVE },
        ),
        element.animate({ translate: [`0 ${edge - to}px`, '0 0'] }, edgeMove),
      ]),
    ...parts.map((part) =>
      part.animate(
        { opacity: [NEAR_ZERO_OPACITY, 1] },
        { duration: fast, delay: fast, fill: 'backwards' },
      ),
    ),
    ...sunRings(field).map((ring, index) =>
      ring.animate(
        { scale: [0, 1] },
        {
          duration: getMotionDuration('--dur-sun-open'),
          easing: EASE_OUT_CURVE,
          delay: index * RING_STAGGER_MS,
          fill: 'backwards',
        },
      ),
    ),
  ];
  replayAnimations(screen, animations);
  await colour.finished.catch(() => undefined);
};
