/*
 * Checks that doses due while nobody was looking are logged later, with `logDosesOnReturn` running
 * against a test journal and a faked date. The first test covers the start, a return to the page
 * and a new day while it stays open. The second adds a stubbed phone shell whose notification
 * answers must keep their own times. Both move the clock first, then trigger a pass and poll the
 * journal.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import {
  startOfDayTimestamp,
  timestampOfDayAndTime,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { dailyReminderRule } from '#lib/data/rules/reminderRules.ts';
import { startPhoneSync } from '#lib/phone/phoneSync.ts';
import type { PendingDoseAction } from '#lib/reminders/doseActions.ts';
import { openJournal } from '../../test/openJournal.ts';
import { logDosesOnReturn } from './dosesOnReturn.ts';

const DAY = 20_000;
const NOON_MS = 43_200_000;
/**
 * Noon leaves the faked moment well inside the day, so `todayEpochDay` gives exactly the day
 * passed in.
 */
const letItBe = (day: number) => vi.setSystemTime(startOfDayTimestamp(day) + NOON_MS);

// Runs after a failed test too, so neither the faked clock nor the stubbed phone shell reaches the
// next one.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * A daily schedule that logs by itself from `DAY` on, which is the day the clock shows when this
 * is called.
 */
const startRegimen = async (dosesPerDay: number) => {
  const episodeId = await journal.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: DAY,
    endEpochDay: null,
    endReason: null,
  });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: DAY,
  });
};
/**
 * The end follows the faked clock, so the same call covers more days after each `letItBe`.
 */
const logged = () => journal.doses.getDoses(DAY, todayEpochDay());

test('the doses that were due meanwhile are logged after an unlock, on each return, and on a new day', async () => {
  // `setTimeout` stays real, since polling relies on it. The interval is faked so that the test
  // can make it fire by itself.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  letItBe(DAY);
  await openJournal();
  await startRegimen(1);
  letItBe(DAY + 2);
  const stop = logDosesOnReturn();
  // The day that is still going on isn't logged yet: at noon of `DAY + 2` the doses of `DAY` and
  // `DAY + 1` are there, which makes 2.
  await expect.poll(logged).toHaveLength(2);
  letItBe(DAY + 3);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(logged).toHaveLength(3);
  letItBe(DAY + 4);
  // No event is sent this time. Ten seconds of faked time have to be enough for the interval to
  // notice the new day.
  vi.advanceTimersByTime(10_000);
  await expect.poll(logged).toHaveLength(4);
  stop();
});

test('what was answered on notifications keeps its time, on a start and on a return', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  letItBe(DAY);
  await openJournal();
  await startRegimen(2);
  let actions: PendingDoseAction[] = [];
  // Builds two answers for a day, each given ten minutes after its reminder: the answer at 08:10
  // belongs to the rule for 08:00. They were posted a millisecond before they were answered.
  const answerAll = (day: number) => {
    actions = ['08:10', '20:10'].map((time) => ({
      id: `${day} ${time}`,
      drug: 'Estradiol',
      reminderId: 'gone',
      rule: dailyReminderRule(time.replace('10', '00')),
      slotEpochDay: day,
      postedAt: timestampOfDayAndTime(day, time) - 1,
      at: timestampOfDayAndTime(day, time),
      action: 'taken',
    }));
  };
  const Reminders = {
    sync: async () => {},
    consumeLaunchRoute: async () => ({}),
    // Clearing empties the list, as on a phone, so an answer that was taken over isn't handed out
    // again on the next return.
    clearDoseActions: async () => (actions = []),
    async pendingDoseActions() {
      // The answers arrive late on purpose. If the automatic logging didn't wait for them, it
      // could fill the day with its own times first.
      await new Promise((answered) => setTimeout(answered, 50));
      return { actions };
    },
  };
  const Photos = { takeShared: async () => ({ tokens: [] }) };
  // The shell has to be in place before `startPhoneSync` is called below.
  vi.stubGlobal('phoneShell', { plugins: { Reminders, Photos } });
  const times = async () =>
    (await logged()).map(({ timestamp }) => new Date(timestamp).toTimeString().slice(0, 5));

  answerAll(DAY);
  letItBe(DAY + 1);
  const stopSync = startPhoneSync({
    preferences: PREFERENCE_DEFAULTS,
    settingUp: false,
    navigate() {},
  });
  const stop = logDosesOnReturn();
  await expect.poll(times).toEqual(['08:10', '20:10']);
  answerAll(DAY + 1);
  letItBe(DAY + 3);
  document.dispatchEvent(new Event('visibilitychange'));
  // `DAY + 1` keeps its answered times, while `DAY + 2` had no answers and gets the automatic
  // 12:00 and 20:00. `DAY + 3` is still going on and adds nothing, which leaves six.
  await expect.poll(times).toEqual(['08:10', '20:10', '08:10', '20:10', '12:00', '20:00']);
  stop();
  stopSync();
});
