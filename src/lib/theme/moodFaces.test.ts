/*
 * Checks the arithmetic behind the faces with plain numbers, without a page. The first half covers
 * how a row grows and looks towards a pointer or a chosen face. The second half covers finding the
 * changing parts of an animation and the waits up to their edges.
 */
import { expect, test } from 'vitest';
import {
  changeWindowsOf,
  isInChangeWindow,
  timeToNextWindow,
  timeToWindowEnd,
} from './changeWindows.ts';
import {
  faceMagnification,
  MOOD_FACE_CYCLES,
  moodFaceGazes,
  moodFaceGazesFromIndex,
  moodFaceScales,
} from './moodFaces.ts';

test('a face grows under the pointer, most at its centre', () => {
  // Growth falls with the square of the distance: halfway out it is 1 + 0.24 × (1 − 0.25) = 1.18.
  expect(faceMagnification(0, 0, 10)).toBe(1.24);
  expect(faceMagnification(5, 0, 10)).toBeCloseTo(1.18);
  expect(faceMagnification(10, 0, 10)).toBe(1);
  expect(faceMagnification(0, 0, 0)).toBe(1);
  // The centres lie at 10, 30, 50, 70 and 90, and the reach is 20 × 1.7 = 34, so the first face,
  // 40 away, stays at 1.
  const scales = moodFaceScales(50, { left: 0, width: 100 }, 5);
  expect(scales[2]).toBe(1.6);
  expect(scales[0]).toBe(1);
  expect(scales[1]).toBeCloseTo(scales[3]);
});

test('a row of faces looks at the pointer, or at the chosen one', () => {
  expect(moodFaceGazes(50, { left: 0, width: 100 }, 5)).toEqual([1, 1, 0, -1, -1]);
  // A row without width would divide by zero; its faces look straight ahead.
  expect(moodFaceGazes(50, { left: 0, width: 0 }, 3)).toEqual([0, 0, 0]);
  expect(moodFaceGazesFromIndex(2, 5)).toEqual([1, 1, 0, -1, -1]);
  expect(MOOD_FACE_CYCLES[3].blink).toBeCloseTo(5.1);
});

const keyframe = (offset: number, transform: string): ComputedKeyframe => ({
  offset,
  computedOffset: offset,
  easing: 'linear',
  composite: 'auto',
  transform,
});

test('an animation changes only between keyframes that differ', () => {
  const still = 'none';
  const blink = [
    keyframe(0, still),
    keyframe(0.92, still),
    keyframe(0.95, 'x'),
    keyframe(1, still),
  ];
  // The windows 0.92 to 0.95 and 0.95 to 1 touch and are joined.
  expect(changeWindowsOf(blink)).toEqual([{ from: 0.92, to: 1 }]);
});

test('a blink runs from shortly before it begins until shortly after it ends', () => {
  const cycle = { duration: 1000, delay: 500, windows: [{ from: 0.92, to: 1 }] };
  expect(isInChangeWindow(cycle, 0)).toBe(false);
  // 500 + 920 is 1420, less a margin of 40. The end is 1500 + 40 = 1540, hence 159 from 1381, and
  // the next window opens at 2380.
  expect(timeToNextWindow(cycle, 0)).toBe(1380);
  expect(isInChangeWindow(cycle, 1379)).toBe(false);
  expect(isInChangeWindow(cycle, 1381)).toBe(true);
  expect(timeToWindowEnd(cycle, 1381)).toBe(159);
  // Over the end of the cycle into the next one.
  expect(timeToWindowEnd(cycle, 1530)).toBe(10);
  expect(isInChangeWindow(cycle, 1541)).toBe(false);
  expect(timeToNextWindow(cycle, 1541)).toBe(839);
  expect(timeToNextWindow({ ...cycle, windows: [] }, 0)).toBe(Infinity);
});
