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

test.each([-365, -1, 365])(
  'a clock that is wrong by %d days for a moment changes nothing',
  (by) => {
    const days = new LastDays(TODAY, 10);
    days.setRange(TODAY, TODAY);
    for (const today of [TODAY + by, TODAY]) days.followToday(today);
    expect(days.range).toEqual({ start: TODAY, end: TODAY });
    days.followToday(TODAY + 1);
    expect(days.range).toEqual({ start: TODAY, end: TODAY + 1 });
  },
);
