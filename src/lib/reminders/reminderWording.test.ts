/*
 * Checks the title and text of a reminder's notification, joined by `word` as "title | text". The
 * fixtures share one regimen, e1, which runs on day 200, and each test changes the reminders,
 * regimens or schedules around it. An amount is expected only where it holds for every day;
 * otherwise the drug and its route remain, or the drug alone.
 */
import { expect, test } from 'vitest';
import type { DoseSchedule } from '#lib/data/care/doses/doseSchedule.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { dailyReminderRule, type Reminder } from '#lib/data/rules/reminderRules.ts';
import { reminderNotification, type ReminderWordingContext } from './reminderWording.ts';

const remind = (time: string, more: Partial<Reminder> = {}): Reminder => ({
  id: time,
  title: 'Estradiol',
  drug: 'Estradiol',
  enabled: true,
  autoSource: null,
  ...dailyReminderRule(time),
  ...more,
});

const bySchedule = (time: string) => remind(time, { autoSource: 'dose:e1' });

const episode: RegimenEpisode = {
  id: 'e1',
  drug: 'Estradiol',
  drugClass: 'hrt',
  ester: null,
  dose: 1.5,
  doseUnit: 'mg',
  route: 'oral',
  interval: '',
  startEpochDay: 100,
  endEpochDay: null,
  endReason: null,
};

/**
 * Two doses a day, however many amounts are given: the amounts are taken in turn, and may run on
 * into the next day.
 */
const scheduleOf = (...doses: number[]): DoseSchedule => ({
  id: 's1',
  episodeId: 'e1',
  recurrence: { kind: 'everyNDays', everyNDays: 1 },
  dosesPerDay: 2,
  doseAmounts: doses.map((dose) => ({ dose, doseUnit: 'mg' })),
  autoLogFromEpochDay: null,
});

const word = (reminders: readonly Reminder[], more: Partial<ReminderWordingContext> = {}) => {
  // `reminders` comes last, so the context holds just the reminders being worded. Their times
  // decide which dose of the day each one is.
  const context = { episodes: [episode], schedules: [], todayEpochDay: 200, ...more, reminders };
  return reminders.map((reminder) => {
    const { title, text } = reminderNotification(reminder, context);
    return `${title} | ${text}`;
  });
};

test("a person's own reminder names the dose that it is sure of", () => {
  // Letter case and the space at the end don't make it another drug, so two regimens match and
  // neither dose can be named.
  const other = { ...episode, id: 'e2', drug: 'estradiol ' };
  const morning = remind('08:00', { title: 'Morning pill' });
  expect(word([remind('08:00', { title: 'Water', drug: null })])).toEqual(['Water | 08:00']);
  expect(word([remind('08:00', { title: ' estradiol' }), morning])).toEqual([
    'Estradiol 1.5 mg, oral | 08:00',
    'Morning pill | Estradiol 1.5 mg, oral · 08:00',
  ]);
  expect(word([morning], { episodes: [episode, other] })).toEqual([
    'Morning pill | Estradiol · 08:00',
  ]);
  // A reminder of the person's own has no place in the schedule, so 2 mg and 4 mg are both
  // possible and no amount is named.
  expect(word([morning], { schedules: [scheduleOf(2, 4)] })).toEqual([
    'Morning pill | Estradiol, oral · 08:00',
  ]);
  expect(
    word([morning], { episodes: [{ ...episode, dose: 1000, route: ' nasal spray ' }] }),
  ).toEqual(['Morning pill | Estradiol 1,000 mg, nasal spray · 08:00']);
});

test('nobody takes the reminder to reorder for one to take a dose', () => {
  // The `stock:` source alone brings the reorder wording; without a drug there is no dose to add.
  const reorder = remind('09:00', { drug: null, autoSource: 'stock:estradiol' });
  expect(word([reorder])).toEqual(['Time to reorder: Estradiol | 09:00']);
});

test("a schedule's reminders each name their own dose of the day", () => {
  // Given with the later time first, to show that the number of the dose follows the clock and not
  // the order of the list.
  const both = [bySchedule('20:00'), bySchedule('08:00')];
  expect(word(both, { schedules: [scheduleOf(2, 4)] })).toEqual([
    'Estradiol 4 mg, oral | Dose 2 of 2 a day · 20:00',
    'Estradiol 2 mg, oral | Dose 1 of 2 a day · 08:00',
  ]);
  // Three amounts in turn change places from day to day.
  expect(word(both, { schedules: [scheduleOf(2, 4, 6)] })[1]).toBe(
    'Estradiol, oral | Dose 1 of 2 a day · 08:00',
  );
  // Three times don't match the schedule's two doses a day, so no amount can be assigned, though
  // the place among the three is still told.
  const three = [...both, bySchedule('14:00')];
  expect(word(three, { schedules: [scheduleOf(2, 4)] })[2]).toBe(
    'Estradiol, oral | Dose 2 of 3 a day · 14:00',
  );
  // Without the regimen neither route, amount nor place in the day is known.
  expect(word(both, { episodes: [] })).toEqual(['Estradiol | 20:00', 'Estradiol | 08:00']);
});
