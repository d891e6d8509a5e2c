/*
 * Puts a LastDays of ten days through three cases, untouched, with a chosen start and with a
 * chosen end, and compares both of its ISO dates with epoch days counted from TODAY.
 */
import { expect, test } from 'vitest';
import { isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import { LastDays } from './lastDays.svelte.ts';

const TODAY = 20_000;

test.each([
  ['untouched, both dates go on', undefined, [TODAY - 8, TODAY + 1]],
  ['a chosen start stays', [TODAY - 300, TODAY], [TODAY - 300, TODAY + 1]],
  ['a chosen end stays, with its start', [TODAY - 9, TODAY - 5], [TODAY - 9, TODAY - 5]],
])('over midnight: %s', (_, chosen, expected) => {
  const days = new LastDays(TODAY, 10);
  if (chosen) days.setRange(chosen[0], chosen[1]);
  days.followToday(TODAY + 1);
  expect([days.start, days.end]).toEqual(expected.map(isoDateOfEpochDay));
});
