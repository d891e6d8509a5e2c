import { expect, test } from 'vitest';
import { isOutsideQuietHours } from './quietHours.ts';

test.each([
  ['22:00', '07:00', ['22:00', '06:59'], ['21:59', '07:00']],
  ['09:00', '17:00', ['09:00', '16:59'], ['08:59', '17:00']],
  ['7:05', '7:06', ['07:05'], ['07:04', '07:06']],
  ['24:00', '01:00', ['00:00'], ['23:59', '01:00']],
  ['00:00', '00:00', [], ['00:00', '12:00']],
])('from %s to %s it is quiet', (start, end, quiet, loud) => {
  const isLoud = (time: string, enabled = true) =>
    isOutsideQuietHours(new Date(`2026-01-15T${time}:30`).getTime(), { enabled, start, end });
  expect(quiet.filter((time) => isLoud(time))).toEqual([]);
  expect(loud.filter((time) => isLoud(time))).toEqual(loud);
  expect(quiet.filter((time) => isLoud(time, false))).toEqual(quiet);
});
