/*
 * Checks what the stock says about counts, doses, regimens and schedules: how much is left, when
 * it runs out, and which reminders and costs follow. The tests write through the areas of a
 * journal that is opened anew before each of them, with small helpers that fill in a usual dose,
 * regimen or count, and then read the projections back. The clock matters as much as the data: a
 * count entered on its own day has a moment, and doses before that moment are in it already. A
 * count entered for another day has none, and all doses of its day come off it. Tests that depend
 * on this move the clock between their steps, so the order of the steps is part of what they
 * check.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openDevice, send } from '../../../../../test/devices.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import {
  EPOCH_DAY_HORIZON,
  timestampOfDayAndTime,
  weekdayOfEpochDay,
} from '../../rules/epochDay.ts';
import { stockReminderSource } from '../../rules/reminderRules.ts';
import { stockNeedingAction } from './stockProjection.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';

/**
 * Days in the tests are reckoned from this one, so an expected value such as TODAY + 19 can be
 * worked out by hand.
 */
const TODAY = 20_000;
const goTo = (time: string) => vi.setSystemTime(timestampOfDayAndTime(TODAY, time));

let areas: JournalAreas;
beforeEach(async () => {
  // Only Date is faked. Real timers go on running, so nothing asynchronous that waits for one can
  // hang.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Half past eight lies after the usual dose of 08:00 and before the reminders of 09:00. A count
  // of today thus has today's usual dose in it, and a reminder can still be due today.
  goTo('08:30');
  ({ areas } = await openJournal());
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Null for the drug logs a dose without a name, while undefined falls back to Estradiol. Tests
 * that need a dose after a count of today pass a later time, such as 09:00.
 */
const take = (day: number, drug: string | null = 'Estradiol', status?: 'skipped', time = '08:00') =>
  areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(day, time),
    route: 'oral',
    dose: 2,
    doseUnit: 'mg',
    drug,
    status,
  });
const prescribe = (drug: string, start = TODAY - 100, end: number | null = null, route = 'oral') =>
  areas.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route,
    interval: '',
    startEpochDay: start,
    endEpochDay: end,
    endReason: null,
  });
/**
 * The day of the count is given in days before TODAY, whatever the clock says. With an id in the
 * last argument an entry is changed; without one, the name of the drug decides which entry is
 * meant.
 */
const count = (quantity: number, daysAgo: number, more: object = {}) =>
  areas.stock.upsertEntry({
    drug: 'Estradiol',
    quantity,
    unit: 'tablet',
    recordedEpochDay: TODAY - daysAgo,
    ...more,
  });
const reminders = async () =>
  (await areas.reminders.getReminders()).map(({ title, epochDay, time }) => [
    title,
    epochDay,
    time,
  ]);
/**
 * It reckons from TODAY even after a test has moved the clock.
 */
const reconcile = () => areas.stock.reconcileRunOutReminders(TODAY);

test('what remains follows from the doses, and so do the day to order and its reminder', async () => {
  await count(30, 10, { leadTimeDays: 7 });
  // Twelve doses, of which the first lies before the count. The count was entered today for a day
  // long past, so the other eleven come off it: 30 - 11 = 19. The skipped dose takes nothing.
  for (let day = TODAY - 11; day <= TODAY; day += 1) await take(day);
  await take(TODAY, 'estradiol ', 'skipped');
  const [item] = await areas.stock.getProjections(TODAY);
  expect(item).toMatchObject({
    projection: { remaining: 19, dailyRate: 1, runOutEpochDay: TODAY + 19, excludedDoses: 0 },
    reorderByEpochDay: TODAY + 12,
  });
  await reconcile();
  // The end on day 19 less 7 days gives day 12 for the order. The reminder is expected on day 14,
  // five days before the end.
  expect(await reminders()).toEqual([['Estradiol', TODAY + 14, '09:00']]);
});

test('a vial holds several doses, and only the last month tells the pace', async () => {
  await count(2, 50, { dosesPerUnit: 4 });
  // Two vials of four doses are eight, and seven are taken: one dose, or 0.25 of a vial, is left.
  // Four of the seven lie within the last 30 days. At 4 / 30 doses a day the last one is reached
  // after 7.5 days, which is rounded up to 8.
  for (const daysAgo of [49, 42, 35, 28, 21, 14, 7]) await take(TODAY - daysAgo);
  const [{ projection }] = await areas.stock.getProjections(TODAY);
  expect(projection).toMatchObject({ remaining: 0.25, runOutEpochDay: TODAY + 8 });
  expect(projection.dailyRate).toBeCloseTo(4 / 30 / 4);
});

// At one dose a day the end would lie far beyond any date, so it is cut off at the horizon.
test('a count with too many digits still ends on a day of the calendar', async () => {
  await count(1e12, 1);
  await take(TODAY - 1);
  await take(TODAY);
  const [{ projection }] = await areas.stock.getProjections(TODAY);
  expect(projection.runOutEpochDay).toBe(TODAY + EPOCH_DAY_HORIZON);
});

test('a schedule tells how long ten vials last, whichever day it is', async () => {
  const episodeId = await prescribe('Estradiol');
  const project = async (day = TODAY) => (await areas.stock.getProjections(day))[0].projection;
  await count(10, 0);
  await take(TODAY, 'Estradiol', undefined, '09:00');
  // One injection may be the first of many weeks.
  expect(await project()).toMatchObject({ remaining: 9, runOutEpochDay: null });
  // This dose is older than the count and leaves the nine vials alone. It only gives the pace: two
  // doses seven days apart, so 9 * 7 = 63.
  await take(TODAY - 7);
  expect((await project()).runOutEpochDay).toBe(TODAY + 63);

  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'weekdays', weekdays: [weekdayOfEpochDay(TODAY)] },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  // The last vial is still there while its injection may have been forgotten.
  for (const day of [TODAY, TODAY + 3, TODAY + 6, TODAY + 77]) {
    // Today's injection is logged, so the ninth one that is still open falls on day 63. At 1 / 7
    // of a dose a day, lastDayOf keeps that day for max(7, 14) days after it. Day 77 is the last
    // on which it holds, as 63 isn't less than 77 - 14.
    expect((await project(day)).runOutEpochDay).toBe(TODAY + 63);
  }
});

test('the end stays where it is when nobody logs any more, and for a week after it', async () => {
  // For SQLite, a capital Ż is another letter.
  const episodeId = await prescribe('Żel');
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  // The count has the small letter and the regimen the capital. They meet only if names are folded
  // outside the database.
  await count(28, 0, { drug: 'żel' });
  for (let day = TODAY; day < TODAY + 10; day += 1) {
    await take(day, 'Żel', undefined, '09:00');
  }
  const runOutOn = async (day: number) =>
    (await areas.stock.getProjections(TODAY + day))[0].projection.runOutEpochDay;
  const ends = await Promise.all([10, 20, 27, 34, 35].map(runOutOn));
  // The 28 doses cover days 0 to 27, whether they are logged or not. On day 34 the end is just a
  // week old and still told; on day 35, 27 is less than 35 - 7, and null comes back.
  expect(ends).toEqual([TODAY + 27, TODAY + 27, TODAY + 27, TODAY + 27, null]);

  // Nobody takes it in a pause.
  await areas.doses.upsertPause({
    episodeId,
    startEpochDay: TODAY + 10,
    endEpochDay: null,
    reason: '',
  });
  // Ten were taken, so 18 are left. Days 10 to 19 lie in the pause and use nothing. As the pause
  // has no end, the plan goes on from the day of the question: 18 doses from day 20 end on day 37.
  expect(await runOutOn(20)).toBe(TODAY + 37);
});

test('the last vial hasn’t run out while its injection is only late', async () => {
  const episodeId = await prescribe('Estradiol', TODAY - 14);
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 14 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
  await take(TODAY - 14);
  // The only logged dose is older than the count, so the one vial is meant for the injection due
  // on TODAY.
  await count(1, 10);
  const runOutOn = async (day: number) =>
    (await areas.stock.getProjections(TODAY + day))[0].projection.runOutEpochDay;
  // Two days later the injection may still come, so its day moves along with the day of the
  // question and doesn't stay in the past.
  expect(await Promise.all([-1, 0, 2].map(runOutOn))).toEqual([TODAY, TODAY, TODAY + 2]);
});

test('a change that is planned already tells how long the pills last', async () => {
  await count(52, 0);
  for (const [dosesPerDay, start, end] of [
    [2, TODAY, TODAY + 5],
    [4, TODAY + 6, null],
  ] as const) {
    await areas.doses.upsertSchedule({
      episodeId: await prescribe('Estradiol', start, end),
      recurrence: { kind: 'everyNDays', everyNDays: 1 },
      dosesPerDay,
      doseAmounts: null,
      autoLogFromEpochDay: null,
    });
  }
  const [{ projection }] = await areas.stock.getProjections(TODAY);
  // Two a day on days 0 to 5 use 12 of the 52. The other 40 last ten days at four a day, from day
  // 6 to day 15. The daily rate is still that of today.
  expect(projection).toMatchObject({ dailyRate: 2, runOutEpochDay: TODAY + 15 });
  // Far more than the 366 days that are looked up one by one. Up to day 366, 1456 doses are
  // listed; the other 2596 have to be divided by the later pace of four, not by today's two: 649
  // days more, so day 1015.
  await count(52 + 4 * 1000, 0);
  const [later] = await areas.stock.getProjections(TODAY);
  expect(later.projection.runOutEpochDay).toBe(TODAY + 1015);
});

test('what was taken before the count on its day is in it, also after later changes', async () => {
  await take(TODAY);
  await take(TODAY, 'Estradiol', undefined, '20:00');
  goTo('21:00');
  const id = await count(12, 0);
  const remaining = async () =>
    (await areas.stock.getProjections(TODAY + 1))[0].projection.remaining;
  // Both doses were taken before 21:00, so neither comes off. The next one, of 23:00, does.
  expect(await remaining()).toBe(12);
  await take(TODAY, 'Estradiol', undefined, '23:00');
  vi.setSystemTime(timestampOfDayAndTime(TODAY + 1, '10:00'));
  // The number and the day are the same, so this is a change of the note and no new count. The
  // moment of 21:00 has to survive it, though the entry is now saved on another day.
  await count(12, 0, { id, pharmacyNote: 'Ask for the blue ones' });
  expect(await remaining()).toBe(11);
  // A count of the day before is one of its whole day.
  await count(20, 0, { id });
  // Another number makes it a new count. It is entered a day late and so has no moment: all three
  // doses of its day come off.
  expect(await remaining()).toBe(17);
});

// In the first case the injection was due before the count and is in it, so four are left after it
// is logged. In the second it was due afterwards and takes one away.
test.each([
  ['08:00', '08:20', 4],
  ['21:00', '15:00', 3],
])(
  'an injection of %s that is logged by itself, and a count at %s',
  async (time, countedAt, remaining) => {
    const schedule = {
      episodeId: await prescribe('Estradiol', TODAY),
      recurrence: { kind: 'everyNDays', everyNDays: 7 },
      dosesPerDay: 1,
      doseAmounts: null,
      autoLogFromEpochDay: TODAY,
    } as const;
    await areas.doses.upsertSchedule({ ...schedule, reminderTimes: [time] });
    goTo(countedAt);
    await count(4, 0);
    const project = async (day: number) => (await areas.stock.getProjections(day))[0].projection;
    // The same end must come out before and after the dose is logged. With four left, the last
    // falls on day 28; with three, on day 21, as today's injection uses the first vial.
    const runOutEpochDay = TODAY + 7 * remaining;
    expect(await project(TODAY)).toMatchObject({ remaining: 4, runOutEpochDay });
    vi.setSystemTime(timestampOfDayAndTime(TODAY + 5, '08:00'));
    // The schedule logs today's injection only now, days after the count. The time at which it was
    // due, not that of logging, must decide whether the count had it.
    expect(await areas.doses.autoLogDueDoses(TODAY + 5)).toBe(1);
    expect(await project(TODAY + 5)).toMatchObject({ remaining, runOutEpochDay });
    // Another hour from now on changes nothing about the count.
    const other = time === '08:00' ? '21:00' : '08:00';
    // The count keeps the times that were due when it was made. If the new ones were used, the
    // injection would change sides and the number left would jump by one.
    await areas.doses.upsertSchedule({ ...schedule, reminderTimes: [other] });
    expect(await project(TODAY + 5)).toMatchObject({ remaining, runOutEpochDay });
  },
);

test('an injection of the very minute of the count is taken off it, unless it was logged before', async () => {
  goTo('08:30');
  const logNow = () => take(TODAY, 'Estradiol', undefined, '08:30');
  const remaining = async () => (await areas.stock.getProjections(TODAY))[0].projection.remaining;
  // The dose is logged at 08:30:10 and the count made at 08:30:20, but the dose carries just
  // 08:30. The second dose has the very same timestamp, so only the ids noted with the count can
  // tell the two apart.
  vi.advanceTimersByTime(10_000);
  await logNow();
  vi.advanceTimersByTime(10_000);
  const id = await count(4, 0);
  vi.advanceTimersByTime(10_000);
  expect(await remaining()).toBe(4);
  await logNow();
  expect(await remaining()).toBe(3);

  // A refill can come to the same number.
  await count(4, 0, { id });
  expect(await remaining()).toBe(3);
  // The moment passed along says that somebody counted again. Without it, the same number on the
  // same day reads as the old count, and the dose stays off.
  await count(4, 0, { id, countedAt: Date.now() });
  expect(await remaining()).toBe(4);
});

test('nothing runs out that is no longer taken', async () => {
  await count(5, 10);
  for (let daysAgo = 10; daysAgo > 5; daysAgo -= 1) await take(TODAY - daysAgo);
  const project = async () => (await areas.stock.getProjections(TODAY))[0].projection;
  // Without a regimen nothing says that the drug was given up, so an empty stock has run out
  // today.
  expect(await project()).toMatchObject({ remaining: 0, runOutEpochDay: TODAY, endsOn: null });
  const id = await prescribe('Estradiol', TODAY - 100, TODAY - 5);
  // The regimen ended five days ago, so its end is told in place of a day on which the stock runs
  // out. Hiding the regimen must not change that.
  expect(await project()).toMatchObject({ runOutEpochDay: null, endsOn: TODAY - 5 });
  await areas.regimen.setEpisodeHidden(id, true);
  expect(await project()).toMatchObject({ runOutEpochDay: null, endsOn: TODAY - 5 });
  await reconcile();
  expect(await reminders()).toEqual([]);

  await areas.regimen.setEpisodeHidden(id, false);
  await areas.regimen.endEpisode(id, TODAY + 5);
  // Nothing is left while the regimen goes on for five days, so it does run out. With fifty, the
  // regimen ends first.
  expect(await project()).toMatchObject({ runOutEpochDay: TODAY, endsOn: null });
  await count(50, 0);
  expect(await project()).toMatchObject({ runOutEpochDay: null, endsOn: TODAY + 5 });
});

test('a refill keeps what isn’t filled in, and a price keeps its day', async () => {
  const cost = { amount: 30, currency: 'PLN', refunded: false };
  const details = { expiryEpochDay: TODAY + 90, pharmacyNote: 'Batch 7', dosesPerUnit: 5 };
  const id = await count(2, 20, { ...details, cost });
  const paidOn = async () => (await areas.costs.getCosts()).map(({ epochDay }) => epochDay);
  // No id is given, so the name finds the entry in spite of its small letter. The blank note
  // counts as not filled in, and the old one stays.
  await count(4, 3, { drug: 'estradiol', pharmacyNote: ' ' });
  expect(await areas.stock.getEntries()).toMatchObject([{ id, quantity: 4, ...details, cost }]);
  expect(await paidOn()).toEqual([TODAY - 20]);
  // How many doses a unit holds was said of tablets, and is dropped with the change to patches.
  // The rest is kept.
  await count(28, 2, { unit: 'patch' });
  expect(await areas.stock.getEntries()).toMatchObject([{ ...details, dosesPerUnit: null }]);

  // The amount is the same, but a refill that names a price is paid for anew, so the day moves to
  // that of this count.
  await count(28, 1, { cost });
  expect(await paidOn()).toEqual([TODAY - 1]);
  const other = await count(3, 0, { drug: 'Estradot', leadTimeDays: 7 });
  // The new name is that of another entry. The one being saved keeps its id and takes over the
  // expiry, the price and the day it was paid; the other goes, so there is one cost and not two.
  await count(3, 0, { id: other, drug: 'Estradiol', leadTimeDays: 7 });
  expect(await areas.stock.getEntries()).toMatchObject([
    { id: other, quantity: 3, leadTimeDays: 7, expiryEpochDay: TODAY + 90, cost },
  ]);
  expect(await paidOn()).toEqual([TODAY - 1]);
});

test.each(['merge', 'replace'] as const)(
  'where a backup goes (%s), a count keeps its moment and a price its day',
  async (how) => {
    const [here, there] = [await openDevice(), await openDevice()];
    // The helpers write to whatever `areas` holds, so from here on they fill the first device.
    ({ areas } = here);
    const cost = { amount: 30, currency: 'PLN', refunded: false };
    const id = await count(10, 20, { cost });
    await take(TODAY);
    // It was saved after midnight, and changed once more on the next day.
    const countedAt = Date.now();
    vi.setSystemTime(timestampOfDayAndTime(TODAY + 1, '00:01'));
    // The moment is that of 08:30 on the day before, so the dose of 08:00 is in the count. If the
    // moment were lost in the backup, the entry's time of change would lie on the next day, the
    // dose would come off, and 4 would be left.
    await count(5, 0, { id, cost, countedAt });
    vi.setSystemTime(timestampOfDayAndTime(TODAY + 1, '12:00'));
    await count(5, 0, { id, cost, pharmacyNote: 'Batch 7' });
    await send(here, there, how);
    for (const device of [here, there]) {
      const [{ projection }] = await device.areas.stock.getProjections(TODAY + 1);
      expect(projection.remaining).toBe(5);
      expect(await device.areas.costs.getCosts()).toMatchObject([{ epochDay: TODAY - 20 }]);
    }
  },
);

test('a dose without a name counts only while one drug is taken', async () => {
  await count(10, 5);
  await prescribe('estradiol');
  await take(TODAY - 1, null);
  const read = async () => (await areas.stock.getProjections(TODAY))[0].projection;
  // With a single drug in the regimens, the nameless dose can be of no other. The second regimen
  // makes it doubtful, so it is given back to the stock and reported as excluded.
  expect(await read()).toMatchObject({ remaining: 9, excludedDoses: 0 });
  await prescribe('Spironolactone');
  expect(await read()).toMatchObject({ remaining: 10, excludedDoses: 1 });
});

test('a reminder that the person deleted stays away until the next count', async () => {
  await count(1, 1);
  await take(TODAY);
  await reconcile();
  const [reminder] = await areas.reminders.getReminders();
  expect(reminder).toMatchObject({ epochDay: TODAY, autoSource: stockReminderSource('estradiol') });
  await areas.reminders.deleteReminder(reminder.id);
  // Twice, since the first run must not forget that the reminder was deleted and let the second
  // bring it back.
  await reconcile();
  await reconcile();
  expect(await reminders()).toEqual([]);

  await count(20, 0);
  // Together with today's dose this gives a pace, without which the new count would have no day to
  // run out.
  await take(TODAY - 1);
  await reconcile();
  expect(await reminders()).toHaveLength(1);
  await count(20, -1);
  await reconcile();
  expect(await reminders()).toEqual([]);
});

test('a reminder that is switched off stays off, though for a while nothing runs out', async () => {
  await count(9, 3);
  for (const day of [2, 1, 0]) await take(TODAY - day);
  await reconcile();
  const [reminder] = await areas.reminders.getReminders();
  await areas.reminders.setEnabled(reminder.id, false);
  // So far ahead, the last month has no doses and nothing runs out. The reminder must outlive
  // this, as a new one would have another id and be switched on.
  await areas.stock.reconcileRunOutReminders(TODAY + 999);
  await reconcile();
  expect(await areas.reminders.getReminders()).toEqual([{ ...reminder, enabled: false }]);
});

test('in the evening it is too late to be reminded this morning', async () => {
  goTo('20:00');
  await count(1, 1);
  await take(TODAY);
  await reconcile();
  // The stock ran out today, but 09:00 has passed, so the reminder moves to tomorrow morning.
  expect(await reminders()).toEqual([['Estradiol', TODAY + 1, '09:00']]);
});

test('there is one count for each drug, however its name is written', async () => {
  const first = await count(10, 1);
  expect(await count(20, 0, { drug: 'ESTRADIOL ' })).toBe(first);
  const other = await count(5, 0, { drug: 'Progesterone' });
  await take(TODAY);
  await reconcile();
  await areas.stock.upsertEntry({
    id: first,
    drug: 'progesterone',
    quantity: 1,
    unit: 'capsule',
    recordedEpochDay: TODAY,
  });
  // The entry that is saved wins over the one that had the name before. The other id is gone, and
  // saving with it fails and doesn't add a new entry.
  expect(await areas.stock.getEntries()).toMatchObject([{ id: first, drug: 'progesterone' }]);
  expect(await reminders()).toEqual([]);
  await expect(count(1, 0, { id: other })).rejects.toThrow(`unknown stock entry ${other}`);
  await areas.stock.deleteEntry(first);
  expect(await areas.stock.getEntries()).toEqual([]);
});

test('the most urgent order comes first; what lasts longer is left out', () => {
  const item = (drug: string, runOutEpochDay: number, reorderByEpochDay = runOutEpochDay) => ({
    entry: { drug, quantity: 1, recordedEpochDay: 0, dosesPerUnit: null, leadTimeDays: null },
    projection: { remaining: 1, dailyRate: 1, runOutEpochDay, endsOn: null, excludedDoses: 0 },
    reorderByEpochDay,
  });
  const urgent = stockNeedingAction(
    [item('A', TODAY + 8), item('B', TODAY + 7), item('C', TODAY + 20, TODAY - 3)],
    TODAY,
  );
  // B, with seven days left, is just within the limit, and A, with eight, is beyond it. C has
  // plenty, but should have been ordered three days ago: its days count down to the order and stop
  // at 0, which puts it first.
  expect(urgent.map(({ entry, daysRemaining }) => [entry.drug, daysRemaining])).toEqual([
    ['C', 0],
    ['B', 7],
  ]);
});

test('totals name each drug and each route once, and tell how many doses could not be told apart', async () => {
  await prescribe('Estradiol');
  await take(TODAY);
  await take(TODAY - 1, 'estradiol ');
  await take(TODAY + 1);
  await take(TODAY - 1, null);
  // Three doses of 2 mg make 6: two with the name in different spellings and the nameless one,
  // which can only be estradiol here. Tomorrow's lies outside the range, whose ten days include
  // both ends.
  expect(await areas.exposure.getCounters(TODAY - 9, TODAY)).toMatchObject({
    doseTotals: [{ drug: 'estradiol', route: 'oral', doseUnit: 'mg', total: 6 }],
    routeDays: [{ route: 'oral', days: 10 }],
    regimenDays: [{ drug: 'Estradiol', days: 10 }],
    excludedDoses: 0,
  });
  await prescribe('Progesterone', undefined, undefined, 'Oral');
  // Two regimens of ten days each add up to 20 for one route, as "Oral" and "oral" are the same.
  // The nameless dose can no longer be told apart.
  expect(await areas.exposure.getCounters(TODAY - 9, TODAY)).toMatchObject({
    routeDays: [{ route: 'oral', days: 20 }],
    excludedDoses: 1,
  });
});

test('costs of all kinds of records that are not hidden stand in one list', async () => {
  const cost = { amount: 12.5, currency: 'PLN', refunded: false };
  const stock = await count(10, 0, { cost });
  const lab = await areas.labs.upsertResult({
    epochDay: TODAY - 1,
    analyte: 'estradiol',
    value: 1,
    cost: { refunded: true },
  });
  await count(10, 0, { drug: 'Free of charge' });
  // The older day comes first. A refund without an amount still has its place in the list, while
  // the entry without a cost has none.
  expect(await areas.costs.getCosts()).toEqual([
    {
      source: 'lab',
      id: lab,
      epochDay: TODAY - 1,
      cost: { amount: null, currency: null, refunded: true },
    },
    { source: 'stock', id: stock, epochDay: TODAY, cost },
  ]);
  await areas.areaStates.setAreasHidden(['labResults'], true);
  expect(await areas.costs.getCosts()).toMatchObject([{ source: 'stock' }]);
});
