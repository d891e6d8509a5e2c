import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  epochDayFromIsoDate,
  epochDayOfTimestamp,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  todayEpochDay,
  weekdayOfEpochDay,
} from '../rules/epochDay.ts';
import { makeJournalAreas, type JournalAreas } from '../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { NOTHING_WRITTEN } from '../tables/areaTable.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { autoLogTimestamp } from './doses/doseAutoLog.ts';
import { matchRoute } from './doses/doseRoutes.ts';
import {
  expectedSlots,
  scheduleTolerance,
  type DoseSchedule,
  type ScheduleRecurrence,
} from './doses/doseSchedule.ts';
import { assignDosesToSlots } from './doses/doseSlots.ts';
import {
  resolveDoseDrug,
  resolveDoseEpisode,
  takingSinceDay,
  type RegimenEpisode,
} from './doses/regimenEpisode.ts';
import type { DoseEvent } from './doses/doseEvent.ts';

const every = (everyNDays: number): ScheduleRecurrence => ({ kind: 'everyNDays', everyNDays });
const on = (...weekdays: number[]): ScheduleRecurrence => ({ kind: 'weekdays', weekdays });
const schedule = (
  recurrence: ScheduleRecurrence,
  extra: Partial<DoseSchedule> = {},
): DoseSchedule => ({
  id: 's',
  episodeId: 'e',
  recurrence,
  dosesPerDay: 1,
  doseAmounts: null,
  autoLogFromEpochDay: null,
  ...extra,
});
const episode = (extra: Partial<RegimenEpisode> = {}): RegimenEpisode => ({
  id: 'e',
  drug: 'Estradiol',
  drugClass: 'hrt',
  ester: null,
  dose: 2,
  doseUnit: 'mg',
  route: 'oral',
  interval: '',
  startEpochDay: 100,
  endEpochDay: null,
  endReason: null,
  ...extra,
});
const doseOn = (day: number, extra: Partial<DoseEvent> = {}): DoseEvent => ({
  id: `d${day}`,
  timestamp: timestampOfDayAndTime(day, '09:00'),
  route: 'oral',
  dose: 2,
  doseUnit: 'mg',
  status: 'taken',
  source: 'person',
  scheduled: null,
  drug: null,
  ...extra,
});

test.each([
  [every(1), 0],
  [every(2), 0],
  [every(3), 1],
  [every(7), 3],
  [every(14), 6],
  [on(0, 3), 1],
  [on(5, 6), 0],
  [on(0), 3],
  [on(), 0],
])('%o lets a dose be %i days early or late', (recurrence, days) => {
  expect(scheduleTolerance({ recurrence })).toBe(days);
});

test('the doses of a schedule take its amounts in turn, counted from its start', () => {
  const amounts = ['X', 'Y', 'Z'].map((doseUnit) => ({ dose: 1, doseUnit }));
  const units = (recurrence: ScheduleRecurrence, dosesPerDay: number, from: number, to: number) =>
    expectedSlots(schedule(recurrence, { dosesPerDay, doseAmounts: amounts }), 100, from, to)
      .map(({ epochDay, amount }) => `${epochDay}${amount?.doseUnit}`)
      .join(' ');
  expect(units(every(1), 2, 90, 102)).toBe('100X 100Y 101Z 101X 102Y 102Z');
  expect(units(every(3), 1, 101, 107)).toBe('103Y 106Z');
  // Day 100 was a Saturday.
  expect(units(on(5, 1), 1, 101, 110)).toBe('103Y 107Z 110X');
  expect(
    units(every(0), 1, 100, 110) + units(on(), 1, 100, 110) + units(every(1), 25, 100, 101),
  ).toBe('');
});

test.each([
  ['one day late', every(7), [108], '100- 107+108 114-'],
  ['four days late is early for the next', every(7), [111], '100- 107- 114+111'],
  [
    'two on one day of every third',
    every(3),
    [103, 103],
    '100- 103+103 106- 109- 112- 115- free 103',
  ],
])('a dose %s finds its slot', (_, recurrence, days, expected) => {
  const slots = expectedSlots(schedule(recurrence), 100, 100, 115);
  const tolerance = scheduleTolerance({ recurrence });
  const { rows, unmatched } = assignDosesToSlots(
    slots,
    days.map((day) => doseOn(day)),
    [],
    tolerance,
  );
  const text = [
    ...rows.map(({ slot, dose }) => `${slot.epochDay}${dose ? `+${dose.id.slice(1)}` : '-'}`),
    ...unmatched.map(({ id }) => `free ${id.slice(1)}`),
  ].join(' ');
  expect(text).toBe(expected);
});

test('a dose covers the slot of its own amount before any other', () => {
  const doseAmounts = [2, 4, 2].map((dose) => ({ dose, doseUnit: 'mg' }));
  const slots = expectedSlots(schedule(every(1), { dosesPerDay: 3, doseAmounts }), 100, 100, 100);
  const doses = [3, 4].map((dose) => doseOn(100, { id: `${dose}`, dose }));
  const { rows } = assignDosesToSlots(slots, doses, []);
  expect(rows.map(({ dose }) => dose?.dose)).toEqual([3, 4, undefined]);
});

test('a dose belongs to the episode of its time and drug', () => {
  const estradiol = episode();
  const other = episode({ id: 'o', drug: 'Spironolactone', startEpochDay: 110 });
  const all = [estradiol, other];
  const at = (day: number, drug: string | null = null) => ({
    drug,
    timestamp: startOfDayTimestamp(day),
  });
  expect(resolveDoseEpisode(all, at(105))).toEqual({ episode: estradiol, ambiguous: false });
  expect(resolveDoseEpisode(all, at(115))).toEqual({ episode: null, ambiguous: true });
  expect(resolveDoseEpisode(all, at(115, ' estradiol'))).toEqual({
    episode: estradiol,
    ambiguous: false,
  });
  expect(resolveDoseEpisode(all, at(105, 'Progesterone'))).toEqual({
    episode: null,
    ambiguous: true,
  });
  expect(resolveDoseEpisode(all, at(50))).toEqual({ episode: null, ambiguous: false });
  expect(resolveDoseDrug([estradiol, episode({ id: 'x', drug: 'ESTRADIOL ' })], at(120))).toEqual({
    drug: 'Estradiol',
    ambiguous: false,
  });
  // The last day of the old belongs to the new.
  const changed = episode({ endEpochDay: 120 });
  const then = episode({ id: 't', startEpochDay: 120 });
  expect(resolveDoseEpisode([changed, then], at(120, 'Estradiol')).episode).toBe(then);
  expect(
    [119, 118].map((endEpochDay) => takingSinceDay([episode({ endEpochDay }), then], then)),
  ).toEqual([100, 120]);
});

test('typed routes are understood, unless they name two', () => {
  const texts = ['IM', 'Intramuscular (IM)', 'Pellet', 'Plaster', 'gel or patch', '...'];
  expect(texts.map((text) => matchRoute(text))).toEqual([
    'im',
    'im',
    'implant',
    'patch',
    null,
    null,
  ]);
  const usual = {
    im: ['Injection', 'zastrzyk', 'Domięśniowo, zastrzyk', 'i.m.'],
    sc: ['SubQ', 'sub-q injection', 'zastrzyk s.c.', 'podskórnie'],
    patch: ['patches', 'Plastry'],
    sublingual: ['Tabletki pod język'],
    oral: ['Tablets'],
  };
  for (const [route, names] of Object.entries(usual)) {
    for (const name of names) expect(matchRoute(name), name).toBe(route);
  }
});

test('auto-logged doses spread over the afternoon, also on a day that is an hour short', () => {
  const day = epochDayFromIsoDate('2024-03-31')!;
  const times = [0, 1, 2, 3].map((indexInDay) => {
    const at = new Date(autoLogTimestamp({ epochDay: day, indexInDay, amount: null }, 4));
    return `${at.getDate()} ${at.getHours()}:${at.getMinutes()}`;
  });
  expect(times).toEqual(['31 12:0', '31 14:40', '31 17:20', '31 20:0']);
});

let areas: JournalAreas;
// At night, yesterday would still be open.
vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 10, 12) });
const today = todayEpochDay();
beforeEach(async () => {
  areas = makeJournalAreas(await openTestJournal(), makeMemoryPhotoStore());
});

const withoutId = <T extends { id: string }>(record: T): Omit<T, 'id'> => {
  const fields: Partial<T> = { ...record };
  delete fields.id;
  return fields as Omit<T, 'id'>;
};

const startCare = async (
  recurrence: ScheduleRecurrence,
  autoLogFrom: number | null = today - 10,
) => {
  // Switched on that day.
  const now = Date.now();
  vi.setSystemTime(timestampOfDayAndTime(autoLogFrom ?? today, '10:00'));
  const episodeId = await areas.regimen.upsertEpisode(
    withoutId(episode({ startEpochDay: today - 30 })),
  );
  const rhythm = withoutId(schedule(recurrence, { episodeId, autoLogFromEpochDay: autoLogFrom }));
  await areas.doses.upsertSchedule({ ...rhythm, reminderTimes: ['08:00'] });
  vi.setSystemTime(now);
  return episodeId;
};

test('auto-log fills past days that nobody logged, once, and never today', async () => {
  const episodeId = await startCare(every(1), today - 2);
  await areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(today - 1, '07:00'),
    route: 'oral',
    dose: 0,
    doseUnit: 'mg',
    status: 'skipped',
  });
  expect(await areas.doses.autoLogDueDoses(today)).toBe(1);
  expect(await areas.doses.autoLogDueDoses(today)).toBe(0);
  const doses = await areas.doses.getDoses(today - 5, today);
  expect(doses.map(({ source, autoLogSlot }) => [source, autoLogSlot?.epochDay])).toEqual([
    ['schedule', today - 2],
    ['person', undefined],
  ]);
  expect(doses[0]).toMatchObject({ dose: 2, drug: 'Estradiol', autoLogSlot: { episodeId } });

  // Saved as the person's own, it lets go of its slot.
  await areas.doses.upsertDose({ ...doses[0], source: 'person', autoLogSlot: undefined });
  expect(await areas.doses.getDoseById(doses[0].id)).not.toHaveProperty('autoLogSlot');
});

test('a dose taken two days late covers a weekly slot', async () => {
  await startCare(every(7), today - 9);
  await areas.doses.upsertDose({
    timestamp: timestampOfDayAndTime(today - 7, '09:00'),
    route: 'oral',
    dose: 1,
    doseUnit: 'mg',
  });
  // Slots lie 9 and 2 days back, and the second dose may still come.
  expect(await areas.doses.autoLogDueDoses(today + 1)).toBe(0);
  expect(await areas.doses.autoLogDueDoses(today + 2)).toBe(1);
});

test.each<[string, (episodeId: string) => Promise<unknown>]>([
  [
    'another rhythm',
    async () => {
      const current = withoutId((await areas.doses.getSchedules())[0]);
      await areas.doses.upsertSchedule({ ...current, recurrence: every(2) });
      // Saved once more from a form that was opened before.
      await areas.doses.upsertSchedule({ ...current, recurrence: every(2) });
    },
  ],
  [
    'another first day',
    (id) => areas.regimen.upsertEpisode({ ...episode({ startEpochDay: today - 31 }), id }),
  ],
  [
    'another name of the drug',
    (id) =>
      areas.regimen.upsertEpisode({
        ...episode({ startEpochDay: today - 30, drug: 'Estrofem' }),
        id,
      }),
  ],
  [
    'another drug, taken for long',
    () => areas.regimen.upsertEpisode(withoutId(episode({ startEpochDay: 1, drug: 'Lupron' }))),
  ],
])('%s invents no doses for days that were logged before it', async (_, change) => {
  const episodeId = await startCare(every(3));
  const own = { route: 'oral', dose: 2, doseUnit: 'mg' };
  const at = (daysAgo: number) => timestampOfDayAndTime(today - daysAgo, '09:00');
  await areas.doses.upsertDose({ ...own, timestamp: at(9) });
  await areas.doses.upsertDose({ ...own, timestamp: at(6), drug: 'Estradiol' });
  const loggedDays = async () =>
    (await areas.doses.getDoses(today - 30, today)).map(
      ({ timestamp }) => today - epochDayOfTimestamp(timestamp),
    );
  await change(episodeId);
  expect(await loggedDays()).toEqual([9, 6, 3]);
  expect(await areas.doses.autoLogDueDoses(today)).toBe(0);
  expect(await areas.doses.autoLogDueDoses(today + 7)).toBeGreaterThan(0);
});

test('dose reminders follow the schedule, and go when the episode ends', async () => {
  const episodeId = await startCare(on(0, 3));
  const [first] = await areas.reminders.getReminders();
  const current = withoutId((await areas.doses.getSchedules())[0]);
  await areas.doses.upsertSchedule({ ...current, recurrence: every(1) });
  const reminders = await areas.reminders.getReminders();
  expect(reminders).toMatchObject([
    { id: first.id, recurrence: 'DAILY', time: '08:00', drug: 'Estradiol' },
  ]);
  const twice = { ...current, recurrence: every(1), dosesPerDay: 2 };
  await areas.doses.upsertSchedule({ ...twice, reminderTimes: ['20:00', '20:00'] });
  expect(await areas.reminders.getReminders()).toMatchObject([{ time: '20:00' }]);

  // Whoever ends it today isn't asked for its dose in the evening. If it goes on, so do they.
  const times = ['08:00', '20:00'];
  await areas.doses.upsertSchedule({ ...twice, reminderTimes: times });
  const stored = await areas.reminders.getReminders();
  await areas.reminders.setEnabled(stored.find(({ time }) => time === '20:00')!.id, false);
  for (const lastDay of [today - 1, today]) await areas.regimen.endEpisode(episodeId, lastDay);
  await areas.doses.reconcileDoseReminders(today);
  expect(await areas.reminders.getReminders()).toEqual([]);
  const [ended] = await areas.regimen.getEpisodes();
  await areas.regimen.upsertEpisode({ ...ended, interval: 'twice a day' });
  expect(await areas.reminders.getReminders()).toEqual([]);
  await areas.regimen.upsertEpisode({ ...ended, endEpochDay: null });
  expect(await areas.reminders.getReminders()).toMatchObject([
    { time: '08:00', enabled: true },
    { time: '20:00', enabled: false },
  ]);
});

test('the evening of a last day that was set ahead is still reminded of', async () => {
  const id = await startCare(every(1));
  const [reminder] = await areas.reminders.getReminders();
  await areas.regimen.endEpisode(id, today + 2);
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today + 2, '12:00') });
  onTestFinished(() => void vi.useRealTimers());
  expect(await areas.doses.reconcileDoseReminders(today + 2)).toBe(NOTHING_WRITTEN);
  const stored = (await areas.regimen.getEpisodes()).find((one) => one.id === id)!;
  await areas.regimen.upsertEpisode({ ...stored, interval: 'daily' });
  expect(await areas.reminders.getReminders()).toEqual([reminder]);
  // The last day may have been wrong: they are there if it is moved.
  for (const day of [3, 4, 365]) {
    expect(await areas.doses.reconcileDoseReminders(today + day)).toBe(NOTHING_WRITTEN);
  }
  expect(await areas.reminders.getReminders()).toEqual([reminder]);
});

test('a weekday whose reminder the person has made their own gets no second one', async () => {
  await startCare(on(0, 3));
  const [monday, thursday] = await areas.reminders.getReminders();
  const own = { ...thursday, autoSource: null, time: '10:00' };
  await areas.reminders.upsertReminder(own);
  expect(await areas.doses.reconcileDoseReminders(today + 1)).toBe(NOTHING_WRITTEN);
  const current = withoutId((await areas.doses.getSchedules())[0]);
  await areas.doses.upsertSchedule({ ...current, reminderTimes: ['08:00'] });
  expect(await areas.reminders.getReminders()).toEqual([monday, own]);
});

test('a reminder that is switched off stays off for its own weekday', async () => {
  await startCare(on(0, 3));
  const [monday] = await areas.reminders.getReminders();
  await areas.reminders.setEnabled(monday.id, false);
  const current = withoutId((await areas.doses.getSchedules())[0]);
  const weekdaysOff = async () =>
    (await areas.reminders.getReminders())
      .filter(({ enabled }) => !enabled)
      .map(({ anchorEpochDay }) => weekdayOfEpochDay(anchorEpochDay!));
  await areas.doses.upsertSchedule({ ...current, recurrence: on(3, 5) });
  expect(await weekdaysOff()).toEqual([5]);
  await areas.doses.upsertSchedule({
    ...current,
    recurrence: on(3, 5),
    reminderTimes: ['21:00'],
  });
  expect(await weekdaysOff()).toEqual([5]);
});

test('consumed doses are counted by drug and range, and overlapping ranges refused', async () => {
  for (const day of [1, 2, 6]) {
    await areas.doses.upsertDose({
      timestamp: timestampOfDayAndTime(day, '09:00'),
      route: 'oral',
      dose: 1,
      doseUnit: 'mg',
    });
  }
  const ranges = [
    { fromEpochDay: 6, toEpochDay: 9 },
    { fromEpochDay: 1, toEpochDay: 5 },
  ];
  expect(await areas.doses.countConsumingDosesByDrug(ranges)).toEqual([
    { drug: null, countsByRange: [1, 2] },
  ]);
  const overlapping = [
    { fromEpochDay: 1, toEpochDay: 5 },
    { fromEpochDay: 5, toEpochDay: 9 },
  ];
  await expect(areas.doses.countConsumingDosesByDrug(overlapping)).rejects.toThrow(
    'overlap at day 5 (1..5 and 5..9)',
  );
});
