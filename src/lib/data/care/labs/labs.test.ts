import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openDevice, send } from '../../../../../test/devices.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import { convertLabValue, toCanonicalLabUnit } from '../../health/labUnits.ts';
import { timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { NOTHING_WRITTEN } from '../../tables/areaTable.ts';
import { ROUTE_OPTIONS } from '../doses/doseRoutes.ts';
import { hormoneOfAnalyte, incomparableLabFields, type LabTiming } from './labTiming.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';

let areas: JournalAreas;
let db: Awaited<ReturnType<typeof openJournal>>['db'];
let commands: Awaited<ReturnType<typeof openJournal>>['commands'];
beforeEach(async () => {
  ({ areas, db, commands } = await openJournal());
});

// In January, when no place changes its clocks.
const DAY = 20_100;

const take = (day: number, time: string, route: string, drug: string | null, status?: 'skipped') =>
  areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(day, time),
    route,
    dose: 2,
    doseUnit: 'mg',
    drug,
    status,
  });

const episode = (drug: string, startEpochDay: number, route = 'oral') => ({
  drug,
  ester: null,
  dose: 2,
  doseUnit: 'mg',
  route,
  interval: '',
  startEpochDay,
  endEpochDay: null,
  endReason: null,
});
const prescribe = (...regimen: Parameters<typeof episode>) =>
  areas.regimen.upsertEpisode(episode(...regimen));

const draw = (analyte: string, day: number, drawTime: string | null = null) =>
  areas.labs.upsertResult({ epochDay: day, analyte, value: 100, unit: 'pg/mL', drawTime });
const timingOf = async (id: string) => (await areas.labs.getResultById(id))!.timing;

test.each([
  ['E2 (serum)', 'estradiol'],
  ['Free T', 'testosterone'],
  ['Testosteron wolny', 'testosterone'],
  ['Methyltestosterone', null],
  ['SHBG', null],
])('%s is known as %s', (name, hormone) => {
  expect(hormoneOfAnalyte(name)).toBe(hormone);
});

test('a result keeps how long after the dose it was drawn, whatever is logged later', async () => {
  await take(DAY - 1, '06:00', 'oral', 'Estradiol');
  const id = await draw('estradiol', DAY, '08:00');
  const timing = { route: 'oral', hoursSinceDose: 26 };
  expect(await timingOf(id)).toEqual(timing);

  await take(DAY, '07:00', 'oral', 'Estradiol');
  const stored = (await areas.labs.getResultById(id))!;
  await areas.labs.upsertResult({ ...stored, note: 'fasting' });
  expect(await areas.labs.getResultById(id)).toMatchObject({ note: 'fasting', timing });
  await areas.labs.upsertResult({ ...stored, drawTime: '09:00' });
  expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 2 });
});

test.each(['America/New_York', 'Asia/Tokyo'])(
  'a draw of before a journey to %s is timed by the clocks of home',
  async (zone) => {
    const { TZ } = process.env;
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => {
      vi.useRealTimers();
      process.env.TZ = TZ;
    });
    process.env.TZ = 'Europe/Warsaw';
    goTo(DAY);
    for (const daysAgo of [1, 0]) await take(DAY - daysAgo, '07:00', 'oral', 'Estradiol');
    await take(DAY, '12:00', 'oral', 'Estradiol');
    process.env.TZ = zone;
    goTo(DAY + 2);
    const id = await draw('estradiol', DAY, '08:00');
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 1 });
  },
);

test('an injection is told by its day; a dose of the same day only with a time', async () => {
  await take(DAY - 7, '20:00', 'im', 'Testosterone');
  expect(await timingOf(await draw('testosterone', DAY))).toEqual({
    route: 'im',
    dayOfInterval: 8,
  });
  await take(DAY, '07:00', 'gel', 'testosterone ');
  // A time field that was emptied gives ''.
  for (const noTime of [null, '']) {
    expect(await timingOf(await draw('testosterone', DAY, noTime))).toBeNull();
  }
  expect(await timingOf(await draw('ferritin', DAY, '12:00'))).toBeNull();
});

test('a brand is known as its hormone, also for results that an older release has timed', async () => {
  await take(DAY - 45, '09:00', 'im', 'Estradiol valerate');
  await take(DAY - 1, '09:00', 'patch', 'Estradot');
  const id = await draw('estradiol', DAY, '08:00');
  const timing = { route: 'patch', hoursSinceDose: 23 };
  expect(await timingOf(id)).toEqual(timing);

  const before = await draw('estradiol', DAY - 10, '08:00');
  for (const drug of ['Systen 50', 'Estradot']) {
    await areas.regimen.upsertEpisode({
      ...episode(drug, DAY - 2, 'patch'),
      drugClass: 'other',
    });
  }
  await db.run(`UPDATE lab_result SET timing_route = 'im', timing_hours = NULL,
    timing_day_of_interval = 46`);
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual(timing);
  expect(await timingOf(before)).toEqual({ route: 'im', dayOfInterval: 46 });
  const classes = async () =>
    (await areas.regimen.getEpisodes()).map(({ drug, drugClass }) => [drug, drugClass]);
  expect(await classes()).toEqual([
    ['Systen 50', 'hrt'],
    ['Estradot', 'other'],
  ]);

  await db.run("UPDATE regimen_episode SET drug_class = 'other'");
  expect(await areas.labs.settleOpenTimings()).toBe(NOTHING_WRITTEN);
});

test('a brand that was taken long before leaves the time of a result alone', async () => {
  await take(DAY - 900, '08:00', 'patch', 'Systen 50');
  const dose = await take(DAY - 3, '08:00', 'im', 'Estradiol valerate');
  const id = await draw('estradiol', DAY);
  await areas.doses.deleteDose(dose);
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'im', dayOfInterval: 4 });
});

test('a brand that somebody keeps as other medication stays so in a restored backup', async () => {
  const [old, fresh] = [await openDevice(), await openDevice()];
  await old.areas.labs.settleOpenTimings();
  await old.areas.regimen.upsertEpisode({ ...episode('Systen 50', DAY), drugClass: 'other' });
  await send(old, fresh, 'replace');
  await fresh.areas.labs.settleOpenTimings();
  expect(await fresh.areas.regimen.getEpisodes()).toMatchObject([{ drugClass: 'other' }]);
});

test('a brand comes as a hormone from a device that doesn’t know it, unless it was chosen as other', async () => {
  const [old, learnt] = [await openDevice(), await openDevice()];
  await learnt.areas.labs.settleOpenTimings();
  const regimen = { ...episode('Systen 50', DAY), drugClass: 'other' } as const;
  const id = await old.areas.regimen.upsertEpisode(regimen);
  const classes = async () =>
    (await learnt.areas.regimen.getEpisodes()).map(({ drugClass }) => drugClass);
  await send(old, learnt);
  expect(await classes()).toEqual(['hrt']);

  await learnt.areas.regimen.upsertEpisode({ ...regimen, id });
  await old.areas.regimen.upsertEpisode({ ...regimen, id, dose: 4 });
  await send(old, learnt);
  expect(await classes()).toEqual(['other']);
});

/** Taken or due at 09:00, every week from nine days before the draw on. */
const prescribeWeekly = async (autoLogFromEpochDay: number | null) => {
  const episodeId = await prescribe('Testosterone', DAY - 9, 'im');
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 7 },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay,
  });
  await take(DAY - 9, '09:00', 'im', 'Testosterone');
};
const goTo = (day: number) => vi.setSystemTime(timestampOfDayAndTime(day, '12:00'));

test.each<[string, () => Promise<unknown>, number]>([
  ['taken late', () => take(DAY + 1, '09:00', 'im', 'Testosterone'), 10],
  ['taken in time', () => take(DAY - 2, '09:00', 'im', 'Testosterone'), 3],
  [
    'skipped',
    () =>
      areas.doses.upsertDose({
        timestamp: timestampOfDayAndTime(DAY - 2, '09:00'),
        route: 'im',
        dose: 2,
        doseUnit: 'mg',
        drug: 'Testosterone',
        status: 'skipped',
      }),
    10,
  ],
  [
    'logged by its schedule',
    () => {
      goTo(DAY + 4);
      return areas.doses.autoLogDueDoses(DAY + 4, ROUTE_OPTIONS);
    },
    3,
  ],
])('no injection counts before the log tells of it: then it was %s', async (_, log, day) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  goTo(DAY - 9);
  await prescribeWeekly(DAY - 9);
  goTo(DAY);
  const id = await draw('testosterone', DAY);
  const early = await draw('testosterone', DAY - 3);
  expect(await timingOf(early)).toEqual({ route: 'im', dayOfInterval: 7 });
  const open = { timing: null, awaitsDose: true };
  expect(await areas.labs.getResultById(id)).toMatchObject(open);
  expect(await areas.labs.settleOpenTimings()).toBe(NOTHING_WRITTEN);

  const stored = (await areas.labs.getResultById(id))!;
  await areas.labs.upsertResult({ ...stored, note: 'fasting' });
  expect(await areas.labs.getResultById(id)).toMatchObject({ ...open, note: 'fasting' });

  await log();
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'im', dayOfInterval: day });
  expect(await areas.labs.settleOpenTimings()).toBe(NOTHING_WRITTEN);
});

test.each([
  ['Testosterone', 'im', 7, { route: 'im', dayOfInterval: 3 }],
  ['Delatestryl', 'im', 7, { route: 'im', dayOfInterval: 3 }],
  ['Andriol', 'oral', 1, { route: 'oral', hoursSinceDose: 11 }],
])(
  'a result waits for %s again that a clock ahead has logged too early',
  async (drug, route, everyNDays, timing) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    const openOn = (day: number) => {
      goTo(day);
      return areas.doses.autoLogDueDoses(day, ROUTE_OPTIONS);
    };
    goTo(DAY - 14);
    await areas.labs.settleOpenTimings();
    await areas.doses.upsertSchedule({
      episodeId: await prescribe(drug, DAY - 14, route),
      recurrence: { kind: 'everyNDays', everyNDays },
      dosesPerDay: 1,
      doseAmounts: null,
      autoLogFromEpochDay: DAY - 14,
      reminderTimes: ['21:00'],
    });
    for (let day = DAY - 13; day < DAY; day += 1) await openOn(day);
    await openOn(DAY + 10);
    const id = await draw('testosterone', DAY + 2, '08:00');
    expect(await timingOf(id)).toEqual(timing);
    await openOn(DAY - 1);
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
  },
);

test('neither a pill that is due after the draw is waited for, nor what was taken before the log began', async () => {
  const episodeId = await prescribe('Estradiol', DAY - 9);
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 2,
    doseAmounts: null,
    autoLogFromEpochDay: null,
    reminderTimes: ['09:00', '21:00'],
  });
  // The morning's one was forgotten.
  await take(DAY - 1, '20:30', 'oral', 'Estradiol');
  const timings = ['08:30', '09:30'].map(async (time) => timingOf(await draw('E2', DAY, time)));
  expect(await Promise.all(timings)).toEqual([{ route: 'oral', hoursSinceDose: 12 }, null]);
  const old = await draw('E2', DAY - 5, '09:30');
  expect(await areas.labs.getResultById(old)).toMatchObject({ timing: null, awaitsDose: false });
});

test("last evening's pill after midnight isn't this morning's, which is still waited for", async () => {
  const episodeId = await prescribe('Estradiol', DAY - 1);
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 2,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  await take(DAY - 1, '08:00', 'oral', 'Estradiol');
  await take(DAY, '00:30', 'oral', 'Estradiol');
  const id = await draw('E2', DAY, '09:30');
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
  await take(DAY, '08:00', 'oral', 'Estradiol');
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 1.5 });
});

test.each([
  ['08:00', 0.5],
  ['10:00', 24.5],
])(
  'without a reminder, an early draw waits for the log to tell of that day’s pill, taken at %s',
  async (time, hoursSinceDose) => {
    await areas.doses.upsertSchedule({
      episodeId: await prescribe('Estradiol', DAY - 1),
      recurrence: { kind: 'everyNDays', everyNDays: 1 },
      dosesPerDay: 1,
      doseAmounts: null,
      autoLogFromEpochDay: null,
    });
    await take(DAY - 1, '08:00', 'oral', 'Estradiol');
    const id = await draw('estradiol', DAY, '08:30');
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
    await take(DAY, time, 'oral', 'Estradiol');
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose });
  },
);

test('no morning pill is waited for where it is taken in the evening, or where only injections are logged by now', async () => {
  const prescribeByHand = async (day: number, route: string, everyNDays: number) =>
    areas.doses.upsertSchedule({
      episodeId: await prescribe('Estradiol', day, route),
      recurrence: { kind: 'everyNDays', everyNDays },
      dosesPerDay: 1,
      doseAmounts: null,
      autoLogFromEpochDay: null,
    });
  await prescribeByHand(DAY - 9, 'oral', 1);
  await take(DAY - 9, '21:00', 'oral', 'Estradiol');
  expect(await timingOf(await draw('estradiol', DAY - 8, '08:30'))).toEqual({
    route: 'oral',
    hoursSinceDose: 11.5,
  });
  await prescribeByHand(DAY - 8, 'im', 7);
  await take(DAY - 8, '18:00', 'im', 'Estradiol');
  expect(await timingOf(await draw('estradiol', DAY - 5, '10:00'))).toEqual({
    route: 'im',
    dayOfInterval: 4,
  });
});

test.each([
  ['08:00', 2],
  ['10:30', 26],
])(
  'beside a regimen that nobody has ended after a raise, a draw waits for its day’s pill, logged at %s',
  async (time, hoursSinceDose) => {
    for (const start of [DAY - 9, DAY - 2]) {
      await areas.doses.upsertSchedule({
        episodeId: await prescribe('Estradiol', start),
        recurrence: { kind: 'everyNDays', everyNDays: 1 },
        dosesPerDay: 1,
        doseAmounts: null,
        autoLogFromEpochDay: null,
        reminderTimes: ['08:00'],
      });
    }
    await take(DAY - 1, '08:00', 'oral', 'Estradiol');
    const id = await draw('estradiol', DAY, '10:00');
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
    await take(DAY, time, 'oral', 'Estradiol');
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose });
  },
);

/** Logged by its schedule until the day of the draw. */
const prescribePill = async (reminderTime: string | null, from = DAY - 2) => {
  goTo(from);
  const episodeId = await prescribe('Estradiol', from);
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: from,
    reminderTimes: reminderTime === null ? null : [reminderTime],
  });
  goTo(DAY + 1);
  await areas.doses.autoLogDueDoses(DAY + 1, ROUTE_OPTIONS);
  return episodeId;
};

test.each([
  ['taken before it', '08:00', 'taken', 2],
  ['taken after it', '10:30', 'taken', 26],
  ['skipped', '12:00', 'skipped', 26],
] as const)(
  'a morning pill that its schedule has logged says nothing on a draw before the person says that it was %s',
  async (_, time, status, hoursSinceDose) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    await prescribePill('08:00');
    const id = await draw('estradiol', DAY, '10:00');
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });

    const [logged] = await areas.doses.getDoses(DAY, DAY);
    const timestamp = timestampOfDayAndTime(DAY, time);
    await areas.doses.upsertDose({ ...logged, timestamp, status });
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose });
  },
);

test('an evening pill that its schedule has logged at noon was taken in the evening', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const episodeId = await prescribePill('22:00');
  const hours = async () => {
    const draws = ['08:00', '15:00', '23:00'].map((time) => draw('estradiol', DAY, time));
    return Promise.all(draws.map(async (id) => timingOf(await id)));
  };
  const told = [10, 17, 1].map((hoursSinceDose) => ({ route: 'oral', hoursSinceDose }));
  expect(await hours()).toEqual(told);
  // Another name changes no time, nor does a pause of the reminder.
  const [reminder] = await areas.reminders.getReminders();
  await areas.reminders.upsertReminder({ ...reminder, title: 'Pill', autoSource: null });
  for (const isOn of [false, true]) await areas.reminders.setEnabled(reminder.id, isOn);
  expect(await hours()).toEqual(told);

  // Results often come with a new dose, and the reminders of the old one go.
  await areas.regimen.endEpisode(episodeId, DAY + 1, null);
  await prescribePill('22:00', DAY + 1);
  expect(await hours()).toEqual(told);
});

test.each([
  ['taken earlier', { timestamp: timestampOfDayAndTime(DAY, '20:00') }, 3],
  ['skipped', { status: 'skipped' }, 25],
] as const)(
  'a result that was timed by a guess of the schedule follows when the dose turns out to be %s',
  async (_, correction, hoursSinceDose) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => void vi.useRealTimers());
    await prescribePill('22:00');
    const id = await draw('estradiol', DAY, '23:00');
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 1 });
    const [logged] = await areas.doses.getDoses(DAY, DAY);
    await areas.doses.upsertDose({ ...logged, ...correction });
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose });
  },
);

test('a result follows a pill that turns out to have been taken before the draw', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await prescribePill('09:00');
  const id = await draw('estradiol', DAY, '08:30');
  expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 23.5 });
  const [logged] = await areas.doses.getDoses(DAY, DAY);
  const saveAt = async (time: string) => {
    const timestamp = timestampOfDayAndTime(DAY, time);
    await areas.doses.upsertDose({ ...logged, autoLogSlot: undefined, timestamp });
    await areas.labs.settleOpenTimings();
    return timingOf(id);
  };
  expect(await saveAt('07:00')).toEqual({ route: 'oral', hoursSinceDose: 1.5 });
  // The first time was a slip.
  expect(await saveAt('08:00')).toEqual({ route: 'oral', hoursSinceDose: 0.5 });
});

test('a pill that was logged twice comes back after its deletion, though the result has been timed anew', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await prescribePill('20:00');
  await take(DAY - 1, '23:00', 'oral', 'Estradiol');
  const id = await draw('estradiol', DAY, '08:00');
  const [logged] = await areas.doses.getDoses(DAY - 1, DAY - 1);
  const deletion = await commands.undoable((inside) => inside.doses.deleteDose(logged.id));
  await areas.labs.settleOpenTimings();
  await deletion.undo();
  expect(await areas.doses.getDoses(DAY - 1, DAY - 1)).toHaveLength(2);
  expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 9 });
});

test('a result follows when the doses before it go with a regimen that had ended earlier, or one by one', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const episodeId = await prescribePill('22:00', DAY - 5);
  const id = await draw('estradiol', DAY, '08:00');
  const hours = async () => {
    await areas.labs.settleOpenTimings();
    const timing = await timingOf(id);
    return timing && 'hoursSinceDose' in timing ? timing.hoursSinceDose : null;
  };
  expect(await hours()).toBe(10);
  const [last] = await areas.doses.getDoses(DAY - 1, DAY - 1);
  const undo = await commands.undoable((inside) => inside.doses.deleteDose(last.id));
  expect(await hours()).toBeNull();
  await undo.undo();
  expect(await hours()).toBe(10);

  await areas.regimen.endEpisode(episodeId, DAY - 3);
  expect(await hours()).toBe(58);
  // It was a raise, whose schedule logs those days after all, though not at which hours.
  const raised = await prescribe('Estradiol', DAY - 2);
  await areas.doses.upsertSchedule({
    episodeId: raised,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 4, doseUnit: 'mg' }],
    autoLogFromEpochDay: DAY + 1,
    reminderTimes: ['22:00'],
  });
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
});

test('a morning pill may be of a regimen that nobody has ended after a raise', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await prescribePill('08:00');
  await prescribePill('08:00', DAY + 1);
  goTo(DAY + 5);
  await areas.doses.autoLogDueDoses(DAY + 5, ROUTE_OPTIONS);
  const id = await draw('estradiol', DAY + 4, '10:00');
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
});

test('after a change to injections, no result waits for the last evening’s pill', async () => {
  const pills = await prescribe('Estrofem', DAY - 9);
  await areas.doses.upsertSchedule({
    episodeId: pills,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 2,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  await take(DAY - 3, '20:00', 'oral', 'Estrofem');
  await areas.regimen.endEpisode(pills, DAY - 2, null);
  await take(DAY - 2, '09:00', 'im', 'Estradiol valerate');
  expect(await timingOf(await draw('estradiol', DAY))).toEqual({ route: 'im', dayOfInterval: 3 });
});

test('after a change to injections that is told later, no result is timed by that evening’s pill', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const pills = await prescribePill('22:00');
  await areas.regimen.endEpisode(pills, DAY);
  await prescribe('Estradiol valerate', DAY, 'im');
  await take(DAY, '12:00', 'im', 'Estradiol valerate');
  expect(await timingOf(await draw('estradiol', DAY + 1))).toEqual({
    route: 'im',
    dayOfInterval: 2,
  });
});

test('after a change to gel that nobody logs, no result is timed by the last injection', async () => {
  const injections = await prescribe('Estradiol valerate', DAY - 90, 'im');
  await take(DAY - 17, '20:00', 'im', 'Estradiol valerate');
  await areas.regimen.endEpisode(injections, DAY - 11, null);
  await prescribe('Estradiol', DAY - 10, 'gel');
  // Had it been other injections, the first of them might still be to come.
  const first = await draw('estradiol', DAY - 3, '08:00');
  expect(await timingOf(first)).toEqual({ route: 'im', dayOfInterval: 15 });
  expect(await timingOf(await draw('estradiol', DAY))).toBeNull();
  const id = await draw('estradiol', DAY, '08:00');
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
  await take(DAY - 1, '20:00', 'gel', 'Estradiol');
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'gel', hoursSinceDose: 12 });
});

test.each([
  ['oral', 3, 'a pause'],
  ['patch', 8, 'a pause'],
  ['gel', 3, 'skipped'],
])(
  'a result waits once nobody logs any more, unless the doses were left out (%s, %i days, %s)',
  async (route, days, reason) => {
    const episodeId = await prescribe('Estradiol', DAY - 90, route);
    await take(DAY - days, '08:00', route, 'Estradiol');
    const before = await draw('estradiol', DAY - 1, '08:00');
    expect(await timingOf(before)).toEqual({ route, hoursSinceDose: (days - 1) * 24 });
    const id = await draw('estradiol', DAY, '08:00');
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });

    if (reason === 'skipped') {
      await take(DAY - 1, '08:00', route, 'Estradiol', 'skipped');
    } else {
      const [startEpochDay, endEpochDay] = [DAY - days + 1, DAY - 1];
      await areas.doses.upsertPause({ episodeId, startEpochDay, endEpochDay, reason: '' });
    }
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route, hoursSinceDose: days * 24 });
  },
);

test.each(['a pause', 'skipped'])(
  'doses that were left out tell nothing of the weeks before, in which nobody logged any (%s)',
  async (reason) => {
    const episodeId = await prescribe('Estradiol', DAY - 90, 'gel');
    await take(DAY - 60, '08:00', 'gel', 'Estradiol');
    const id = await draw('estradiol', DAY, '08:00');
    if (reason === 'skipped') {
      await take(DAY - 1, '08:00', 'gel', 'Estradiol', 'skipped');
      await take(DAY, '08:00', 'gel', 'Estradiol', 'skipped');
    } else {
      const [startEpochDay, endEpochDay] = [DAY - 14, null];
      await areas.doses.upsertPause({ episodeId, startEpochDay, endEpochDay, reason: '' });
    }
    await areas.labs.settleOpenTimings();
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });

    const days = reason === 'skipped' ? 2 : 15;
    await take(DAY - days, '08:00', 'gel', 'Estradiol');
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route: 'gel', hoursSinceDose: days * 24 });
  },
);

test('a morning pill stays one when the next ones are taken in the evening', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const episodeId = await prescribePill('08:00', DAY - 9);
  const id = await draw('estradiol', DAY, '10:00');
  const settle = async () => {
    await areas.labs.settleOpenTimings();
    return areas.labs.getResultById(id);
  };
  expect(await settle()).toMatchObject({ awaitsDose: true });
  const [schedule] = await areas.doses.getSchedules();
  await areas.doses.upsertSchedule({ ...schedule, reminderTimes: ['22:00'] });
  expect(await settle()).toMatchObject({ awaitsDose: true });
  await areas.regimen.endEpisode(episodeId, DAY + 1, null);
  await prescribePill('22:00', DAY + 1);
  expect(await settle()).toMatchObject({ awaitsDose: true });
});

test.each(['Europe/Warsaw', 'America/New_York'])(
  'without a reminder nobody knows when a pill was taken before the person says so, seen from %s',
  async (zone) => {
    const { TZ } = process.env;
    vi.useFakeTimers({ toFake: ['Date'] });
    onTestFinished(() => {
      vi.useRealTimers();
      process.env.TZ = TZ;
    });
    process.env.TZ = 'Europe/Warsaw';
    await prescribePill(null);
    process.env.TZ = zone;
    const draws = ['08:00', '10:00', '14:00'].map((time) => draw('estradiol', DAY, time));
    const hours = async () => {
      await areas.labs.settleOpenTimings();
      const results = draws.map(async (id) => areas.labs.getResultById(await id));
      return (await Promise.all(results)).map((result) =>
        result!.awaitsDose ? 'waits' : Object.values(result!.timing!)[1],
      );
    };
    expect(await hours()).toEqual(['waits', 'waits', 'waits']);

    const correct = async (day: number) => {
      const [logged] = await areas.doses.getDoses(day, day);
      await areas.doses.upsertDose({ ...logged, timestamp: timestampOfDayAndTime(day, '21:00') });
    };
    await correct(DAY);
    expect(await hours()).toEqual(['waits', 'waits', 'waits']);
    await correct(DAY - 1);
    expect(await hours()).toEqual([11, 13, 17]);
  },
);

test('a dose without a name counts only where it can be of that hormone alone', async () => {
  await take(DAY - 20, '08:00', 'oral', null);
  const hours = async (day: number) =>
    (await timingOf(await draw('E2', day, '08:00'))) as Extract<
      LabTiming,
      { hoursSinceDose: number }
    >;
  expect((await hours(DAY - 19)).hoursSinceDose).toBe(24);

  await prescribe('Estradiol', DAY - 18);
  await take(DAY - 10, '08:00', 'oral', null);
  expect((await hours(DAY - 9)).hoursSinceDose).toBe(24);

  await prescribe('Spironolactone', DAY - 9);
  await take(DAY - 9, '08:00', 'oral', null);
  expect((await hours(DAY - 8)).hoursSinceDose).toBe(2 * 24);
});

test('a Polish name typed by hand joins the series, and what is stored stays as it is', async () => {
  await take(DAY - 1, '06:00', 'oral', 'Testosteron');
  const typed = await draw('Testosteron', DAY, '08:00');
  const chosen = await draw('testosterone', DAY + 1);
  await draw('wolny testosteron', DAY);
  await draw('prolaktyna', DAY);
  const { labs } = areas;
  expect(await labs.getUsedAnalytes()).toEqual(['prolactin', 'testosterone', 'wolny testosteron']);
  expect(await labs.getMostRecentAnalyte()).toBe('prolactin');
  for (const name of ['testosterone', 'testosteron']) {
    const results = await labs.getResults(name);
    expect(results.map(({ id }) => id)).toEqual([typed, chosen]);
    expect(results[0].analyte).toBe('Testosteron');
  }

  // Saved again under the common name, it is still the same draw.
  const timing = { route: 'oral', hoursSinceDose: 26 };
  await take(DAY, '07:00', 'oral', 'Testosteron');
  const result = (await labs.getResultById(typed))!;
  await labs.upsertResult({ ...result, analyte: 'testosterone' });
  expect(await timingOf(typed)).toEqual(timing);
});

test('a name in capitals is the same name, and each result keeps its own', async () => {
  const slip = await draw('shbg', DAY);
  const typed = await draw('SHBG', DAY + 1);
  await draw('Estradiol', DAY);
  expect(await areas.labs.getUsedAnalytes()).toEqual(['estradiol', 'SHBG']);
  const results = await areas.labs.getResults('Shbg');
  expect(results.map(({ id, analyte }) => [id, analyte])).toEqual([
    [slip, 'shbg'],
    [typed, 'SHBG'],
  ]);
});

test('results gather by unit, and what is not a value is refused', async () => {
  const add = (epochDay: number, unit: string) =>
    areas.labs.upsertResult({ epochDay, analyte: 'estradiol', value: 1, unit });
  await add(DAY, 'pg/mL');
  await add(DAY + 2, ' pg/ml');
  await add(DAY + 1, 'pmol/L');
  const series = await areas.labs.getSeries('estradiol');
  expect(series.map(({ unit, results }) => [unit, results.length])).toEqual([
    ['pg/mL', 2],
    ['pmol/L', 1],
  ]);
  await areas.labs.upsertResult({ epochDay: DAY, analyte: 'ferritin', value: 30, unit: undefined });
  expect(await areas.labs.getAnalytes()).toEqual([
    'testosterone',
    'estradiol',
    'prolactin',
    'ferritin',
  ]);
  for (const value of [NaN, -1, Infinity]) {
    await expect(
      areas.labs.upsertResult({ epochDay: DAY, analyte: 'estradiol', value }),
    ).rejects.toThrow('lab value must be finite');
  }
  await expect(
    areas.labs.upsertResult({ id: 'gone', epochDay: DAY, analyte: 'estradiol', value: 1 }),
  ).rejects.toThrow('unknown lab result: gone');
});

test.each([
  ['estradiol', 367.1, 'PMOL/L', 'pg/mL', 100],
  ['testosterone', 10, 'nmol/L', 'ng/dL', 288.42],
  ['testosterone', 500, 'ng/dL', 'nmol/L', 17.336],
  ['estradiol', 1, 'pg/mL', 'ng/dL', null],
  ['prolactin', 1, 'pg/mL', 'pmol/L', null],
])('%s: %f %s in %s', (analyte, value, from, to, expected) => {
  const converted = convertLabValue(analyte, value, from, to);
  if (expected === null) expect(converted).toBeNull();
  else expect(converted).toBeCloseTo(expected, 3);
});

test('what can’t be converted stays as it was measured', () => {
  expect(toCanonicalLabUnit('prolactin', 12, ' ng/mL ')).toEqual({ value: 12, unit: 'ng/mL' });
});

test('results differ where their doses or their laboratories do', () => {
  const drawn = (hoursSinceDose: number, route = 'oral', provider = '') => ({
    timing: { route, hoursSinceDose },
    provider,
  });
  expect(incomparableLabFields([drawn(24), drawn(23.6)])).toEqual([]);
  expect(incomparableLabFields([drawn(24, 'oral', 'A'), drawn(3, 'gel', ' B ')])).toEqual([
    'position',
    'route',
    'provider',
  ]);
});
