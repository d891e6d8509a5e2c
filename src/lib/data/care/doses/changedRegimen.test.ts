/** What follows when the person corrects a regimen that has run for a while. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeJournalAreas, type JournalAreas } from '../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../photos/memoryPhotoStore.ts';
import {
  epochDayFromIsoDate,
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  todayEpochDay,
} from '../../rules/epochDay.ts';
import { openTestJournal } from '../../schema/openTestJournal.ts';
import type { DatabaseDriver } from '../../sqlite/driver.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

const MONDAY = epochDayFromIsoDate('2026-06-01')!;
const at = (day: number, time = '10:00') =>
  void vi.setSystemTime(timestampOfDayAndTime(MONDAY + day, time));

let db: DatabaseDriver;
let areas: JournalAreas;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  at(0, '09:00');
  db = await openTestJournal();
  areas = makeJournalAreas(db, makeMemoryPhotoStore());
});
afterEach(() => void vi.useRealTimers());

const start = async (
  drug: string,
  route = 'oral',
  { dose = 2, day = 0, logsFrom = 0, everyNDays = 1, weekday = -1 } = {},
) => {
  const recurrence: ScheduleRecurrence =
    weekday < 0 ? { kind: 'everyNDays', everyNDays } : { kind: 'weekdays', weekdays: [weekday] };
  const id = await areas.regimen.upsertEpisode({
    drug,
    ester: null,
    dose,
    doseUnit: 'mg',
    route,
    interval: '',
    startEpochDay: MONDAY + day,
    endEpochDay: null,
    endReason: null,
  });
  await areas.doses.upsertSchedule({
    episodeId: id,
    recurrence,
    dosesPerDay: 1,
    doseAmounts: [{ dose, doseUnit: 'mg' }],
    autoLogFromEpochDay: MONDAY + logsFrom,
    reminderTimes: ['09:00'],
  });
  return id;
};
const change = async (id: string, given: Partial<RegimenEpisode>) => {
  const episode = (await areas.regimen.getEpisodes()).find((one) => one.id === id)!;
  await areas.regimen.upsertEpisode({ ...episode, ...given });
};
const take = (drug: string | null) =>
  areas.doses.upsertDose({ timestamp: Date.now(), route: 'oral', dose: 2, doseUnit: 'mg', drug });
const openDaily = async (from: number, to: number) => {
  for (let day = from; day <= to; day += 1) {
    at(day);
    await areas.doses.autoLogDueDoses(todayEpochDay());
  }
};

const logged = async (read: 'getDoses' | 'getTakenDoses' = 'getDoses') =>
  (await areas.doses[read](MONDAY, MONDAY + 99)).map(
    ({ timestamp, drug, source }) =>
      `${epochDayOfTimestamp(timestamp) - MONDAY} ${drug}${source === 'schedule' ? '*' : ''}`,
  );
const amounts = async () =>
  (await areas.doses.getDoses(MONDAY, MONDAY + 99)).map(({ status, dose }) =>
    status === 'skipped' ? 0 : dose,
  );
const isDueOn = async (day: number) =>
  (await areas.doses.getNextUncoveredSlot(MONDAY + day, MONDAY + day)) !== null;

test('a corrected name goes through doses, stock and reminders, and back again', async () => {
  const id = await start('Estradoil');
  await areas.stock.upsertEntry({
    drug: 'Estradoil',
    quantity: 5,
    unit: 'tablets',
    recordedEpochDay: MONDAY,
  });
  const own = { time: '21:00', recurrence: 'DAILY', interval: null, anchorEpochDay: null } as const;
  const shared = { ...own, epochDay: null, enabled: true };
  await areas.reminders.upsertReminder({ ...shared, title: 'Estradoil', drug: 'Estradoil' });
  await areas.reminders.upsertReminder({ ...shared, title: 'Estradoil or not', drug: null });
  await openDaily(1, 2);
  await take('Estradoil');
  await take('Vitamin D');
  await areas.stock.reconcileRunOutReminders(todayEpochDay());

  const seen = async () => ({
    doses: await logged(),
    stock: (await areas.stock.getProjections(todayEpochDay())).map(
      ({ entry, projection }) => `${entry.drug} ${projection.remaining}`,
    ),
    reminders: (await areas.reminders.getReminders()).map(
      ({ title, drug, autoSource }) => `${title}, ${drug}, ${autoSource?.replace(id, 'id')}`,
    ),
    isDue: await isDueOn(2),
  });
  const before = await seen();
  expect(before).toMatchObject({
    doses: ['0 Estradoil*', '1 Estradoil*', '2 Estradoil', '2 Vitamin D'],
    isDue: false,
  });
  expect(before.reminders).toContain('Estradoil, null, stock:estradoil');
  await change(id, { drug: 'Estradiol' });
  const corrected = JSON.stringify(before)
    .replaceAll('Estradoil', 'Estradiol')
    .replaceAll('estradoil', 'estradiol')
    .replace('Estradiol or not', 'Estradoil or not');
  expect(await seen()).toEqual(JSON.parse(corrected));
  await change(id, { drug: 'Estradoil' });
  expect(await seen()).toEqual(before);

  at(3);
  await openDaily(3, 4);
  expect((await logged()).slice(4)).toEqual(['3 Estradoil*']);
});

test('a name that another regimen has leaves its doses apart', async () => {
  const pills = await start('Estradiol');
  const other = await start('Progesterone');
  at(0, '12:00');
  await take('Estradiol');
  await take('Progesterone');
  await change(pills, { drug: 'Progesterone' });
  await change(pills, { drug: 'Estradiol' });
  expect(await logged()).toEqual(['0 Estradiol', '0 Progesterone']);
  await change(other, { drug: 'Utrogestan' });
  expect(await logged()).toEqual(['0 Estradiol', '0 Utrogestan']);
});

test('an end or a pause that is entered afterwards takes out what nobody has taken', async () => {
  const id = await start('Estradiol');
  await openDaily(1, 4);
  at(4, '20:00');
  await take('Estradiol');
  await openDaily(5, 8);
  const all = [0, 1, 2, 3, 4, 5, 6, 7].map((day) => `${day} Estradiol${day === 4 ? '' : '*'}`);
  expect(await logged()).toEqual(all);
  const [, touched] = await areas.doses.getDoses(MONDAY, MONDAY + 99);
  await areas.doses.upsertDose({ ...touched, dose: 1 });

  const pause = { episodeId: id, startEpochDay: MONDAY, endEpochDay: MONDAY + 2 };
  const pauseId = await areas.doses.upsertPause({ ...pause, reason: 'accidental' });
  expect(await logged()).toEqual(all.filter((_, day) => day !== 0 && day !== 2));
  await areas.regimen.endEpisode(id, MONDAY + 3);
  expect(await logged()).toEqual([1, 3, 4].map((day) => all[day]));

  // Both were mistakes.
  await areas.doses.deletePause(pauseId);
  await change(id, { endEpochDay: null });
  expect(await logged()).toEqual(all);
});

test('what comes back with its days isn’t doubled by what was logged meanwhile, nor lost for the night before', async () => {
  const id = await start('Estradiol');
  at(1, '00:30');
  await take('Estradiol');
  await openDaily(1, 4);
  await areas.regimen.endEpisode(id, MONDAY);
  at(4, '11:00');
  const timestamp = timestampOfDayAndTime(MONDAY + 3, '12:00');
  await areas.doses.upsertDose({ timestamp, route: 'oral', dose: 2, doseUnit: 'mg', drug: null });
  await change(id, { endEpochDay: null });
  expect(await logged()).toEqual(['1 Estradiol', '1 Estradiol*', '2 Estradiol*', '3 null']);
});

test('of a regimen that is hidden as a mistake, only the person’s own doses count as taken', async () => {
  const id = await start('Estradiol');
  await openDaily(1, 2);
  await take('Estradiol');
  const counted = { drug: 'Estradiol', quantity: 10, unit: 'tablets', recordedEpochDay: MONDAY };
  await areas.stock.upsertEntry(counted);
  const remaining = async () =>
    (await areas.stock.getProjections(MONDAY + 2))[0].projection.remaining;
  expect(await remaining()).toBe(7);
  await areas.regimen.setEpisodeHidden(id, true);
  expect(await logged('getTakenDoses')).toEqual(['2 Estradiol']);
  expect(await remaining()).toBe(9);
  const draw = { epochDay: MONDAY + 2, drawTime: '09:00', analyte: 'estradiol', unit: 'pg/mL' };
  await areas.labs.upsertResult({ ...draw, value: 100 });
  expect(await areas.labs.getLatestResult()).toMatchObject({ timing: null });
  await areas.regimen.setEpisodeHidden(id, false);
  expect(await logged('getTakenDoses')).toHaveLength(3);
});

test.each(['first', 'last', 'the next day'])(
  'a raised dose that is entered late has been taken since, when the old one is ended %s',
  async (ended) => {
    const old = await start('Estradiol');
    await openDaily(1, 8);
    const skipped = (await areas.doses.getDoses(MONDAY + 6, MONDAY + 6))[0];
    await areas.doses.upsertDose({ ...skipped, status: 'skipped' });
    at(8, '20:00');
    const end = () => areas.regimen.endEpisode(old, MONDAY + 3);
    if (ended === 'first') await end();
    const raised = await start('Estradiol', 'oral', { dose: 4, day: 4, logsFrom: 8 });
    if (ended === 'the next day') await openDaily(9, 9);
    if (ended !== 'first') await end();
    await openDaily(9, 10);

    expect(await amounts()).toEqual([2, 2, 2, 2, 4, 4, 0, 4, 4, 4]);

    // It had been raised a day later.
    await change(old, { endEpochDay: MONDAY + 4 });
    await change(raised, { startEpochDay: MONDAY + 5 });
    expect(await amounts()).toEqual([2, 2, 2, 2, 2, 4, 0, 4, 4, 4]);
  },
);

test.each([
  [15, 15],
  [23, 23],
  [17, 18],
])(
  'no weekly injection gets lost when the old regimen’s end on day 13 is entered on day %i, and a raise on day %i',
  async (endedOn, day) => {
    const old = await start('Estradiol', 'im', { everyNDays: 7 });
    await openDaily(1, endedOn);
    await areas.regimen.endEpisode(old, MONDAY + 13);
    await openDaily(endedOn, day);
    await start('Estradiol', 'im', { dose: 4, day: 14, logsFrom: day, everyNDays: 7 });
    await openDaily(day + 1, 32);
    expect(await amounts()).toEqual([2, 2, 4, 4, 4]);
  },
);

test('a raise from before a pause that is entered after it loses no dose, and logs none of the pause', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 5);
  const pause = { episodeId: old, startEpochDay: MONDAY + 5, endEpochDay: MONDAY + 12 };
  await areas.doses.upsertPause({ ...pause, reason: 'planned' });
  await openDaily(6, 13);
  await areas.regimen.endEpisode(old, MONDAY + 2);
  await start('Estradiol', 'oral', { dose: 4, day: 3, logsFrom: 13 });
  await openDaily(14, 14);
  expect(await amounts()).toEqual([2, 2, 2, 4, 4, 4]);
  expect((await logged()).at(-1)).toBe('13 Estradiol*');
});

test('the day on which an old regimen ends and the raised dose begins has one dose', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 6);
  await take('Estradiol');
  await openDaily(7, 7);
  await take('Estradiol');
  await openDaily(8, 8);
  await areas.regimen.endEpisode(old, MONDAY + 4);
  const raised = await start('Estradiol', 'oral', { dose: 4, day: 4, logsFrom: 8 });
  expect(await amounts()).toEqual([2, 2, 2, 2, 4, 4, 2, 2]);
  expect(await isDueOn(4)).toBe(false);

  // It had been raised a day later.
  await change(raised, { startEpochDay: MONDAY + 5 });
  expect(await amounts()).toEqual([2, 2, 2, 2, 2, 4, 2, 2]);
});

test.each([1, 7])(
  'a raise that is entered late loses no dose when the person has changed the last ones, every %i days',
  async (everyNDays) => {
    const old = await start('Estradiol', 'im', { everyNDays });
    const today = 7 * everyNDays + (everyNDays > 1 ? 5 : 0);
    await openDaily(1, today);
    const doses = await areas.doses.getDoses(MONDAY, MONDAY + 99);
    for (const dose of doses.slice(-2)) {
      await areas.doses.upsertDose({ ...dose, injectionSite: 'thigh-left' });
    }
    await areas.regimen.endEpisode(old, MONDAY + 3 * everyNDays);
    const day = 4 * everyNDays;
    const raised = await start('Estradiol', 'im', { dose: 4, day, logsFrom: today, everyNDays });
    const all = await amounts();
    expect(all).toEqual([2, 2, 2, 2, ...doses.slice(4, -2).map(() => 4), 2, 2]);

    // An end that was a mistake doesn't make it a later one.
    await openDaily(today + 1, today + 8);
    await areas.regimen.endEpisode(raised, todayEpochDay());
    await change(raised, { endEpochDay: null });
    await change(old, { endEpochDay: MONDAY + 2 * everyNDays });
    await change(raised, { startEpochDay: MONDAY + 3 * everyNDays });
    expect((await amounts()).slice(0, 5)).toEqual([2, 2, 2, 4, 4]);
  },
);

test.each([
  ['old', 7],
  ['raised', 7],
  ['old', 1],
  ['raised', 1],
])(
  'a raise that was later after all doubles no dose that the person has changed, the %s one first, every %i days',
  async (first, everyNDays) => {
    const old = await start('Estradiol', 'im', { everyNDays });
    const day = 2 * everyNDays;
    const today = day + (everyNDays > 1 ? 6 : 1);
    await openDaily(1, today);
    const raise = { dose: 4, day, logsFrom: today, everyNDays };
    const raised = await start('Estradiol', 'im', raise);
    await areas.regimen.endEpisode(old, MONDAY + day);
    const [dose] = await areas.doses.getDoses(MONDAY + day, MONDAY + day);
    await areas.doses.upsertDose({ ...dose, injectionSite: 'thigh-left' });
    const corrections = [
      () => change(old, { endEpochDay: MONDAY + 3 * everyNDays }),
      () => change(raised, { startEpochDay: MONDAY + 3 * everyNDays }),
    ];
    for (const correct of first === 'old' ? corrections : corrections.reverse()) await correct();
    expect(await amounts()).toEqual([2, 2, 4]);
    await openDaily(today + 1, 3 * everyNDays + 4);
    expect((await amounts()).slice(0, 4)).toEqual([2, 2, 4, 4]);
  },
);

test('the next raise brings back no dose of the day on which the one before began', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 3);
  await areas.regimen.endEpisode(old, MONDAY + 1);
  const raised = await start('Estradiol', 'oral', { dose: 4, day: 1, logsFrom: 3 });
  await openDaily(4, 6);
  await areas.regimen.endEpisode(raised, MONDAY + 6);
  await start('Estradiol', 'oral', { dose: 6, day: 6, logsFrom: 6 });
  await openDaily(7, 7);
  expect(await amounts()).toEqual([2, 4, 4, 4, 4, 4, 6]);
});

test('what was logged by hand while both regimens ran isn’t doubled once the old one has ended', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 3);
  await take('Estradiol');
  const raised = await start('Estradiol', 'oral', { dose: 4, day: 3, logsFrom: 3 });
  await openDaily(4, 5);
  await areas.regimen.endEpisode(old, MONDAY + 2);
  expect(await amounts()).toEqual([2, 2, 2, 2, 4]);

  // A later word on the old one changes nothing, though two a day are due by now.
  const schedules = await areas.doses.getSchedules();
  const schedule = schedules.find(({ episodeId }) => episodeId === raised)!;
  await areas.doses.upsertSchedule({ ...schedule, dosesPerDay: 2 });
  await change(old, { interval: 'daily' });
  expect(await amounts()).toEqual([2, 2, 2, 2, 4]);
});

test('the first days of a raise that had begun later are the old regimen’s', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 4);
  await areas.regimen.endEpisode(old, MONDAY + 3);
  const raised = await start('Estradiol', 'oral', { dose: 4, day: 4, logsFrom: 4 });
  await openDaily(5, 8);
  await change(old, { endEpochDay: MONDAY + 5 });
  await change(raised, { startEpochDay: MONDAY + 6 });
  expect(await amounts()).toEqual([2, 2, 2, 2, 2, 2, 4, 4]);
});

test('a raise that is entered weeks later has what the old schedule had logged, and nothing of the time between', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 8);
  await areas.regimen.endEpisode(old, MONDAY + 3);
  at(20);
  await start('Estradiol', 'oral', { dose: 4, day: 4, logsFrom: 20 });
  await openDaily(21, 21);
  expect((await logged()).map((dose) => Number.parseInt(dose))).toEqual([
    0, 1, 2, 3, 4, 5, 6, 7, 20,
  ]);
});

test('a raise that had begun earlier doubles no dose from before its schedule asked for two a day', async () => {
  const old = await start('Estradiol');
  await openDaily(1, 4);
  await areas.regimen.endEpisode(old, MONDAY + 3);
  const raised = await start('Estradiol', 'oral', { dose: 4, day: 4, logsFrom: 4 });
  await openDaily(5, 7);
  const schedules = await areas.doses.getSchedules();
  const schedule = schedules.find(({ episodeId }) => episodeId === raised)!;
  await areas.doses.upsertSchedule({ ...schedule, dosesPerDay: 2 });
  await openDaily(8, 8);
  await change(old, { endEpochDay: MONDAY + 2 });
  await change(raised, { startEpochDay: MONDAY + 3 });
  expect(await amounts()).toEqual([2, 2, 2, 4, 4, 4, 4, 4, 4]);
});

test('two regimens of a drug that run side by side keep their own doses', async () => {
  await start('Estradiol');
  const evening = await start('Estradiol', 'oral', { dose: 1 });
  await openDaily(1, 4);
  const both = await amounts();
  expect(both).toEqual([2, 1, 2, 1, 2, 1, 2, 1]);
  await change(evening, { startEpochDay: MONDAY + 2 });
  expect(await amounts()).toEqual([2, 2, 2, 1, 2, 1]);
  await change(evening, { startEpochDay: MONDAY });
  expect(await amounts()).toEqual(both);
});

test('on its last day an old regimen keeps the dose that the next one has on other days', async () => {
  const old = await start('Estradiol', 'im', { weekday: 0 });
  await openDaily(1, 19);
  await start('Estradiol', 'im', { dose: 4, day: 14, logsFrom: 14, weekday: 3 });
  await areas.regimen.endEpisode(old, MONDAY + 14);
  expect(await amounts()).toEqual([2, 2, 2]);
});

test('doses that an older release had left after an end or in a pause stay, whatever changes or is merged', async () => {
  const ended = await start('Estradiol');
  const paused = await start('Progesterone');
  await openDaily(1, 9);
  const before = await logged();
  await db.exec(`
    UPDATE regimen_episode SET end_epoch_day = ${MONDAY + 5}, updated_at = ${Date.now()}
      WHERE drug = 'Estradiol';
    INSERT INTO dose_pause (episode_id, start_epoch_day, end_epoch_day, reason, updated_at, uuid)
      SELECT id, ${MONDAY + 2}, ${MONDAY + 4}, 'planned', ${Date.now()}, 'pause'
      FROM regimen_episode WHERE drug = 'Progesterone';`);
  await areas.doses.upsertSchedule((await areas.doses.getSchedules())[0]);
  await change(ended, { interval: 'daily' });
  await change(paused, { interval: 'daily' });
  expect(await logged()).toEqual(before);
  await change(paused, { endEpochDay: MONDAY + 7 });
  const left = before.filter((dose) => dose !== '8 Progesterone*');
  expect(await logged()).toEqual(left);

  const here = areas;
  const there = makeJournalAreas(await openTestJournal(), makeMemoryPhotoStore());
  for (const [from, to] of [
    [here, there],
    [there, here],
  ]) {
    const { journal } = await from.archive.snapshot();
    const files = (async function* () {})();
    await to.archive.merge({ journal: JSON.parse(JSON.stringify(journal)), files });
    areas = to;
    expect((await logged()).sort()).toEqual(left.toSorted());
  }
});

test('a weekly dose that was logged by hand stays the only one when a pause turns out to have ended before', async () => {
  const episodeId = await start('Estradiol', 'im', { everyNDays: 7 });
  await openDaily(1, 7);
  await take('Estradiol');
  at(9);
  const pause = { episodeId, startEpochDay: MONDAY + 5, reason: 'planned' };
  const id = await areas.doses.upsertPause({ ...pause, endEpochDay: null });
  at(10);
  await areas.doses.deletePause(id);
  await areas.doses.upsertPause({ ...pause, endEpochDay: MONDAY + 5 });
  await openDaily(11, 14);
  expect(await logged()).toEqual(['0 Estradiol*', '7 Estradiol']);
});

test.each([
  { to: 7, after: 1, end: 1 },
  { to: 7, after: 1, end: 0 },
  { to: 7, after: 3, end: 3 },
  { to: 10, after: 2, end: 1 },
  { to: 14, after: 3, end: 3 },
  { to: 7, after: 1, end: 1, enteredAfter: 5 },
])(
  'a new dose isn’t due right after an injection of the old one ($to, $after, $end)',
  async (raise) => {
    const { to, after, end, enteredAfter = after } = raise;
    const old = await start('Testosterone', 'im', { everyNDays: 14 });
    const today = 14 + enteredAfter;
    await openDaily(0, today);
    await areas.regimen.endEpisode(old, MONDAY + 14 + end);
    await start('Testosterone', 'im', { day: 14 + after, logsFrom: today, everyNDays: to });
    expect(await isDueOn(14 + after)).toBe(false);
    await openDaily(today, 14 + after + 2 * to - 1);
    expect(await logged()).toEqual([0, 14, 14 + after + to].map((day) => `${day} Testosterone*`));
  },
);

test.each([14, 15])(
  'an injection of day %i that is logged after a raise stands once',
  async (taken) => {
    const old = await start('Testosterone', 'im', { everyNDays: 14 });
    await openDaily(0, 15);
    await areas.regimen.endEpisode(old, MONDAY + 15);
    await start('Testosterone', 'im', { day: 15, logsFrom: 15, everyNDays: 7 });
    await areas.doses.upsertDose({
      timestamp: timestampOfDayAndTime(MONDAY + taken, '09:30'),
      route: 'im',
      dose: 2,
      doseUnit: 'mg',
      drug: 'Testosterone',
    });
    await openDaily(16, 28);
    expect(await logged()).toEqual([
      '0 Testosterone*',
      `${taken} Testosterone`,
      '22 Testosterone*',
    ]);
  },
);

test('where injections become rarer, the first one is due, though the last of the weekly ones was late', async () => {
  const old = await start('Testosterone', 'im', { everyNDays: 7, logsFrom: 99 });
  for (const day of [0, 8]) {
    at(day);
    const dose = { route: 'im', dose: 2, doseUnit: 'mg', drug: 'Testosterone' };
    await areas.doses.upsertDose({ ...dose, timestamp: Date.now() });
  }
  await areas.regimen.endEpisode(old, MONDAY + 14);
  await start('Testosterone', 'im', { day: 14, logsFrom: 14, everyNDays: 14 });
  expect(await isDueOn(14)).toBe(true);
  await openDaily(14, 35);
  expect(await logged()).toEqual([
    '0 Testosterone',
    '8 Testosterone',
    '14 Testosterone*',
    '28 Testosterone*',
  ]);
});

test('the first dose of a denser rhythm isn’t a late one of the day before', async () => {
  await start('Estradiol', 'oral', { everyNDays: 2 });
  await openDaily(1, 3);
  at(3, '08:30');
  await take('Estradiol');
  const [schedule] = await areas.doses.getSchedules();
  const recurrence = { kind: 'everyNDays', everyNDays: 1 } as const;
  await areas.doses.upsertSchedule({ ...schedule, recurrence, reminderTimes: ['21:00'] });
  await openDaily(4, 5);
  expect(await logged()).toEqual(['0 Estradiol*', '2 Estradiol*', '3 Estradiol', '4 Estradiol*']);
});

test('where one patch becomes two, the second is put on at once', async () => {
  const old = await start('Estradiol', 'patch', { everyNDays: 3 });
  await openDaily(1, 4);
  await areas.regimen.endEpisode(old, MONDAY + 3);
  await start('Estradiol', 'patch', { day: 4, logsFrom: 4, everyNDays: 3 });
  const schedule = (await areas.doses.getSchedules()).at(-1)!;
  await areas.doses.upsertSchedule({ ...schedule, dosesPerDay: 2, reminderTimes: null });
  expect(await isDueOn(4)).toBe(true);
  await openDaily(5, 9);
  expect(await logged()).toEqual([0, 3, 4, 7, 7].map((day) => `${day} Estradiol*`));
});

test('a raise that is taken back leaves no dose that nobody took', async () => {
  const old = await start('Testosterone', 'im', { everyNDays: 14 });
  await openDaily(0, 15);
  await areas.regimen.endEpisode(old, MONDAY + 15);
  const raised = await start('Testosterone', 'im', { day: 15, logsFrom: 15, everyNDays: 7 });
  await openDaily(16, 21);
  await areas.regimen.setEpisodeHidden(raised, true);
  await change(old, { endEpochDay: null });
  await openDaily(22, 36);
  expect(await logged()).toEqual([0, 14, 28].map((day) => `${day} Testosterone*`));
});

test('two raises soon after each other leave no gap', async () => {
  const first = await start('Testosterone', 'im', { everyNDays: 7 });
  await openDaily(0, 16);
  await areas.regimen.endEpisode(first, MONDAY + 16);
  const second = await start('Testosterone', 'im', { day: 16, logsFrom: 16, everyNDays: 7 });
  await openDaily(16, 19);
  await areas.regimen.endEpisode(second, MONDAY + 19);
  await start('Testosterone', 'im', { day: 19, logsFrom: 19, everyNDays: 7 });
  expect(await isDueOn(19)).toBe(true);
  await openDaily(20, 30);
  expect(await logged()).toEqual([0, 7, 14, 19, 26].map((day) => `${day} Testosterone*`));
});

test('a raise that was entered ahead is logged alike after an absence', async () => {
  const old = await start('Testosterone', 'im', { everyNDays: 14 });
  await openDaily(0, 12);
  await change(old, { endEpochDay: MONDAY + 15 });
  await start('Testosterone', 'im', { day: 16, logsFrom: 16, everyNDays: 7 });
  await openDaily(60, 60);
  const days = [0, 14, 23, 30, 37, 44, 51];
  expect(await logged()).toEqual(days.map((day) => `${day} Testosterone*`));
});
