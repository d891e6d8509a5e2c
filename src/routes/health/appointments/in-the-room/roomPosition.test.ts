import { expect, test } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { recallRoomPosition, rememberRoomPosition } from './roomPosition.ts';

test('going back leads to the question one was at; coming anew begins with the first', () => {
  rememberRoomPosition(2, { appointmentId: 'a', index: 4 });
  expect(recallRoomPosition(2, true, 'a')).toBe(4);
  expect([recallRoomPosition(2, true, 'b'), recallRoomPosition(3, true, 'a')]).toEqual([0, 0]);
  expect([recallRoomPosition(2, false, 'a'), recallRoomPosition(2, true, 'a')]).toEqual([0, 0]);

  rememberRoomPosition(2, { appointmentId: null, index: 1 });
  runSessionResetHooks();
  expect(recallRoomPosition(2, true, null)).toBe(0);
});
