/*
 * Checks which doses, tryouts and surgeries are offered to an entry, as plain functions of records
 * and a day. The helpers build a regimen and a dose around one fixed day, and each test changes
 * just the fields that matter to it. Some offers also depend on the present time, so those tests
 * fake the clock and set it back at the end.
 */
import { expect, test, vi } from 'vitest';
import { startOfDayTimestamp, timestampOfDayAndTime } from '#lib/data/rules/epochDay.ts';
import { findOpenTryout, findRecovery, offerDoses } from './offeredRecords.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

const day = 20_000;

/**
 * The id is the drug's name unless changed, which is how the schedules below refer to their
 * regimen.
 */
const episode = (drug: string, changes: Partial<RegimenEpisode> = {}): RegimenEpisode => ({
  id: drug,
  drug,
  drugClass: 'hrt',
  ester: null,
  dose: 2,
  doseUnit: 'mg',
  route: 'Sublingual tablet',
  interval: 'daily',
  startEpochDay: day - 10,
  endEpochDay: null,
  endReason: null,
  ...changes,
});
/**
 * A minute after midnight, taken by mouth. Null as the drug stands for a dose logged without a
 * name.
 */
const dose = (drug: string | null): DoseEvent => ({
  id: 'dose',
  timestamp: startOfDayTimestamp(day) + 60_000,
  route: 'oral',
  dose: 2,
  doseUnit: 'mg',
  status: 'taken',
  source: 'person',
  scheduled: null,
  drug,
});

const none = { schedules: [], pauses: [], doses: [] };

test('a dose is offered for each drug of the day that has none yet', () => {
  const episodes = [
    episode('Estradiol'),
    episode('Progesterone', { route: 'somehow' }),
    episode('Spironolactone', { dose: 0 }),
    episode('Testosterone', { endEpochDay: day - 1 }),
  ];
  const offered = (...doses: DoseEvent[]) =>
    offerDoses({ ...none, episodes, doses }, day).map(({ drug, route }) => [drug, route]);
  // A route in free words becomes a known one where it can, and otherwise stays as written. A dose
  // of 0 isn't offered, nor is a regimen that ended the day before.
  expect(offered()).toEqual([
    ['Estradiol', 'sublingual'],
    ['Progesterone', 'somehow'],
  ]);
  // Spaces and capitals don't matter in the name, and the dose counts although its route differs
  // from the regimen's.
  expect(offered(dose(' ESTRADIOL '))).toEqual([['Progesterone', 'somehow']]);
  // Without a name it counts for the only drug that was running.
  const only = { ...none, episodes: [episode('Estradiol')], doses: [dose(null)] };
  expect(offerDoses(only, day)).toEqual([]);
});

test('of amounts that take turns, the one of the day is offered, with its time', () => {
  const schedule = {
    id: 'schedule',
    episodeId: 'Estradiol',
    recurrence: { kind: 'everyNDays', everyNDays: 2 },
    dosesPerDay: 1,
    doseAmounts: [4, 1, 0].map((amount) => ({ dose: amount, doseUnit: 'mg' })),
    autoLogFromEpochDay: null,
    times: ['21:00'],
  } as const;
  const offeredOn = (one: number) =>
    offerDoses({ ...none, episodes: [episode('Estradiol')], schedules: [schedule] }, one).map(
      (offered) => [offered.dose, offered.dueTime],
    );
  // The regimen began on day - 10. Its first dose is 4, the day after has none, and the second
  // dose, two days on, is 1. Four days on it is the turn of the amount 0, so nothing is offered.
  const days = [0, 1, 2, 4].map((after) => offeredOn(day - 10 + after));
  expect(days).toEqual([[[4, '21:00']], [], [[1, '21:00']], []]);
});

test('a dose of every other week is offered on its day, and while it may be late', () => {
  const schedule = {
    id: 'schedule',
    episodeId: 'Sustanon',
    recurrence: { kind: 'everyNDays', everyNDays: 14 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  } as const;
  const episodes = [episode('Sustanon', { startEpochDay: day - 14, route: 'im' })];
  const taken = { ...dose('Sustanon'), timestamp: startOfDayTimestamp(day - 14), route: 'im' };
  const offeredAfter = (days: number, doses: DoseEvent[] = [taken as DoseEvent]) =>
    offerDoses({ ...none, episodes, schedules: [schedule], doses }, day + days).length;
  // The last dose was on day - 14, so the next is due on day. It is offered from then until six
  // days late; on the seventh, midway to the following dose, it no longer is.
  expect([-9, -1, 0, 1, 6, 7].map((days) => offeredAfter(days))).toEqual([0, 0, 1, 1, 1, 0]);
  const late = { ...taken, timestamp: startOfDayTimestamp(day + 1) + 1 } as DoseEvent;
  // Taken a day late, it still counts as the dose that was due.
  expect(offeredAfter(1, [taken as DoseEvent, late])).toBe(0);
});

test('after the evening’s tablet, the forgotten one of the morning isn’t offered', () => {
  const schedule = {
    id: 'schedule',
    episodeId: 'Estradiol',
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 2,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  } as const;
  const evening = { ...dose('Estradiol'), timestamp: timestampOfDayAndTime(day, '20:02') };
  const records = { ...none, episodes: [episode('Estradiol')], schedules: [schedule] };
  // Two doses a day without set times are still offered as one.
  expect(offerDoses(records, day)).toHaveLength(1);
  expect(offerDoses({ ...records, doses: [evening] }, day)).toEqual([]);

  // Whoever writes after midnight has still taken the evening's.
  vi.useFakeTimers({ now: timestampOfDayAndTime(day + 1, '00:30') });
  // The dose of 20:02 is only four and a half hours old, so it also holds back the offer on the
  // new day. Without it, the next line expects one.
  expect(offerDoses({ ...records, doses: [evening] }, day + 1)).toEqual([]);
  expect(offerDoses(records, day + 1)).toHaveLength(1);
  vi.useRealTimers();
});

test('the same dose from regimens for the morning and the evening is offered once at a time', () => {
  const times = ['08:00', '21:00'];
  // The times double as ids, which ties each schedule to its own regimen.
  const episodes = times.map((id) => episode('Estradiol', { id }));
  const schedules = times.map((time) => ({
    id: time,
    episodeId: time,
    recurrence: { kind: 'everyNDays', everyNDays: 1 } as const,
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
    times: [time],
  }));
  const morning = { ...dose('Estradiol'), timestamp: startOfDayTimestamp(day) + 8 * 3_600_000 };
  const offeredTimes = (...doses: DoseEvent[]) =>
    offerDoses({ ...none, episodes, schedules, doses }, day).map(({ dueTime }) => dueTime);
  // Both are open, but only the earlier one is offered; once it has been logged, the later one
  // follows.
  expect(offeredTimes()).toEqual(['08:00']);
  expect(offeredTimes(morning)).toEqual(['21:00']);

  // Who writes after breakfast has taken only the morning's.
  vi.useFakeTimers({ now: timestampOfDayAndTime(day, '08:05') });
  expect(offeredTimes()).toEqual(['08:00']);
  // At 08:05 the evening's dose is still far off. At 20:30, half an hour before it is due, it is
  // offered.
  expect(offeredTimes(morning)).toEqual([]);
  vi.setSystemTime(timestampOfDayAndTime(day, '20:30'));
  expect(offeredTimes(morning)).toEqual(['21:00']);
  vi.useRealTimers();
});

test('healing is asked about from the first day after a surgery until the ninetieth', () => {
  const after = (days: number | null) =>
    findRecovery(
      [{ id: 'top', name: 'Top surgery', surgeryEpochDay: days === null ? null : day - days }],
      day,
    )?.daysSince;
  // The day of the surgery itself is too early, days 1 and 90 are the limits, and a surgery
  // without a date is never asked about.
  expect([-1, 0, 1, 90, 91, null].map(after)).toEqual([
    undefined,
    undefined,
    1,
    90,
    undefined,
    undefined,
  ]);
});

test('only a name or pronouns that were being tried by then are asked about', () => {
  const tryout = { kind: 'name', startEpochDay: day, endEpochDay: null } as const;
  const offered = (changes: Partial<Parameters<typeof findOpenTryout>[0][number]>) =>
    findOpenTryout([{ ...tryout, ...changes }], day) !== undefined;
  expect(offered({ kind: 'pronouns' })).toBe(true);
  expect(offered({ kind: 'makeup' })).toBe(false);
  // The first day of a tryout counts, but the day on which it ends doesn't.
  expect(offered({ endEpochDay: day })).toBe(false);
  expect(offered({ startEpochDay: day + 1 })).toBe(false);
});
