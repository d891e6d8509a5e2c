/** What a person does over days and weeks, and what their dose log holds afterwards. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  currentTimeZone,
  epochDayFromIsoDate,
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  todayEpochDay,
} from '../../rules/epochDay.ts';
import { makeJournalRegistry, type JournalAreas } from '../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../photos/memoryPhotoStore.ts';
import { openTestJournal } from '../../schema/openTestJournal.ts';
import type { JournalCommands } from '../../journal/classifiedJournal.ts';
import type { DatabaseDriver } from '../../sqlite/driver.ts';
import type { DoseSchedule } from './doseSchedule.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

/** A Monday. */
const MONDAY = epochDayFromIsoDate('2026-06-01')!;
const home = process.env.TZ;

let db: DatabaseDriver;
let areas: JournalAreas;
let commands: JournalCommands<JournalAreas>;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  db = await openTestJournal();
  ({ areas, commands } = makeJournalRegistry(db, makeMemoryPhotoStore()));
});
afterEach(() => {
  vi.useRealTimers();
  process.env.TZ = home;
});

/** Days are counted from the Monday. */
const at = (day: number, time: string) =>
  void vi.setSystemTime(timestampOfDayAndTime(MONDAY + day, time));

const openApp = (day: number, time = '09:00') => {
  at(day, time);
  return areas.doses.autoLogDueDoses(todayEpochDay());
};

const take = (
  day: number,
  time: string,
  dose = 2,
  drug: string | null = 'Estradiol',
  route = 'oral',
) => {
  at(day, time);
  return areas.doses.upsertDose({
    timestamp: Date.now(),
    route,
    dose,
    doseUnit: 'mg',
    drug,
  });
};

type Start = Partial<Omit<RegimenEpisode, 'id'>> &
  Partial<Pick<DoseSchedule, 'recurrence' | 'dosesPerDay'>> & {
    readonly amounts?: number[];
    readonly logs?: boolean;
  };

/** Starts a regimen that logs its doses from today on. */
const start = async (begin: Start = {}) => {
  const { recurrence, dosesPerDay = 1, amounts = [2], logs = true, ...more } = begin;
  const episode = {
    drug: 'Estradiol',
    ester: null,
    dose: amounts[0],
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: todayEpochDay(),
    endEpochDay: null,
    endReason: null,
    ...more,
  };
  const episodeId = await areas.regimen.upsertEpisode(episode);
  const schedule = {
    episodeId,
    recurrence: recurrence ?? { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay,
    doseAmounts: amounts.map((dose) => ({ dose, doseUnit: 'mg' })),
    autoLogFromEpochDay: logs ? todayEpochDay() : null,
  } as const;
  await areas.doses.upsertSchedule(schedule);
  return {
    id: episodeId,
    change: (change: Partial<RegimenEpisode>) =>
      areas.regimen.upsertEpisode({ ...episode, ...change, id: episodeId }),
    reschedule: (change: Partial<DoseSchedule>) =>
      areas.doses.upsertSchedule({ ...schedule, ...change }),
    end: () => areas.regimen.endEpisode(episodeId, todayEpochDay(), 'pausedForNow'),
  };
};

/** Each day's doses; those that a schedule wrote in brackets. */
const log = async () => {
  const doses = await areas.doses.getDoses(MONDAY - 400, MONDAY + 400);
  const byDay = Map.groupBy(doses, ({ timestamp }) => epochDayOfTimestamp(timestamp) - MONDAY);
  return [...byDay]
    .map(([day, list]) => {
      const texts = list.map(({ dose, source }) => (source === 'schedule' ? `(${dose})` : dose));
      return `${day}: ${texts.join(' ')}`;
    })
    .join(', ');
};

test.each<[string, () => Promise<unknown>, string]>([
  [
    'a break ends with its cleared end date, and stays a break',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await take(0, '20:00');
      await regimen.end();
      await openApp(28);
      await regimen.change({ endEpochDay: null });
      await openApp(30);
    },
    '0: 2, 28: (2), 29: (2)',
  ],
  [
    'a pause is deleted, and stays a break',
    async () => {
      at(0, '09:00');
      const { id: episodeId } = await start();
      await take(0, '20:00');
      const pause = { episodeId, startEpochDay: MONDAY + 1, endEpochDay: null, reason: 'planned' };
      const id = await areas.doses.upsertPause(pause);
      at(28, '10:00');
      await commands.undoable((inside) => inside.doses.deletePause(id));
      await openApp(30);
    },
    '0: 2, 28: (2), 29: (2)',
  ],
  [
    'an injection is raised two days after it was due, and the phone stays closed',
    async () => {
      const recurrence = { kind: 'everyNDays', everyNDays: 7 } as const;
      at(0, '09:00');
      const old = await start({ recurrence, route: 'injection' });
      await take(0, '20:00', 2, 'Estradiol', 'injection');
      at(9, '09:00');
      await old.end();
      await start({ recurrence, route: 'injection', amounts: [4] });
      await openApp(60);
    },
    '0: 2, 7: (2), 16: (4), 23: (4), 30: (4), 37: (4), 44: (4), 51: (4)',
  ],
  [
    'an old regimen of the same drug runs again by mistake',
    async () => {
      at(0, '09:00');
      const old = await start();
      await take(0, '20:00');
      await old.end();
      at(1, '09:00');
      await start({ amounts: [4] });
      for (const day of [1, 2, 3]) await take(day, '20:00', 4);
      await openApp(4);
      await old.change({ endEpochDay: null });
      await openApp(4, '12:00');
    },
    '0: 2, 1: 4, 2: 4, 3: 4',
  ],
  [
    'a new amount begins on the day on which the old one ends',
    async () => {
      at(0, '09:00');
      const old = await start();
      await take(0, '20:00');
      await openApp(1);
      await old.end();
      const first = await start({ amounts: [4] });
      // The first idea lasts no day.
      await first.end();
      await start({ amounts: [6] });
      await take(1, '20:00', 6);
      await openApp(2);
    },
    '0: 2, 1: 6',
  ],
  [
    'evening pills are followed by a flight east, and back',
    async () => {
      process.env.TZ = 'Europe/Warsaw';
      at(0, '09:00');
      await start();
      for (const day of [0, 1, 2]) await take(day, '23:30');
      process.env.TZ = 'Europe/Helsinki';
      await openApp(3);
      process.env.TZ = 'Asia/Tokyo';
      await openApp(3, '20:00');
      process.env.TZ = 'Europe/Warsaw';
      await openApp(3, '22:00');
    },
    '0: 2, 1: 2, 2: 2',
  ],
  [
    'a weekly injection comes two days late',
    async () => {
      at(0, '09:00');
      await start({ recurrence: { kind: 'weekdays', weekdays: [0] } });
      for (const day of [0, 1, 2]) await openApp(day);
      await take(2, '20:00');
      for (let day = 3; day < 12; day += 1) await openApp(day);
    },
    '2: 2, 7: (2)',
  ],
  [
    'a raised injection comes a day late, and its regimen is corrected to begin then',
    async () => {
      at(0, '09:00');
      const recurrence = { kind: 'everyNDays', everyNDays: 7 } as const;
      const old = await start({ recurrence });
      await take(0, '10:00');
      await openApp(7);
      await old.end();
      const raised = await start({ recurrence, amounts: [4] });
      await openApp(8);
      await take(8, '20:00', 4);
      await raised.change({ startEpochDay: MONDAY + 8 });
      for (let day = 9; day < 20; day += 1) await openApp(day);
    },
    '0: 2, 8: 4, 15: (4)',
  ],
  [
    'an evening pill is taken past midnight',
    async () => {
      at(0, '09:00');
      await start();
      await openApp(1, '00:09');
      await take(1, '00:10');
      await take(1, '21:00');
      await take(2, '21:00');
      await openApp(3);
    },
    '1: 2 2, 2: 2',
  ],
  [
    "the drug's name is corrected, and a second one comes along",
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await take(0, '10:00');
      await regimen.change({ drug: 'Estrofem' });
      await openApp(1);
      await take(1, '10:00', 2, null);
      await start({ drug: 'Progesterone', amounts: [100] });
      await take(1, '21:00', 100, 'Progesterone');
      await openApp(2);
    },
    '0: 2, 1: 2 100',
  ],
  [
    'of two amounts a day only the second is logged',
    async () => {
      at(0, '09:00');
      await start({ dosesPerDay: 2, amounts: [2, 4] });
      await take(0, '20:00', 4);
      await openApp(1);
    },
    '0: (2) 4',
  ],
  [
    'of two amounts a day another one is logged late, and stays the evening’s',
    async () => {
      at(0, '09:00');
      const recurrence = { kind: 'everyNDays', everyNDays: 3 } as const;
      await start({ recurrence, dosesPerDay: 2, amounts: [2, 4] });
      await take(1, '19:00', 4.5);
      await openApp(1, '20:00');
      await openApp(3);
    },
    '0: (2), 1: 4.5',
  ],
  [
    'a regimen ends at night, and the person logs the last day’s doses themselves',
    async () => {
      at(0, '09:00');
      const regimen = await start({ dosesPerDay: 2 });
      await take(0, '10:00');
      at(1, '02:30');
      await regimen.end();
      await take(1, '06:30');
      await take(1, '13:00');
      await openApp(2);
    },
    '0: 2 (2), 1: 2 2',
  ],
  [
    'a pill every other day becomes one every day, and the last of the old ones is missed',
    async () => {
      at(0, '09:00');
      const old = await start({ recurrence: { kind: 'everyNDays', everyNDays: 2 } });
      at(1, '02:30');
      await old.end();
      await start();
      await take(1, '07:30');
      await openApp(2);
    },
    '0: (2), 1: 2',
  ],
  [
    'the amount changes while days wait',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      at(3, '09:00');
      await regimen.reschedule({ doseAmounts: [{ dose: 6, doseUnit: 'mg' }] });
      await openApp(4);
    },
    '0: (2), 1: (2), 2: (2), 3: (6)',
  ],
  [
    'the regimen ended a while ago, as the person says while days wait',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await take(0, '20:00');
      at(3, '09:00');
      await areas.regimen.endEpisode(regimen.id, MONDAY);
      await openApp(4);
    },
    '0: 2',
  ],
  [
    'a regimen ends in the morning, another one at night, and a third goes on after all',
    async () => {
      at(0, '09:00');
      const morning = await start({ dosesPerDay: 2 });
      const night = await start({ drug: 'Progesterone', amounts: [100] });
      const third = await start({ drug: 'Spironolactone', amounts: [50] });
      await openApp(1);
      await morning.end();
      // Saved once more from the sheet that stays open.
      const [{ autoLogFromEpochDay }] = await areas.doses.getSchedules();
      await morning.reschedule({ dosesPerDay: 1, autoLogFromEpochDay });
      await third.end();
      await third.change({ endEpochDay: null });
      at(2, '01:00');
      await night.end();
      await openApp(3);
      const [dose] = await areas.doses.getDoses(MONDAY, MONDAY);
      await areas.doses.deleteDose(dose.id);
      await openApp(4);
    },
    '0: (100) (50) (2), 1: (100) (50), 2: (50), 3: (50)',
  ],
  [
    'the last day of a regimen was known ahead',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await regimen.change({ endEpochDay: MONDAY + 1 });
      at(1, '10:00');
      await regimen.change({ endEpochDay: MONDAY + 1, interval: 'daily' });
      await openApp(3);
    },
    '0: (2), 1: (2)',
  ],
  [
    'a regimen is hidden by mistake, and shown again',
    async () => {
      at(0, '09:00');
      const { id } = await start();
      at(2, '09:00');
      await areas.regimen.setEpisodeHidden(id, true);
      await areas.regimen.setEpisodeHidden(id, false);
      await openApp(2);
      await areas.regimen.setEpisodeHidden(id, true);
      at(20, '09:00');
      await areas.regimen.setEpisodeHidden(id, false);
      await openApp(21);
    },
    '0: (2), 1: (2), 20: (2)',
  ],
  [
    'a dose of the schedule is deleted after the amount has changed, and a skipped one',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await openApp(2);
      await regimen.reschedule({ doseAmounts: [{ dose: 6, doseUnit: 'mg' }] });
      const [first, second] = await areas.doses.getDoses(MONDAY, MONDAY + 1);
      await areas.doses.deleteDose(first.id);
      await areas.doses.upsertDose({ ...second, status: 'skipped' });
      await areas.doses.deleteDose(second.id);
      expect(await log()).toBe('');
      await openApp(2, '12:00');
    },
    '0: (2)',
  ],
  [
    'one drug is taken as a gel every day, and injected, late and by hand',
    async () => {
      at(0, '09:00');
      await start({ route: 'gel', amounts: [1] });
      await start({ route: 'im', amounts: [5], recurrence: { kind: 'weekdays', weekdays: [0] } });
      await openApp(2);
      await take(2, '20:00', 4, 'Estradiol', 'im');
      await openApp(5);
    },
    '0: (1), 1: (1), 2: (1) 4, 3: (1), 4: (1)',
  ],
  [
    'one drug is swallowed and injected, until the name of the pills is corrected',
    async () => {
      at(0, '09:00');
      const recurrence = { kind: 'weekdays', weekdays: [0] } as const;
      const pills = await start({ recurrence });
      await start({ recurrence, route: 'im' });
      await take(0, '20:00', 2, 'Estradiol', 'im');
      await take(0, '20:05');
      await openApp(1);
      await pills.change({ drug: 'Progesterone' });
      await openApp(5);
    },
    '0: 2 2',
  ],
  [
    'a weekly injection moves from Monday to Tuesday, once after the dose and once before it',
    async () => {
      at(0, '09:00');
      const first = await start({ recurrence: { kind: 'weekdays', weekdays: [0] } });
      const second = await start({ recurrence: { kind: 'weekdays', weekdays: [0] }, drug: 'B' });
      await take(0, '20:00');
      await openApp(1);
      const recurrence = { kind: 'weekdays', weekdays: [1] } as const;
      await first.reschedule({ recurrence });
      await second.reschedule({ recurrence });
      await take(1, '20:00', 2, 'B');
      for (const day of [2, 5, 9, 12]) await openApp(day);
    },
    '0: 2, 1: 2, 8: (2) (2)',
  ],
  [
    'automatic logging is switched off while an injection may still come late',
    async () => {
      at(0, '09:00');
      const recurrence = { kind: 'weekdays', weekdays: [0] } as const;
      const weekly = await start({ recurrence });
      await start({ drug: 'Progesterone', amounts: [100] });
      await openApp(1);
      await weekly.reschedule({ recurrence, autoLogFromEpochDay: null });
      await openApp(5);
      await weekly.reschedule({ recurrence, autoLogFromEpochDay: todayEpochDay() });
      await openApp(6);
    },
    '0: (100), 1: (100), 2: (100), 3: (100), 4: (100), 5: (100)',
  ],
  [
    'automatic logging is switched on after a flight, and after the day’s dose',
    async () => {
      process.env.TZ = 'America/New_York';
      at(0, '09:00');
      const regimen = await start();
      await openApp(1);
      await regimen.reschedule({ autoLogFromEpochDay: null });
      process.env.TZ = 'Pacific/Auckland';
      await take(4, '08:00');
      at(4, '19:00');
      await regimen.reschedule({ autoLogFromEpochDay: todayEpochDay() });
      await openApp(6);
    },
    '1: (2), 4: 2, 5: (2)',
  ],
  [
    'a day begins once more after a flight west, and its automatic dose is deleted',
    async () => {
      process.env.TZ = 'Asia/Tokyo';
      at(0, '09:00');
      const regimen = await start();
      await openApp(1, '10:00');
      const [dose] = await areas.doses.getDoses(MONDAY, MONDAY);
      process.env.TZ = 'America/New_York';
      await openApp(0, '21:30');
      await areas.doses.deleteDose(dose.id);
      await openApp(0, '21:40');
      expect(await log()).toBe('');
      await take(0, '22:00');
      await regimen.change({ drug: 'Estrofem' });
      await openApp(2);
    },
    '0: 2, 1: (2)',
  ],
  [
    'the date is a month ahead for a moment, while pills are taken by hand',
    async () => {
      at(0, '09:00');
      await start();
      await openApp(1);
      await openApp(31);
      await openApp(1, '09:10');
      expect(await log()).toBe('0: (2)');
      await take(1, '20:00');
      await openApp(3);
    },
    '0: (2), 1: 2, 2: (2)',
  ],
  [
    'the date is ten years ahead for a moment, while a weekly injection may still come late',
    async () => {
      at(0, '09:00');
      await start({ recurrence: { kind: 'weekdays', weekdays: [0] } });
      await openApp(2);
      await openApp(3650);
      await openApp(2, '09:10');
      await take(2, '20:00');
      await openApp(8);
    },
    '2: 2',
  ],
  [
    'the date is a month ahead for a moment, and one of two late doses is deleted afterwards',
    async () => {
      at(0, '09:00');
      const recurrence = { kind: 'weekdays', weekdays: [0] } as const;
      await start({ recurrence, dosesPerDay: 2, amounts: [2, 4] });
      const id = await take(0, '20:00', 2);
      await openApp(1);
      await openApp(31);
      await openApp(1, '09:10');
      await areas.doses.deleteDose(id);
      await openApp(5);
    },
    '0: (2) (4)',
  ],
  [
    'the date is a month ahead for a moment, in the night in which a regimen ended',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      at(1, '01:00');
      await regimen.end();
      await openApp(31);
      await openApp(1, '01:10');
      await openApp(2);
    },
    '0: (2)',
  ],
  [
    'the amount is changed while the date is a month ahead',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await openApp(1);
      at(31, '09:00');
      await regimen.reschedule({ doseAmounts: [{ dose: 6, doseUnit: 'mg' }] });
      await openApp(1, '09:10');
      await openApp(3);
    },
    '0: (2), 1: (6), 2: (6)',
  ],
  [
    'automatic logging is switched on while the date is a month ahead',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await regimen.reschedule({ autoLogFromEpochDay: null });
      await openApp(31);
      await regimen.reschedule({ autoLogFromEpochDay: todayEpochDay() });
      await openApp(1, '09:10');
      await openApp(3);
    },
    '1: (2), 2: (2)',
  ],
  [
    'an empty battery sets the date years back, after the amount has changed',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      for (const day of [1, 2, 3]) await openApp(day);
      await regimen.reschedule({ doseAmounts: [{ dose: 6, doseUnit: 'mg' }] });
      for (const day of [4, 5]) await openApp(day);
      await openApp(-2000);
      await openApp(-2000, '12:00');
      await openApp(6);
    },
    '0: (2), 1: (2), 2: (2), 3: (6), 4: (6), 5: (6)',
  ],
  [
    'an empty battery sets the date back for two days, just after automatic logging was switched on',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await regimen.reschedule({ autoLogFromEpochDay: null });
      at(3, '09:00');
      await regimen.reschedule({ autoLogFromEpochDay: todayEpochDay() });
      for (const day of [-2000, -1999]) await openApp(day);
      await openApp(5);
    },
    '3: (2), 4: (2)',
  ],
  [
    'an interval is longer than any life',
    async () => {
      at(0, '09:00');
      await start({ recurrence: { kind: 'everyNDays', everyNDays: 1e12 }, drug: 'Implant' });
      await start();
      await take(0, '20:00');
      await openApp(2);
    },
    '0: 2, 1: (2)',
  ],
  [
    'a dose is deleted while its schedule logs no more',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await openApp(2);
      await regimen.reschedule({ autoLogFromEpochDay: null });
      const [dose] = await areas.doses.getDoses(MONDAY, MONDAY);
      await areas.doses.deleteDose(dose.id);
      await regimen.reschedule({ autoLogFromEpochDay: todayEpochDay() });
      await openApp(3);
    },
    '1: (2), 2: (2)',
  ],
  [
    'a pill every other day is taken at the next noon',
    async () => {
      at(0, '09:00');
      await start({ recurrence: { kind: 'everyNDays', everyNDays: 2 } });
      await take(1, '12:00');
      await openApp(4);
    },
    '1: 2, 2: (2)',
  ],
  [
    'the dose is raised at half past midnight, and the evening before stays as it was',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await openApp(3);
      at(4, '00:30');
      await regimen.change({ dose: 4 });
      await openApp(6);
    },
    '0: (2), 1: (2), 2: (2), 3: (2), 4: (4), 5: (4)',
  ],
  [
    'the route is changed to one that nobody knows, and back',
    async () => {
      at(0, '09:00');
      const regimen = await start();
      await start({ drug: 'Progesterone', amounts: [100] });
      await openApp(1);
      await regimen.change({ route: 'xyz' });
      await openApp(3);
      await regimen.change({ route: 'oral' });
      await openApp(4);
    },
    '0: (2) (100), 1: (100), 2: (100), 3: (2) (100)',
  ],
  ...[0, 1].map((daysLater): [string, () => Promise<unknown>, string] => [
    `a raise is entered some days late, and its schedule told to log ${daysLater} days later`,
    async () => {
      at(0, '09:00');
      const old = await start();
      await openApp(6);
      await old.change({ endEpochDay: MONDAY + 2 });
      const raised = await start({ amounts: [4], startEpochDay: MONDAY + 3, logs: false });
      await openApp(6 + daysLater, '12:00');
      await raised.reschedule({ autoLogFromEpochDay: todayEpochDay() });
      await openApp(8);
    },
    `0: (2), 1: (2), 2: (2), 3: (4), 4: (4), 5: (4),${daysLater ? '' : ' 6: (4),'} 7: (4)`,
  ]),
  [
    'the route was written in the other language',
    async () => {
      at(0, '09:00');
      await start({ route: 'Podjęzykowo' });
      await start({ route: 'Sublingual', drug: 'Progesterone', amounts: [100] });
      await openApp(1);
    },
    '0: (2) (100)',
  ],
])('%s', async (_, live, expected) => {
  await live();
  expect(await log()).toBe(expected);
});

test.each([
  ['summer', '2026-03-29'],
  ['winter', '2026-10-25'],
])('a pill at half past eleven each evening, while %s time begins', async (_, date) => {
  process.env.TZ = 'Europe/Warsaw';
  const change = epochDayFromIsoDate(date)! - MONDAY;
  const forgotten = [change - 9, change + 4];
  at(change - 14, '21:00');
  await start();
  for (let day = change - 14; day < change + 14; day += 1) {
    if (!forgotten.includes(day)) await take(day, '23:30');
    await openApp(day + 1);
  }
  const doses = await areas.doses.getDoses(MONDAY - 400, MONDAY + 400);
  const automatic = doses.flatMap(({ autoLogSlot }) => autoLogSlot?.epochDay ?? []);
  expect([automatic.map((day) => day - MONDAY), doses.length]).toEqual([forgotten, 28]);
});

test('the amounts of a schedule follow the dose that they were, unless they were chosen', async () => {
  at(0, '09:00');
  const same = await start({ amounts: [2, 2] });
  const inTurn = await start({ amounts: [2, 1], drug: 'Progesterone' });
  const other = await start({ amounts: [3], dose: 2, drug: 'Spironolactone' });
  at(1, '09:00');
  for (const regimen of [same, inTurn, other]) await regimen.change({ dose: 4 });
  await same.change({ dose: 40, doseUnit: 'µg' });
  const schedules = await areas.doses.getSchedules();
  const amounts = schedules.map(({ doseAmounts }) =>
    doseAmounts!.map(({ dose, doseUnit }) => `${dose} ${doseUnit}`).join(', '),
  );
  expect(amounts).toEqual(['40 µg, 40 µg', '2 mg, 1 mg', '3 mg']);
  await openApp(2);
  expect(await log()).toBe('0: (2) (2) (3), 1: (40) (1) (3)');
});

test('a deleted dose comes back once, though its schedule has logged it again', async () => {
  at(0, '09:00');
  const regimen = await start();
  await openApp(1);
  const [dose] = await areas.doses.getDoses(MONDAY, MONDAY);
  await areas.doses.upsertDose({ ...dose, dose: 3 });
  const undo = await commands.undoable((inside) => inside.doses.deleteDose(dose.id));
  await regimen.change({ drug: 'Estrofem' });
  expect(await log()).toBe('0: (2)');
  await undo.undo();
  expect(await log()).toBe('0: (3)');
  await openApp(2);
  expect(await log()).toBe('0: (3), 1: (2)');
});

test('a dose of a regimen that is over can be deleted and put back, as often as one likes', async () => {
  at(0, '09:00');
  const regimen = await start();
  await openApp(3);
  await regimen.end();
  const { journal } = await areas.archive.snapshot();
  const backup = JSON.parse(JSON.stringify(journal)) as unknown;
  const [dose] = await areas.doses.getDoses(MONDAY, MONDAY);
  for (const time of ['10:00', '11:00']) {
    const undo = await commands.undoable((inside) => inside.doses.deleteDose(dose.id));
    await openApp(3, time);
    await undo.undo();
  }
  await areas.archive.merge({ journal: backup, files: (async function* () {})() });
  expect(await log()).toBe('0: (2), 1: (2), 2: (2)');
});

test('who deletes a dose and a pause, and restores a backup from before, gets all days since', async () => {
  at(0, '09:00');
  const { id: episodeId } = await start();
  const pause = {
    episodeId,
    startEpochDay: MONDAY + 1,
    endEpochDay: MONDAY + 1,
    reason: 'planned',
  };
  const pauseId = await areas.doses.upsertPause(pause);
  const own = await take(2, '20:00');
  // A slip in the date tells nothing of the days until then.
  await areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(MONDAY + 380, '08:00'),
    route: 'oral',
    dose: 2,
    doseUnit: 'mg',
    drug: 'Estradiol',
  });
  await openApp(3);
  const { journal } = await areas.archive.snapshot();
  const backup = JSON.parse(JSON.stringify(journal)) as unknown;
  at(5, '09:00');
  await areas.doses.deleteDose(own);
  await areas.doses.deletePause(pauseId);
  await openApp(7);
  await areas.archive.replace({ journal: backup, files: (async function* () {})() });
  await openApp(7, '10:00');
  expect(await log()).toBe('0: (2), 2: 2, 3: (2), 4: (2), 5: (2), 6: (2), 380: 2');
});

test('a pause that is deleted, put back and deleted once more gives its days back', async () => {
  at(0, '09:00');
  const { id: episodeId } = await start();
  await openApp(8);
  const pause = {
    episodeId,
    startEpochDay: MONDAY + 3,
    endEpochDay: MONDAY + 6,
    reason: 'planned',
  };
  const id = await areas.doses.upsertPause(pause);
  const before = await log();
  const undo = await commands.undoable((inside) => inside.doses.deletePause(id));
  const after = await log();
  await undo.undo();
  expect(await log()).toBe(before);
  await areas.doses.deletePause(id);
  expect([await log(), after]).toEqual([
    after,
    '0: (2), 1: (2), 2: (2), 3: (2), 4: (2), 5: (2), 6: (2), 7: (2)',
  ]);
});

test('a pause that was removed comes back also when other regimens were changed meanwhile', async () => {
  at(0, '09:00');
  const { id: episodeId } = await start();
  await openApp(1);
  const id = await areas.doses.upsertPause({
    episodeId,
    startEpochDay: MONDAY + 1,
    endEpochDay: null,
    reason: 'planned',
  });
  at(1, '10:00');
  const undo = await commands.undoable((inside) => inside.doses.deletePause(id));
  at(1, '10:01');
  await start({ drug: 'Progesterone' });
  await undo.undo();
  expect(await areas.doses.getPauses()).toHaveLength(1);
});

test('a pause that comes back after another one took its place keeps its days free', async () => {
  at(0, '09:00');
  const { id: episodeId } = await start();
  await openApp(2);
  const pause = { episodeId, endEpochDay: MONDAY + 5, reason: 'planned' } as const;
  const id = await areas.doses.upsertPause({ ...pause, startEpochDay: MONDAY + 3 });
  await openApp(8);
  const before = await log();
  const undo = await commands.undoable((inside) => inside.doses.deletePause(id));
  at(8, '09:01');
  await areas.doses.upsertPause({ ...pause, startEpochDay: MONDAY + 4 });
  await undo.undo();
  expect(await log()).toEqual(before);
});

test('a pause that was removed just before midnight comes back after it', async () => {
  at(0, '09:00');
  const { id: episodeId } = await start({ logs: false });
  const pause = { episodeId, startEpochDay: MONDAY, endEpochDay: null, reason: 'planned' };
  const id = await areas.doses.upsertPause(pause);
  at(1, '23:59');
  const undo = await commands.undoable((inside) => inside.doses.deletePause(id));
  at(2, '00:00');
  await undo.undo();
  expect(await areas.doses.getPauses()).toHaveLength(1);
});

test('opening a journal makes no schedule newer, and a restored one goes on from its last day', async () => {
  at(0, '09:00');
  const { id: episodeId } = await start();
  const pause = { episodeId, startEpochDay: MONDAY + 2, endEpochDay: null, reason: 'planned' };
  const id = await areas.doses.upsertPause(pause);
  const readSchedules = () => db.query('SELECT * FROM dose_schedule');
  const before = await readSchedules();
  await openApp(9);
  await areas.doses.deletePause(id);
  await openApp(10);
  expect(await readSchedules()).toEqual(before);

  // A backup brings the records, but nothing that this device remembers of them.
  await db.run("DELETE FROM pref WHERE key GLOB 'autoLog*'");
  await openApp(12);
  expect(await log()).toBe('0: (2), 1: (2), 9: (2), 10: (2), 11: (2)');
});

test('an earlier release that opens the journal in between has decided its days, and finds no row that stops it', async () => {
  at(0, '09:00');
  await start();
  await openApp(2);
  const row = { zone: currentTimeZone(), openDay: MONDAY + 5, from: {}, owed: [], counted: {} };
  await db.run("INSERT INTO pref (key, value) VALUES ('autoLog', ?)", [JSON.stringify(row)]);
  await openApp(7);
  expect(await log()).toBe('0: (2), 1: (2), 5: (2), 6: (2)');
  expect(await db.query("SELECT value FROM pref WHERE key = 'autoLog'")).toEqual([]);
});
