/*
 * Checks which colour a new mode gets: the lowest free index, or, when none is free, modes.length
 * % count, as in 7 % 6 = 1.
 */
import { expect, test } from 'vitest';
import { nextModeRoleIndex } from './modeColours.ts';

test.each([
  [[], 6, 0],
  [[0, 1, 3], 6, 2],
  [[0, 1, 2, 3, 4, 5], 6, 0],
  [[0, 1, 2, 3, 4, 5, 0], 6, 1],
  // Chosen under a flag with more stripes.
  [[4], 3, 0],
  [[3, 1], 3, 2],
  [[2], 0, 0],
])('after modes in the colours %j of %i, the next one takes %i', (taken, count, next) => {
  const modes = taken.map((roleIndex) => ({ roleIndex }));
  expect(nextModeRoleIndex(modes, count)).toBe(next);
});
