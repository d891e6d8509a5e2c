/** Which dose belongs to which time, as people take them. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../../test/openJournal.ts';
import { timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { matchDosesToSlots } from './doseSlots.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';

const DAY = 20_600;

let areas: JournalAreas;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(DAY, '00:00') });
  ({ areas } = await openJournal());
});
afterEach(() => void vi.useRealTimers());

interface Plan {
  readonly times?: readonly string[];
  readonly count?: number;
  readonly everyNDays?: number;
  readonly route?: string;
  readonly dose?: number;
  readonly start?: number;
  readonly end?: number;
  readonly logs?: boolean;
}

const begin = async (plan: Plan = {}) => {
  const { times, count = times?.length ?? 1, everyNDays = 1, route = 'oral', dose = 2 } = plan;
  const { start = 0, end } = plan;
  const episodeId = await areas.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose,
    doseUnit: 'mg',
    route,
    interval: '',
    startEpochDay: DAY + start,
    endEpochDay: end === undefined ? null : DAY + end,
    endReason: null,
  });
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays },
    dosesPerDay: count,
    doseAmounts: [{ dose, doseUnit: 'mg' }],
    autoLogFromEpochDay: plan.logs ? DAY + start : null,
    reminderTimes: times,
  });
  return episodeId;
};

type Dose = readonly [day: number, time: string, route?: string];

const take = async (...doses: readonly Dose[]) => {
  for (const [day, time, route = 'oral'] of doses) {
    const timestamp = timestampOfDayAndTime(DAY + day, time);
    vi.setSystemTime(timestamp);
    await areas.doses.upsertDose({ timestamp, route, dose: 2, doseUnit: 'mg', drug: 'Estradiol' });
  }
};
const daily = (days: number, ...times: readonly string[]) =>
  Array.from({ length: days }, (_, day) => times.map((time): Dose => [day, time])).flat();

/** Each expected dose of the days in turn: the time of what covers it, or a dash. */
const read = async (episodeId: string, from: number, to = from) => {
  const schedules = await areas.doses.getSchedules();
  const { rows, unmatched } = matchDosesToSlots(
    await areas.regimen.getEpisodes(),
    await areas.doses.getDosesForSlots(DAY + from, DAY + to),
    schedules.find((one) => one.episodeId === episodeId)!,
    [],
    DAY + from,
    DAY + to,
    schedules,
  );
  const timeOf = (timestamp: number) => new Date(timestamp).toTimeString().slice(0, 5);
  const covered = rows.map(({ dose }) => (dose ? timeOf(dose.timestamp) : '-')).join(' ');
  return unmatched.length > 0 ? `${covered}, ${unmatched.length} too many` : covered;
};

test.each<[string, Plan, readonly Dose[], from: number, to: number, string]>([
  ['only the evening’s of two', { times: ['08:00', '20:00'] }, [[0, '20:05']], 0, 0, '- 20:05'],
  [
    'a pill at half past three, and one missed',
    { times: ['03:30'] },
    daily(9, '03:31').toSpliced(4, 1),
    3,
    8,
    '03:31 - 03:31 03:31 03:31 03:31',
  ],
  [
    'four a day from midnight on, and one missed',
    { times: ['00:00', '06:00', '12:00', '18:00'] },
    daily(4, '00:05', '06:10', '11:50', '18:00').toSpliced(6, 1),
    1,
    3,
    '00:05 06:10 - 18:00 00:05 06:10 11:50 18:00 00:05 06:10 11:50 18:00',
  ],
  [
    'the same without reminders: what comes until four is the evening’s',
    { count: 4 },
    daily(9, '00:05', '06:10', '11:50', '18:00'),
    6,
    7,
    '06:10 11:50 18:00 00:05 06:10 11:50 18:00 00:05',
  ],
  [
    'one logged twice in the evening isn’t the next morning’s',
    { times: ['08:00', '20:00'] },
    [
      [0, '08:00'],
      [0, '20:00'],
      [0, '23:30'],
      [1, '00:30'],
    ],
    0,
    1,
    '08:00 20:00 - -, 2 too many',
  ],
  [
    'every second day, one is forgotten and taken on the day after',
    { everyNDays: 2, times: ['08:00'] },
    [
      [0, '08:00'],
      [3, '20:30'],
      [4, '08:00'],
    ],
    0,
    4,
    '08:00 20:30 08:00',
  ],
  [
    'every 84 days, an injection on the 45th is none of them',
    { everyNDays: 84, route: 'im' },
    [
      [0, '10:00', 'im'],
      [45, '10:00', 'im'],
      [90, '10:00', 'im'],
    ],
    0,
    90,
    '10:00 10:00, 1 too many',
  ],
])('%s', async (_, plan, doses, from, to, expected) => {
  const episodeId = await begin(plan);
  await take(...doses);
  expect(await read(episodeId, from, to)).toBe(expected);
});

test('a missing morning is logged for the morning', async () => {
  const episodeId = await begin({ times: ['08:00', '20:00'], logs: true });
  await take([0, '20:05']);
  vi.setSystemTime(timestampOfDayAndTime(DAY + 1, '09:00'));
  await areas.doses.autoLogDueDoses(DAY + 1);
  expect(await read(episodeId, 0)).toBe('12:00 20:05');
});

test('the pill of the evening before a regimen isn’t its first one', async () => {
  await take([0, '21:30']);
  const episodeId = await begin({ times: ['08:00'], start: 1 });
  const other = await begin({ times: ['08:00'], start: 1, everyNDays: 2, route: 'sublingual' });
  expect([await read(episodeId, 1), await read(other, 1)]).toEqual(['-', '-']);
});

test('a patch isn’t covered by gel', async () => {
  const patch = await begin({ everyNDays: 3, route: 'patch' });
  const gel = await begin({ route: 'gel' });
  await take([0, '08:00', 'gel']);
  expect([await read(patch, 0), await read(gel, 0)]).toEqual(['-', '08:00']);
  await take([0, '09:00', 'patch']);
  expect([await read(patch, 0), await read(gel, 0)]).toEqual(['09:00', '08:00']);
});

test('the reminders of a patch and of gel for one moment are both answered the next day', async () => {
  const plan = { times: ['22:00'], everyNDays: 3 };
  const ids = [await begin({ ...plan, route: 'patch' }), await begin({ ...plan, route: 'gel' })];
  const remindedAt = timestampOfDayAndTime(DAY, '22:00');
  const answeredAt = timestampOfDayAndTime(DAY + 1, '13:00');
  vi.setSystemTime(answeredAt);
  for (const episode of await areas.regimen.getEpisodes()) {
    const reminders = await areas.reminders.getReminders();
    const times = { remindedAt, postedAt: remindedAt, answeredAt, timestamp: remindedAt };
    await areas.doses.answerReminder({ action: 'taken', episode, day: DAY, ...times, reminders });
  }
  expect([await read(ids[0], 0), await read(ids[1], 0)]).toEqual(['22:00', '22:00']);
});

test('a new strength two days after an injection asks for none before its second time', async () => {
  const old = await begin({ everyNDays: 7, route: 'im', end: 8, logs: true });
  await take([0, '10:00', 'im'], [7, '10:00', 'im']);
  vi.setSystemTime(timestampOfDayAndTime(DAY + 9, '10:00'));
  const next = await begin({ everyNDays: 7, route: 'im', start: 9, dose: 3, logs: true });
  expect([await read(old, 0, 8), await read(next, 9, 16)]).toEqual(['10:00 10:00', '10:00 -']);
  for (const day of [10, 13, 14]) {
    vi.setSystemTime(timestampOfDayAndTime(DAY + day, '10:00'));
    expect(await areas.doses.autoLogDueDoses(DAY + day)).toBe(0);
  }
});
