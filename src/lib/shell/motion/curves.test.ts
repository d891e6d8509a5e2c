/*
 * Checks the arithmetic behind the moves, with no page needed. Curves are judged by their highest
 * sampled value, edge motions and insets by comparing plain objects. The wait for calm frames runs
 * against a hand-made window whose clock is a list of gaps, so no real time passes.
 */
import { expect, test } from 'vitest';
import {
  blindMoveEasing,
  blindMoveVariables,
  cubicBezierEasing,
  EASE_OUT_POINTS,
  overshootEasingFunction,
  sheetSlideEasing,
  type Easing,
} from './easing.ts';
import {
  edgeMotionsBetween,
  EDGE_MOTION,
  insetsWithin,
  TRAILING_EDGE_MOTION,
} from './edgeMotions.ts';
import { waitForCalmFrames } from './calmFrames.ts';

/**
 * The samples include both ends, so a curve that ends at 1 without running past it answers 1, not
 * less.
 */
const highest = (ease: Easing) =>
  Math.max(...Array.from({ length: 1001 }, (_, index) => ease(index / 1000)));

test('a move runs past its end by as much as asked, and ends exactly there', () => {
  const ease = overshootEasingFunction(0.05, EASE_OUT_POINTS);
  expect(highest(ease)).toBeCloseTo(1.05, 3);
  // Exactly 1 needs the special case for the end: halving only comes close to it, and the sine of
  // pi isn't quite 0 in floating point.
  expect(ease(1)).toBe(1);
  const plain = cubicBezierEasing(EASE_OUT_POINTS);
  expect(overshootEasingFunction(0, EASE_OUT_POINTS)(0.3)).toBe(plain(0.3));
});

// 200 px would give 200 * 0.06 = 12 px, capped to 8; the pattern wants 24 stops and a closing 1.
// Shrinking to 100 gets no overshoot, shrinking to 0 does, and 10 px is under the 24 px minimum.
test.each([
  { from: 100, to: 300, travel: 200, overshoot: 8, easing: /^linear\((-?[\d.]+, ){24}1\)$/ },
  { from: 300, to: 100, travel: 200, overshoot: 0, easing: /^var\(--ease-out-soft\)$/ },
  { from: 300, to: 0, travel: 300, overshoot: 8, easing: /^linear\(/ },
  { from: 100, to: 110, travel: 10, overshoot: 0, easing: /^var\(--ease-out\)$/ },
])('a field that moves from $from to $to px', ({ from, to, easing, ...expected }) => {
  expect(blindMoveEasing({ from, to })).toEqual({
    ...expected,
    easing: expect.stringMatching(easing),
  });
});

// The delta is `from - to`, so a shrinking field has a positive one.
test('the parts of a shrinking field travel up', () => {
  expect(blindMoveVariables({ from: 300, to: 100 })).toMatchObject({
    '--blind-delta': '200px',
    '--part-travel': '-12px',
  });
});

test.each([
  [20, 0],
  [100, 6],
  [400, 8],
])('a sheet that opens over %i px overshoots by %i px', (travel, overshoot) => {
  // The curve answers in fractions of the travel; times the travel, the excess is in px again.
  const past = (closes: boolean) => (highest(sheetSlideEasing(travel, { closes })) - 1) * travel;
  expect(past(false)).toBeCloseTo(overshoot, 1);
  expect(past(true)).toBeCloseTo(0, 1);
});

// A step of 100 px to the right makes the left edge trail. The 0.4 px downwards is under the
// tolerance of 0.5, so neither the top nor the bottom edge trails.
test('the edge that a mark moves away from follows later', () => {
  const box = { x: 0, y: 0, w: 50, h: 40 };
  expect(edgeMotionsBetween(box, { ...box, x: 100, y: 0.4 })).toEqual({
    left: TRAILING_EDGE_MOTION,
    right: EDGE_MOTION,
    top: EDGE_MOTION,
    bottom: EDGE_MOTION,
  });
  expect(edgeMotionsBetween({ ...box, y: 90 }, box)).toMatchObject({
    top: EDGE_MOTION,
    bottom: TRAILING_EDGE_MOTION,
  });
  // Right is 200 - (10 + 50) = 140, measured from the host's right side.
  expect(insetsWithin({ ...box, x: 10 }, { w: 200, h: 40 })).toEqual({
    left: 10,
    right: 140,
    top: 0,
    bottom: 0,
  });
});

/** Draws frames with the given gaps, and answers after how many the wait was over. */
const framesUntilCalm = (gaps: readonly number[], busy?: () => boolean) => {
  let next: FrameRequestCallback | undefined;
  let calm = false;
  // Timers are collected and never run by themselves; the cap is reached only when the helper
  // calls the first one.
  const timers: (() => void)[] = [];
  const view = {
    requestAnimationFrame: (callback: FrameRequestCallback) => ((next = callback), 1),
    cancelAnimationFrame: () => (next = undefined),
    setTimeout: (callback: () => void) => timers.push(callback),
    clearTimeout: () => {},
  } as unknown as Window;
  waitForCalmFrames(view, () => (calm = true), { count: 2, patience: 6, capMs: 300, busy });
  let now = 0;
  // The first frame only gives a starting time; each later one closes a gap.
  next?.(now);
  const frames = gaps.findIndex((gap) => {
    now += gap;
    next?.(now);
    return calm;
  });
  if (frames >= 0) return frames + 1;
  timers[0]();
  return calm ? 'at the cap' : 'never';
};

// Without a slow frame the wait lasts for the six frames of `patience`. After a slow one, `count`
// asks for two even frames in a row: in the last case the single 16 between the two 90s isn't
// enough.
test.each([
  ['six even frames', Array(9).fill(16), 6],
  ['two after a slow one', [16, 90, 16, 16, 16], 4],
  ['a slow one breaks the row', [16, 16, 90, 16, 90, 16, 16], 7],
])('frames are calm after %s', (_, gaps, frames) => {
  expect(framesUntilCalm(gaps)).toBe(frames);
});

// The 50 gaps add up to 800 ms of frame time, well past `capMs`, yet only the timer ends the wait.
test('a page that stays busy is waited for only until the cap', () => {
  expect(framesUntilCalm(Array(50).fill(16), () => true)).toBe('at the cap');
});
