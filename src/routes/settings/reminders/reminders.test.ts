/*
 * Checks the reckoning behind the reminder screens without drawing them: when the phone next asks
 * about the day, which rule a saved form gives, how a rule reads, and which drugs the form offers.
 * The clock is set to noon before a test runs, so 20:00 is still to come, 12:00 is just over, and
 * results can be counted in days from today.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { epochDayOfDate, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { nextReminderFiring, type Reminder } from '#lib/data/rules/reminderRules.ts';
import { nextCheckInAfter } from './checkIn.ts';
import { draftOfReminder, drugsToOffer, ruleOfDraft } from './reminderDraft.ts';
import { describeReminderSchedule } from './reminderSchedule.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

const today = todayEpochDay();
const noon = () => new Date();
/** Of the moment in which something comes. */
const daysAway = (date: Date) => epochDayOfDate(date) - today;

beforeEach(() => {
  const date = new Date();
  // Only the time of day moves, so today, read when the module loaded, still holds.
  date.setHours(12, 0, 0, 0);
  vi.setSystemTime(date);
});
afterEach(() => vi.useRealTimers());

const reminder = (rule: Partial<Reminder>): Reminder => ({
  id: 'a',
  title: 'Patch',
  time: '20:00',
  recurrence: 'DAILY',
  interval: null,
  anchorEpochDay: null,
  epochDay: null,
  enabled: true,
  autoSource: null,
  drug: null,
  ...rule,
});
const every = (interval: number, anchorEpochDay: number) =>
  reminder({ recurrence: 'EVERY_N_DAYS', interval, anchorEpochDay });
const once = (epochDay: number) => reminder({ recurrence: null, epochDay });

// At noon, 12:00 counts as over, because a moment equal to now is passed by. A pause through today
// + 3 gives the day after it, 4 days ahead.
test.each([
  ['later today', {}, 0],
  ['not today any more', { time: '12:00' }, 1],
  ['not on a day with an entry', { latestEntryEpochDay: today }, 1],
  ['after the pause', { pausedThroughEpochDay: today + 3 }, 4],
  ['a pause that is over counts as none', { pausedThroughEpochDay: today - 1 }, 0],
])('the phone asks %s', (_, changes, daysAhead) => {
  const input = { time: '21:00', pausedThroughEpochDay: null, latestEntryEpochDay: null };
  const next = nextCheckInAfter({ ...input, ...changes }, noon());
  expect(daysAway(next)).toBe(daysAhead);
});

// Anchored three days back, 14 days lead to 11 ahead and 7 to 4. The day that is over can't be
// kept, so the rule is made anew, and 19:00 is still to come today.
test.each([
  ['a fortnightly dose', every(14, today - 3), 11],
  ['a weekly one', every(7, today - 3), 4],
  ['a day still to come', once(today + 5), 5],
  ['a day that is over moves to the next time', once(today - 5), 0],
])('saved under another name and at another time, %s stays on its day', (_, stored, daysAhead) => {
  const draft = { ...draftOfReminder(stored), title: 'New', time: '19:00' };
  const rule = ruleOfDraft(draft, stored, noon());
  expect([rule.time, daysAway(nextReminderFiring(rule, noon())!)]).toEqual(['19:00', daysAhead]);
});

// The old anchor lies three days back, and keeping it would tie the new rhythm to the old one.
test('another rhythm begins today', () => {
  const stored = every(14, today - 3);
  expect(ruleOfDraft({ choice: 'EVERY_3_DAYS', time: '20:00' }, stored, noon())).toMatchObject({
    interval: 3,
    anchorEpochDay: today,
  });
});

// Distances of 0, 1, 2 and -1 go through each branch of the wording for a day.
test.each([
  [reminder({}), 'Every day · 20:00'],
  [every(14, today), 'Every 14 days · 20:00'],
  [once(today), 'Once · Today · 20:00'],
  [once(today + 1), 'Once · Tomorrow · 20:00'],
  [once(today + 2), 'Once · in 2 days · 20:00'],
  [once(today - 1), 'Once · Passed yesterday · 20:00'],
])('%# reads as it comes', (stored, line) => {
  expect(describeReminderSchedule(stored, today)).toBe(line);
});

test('each drug of today is offered once, and one that is no longer taken as long as it is chosen', () => {
  // Holds only the fields that matter here, hence the cast.
  const episode = (drug: string, endEpochDay: number | null = null) =>
    ({ drug, startEpochDay: today - 9, endEpochDay }) as RegimenEpisode;
  // The second differs from the first in case and a trailing space and counts as the same drug, so
  // the first spelling is offered. The third ended two days ago.
  const episodes = [episode('Estradiol'), episode('estradiol '), episode('Old', today - 2)];
  const offered = (stored?: Reminder) => drugsToOffer(episodes, stored, +noon());
  expect(offered()).toEqual(['Estradiol']);
  // No longer taken, but this reminder stands for it, so it stays on offer after the current ones.
  expect(offered(reminder({ drug: 'Old' }))).toEqual(['Estradiol', 'Old']);
  // A reminder that comes from a schedule offers no drugs, not even its own.
  expect(offered(reminder({ autoSource: 'dose:1', drug: 'Old' }))).toEqual([]);
});
