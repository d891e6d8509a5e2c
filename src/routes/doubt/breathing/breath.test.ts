/*
 * Checks the breath as plain arithmetic: a number of milliseconds gives the phase, level and place
 * in the cycle, and a clock value gives how long it has run. Times are passed in, so nothing
 * waits.
 */
import { expect, test } from 'vitest';
import { breathPoint, clockElapsed, NEW_CLOCK, pauseClock, startClock } from './breath.ts';

// A time before the start wraps into the cycle: -1000 becomes 15,000 of 16,000, which is in the
// last hold.
test.each([
  [0, 'inhale', 0, 0],
  [2000, 'inhale', 0.5, 2 / 16],
  [4000, 'hold-in', 1, 4 / 16],
  [10_000, 'exhale', 0.5, 10 / 16],
  [12_000, 'hold-out', 0, 12 / 16],
  [16_000, 'inhale', 0, 0],
  [-1000, 'hold-out', 0, 15 / 16],
])('after %i ms: %s', (elapsed, phase, level, cycleProgress) => {
  const point = breathPoint(elapsed);
  expect(point).toMatchObject({ phase, cycleProgress });
  expect(point.level).toBeCloseTo(level);
});

test('with reduced motion the cycle moves once a second', () => {
  expect(breathPoint(15_999, true).cycleProgress).toBe(15 / 16);
});

test('a pause keeps the place, and neither start nor pause counts twice', () => {
  const running = startClock(startClock(NEW_CLOCK, 100), 3000);
  const paused = pauseClock(pauseClock(running, 6100), 9000);
  // Ran from 100 to 6100; the second start and the second pause change nothing.
  expect(clockElapsed(paused, 50_000)).toBe(6000);
  expect(clockElapsed(startClock(paused, 60_000), 60_500)).toBe(6500);
  // A frame can carry a time from just before the press that asked for it.
  expect(clockElapsed(startClock(paused, 60_000), 59_990)).toBe(6000);
});
