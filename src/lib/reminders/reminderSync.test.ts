/*
 * Checks what the phone would say by itself on a given day, long after the app was last open.
 * Regimens and reminders are built relative to one fixed day and go through
 * `assembleReminderSyncPayload`; `saidOn` then asks which of the resulting reminders ring on a day
 * and returns their titles. So the tests hold for single and repeating reminders alike, however
 * the plan divides them.
 */
import { expect, test } from 'vitest';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { epochDayOfDate, timestampOfDayAndTime } from '#lib/data/rules/epochDay.ts';
import {
  dailyReminderRule,
  nextReminderFiring,
  type Reminder,
} from '#lib/data/rules/reminderRules.ts';
import { assembleReminderSyncPayload } from './reminderSync.ts';

const TODAY = 20_000;

/**
 * `start` and `end` are offsets from TODAY, and the id comes from `start`: `takeFrom(-8, 100)` is
 * the regimen that 'dose:e-8' refers to.
 */
const takeFrom = (
  start: number,
  end: number | null,
  more: Partial<RegimenEpisode> = {},
): RegimenEpisode => ({
  id: `e${start}`,
  drug: 'Estradiol',
  drugClass: 'hrt',
  ester: null,
  dose: 2,
  doseUnit: 'mg',
  route: 'oral',
  interval: '',
  startEpochDay: TODAY + start,
  endEpochDay: end === null ? null : TODAY + end,
  endReason: null,
  ...more,
});
const remindAt = (time: string, more: Partial<Reminder> = {}): Reminder => ({
  id: time,
  title: 'Estradiol',
  drug: 'Estradiol',
  enabled: true,
  autoSource: null,
  ...dailyReminderRule(time),
  ...more,
});

const tellPhone = (reminders: readonly Reminder[], episodes: readonly RegimenEpisode[]) =>
  assembleReminderSyncPayload({
    reminders,
    episodes,
    schedules: [],
    todayEpochDay: TODAY,
    preferences: PREFERENCE_DEFAULTS,
    isWearQuiet: false,
    latestEntryEpochDay: null,
  }).reminders;

/** What the phone says on a day by itself, if the app stays closed until then. */
const saidOn = (told: ReturnType<typeof tellPhone>, day: number) =>
  told
    .filter((reminder) => {
      const midnight = new Date(timestampOfDayAndTime(TODAY + day, '00:00'));
      // The next firing may lie days ahead, so it counts only if it falls on the day asked about.
      const next = nextReminderFiring(reminder, midnight);
      return next !== null && epochDayOfDate(next) === TODAY + day;
    })
    .map(({ title }) => title);

test('a reminder of the person’s own names the dose that is planned for its day', () => {
  // The dose changes between day 2 and day 3. Every second day from TODAY, the reminder rings on
  // days 0, 2 and 4, so its repeating part has to start on day 4, not on day 3.
  const episodes = [takeFrom(-9, 2), takeFrom(3, null, { dose: 3 })];
  for (const rule of [
    {},
    { recurrence: 'EVERY_N_DAYS', interval: 2, anchorEpochDay: TODAY } as const,
  ]) {
    const told = tellPhone([remindAt('08:00', rule)], episodes);
    expect(saidOn(told, 2)).toEqual(['Estradiol 2 mg, oral']);
    expect(saidOn(told, 4)).toEqual(['Estradiol 3 mg, oral']);
    expect(saidOn(told, 400)).toEqual(['Estradiol 3 mg, oral']);
  }
  // With too many alarms it repeats, and then names only what holds on each of its days.
  const many = Array.from({ length: 440 }, (_, index) => remindAt('09:00', { id: `${index}` }));
  // 440 reminders leave room for 10 more alarms out of 450, while each would need 31 single ones
  // for days 0 to 30. All fall back to repeating, without a dose in the title.
  expect(
    new Set(tellPhone(many, [takeFrom(-9, 30), takeFrom(31, null)]).map((one) => one.title)),
  ).toEqual(new Set(['Estradiol']));
});

test('a reminder rings to its regimen’s last day, and one of a regimen that is over stays silent', () => {
  const weekly = Array.from({ length: 11 }, (_, index) =>
    takeFrom(-9, 60, { id: `weekly${index}`, drug: `Drug ${index}` }),
  );
  const everyWeek = { recurrence: 'EVERY_N_DAYS', interval: 7, anchorEpochDay: TODAY } as const;
  // Each weekly reminder takes 9 single alarms (days 0 to 56) and the daily one 101 (days 0 to
  // 100). These 200 fit into the room of 437 that 13 reminders leave.
  const told = tellPhone(
    [
      ...weekly.map(({ id }) => remindAt('09:00', { id, autoSource: `dose:${id}`, ...everyWeek })),
      remindAt('08:00', { autoSource: 'dose:e-8' }),
      remindAt('07:00', { autoSource: 'dose:e-30' }),
    ],
    [...weekly, takeFrom(-8, 100), takeFrom(-30, -1)],
  );
  const daily = told.filter(({ time }) => time === '08:00');
  expect([saidOn(daily, 100), saidOn(daily, 101)]).toEqual([['Estradiol 2 mg, oral'], []]);
  // This regimen ended yesterday, so no days are left and even the short plan is empty.
  expect(told.filter(({ time }) => time === '07:00')).toEqual([]);
});
