/** Which day a dose counts for that was taken after midnight, or in another time zone. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../../test/openJournal.ts';
import { timestampOfDayAndTime } from '../../rules/epochDay.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';

const DAY = 20_600;

let areas: JournalAreas;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  ({ areas } = await openJournal());
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

const begin = async (everyNDays: number, dosesPerDay: number, start = DAY, end?: number) => {
  const episodeId = await areas.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: start,
    endEpochDay: end ?? null,
    endReason: null,
  });
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays },
    dosesPerDay,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
};
/** Each dose as its day, counted from the first one, and its time. */
const take = async (...doses: readonly [day: number, time: string][]) => {
  for (const [day, time] of doses) {
    const timestamp = timestampOfDayAndTime(DAY + day, time);
    vi.setSystemTime(timestamp);
    await areas.doses.upsertDose({ timestamp, route: 'oral', dose: 2, doseUnit: 'mg', drug: null });
  }
};
/** How many doses each expected one of the days has, and how many were too many. */
const compare = async (from: number, to: number) => {
  const span = { fromEpochDay: DAY + from, toEpochDay: DAY + to };
  const compared = await areas.doses.getComparison(span);
  if (compared.reason !== null) throw new Error(compared.reason);
  const { rows, unmatched } = compared.comparison;
  return [rows.map(({ dose }) => (dose ? 1 : 0)).join(''), unmatched.length];
};
const nextDay = async (from: number) =>
  (await areas.doses.getNextUncoveredSlot(DAY + from, DAY + 60))!.epochDay - DAY;

test("an evening's dose after midnight leaves the next evening open", async () => {
  await begin(1, 2);
  await take([0, '08:00'], [1, '00:20'], [1, '08:05']);
  expect([await compare(0, 1), await nextDay(1)]).toEqual([['1110', 0], 1]);
  await take([1, '21:00']);
  expect([await compare(0, 1), await nextDay(1)]).toEqual([['1111', 0], 2]);
  // That evening has had its dose.
  await take([2, '03:50']);
  expect(await compare(1, 2)).toEqual(['1110', 0]);
});

test('a dose every other day may come at half past midnight, before its day or after it', async () => {
  await begin(2, 1);
  await take([1, '00:30'], [3, '00:30']);
  expect([await compare(0, 3), await nextDay(3)]).toEqual([['11', 0], 4]);
  await take([6, '00:30']);
  expect(await compare(0, 6)).toEqual(['1101', 0]);
});

test('who takes each dose just after midnight has taken that of the evening before', async () => {
  await begin(1, 1);
  await take(...Array.from({ length: 40 }, (_, day) => [day, '00:30'] as [number, string]));
  expect([await compare(38, 39), await nextDay(38)]).toEqual([['10', 0], 39]);
});

test("the last evening's dose isn't the first one of the next regimen", async () => {
  await begin(1, 1, DAY, DAY);
  await begin(1, 2, DAY + 1);
  await take([1, '00:20'], [1, '08:00']);
  expect([await compare(1, 1), await nextDay(1)]).toEqual([['10', 0], 1]);
});

test("after a flight, this morning's dose is neither last night's nor due again", async () => {
  vi.stubEnv('TZ', 'Europe/Warsaw');
  await begin(1, 1);
  await take([0, '08:00'], [2, '08:00']);
  for (const [zone, time] of [
    ['America/New_York', '15:00'],
    ['America/Los_Angeles', '12:00'],
  ]) {
    vi.stubEnv('TZ', zone);
    vi.setSystemTime(timestampOfDayAndTime(DAY + 2, time));
    expect([await compare(0, 2), await nextDay(2)]).toEqual([['101', 0], 3]);
  }
  await take([3, '09:00']);
  expect([await compare(0, 3), await nextDay(3)]).toEqual([['1011', 0], 4]);
});

test('a dose whose time is corrected after a flight is read by the clocks of then', async () => {
  vi.stubEnv('TZ', 'Europe/Warsaw');
  await begin(1, 1);
  await take([0, '21:00']);
  vi.stubEnv('TZ', 'America/New_York');
  await take([1, '09:00']);
  const [first] = await areas.doses.getDoses(DAY, DAY);
  const timestamp = timestampOfDayAndTime(DAY, '22:30');
  await areas.doses.upsertDose({ ...first, timestamp });
  expect(await compare(0, 1)).toEqual(['11', 0]);
});
