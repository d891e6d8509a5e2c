import { expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import type { DoseSchedule } from '#lib/data/care/doses/doseSchedule.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { epochDayFromIsoDate, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { dailyReminderRule, type Reminder } from '#lib/data/rules/reminderRules.ts';
import { tellsOtherRhythm } from './readInterval.ts';
import {
  chooseReminderTime,
  missingFromSchedule,
  proposedReminderTimes,
  readScheduleDraft,
  scheduleDraftOf,
  scheduleFromDraft,
  type ScheduleDraft,
} from './scheduleDraft.ts';

const episode = { id: 'e', drug: 'Estradiol' };
const draftOf = (schedules: readonly DoseSchedule[], reminders: readonly Reminder[]) =>
  scheduleDraftOf(episode, { schedules, reminders, episodes: [] });
const fresh = () => draftOf([], []);
const schedule: DoseSchedule = {
  id: 's',
  episodeId: 'e',
  recurrence: { kind: 'weekdays', weekdays: [0, 3] },
  dosesPerDay: 2,
  doseAmounts: [{ dose: 1000.5, doseUnit: 'mg' }],
  autoLogFromEpochDay: 7,
};
const reminder = (time: string, autoSource: string | null, title = 'Estradiol'): Reminder => ({
  ...dailyReminderRule(time),
  id: time,
  title,
  enabled: true,
  autoSource,
  drug: autoSource && 'Estradiol',
});

const linked: Reminder = { ...reminder('20:00', null), drug: 'Estradiol' };
const morning: Reminder = { ...linked, id: 'morning', time: '08:00' };
const once = { recurrence: null, epochDay: 7 };

test('a stored schedule goes through its form unchanged', () => {
  const reminders = [reminder('21:00', 'dose:e'), reminder('08:00', 'dose:e')];
  const draft = draftOf([schedule], [...reminders, reminder('07:00', null)]);
  expect(scheduleFromDraft('e', draft)).toEqual({
    ...schedule,
    id: undefined,
    reminderTimes: ['08:00', '21:00'],
  });
  expect(missingFromSchedule(draft)).toEqual([]);
});

test.each([
  ['without a schedule, one dose a day is reminded of', [], [], true, ['09:00']],
  ['a schedule without reminders stays without', [schedule], [], false, ['08:00', '20:00']],
  ['an own reminder is taken over', [], [reminder('07:30', null, ' estradiol ')], true, ['07:30']],
  ['so are all with the drug’s buttons', [], [linked, morning], true, ['08:00', '20:00']],
  ['one that came once isn’t', [], [{ ...linked, ...once }], true, ['09:00']],
  ['another drug’s isn’t', [schedule], [reminder('07:30', null, 'Tea')], false, ['08:00', '20:00']],
])('%s', (_, schedules, reminders, remind, reminderTimes) => {
  const draft = draftOf(schedules, reminders);
  expect(draft).toMatchObject({ remind, reminderTimes });
  expect(proposedReminderTimes(draft)).toEqual(reminderTimes);
});

test('a raised dose is proposed as often as the one before, and on the same days', () => {
  const monday = epochDayFromIsoDate('2026-06-01')!;
  const before = {
    ...episode,
    route: 'im',
    startEpochDay: monday,
    dose: 1000.5,
    interval: '',
  } as RegimenEpisode;
  const draftAfter = (days: number, everyNDays: number, { dosesPerDay = 1, route = 'IM' } = {}) =>
    scheduleDraftOf(
      { ...episode, id: 'next' },
      {
        schedules: [{ ...schedule, recurrence: { kind: 'everyNDays', everyNDays }, dosesPerDay }],
        reminders: [],
        episodes: [
          before,
          { ...before, id: 'next', route, startEpochDay: monday + days, dose: 2000 },
        ],
      },
    );
  const raised = { ...fresh(), doseAmounts: [{ dose: '2000', doseUnit: 'mg' }] };
  expect(draftAfter(20, 10)).toEqual({ ...raised, everyNDays: '10' });
  expect(draftAfter(24, 10)).toEqual({ ...raised, everyNDays: '' });
  expect(draftAfter(24, 7)).toEqual({ ...raised, recurrenceKind: 'weekdays', weekdays: ['0'] });
  expect(draftAfter(24, 1, { dosesPerDay: 2 })).toEqual({
    ...raised,
    dosesPerDay: '2',
    reminderTimes: ['08:00', '20:00'],
  });
  expect(draftAfter(21, 7, { route: 'gel' })).toEqual(fresh());
});

test('a raised dose is reminded of when the one before was, also once that one has ended', async () => {
  const { areas } = await openJournal();
  const start = (dose: number) =>
    areas.regimen.upsertEpisode({
      drug: 'Estradiol',
      ester: null,
      dose,
      doseUnit: 'mg',
      route: 'Oral',
      interval: '',
      startEpochDay: todayEpochDay(),
      endEpochDay: null,
      endReason: null,
    });
  const before = await start(2);
  await areas.doses.upsertSchedule({
    ...schedule,
    episodeId: before,
    reminderTimes: ['07:00', '22:00'],
  });
  const raised = { id: await start(4), drug: 'Estradiol' };
  expect(await readScheduleDraft(raised)).toMatchObject({ reminderTimes: ['07:00', '22:00'] });
  await areas.regimen.endEpisode(before, todayEpochDay());
  expect(await readScheduleDraft(raised)).toMatchObject({
    remind: true,
    reminderTimes: ['07:00', '22:00'],
  });
});

test('after a raise of the day’s amount, the person says how much each dose is now', () => {
  const before = {
    ...episode,
    route: 'oral',
    startEpochDay: 1,
    dose: 4,
    interval: '',
  } as RegimenEpisode;
  const draftAfter = (dose: number) =>
    scheduleDraftOf(
      { ...episode, id: 'next' },
      {
        schedules: [{ ...schedule, doseAmounts: [{ dose: 2, doseUnit: 'mg' }] }],
        reminders: [],
        episodes: [before, { ...before, id: 'next', startEpochDay: 8, dose }],
      },
    );
  expect(draftAfter(6)).toMatchObject({ dosesPerDay: '2', doseAmounts: [{ dose: '' }] });
  expect(missingFromSchedule(draftAfter(6))).toHaveLength(1);
  expect(draftAfter(4).doseAmounts).toEqual([{ dose: '2', doseUnit: 'mg' }]);
});

test.each([
  ['', '1'],
  ['daily', '1'],
  ['2x dziennie', '1', '2'],
  ['twice a day', '1', '2'],
  ['every morning', '1'],
  ['Every night', '1'],
  ['co wieczór', '1'],
  ['co noc', '1'],
  ['every morning and evening', '1', '2'],
  ['co rano i co wieczór', '1', '2'],
  ['Rano i wieczorem ', '1', '2'],
  ['trzy razy dziennie', '1', '3'],
  ['every 12 hours', '1', '2'],
  ['co 72 godziny', '3'],
  ['2 razy na dobę', '1', '2'],
  ['3x1', '1', '3'],
  ['1 x 1 tabl.', '1', '1'],
  ['every 84 hours', ''],
  ['Every 14 days', '14'],
  ['co 2 tygodnie', '14'],
  ['co drugi piątek', '14'],
  ['every two weeks', '14'],
  ['every other day', '2'],
  ['co drugi dzień', '2'],
  ['weekly', '7'],
  ['raz w tygodniu', '7'],
  // The person says when.
  ['twice a week', ''],
  ['every 3 months', ''],
  ['as needed', ''],
])('a first schedule goes by the interval "%s"', (interval, everyNDays, dosesPerDay = '1') => {
  const episodes = [{ ...episode, interval } as RegimenEpisode];
  const draft = scheduleDraftOf(episode, { schedules: [], reminders: [], episodes });
  expect(draft).toMatchObject({ recurrenceKind: 'everyNDays', everyNDays, dosesPerDay });
});

const onDays = (...weekdays: number[]) => ({ kind: 'weekdays', weekdays }) as const;
const every = (everyNDays: number) => ({ kind: 'everyNDays', everyNDays }) as const;

test.each([
  ['every 14 days', 'every 7 days', every(14), 1, true],
  ['2x dziennie', '3x dziennie', every(1), 2, true],
  ['twice a day', 'every other day', every(1), 2, true],
  ['every 7 days', 'twice a week', every(7), 1, true],
  ['twice a week', 'weekly', onDays(0, 3), 1, true],
  // The schedule has its own rhythm, and a text that says the same, or nothing, leaves it.
  ['', 'weekly', onDays(0), 1, false],
  ['4 mg', 'every day', every(1), 2, false],
  ['every 7 days', 'every week', every(5), 1, false],
  ['every 7 days', '', every(7), 1, false],
  ['weekly', 'twice a week', onDays(0, 3), 1, false],
  ['every 7 days', 'every Monday', every(7), 1, false],
  ['every 12 weeks', 'every 3 months', every(84), 1, false],
  ['2x dziennie', 'na noc', every(1), 2, false],
  ['2x dziennie', '2x1', every(1), 2, false],
  ['2x1', '3x1', every(1), 2, true],
  ['2x dziennie', '3x dziennie po 2 mg', every(1), 2, true],
  ['codziennie', '2 razy dziennie po 1 tabletce', every(1), 1, true],
  ['raz dziennie', '2x1', every(1), 1, true],
  ['2x dziennie', '2 tabletki dziennie', every(1), 2, false],
  ['2x dziennie', 'codziennie', every(1), 2, true],
  ['', '2 patches a week', onDays(0, 3), 1, false],
  ['every 14 days', 'every other Friday', every(14), 1, false],
])('"%s" becomes "%s"', (before, now, recurrence, dosesPerDay, isOther) => {
  expect(tellsOtherRhythm(now, before, { recurrence, dosesPerDay })).toBe(isOther);
});

test('a time that is chosen stays where it is typed, and is saved in its order, with its amount', () => {
  const one = { ...fresh(), dosesPerDay: '2', reminderTimes: ['21:00'] };
  expect(proposedReminderTimes(one)).toEqual(['08:00', '21:00']);
  const amounts = (...doses: number[]) =>
    doses.map((dose) => ({ dose: String(dose), doseUnit: 'mg' }));
  const saved = (...doses: number[]) => doses.map((dose) => ({ dose, doseUnit: 'mg' }));
  const draft = { ...one, reminderTimes: ['20:00', '21:00'], doseAmounts: amounts(2, 1, 4, 3) };
  chooseReminderTime(draft, 1, '08:00');
  expect(draft.reminderTimes).toEqual(['20:00', '08:00']);
  expect(scheduleFromDraft('e', draft)).toMatchObject({
    reminderTimes: ['08:00', '20:00'],
    doseAmounts: saved(1, 2, 3, 4),
  });
  // Three amounts in turn belong to no time.
  expect(scheduleFromDraft('e', { ...draft, doseAmounts: amounts(1, 2, 3) })).toMatchObject({
    doseAmounts: saved(1, 2, 3),
  });
});

test.each([
  ['1', ['10:00']],
  ['3', ['10:00', '14:00', '20:00']],
  // Nothing that can't be saved changes the times, or draws a field for each of a million doses.
  ['', ['10:00']],
  ['2.5', ['10:00']],
  ['1000000', ['10:00']],
])('for "%s" doses a day, the times are %j', (dosesPerDay, times) => {
  const draft = { ...fresh(), dosesPerDay, reminderTimes: ['10:00'] };
  expect(proposedReminderTimes(draft)).toEqual(times);
});

test.each<[Partial<ScheduleDraft>, string]>([
  [{ dosesPerDay: '25' }, 'from 1 to 24'],
  [{ everyNDays: '1.5' }, 'number of days'],
  [{ everyNDays: '999999999' }, 'number of days'],
  [{ recurrenceKind: 'weekdays', everyNDays: '' }, 'weekday'],
  [{ doseAmounts: [{ dose: '2', doseUnit: ' ' }] }, 'amount and unit'],
  [{ doseAmounts: [{ dose: '-2', doseUnit: 'mg' }] }, 'negative'],
  [{ reminderTimes: [''] }, 'needs a time'],
  [{ dosesPerDay: '2', reminderTimes: ['08:00', '08:00'] }, 'the same time'],
])('%j can’t be saved yet', (change, line) => {
  expect(missingFromSchedule({ ...fresh(), ...change })).toEqual([expect.stringContaining(line)]);
});
