/*
 * Checks the reminder rules with fixed days and local times, so no result depends on the real
 * clock. Two shared rules, one repeating and one single, feed the firing table, and later tests
 * spread them into variants. The rest covers editor choices, dose schedules, default times and
 * validation.
 */
import { expect, test } from 'vitest';
import { epochDayOfDate, timestampOfDayAndTime } from './epochDay.ts';
import {
  assertValidReminderRule,
  dailyReminderRule,
  defaultDoseReminderTimes,
  doseReminderRules,
  nextReminderFiring,
  previousReminderFiring,
  reminderRuleFromChoice,
  type ReminderRule,
} from './reminderRules.ts';

const at = (day: number, time: string) => new Date(timestampOfDayAndTime(day, time));
/**
 * Fires on days 100, 103, 106 and so on, never before its anchor.
 */
const everyThird: ReminderRule = {
  ...dailyReminderRule('08:00'),
  recurrence: 'EVERY_N_DAYS',
  interval: 3,
  anchorEpochDay: 100,
};
const once: ReminderRule = { ...dailyReminderRule('09:00'), recurrence: null, epochDay: 100 };

// A firing at exactly `now` counts as previous, not next. On day 104, ceil(4 / 3) = 2 steps lead
// to 106, and floor(4 / 3) = 1 leads back to 103.
test.each([
  [once, at(100, '09:00'), null, at(100, '09:00')],
  [everyThird, at(104, '07:00'), at(106, '08:00'), at(103, '08:00')],
  [everyThird, at(99, '07:00'), at(100, '08:00'), null],
  [everyThird, at(100, '08:00'), at(103, '08:00'), at(100, '08:00')],
  [dailyReminderRule('08:00'), at(5, '08:00'), at(6, '08:00'), at(5, '08:00')],
])('%o at %s fires next %s and fired last %s', (rule, now, next, previous) => {
  expect([nextReminderFiring(rule, now), previousReminderFiring(rule, now)]).toEqual([
    next,
    previous,
  ]);
});

test('changing the time keeps the rhythm; changing the rhythm starts today', () => {
  const now = at(200, '10:00');
  const weekly = { ...everyThird, interval: 7, anchorEpochDay: 50 };
  expect(reminderRuleFromChoice('EVERY_7_DAYS', '12:00', weekly, now).anchorEpochDay).toBe(50);
  expect(reminderRuleFromChoice('EVERY_7_DAYS', '12:00', everyThird, now).anchorEpochDay).toBe(
    epochDayOfDate(now),
  );
  // 09:00 has already passed at 10:00 on day 200, so the single reminder falls on the next day.
  expect(reminderRuleFromChoice('ONCE', '09:00', null, now).epochDay).toBe(201);
});

test('a weekday schedule has one rule for each weekday and time', () => {
  // Day 6 was a Wednesday.
  const rules = doseReminderRules({ kind: 'weekdays', weekdays: [3, 0] }, 6, ['08:00', '20:00']);
  // Weekdays are sorted, and Wednesday is 2: weekday 0 lies (0 - 2 + 7) % 7 = 5 days ahead, on day
  // 11, and weekday 3 one day ahead, on day 7.
  expect(rules.map(({ time, anchorEpochDay }) => `${time} ${anchorEpochDay}`)).toEqual([
    '08:00 11',
    '08:00 7',
    '20:00 11',
    '20:00 7',
  ]);
});

test('default times spread over the day on half hours', () => {
  expect([0, 1, 3, 6].map(defaultDoseReminderTimes)).toEqual([
    [],
    ['09:00'],
    ['08:00', '14:00', '20:00'],
    ['08:00', '10:30', '13:00', '15:00', '17:30', '20:00'],
  ]);
});

test('a rule must have one of the three shapes', () => {
  expect(() => assertValidReminderRule({ ...once, epochDay: null })).toThrow(
    'invalid reminder rule: one-off',
  );
  expect(() => assertValidReminderRule({ ...everyThird, interval: null })).toThrow(
    'invalid reminder rule: EVERY_N_DAYS',
  );
});
