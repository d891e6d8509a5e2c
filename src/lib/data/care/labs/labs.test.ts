/*
 * Checks against a real journal how a lab result finds its place among the doses. Each test writes
 * doses, regimen episodes or schedules through the journal's areas, stores a draw, and compares
 * the timing that is read back, often again after the log has changed and open timings were
 * settled. The clock is faked, since what was due or logged by a schedule depends on today, and
 * days are counted from one fixed DAY. The tests towards the end turn to the names of analytes,
 * units, refused values and the comparison of results.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openJournal } from '../../../../../test/openJournal.ts';
import { convertLabValue, toCanonicalLabUnit } from '../../health/labUnits.ts';
import { timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { NOTHING_WRITTEN } from '../../tables/areaTable.ts';
import { hormoneOfAnalyte, incomparableLabFields, type LabTiming } from './labTiming.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';

/**
 * Replaced before each test. The helpers below read it when they are called, so they write to the
 * journal of the running test.
 */
let areas: JournalAreas;
beforeEach(async () => {
  ({ areas } = await openJournal());
  // Only Date is faked. Real timers go on, so nothing that awaits one hangs.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Noon of the day after the usual draw, so that DAY is wholly in the past. goTo is declared
  // further down, which works because this callback runs only once the module has loaded.
  goTo(DAY + 1);
});
afterEach(() => void vi.useRealTimers());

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

/**
 * An episode without an end. Tests that need one closed call endEpisode with the id that prescribe
 * returns.
 */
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

/**
 * Value and unit are the same for each draw, as only the analyte and the moment matter to the
 * timing. Resolves to the id of the result.
 */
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
  // "E2 (serum)" splits into the words "e2" and "serum", and "Free T" into "free" and "t"; such
  // short names count only as whole words. Methyltestosterone contains "testosteron" too, so it
  // has to be ruled out before that match.
  expect(hormoneOfAnalyte(name)).toBe(hormone);
});

// From 06:00 on one day to 08:00 on the next makes 26 hours.
test('a result keeps how long after the dose it was drawn, whatever is logged later', async () => {
  await take(DAY - 1, '06:00', 'oral', 'Estradiol');
  const id = await draw('estradiol', DAY, '08:00');
  const timing = { route: 'oral', hoursSinceDose: 26 };
  expect(await timingOf(id)).toEqual(timing);

  // Worked out anew, the timing would now be 1 hour, from 07:00 to 08:00. Saving only a note has
  // to keep the 26. A new draw time does ask the log again: 07:00 to 09:00 is 2 hours.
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
    // The doses are logged at home, and the zone changes only before the draw is entered.
    process.env.TZ = 'Europe/Warsaw';
    goTo(DAY);
    for (const daysAgo of [1, 0]) await take(DAY - daysAgo, '07:00', 'oral', 'Estradiol');
    // This dose exposes a draw time read in the wrong zone. 08:00 in New York is 14:00 in Warsaw,
    // which would give 2 hours after this dose; 08:00 in Tokyo is midnight in Warsaw, 17 hours
    // after the pill of the day before.
    await take(DAY, '12:00', 'oral', 'Estradiol');
    process.env.TZ = zone;
    goTo(DAY + 2);
    const id = await draw('estradiol', DAY, '08:00');
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 1 });
  },
);

test('an injection is told by its day; a dose of the same day only with a time', async () => {
  // The day of the injection is day 1, so seven days later is day 8, and no draw time is needed.
  await take(DAY - 7, '20:00', 'im', 'Testosterone');
  expect(await timingOf(await draw('testosterone', DAY))).toEqual({
    route: 'im',
    dayOfInterval: 8,
  });
  await take(DAY, '07:00', 'gel', 'testosterone ');
  // A time field that was emptied gives ''.
  for (const noTime of [null, '']) {
    // The gel was used on the day of the draw, and without a time the order of the two is unknown.
    // The result then has no timing, rather than falling back to the injection of a week ago.
    expect(await timingOf(await draw('testosterone', DAY, noTime))).toBeNull();
  }
  // Ferritin belongs to neither hormone, so even a draw with a time after the gel gets no timing.
  expect(await timingOf(await draw('ferritin', DAY, '12:00'))).toBeNull();
});

/** Taken or due at 09:00, every week from nine days before the draw on. */
const prescribeWeekly = async (autoLogFromEpochDay: number | null) => {
  // With a step of 7 days from DAY - 9, injections are due on DAY - 9, DAY - 2 and DAY + 5. Only
  // the first is logged here, so a draw on DAY has the one of DAY - 2 outstanding.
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

// The number is the day of the interval once the log has spoken. Counted from DAY - 9 the draw is
// on day 10, counted from DAY - 2 on day 3. An injection taken on DAY + 1 came after the draw, and
// a skipped one was no dose, so both leave day 10.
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
      // Late enough for the injection of DAY - 2 to be logged, but still before the next one on
      // DAY + 5.
      goTo(DAY + 4);
      return areas.doses.autoLogDueDoses(DAY + 4);
    },
    3,
  ],
])('no injection counts before the log tells of it: then it was %s', async (_, log, day) => {
  goTo(DAY - 9);
  await prescribeWeekly(DAY - 9);
  goTo(DAY);
  const id = await draw('testosterone', DAY);
  // On DAY - 3 the second injection wasn't due yet, so this draw needn't wait: it is on day 7 of
  // the first interval.
  const early = await draw('testosterone', DAY - 3);
  expect(await timingOf(early)).toEqual({ route: 'im', dayOfInterval: 7 });
  const open = { timing: null, awaitsDose: true };
  expect(await areas.labs.getResultById(id)).toMatchObject(open);
  // As long as the log says nothing new, settling must report that it wrote nothing.
  expect(await areas.labs.settleOpenTimings()).toBe(NOTHING_WRITTEN);

  // An open result is worked out again at each save. With the log unchanged it has to come out
  // open again, neither timed by the old injection nor given up.
  const stored = (await areas.labs.getResultById(id))!;
  await areas.labs.upsertResult({ ...stored, note: 'fasting' });
  expect(await areas.labs.getResultById(id)).toMatchObject({ ...open, note: 'fasting' });

  await log();
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'im', dayOfInterval: day });
  // Once settled, the result is no longer open, so a second run finds nothing to write.
  expect(await areas.labs.settleOpenTimings()).toBe(NOTHING_WRITTEN);
});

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
  // At 08:30 the pill of 09:00 isn't due yet, and the one of 20:30 lies 12 hours back. At 09:30
  // the morning's pill is due and not logged, so there is no timing.
  const timings = ['08:30', '09:30'].map(async (time) => timingOf(await draw('E2', DAY, time)));
  expect(await Promise.all(timings)).toEqual([{ route: 'oral', hoursSinceDose: 12 }, null]);
  // The episode already ran on this day, but the first logged dose is of DAY - 1. Nothing logged
  // before the draw means nothing to wait for.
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
  // By its date this pill belongs to DAY, yet it is the second one of the day before. Taken for
  // the morning's pill, it would time the draw at 9 hours instead of leaving it open.
  await take(DAY, '00:30', 'oral', 'Estradiol');
  const id = await draw('E2', DAY, '09:30');
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
  await take(DAY, '08:00', 'oral', 'Estradiol');
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose: 1.5 });
});

/** Logged by its schedule until the day of the draw. */
const prescribePill = async (reminderTime: string | null, from = DAY - 2) => {
  // The schedule is set up on its first day; then the clock moves past the draw and the due pills
  // are logged up to there.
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
  await areas.doses.autoLogDueDoses(DAY + 1);
  return episodeId;
};

// The last number is hours before the draw at 10:00. A pill at 08:00 gives 2. One at 10:30 came
// after the draw, and a skipped one doesn't count, so the pill of 08:00 on the day before gives
// 26.
test.each([
  ['taken before it', '08:00', 'taken', 2],
  ['taken after it', '10:30', 'taken', 26],
  ['skipped', '12:00', 'skipped', 26],
] as const)(
  'a morning pill that its schedule has logged says nothing on a draw before the person says that it was %s',
  async (_, time, status, hoursSinceDose) => {
    await prescribePill('08:00');
    const id = await draw('estradiol', DAY, '10:00');
    expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });

    const [logged] = await areas.doses.getDoses(DAY, DAY);
    const timestamp = timestampOfDayAndTime(DAY, time);
    // Spreading the logged dose keeps its id, so the person's word replaces the entry of the
    // schedule instead of adding a second dose.
    await areas.doses.upsertDose({ ...logged, timestamp, status });
    await areas.labs.settleOpenTimings();
    expect(await timingOf(id)).toEqual({ route: 'oral', hoursSinceDose });
  },
);

test('an evening pill that its schedule has logged at noon was taken in the evening', async () => {
  const episodeId = await prescribePill('22:00');
  const hours = async () => {
    const draws = ['08:00', '15:00', '23:00'].map((time) => draw('estradiol', DAY, time));
    return Promise.all(draws.map(async (id) => timingOf(await id)));
  };
  // Counted from the reminder's 22:00: 08:00 is 10 hours after last evening's pill, 15:00 is 17,
  // and 23:00 is 1 hour after that day's own. Counted from noon, the draw at 15:00 would get 3.
  const told = [10, 17, 1].map((hoursSinceDose) => ({ route: 'oral', hoursSinceDose }));
  expect(await hours()).toEqual(told);
  // Another name changes no time, nor does a pause of the reminder.
  const [reminder] = await areas.reminders.getReminders();
  await areas.reminders.upsertReminder({ ...reminder, title: 'Pill', autoSource: null });
  for (const isOn of [false, true]) await areas.reminders.setEnabled(reminder.id, isOn);
  expect(await hours()).toEqual(told);

  // Results often come with a new dose, and the reminders of the old one go.
  await areas.regimen.endEpisode(episodeId, DAY + 1, null);
  // The new episode starts on DAY + 1, so draws on DAY must still be timed by the evening hour of
  // the ended one.
  await prescribePill('22:00', DAY + 1);
  expect(await hours()).toEqual(told);
});

test('a morning pill may be of a regimen that nobody has ended after a raise', async () => {
  await prescribePill('08:00');
  // The first episode stays open, so two of the same drug and route run side by side from DAY + 1.
  // The draw must still wait for the person's word on that morning's pill.
  await prescribePill('08:00', DAY + 1);
  goTo(DAY + 5);
  await areas.doses.autoLogDueDoses(DAY + 5);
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
  // The end of the episode is what stops the waiting. Two pills a day would otherwise be due up to
  // the draw, with none logged after DAY - 3.
  await areas.regimen.endEpisode(pills, DAY - 2, null);
  await take(DAY - 2, '09:00', 'im', 'Estradiol valerate');
  expect(await timingOf(await draw('estradiol', DAY))).toEqual({ route: 'im', dayOfInterval: 3 });
});

test('after a change to gel that nobody logs, no result is timed by the last injection', async () => {
  const injections = await prescribe('Estradiol valerate', DAY - 90, 'im');
  await take(DAY - 17, '20:00', 'im', 'Estradiol valerate');
  await areas.regimen.endEpisode(injections, DAY - 11, null);
  await prescribe('Estradiol', DAY - 10, 'gel');
  // Had it been other injections, the first of them might still be to come.
  const first = await draw('estradiol', DAY - 3, '08:00');
  // From DAY - 17 to DAY - 3 are 14 days, so this is day 15.
  expect(await timingOf(first)).toEqual({ route: 'im', dayOfInterval: 15 });
  // Hours can't be counted without a draw time, so a gel gives no timing here, and the old
  // injection must not step in for it.
  expect(await timingOf(await draw('estradiol', DAY))).toBeNull();
  const id = await draw('estradiol', DAY, '08:00');
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });
  await take(DAY - 1, '20:00', 'gel', 'Estradiol');
  await areas.labs.settleOpenTimings();
  expect(await timingOf(id)).toEqual({ route: 'gel', hoursSinceDose: 12 });
});

// The number is the age in days of the last logged dose at the draw. Each row sits on the edge: a
// day earlier that dose still times a draw, here it no longer does.
test.each([
  ['oral', 3, 'logged'],
  ['patch', 8, 'a pause'],
  ['gel', 3, 'skipped'],
])('a result waits once nobody logs any more (%s, %i days, %s)', async (route, days, reason) => {
  const episodeId = await prescribe('Estradiol', DAY - 90, route);
  await take(DAY - days, '08:00', route, 'Estradiol');
  const before = await draw('estradiol', DAY - 1, '08:00');
  // One day short of the limit: 48 hours for the pill and the gel, 168 for the patch.
  expect(await timingOf(before)).toEqual({ route, hoursSinceDose: (days - 1) * 24 });
  const id = await draw('estradiol', DAY, '08:00');
  expect(await areas.labs.getResultById(id)).toMatchObject({ timing: null, awaitsDose: true });

  // The pause covers the days between the last dose and the draw, which explains the silence. The
  // old dose then counts after all, with 8 * 24 = 192 hours.
  if (reason === 'a pause') {
    const [startEpochDay, endEpochDay] = [DAY - days + 1, DAY - 1];
    await areas.doses.upsertPause({ episodeId, startEpochDay, endEpochDay, reason: '' });
  } else {
    const status = reason === 'skipped' ? reason : undefined;
    await take(DAY - 1, '08:00', route, 'Estradiol', status);
  }
  await areas.labs.settleOpenTimings();
  // Only a dose really taken on DAY - 1 brings the gap down to 24 hours. After a skip, the gel of
  // three days ago still counts, with 72.
  const hoursSinceDose = 24 * (reason === 'logged' ? 1 : days);
  expect(await timingOf(id)).toEqual({ route, hoursSinceDose });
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
    // The draws are started once, and their ids are awaited anew in each call of hours, so the
    // same three results are followed through the corrections.
    const draws = ['08:00', '10:00', '14:00'].map((time) => draw('estradiol', DAY, time));
    const hours = async () => {
      await areas.labs.settleOpenTimings();
      const results = draws.map(async (id) => areas.labs.getResultById(await id));
      // A timing is read back with its route first and its number second, so index 1 is the hours.
      return (await Promise.all(results)).map((result) =>
        result!.awaitsDose ? 'waits' : Object.values(result!.timing!)[1],
      );
    };
    expect(await hours()).toEqual(['waits', 'waits', 'waits']);

    const correct = async (day: number) => {
      const [logged] = await areas.doses.getDoses(day, day);
      await areas.doses.upsertDose({ ...logged, timestamp: timestampOfDayAndTime(day, '21:00') });
    };
    // At 21:00 the pill of DAY came after all three draws. They now depend on the pill of the day
    // before, whose time nobody has confirmed yet.
    await correct(DAY);
    expect(await hours()).toEqual(['waits', 'waits', 'waits']);
    await correct(DAY - 1);
    // From 21:00 on the day before to 08:00, 10:00 and 14:00.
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
  // With no regimen at all, nothing speaks against an unnamed dose, so it counts.
  expect((await hours(DAY - 19)).hoursSinceDose).toBe(24);

  await prescribe('Estradiol', DAY - 18);
  await take(DAY - 10, '08:00', 'oral', null);
  expect((await hours(DAY - 9)).hoursSinceDose).toBe(24);

  // From here on an unnamed oral dose can be either of two drugs. The one of DAY - 9 is passed
  // over, and the one of DAY - 10 gives 48 hours.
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
  // "Testosteron" and "prolaktyna" are listed under their common names, while "wolny testosteron"
  // stays a series of its own.
  expect(await labs.getUsedAnalytes()).toEqual(['prolactin', 'testosterone', 'wolny testosteron']);
  expect(await labs.getMostRecentAnalyte()).toBe('prolactin');
  for (const name of ['testosterone', 'testosteron']) {
    const results = await labs.getResults(name);
    expect(results.map(({ id }) => id)).toEqual([typed, chosen]);
    expect(results[0].analyte).toBe('Testosteron');
  }

  // Saved again under the common name, it is still the same draw.
  const timing = { route: 'oral', hoursSinceDose: 26 };
  // This dose would give 1 hour if the timing were worked out again. Both spellings share one key,
  // so the renamed result counts as the same draw and keeps 26.
  await take(DAY, '07:00', 'oral', 'Testosteron');
  const result = (await labs.getResultById(typed))!;
  await labs.upsertResult({ ...result, analyte: 'testosterone' });
  expect(await timingOf(typed)).toEqual(timing);
});

test('a name in capitals is the same name, and each result keeps its own', async () => {
  const slip = await draw('shbg', DAY);
  const typed = await draw('SHBG', DAY + 1);
  await draw('Estradiol', DAY);
  // The spelling with the capitals stands for both, and the order ignores case: sorted by
  // character codes, "SHBG" would come before "estradiol".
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
  // The space and the small l must not open a third series.
  await add(DAY + 2, ' pg/ml');
  await add(DAY + 1, 'pmol/L');
  const series = await areas.labs.getSeries('estradiol');
  expect(series.map(({ unit, results }) => [unit, results.length])).toEqual([
    ['pg/mL', 2],
    ['pmol/L', 1],
  ]);
  // A result without a unit is accepted. Its analyte then follows the default ones, and estradiol,
  // though stored as well, is listed once.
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
  // An id that isn't stored is an error; it must not create a new result under that id.
  await expect(
    areas.labs.upsertResult({ id: 'gone', epochDay: DAY, analyte: 'estradiol', value: 1 }),
  ).rejects.toThrow('unknown lab result: gone');
});

// Null stands for a pair that isn't converted: estradiol from pg/mL to ng/dL, or prolactin at all.
// Capitals in a unit make no difference.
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
  // Hours are compared once rounded, so 23.6 and 24 are the same position. The empty provider is
  // left out and can't differ from anything.
  expect(incomparableLabFields([drawn(24), drawn(23.6)])).toEqual([]);
  expect(incomparableLabFields([drawn(24, 'oral', 'A'), drawn(3, 'gel', ' B ')])).toEqual([
    'position',
    'route',
    'provider',
  ]);
});
