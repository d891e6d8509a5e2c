/*
 * Exercises hair removal, progress photos and wear sessions through the journal's areas, with a
 * newly opened journal before each test. Calls go in through the areas, and the checks read back
 * both the stored records and the list of photo files, so a deletion that left files behind would
 * show. The wear tests also look at the reminders, which a session's start, length and wished
 * hours create, move or remove. Shared helpers fill in a valid record, and each test overrides
 * just the fields it is about.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { timestampOfDayAndTime } from '../rules/epochDay.ts';
import { isLongBinderSession } from '../rules/wearing.ts';
import { NOTHING_WRITTEN } from '../tables/areaTable.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';

let areas: JournalAreas;
let files: Awaited<ReturnType<typeof openJournal>>['files'];
// The helpers further down read areas when they are called, so they work on the journal opened
// here for the running test.
beforeEach(async () => {
  ({ areas, files } = await openJournal());
});

const DAY = 20_000;
const HOUR = 3_600_000;
/**
 * One photo is stored as two files, full and thumb, which is why the file counts below are twice
 * the photo counts.
 */
const photo = () => ({ full: new Uint8Array(4), thumb: new Uint8Array(2) });

// The numbers sit just outside the rules: 0 is below the lowest rating of 1, 2.5 lies in range but
// isn't whole, and 1441 is one minute over the limit.
test.each([
  [{ area: 'nose' }, 'invalid hair-removal area: nose'],
  [{ method: 'wax' }, 'invalid hair-removal method: wax'],
  [{ painRating: 0 }, 'invalid pain rating: 0'],
  [{ painRating: 2.5 }, 'invalid pain rating: 2.5'],
  [{ minutes: 1441 }, 'invalid session minutes: 1441'],
])('the hair-removal session %j is refused', async (wrong, message) => {
  // The wrong field is spread last so that it replaces the valid one; the cast below lets values
  // through that the types forbid.
  const session = { epochDay: DAY, area: 'chin', method: 'laser', ...wrong };
  await expect(areas.hairRemoval.upsertSession(session as never)).rejects.toThrow(message);
  expect(await areas.hairRemoval.getSessions()).toEqual([]);
});

test('a hair-removal session keeps its photos until it goes', async () => {
  const { hairRemoval } = areas;
  const id = await hairRemoval.upsertSession({
    epochDay: DAY,
    area: 'chin',
    method: 'laser',
    painRating: undefined,
    provider: undefined,
    note: ' ',
  });
  // Missing numbers come back as null and a missing provider as an empty string; a note of blanks
  // is trimmed to null.
  expect(await hairRemoval.getSessionsOnDay(DAY)).toMatchObject([
    { id, painRating: null, minutes: null, provider: '', note: null },
  ]);
  await expect(hairRemoval.addPhoto('gone', photo())).rejects.toThrow(
    'unknown hair removal session: gone',
  );
  await hairRemoval.addPhoto(id, photo());
  expect(await hairRemoval.getPhotos(id)).toMatchObject([{ sessionId: id }]);
  expect(await files.list()).toHaveLength(2);
  await hairRemoval.deleteSession(id);
  expect(await files.list()).toEqual([]);
});

test('a pose takes its photos along; the built-in ones stay', async () => {
  const { progressPhotos } = areas;
  const pose = await progressPhotos.addPose('Sitting');
  await progressPhotos.addPhoto(DAY, pose, photo());
  await progressPhotos.addPhoto(DAY, 'side', photo());
  await progressPhotos.addPhoto(DAY, 'unheard-of', photo());
  // The photos share a day, so they come in the order they were added. The pose without a row is
  // accepted and read back as 'front'.
  expect((await progressPhotos.getPhotos()).map((taken) => taken.pose)).toEqual([
    pose,
    'side',
    'front',
  ]);
  await expect(progressPhotos.deletePose('side')).rejects.toThrow('cannot be deleted: side');
  await progressPhotos.setPoseHidden('side', true);
  await progressPhotos.renamePose(pose, 'Sitting down');
  expect(
    (await progressPhotos.getPoses()).map(({ id, name, hidden }) => [id, name, hidden]),
  ).toEqual([
    ['front', '', false],
    ['side', '', true],
    ['back', '', false],
    ['hair', '', false],
    [pose, 'Sitting down', false],
  ]);
  await progressPhotos.deletePose(pose);
  // Three photos less the one in the deleted pose leaves two, hence four files.
  expect(await progressPhotos.getPhotos()).toHaveLength(2);
  expect(await files.list()).toHaveLength(4);
});

const START = timestampOfDayAndTime(DAY, '23:30');
const wear = (more: object = {}) =>
  areas.wearSessions.upsertSession({
    kind: 'binder',
    startTimestamp: START,
    durationMs: null,
    ...more,
  });
const reminders = async () =>
  (await areas.reminders.getReminders()).map(({ title, epochDay, time }) => [
    title,
    epochDay,
    time,
  ]);

test('a reminder to take the binder off goes with the session', async () => {
  const id = await wear({ reminderHoursAfterStart: 8, reminderTitle: 'Take a break' });
  // 23:30 plus 8 hours passes midnight, so the reminder falls on the next day at 07:30.
  expect(await reminders()).toEqual([['Take a break', DAY + 1, '07:30']]);
  // No title is needed here, since the stored reminder's title is kept.
  await wear({ id, reminderHoursAfterStart: 9 });
  expect(await reminders()).toEqual([['Take a break', DAY + 1, '08:30']]);
  // It has rung already, and nobody needs it any more.
  await wear({ id, durationMs: 10 * HOUR });
  expect(await reminders()).toEqual([]);
  // A length is set, so the wished hours are ignored and no reminder is made.
  await wear({ id, durationMs: 10 * HOUR, reminderHoursAfterStart: 12, reminderTitle: 'Off' });
  expect(await reminders()).toEqual([]);

  await expect(wear({ reminderHoursAfterStart: 8 })).rejects.toThrow(
    'a new reminder needs a title',
  );
  // The refusal comes after the session was written, but in the same transaction, so the insert is
  // rolled back and one session remains.
  expect(await areas.wearSessions.getSessions(DAY, DAY)).toHaveLength(1);

  // Clearing the length makes the session run again. Its old reminder is gone, so a title must be
  // given.
  await wear({ id, durationMs: null, reminderHoursAfterStart: 8, reminderTitle: 'Off' });
  await areas.wearSessions.deleteSession(id);
  expect(await reminders()).toEqual([]);
});

test('after a flight, the reminder still comes as many hours after the start', async () => {
  // Without this the changed time zone would leak into the tests that follow.
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubEnv('TZ', 'Europe/Warsaw');
  const startTimestamp = timestampOfDayAndTime(DAY, '09:00');
  const started = { startTimestamp, reminderTitle: 'Take a break' };
  const id = await wear({ ...started, reminderHoursAfterStart: 8 });
  expect(await areas.wearSessions.keepReminderHours()).toBe(NOTHING_WRITTEN);
  // What an older release has left of a session that is over.
  await areas.reminders.upsertReminder({
    title: 'Old',
    time: '11:00',
    epochDay: DAY,
    recurrence: null,
    interval: null,
    anchorEpochDay: null,
    enabled: true,
    autoSource: 'wear:over',
  });

  vi.stubEnv('TZ', 'America/New_York');
  await areas.wearSessions.keepReminderHours();
  // 09:00 in Warsaw plus 8 hours is 17:00 there, which is 11:00 in New York, six hours behind. The
  // 'Old' reminder goes because no running session matches its source.
  expect(await reminders()).toEqual([['Take a break', DAY, '11:00']]);
  await wear({ id, startTimestamp, durationMs: 9 * HOUR });
  // Ending the session has already removed its reminder, and the remembered hours now point to a
  // session that isn't running, so nothing is left to write.
  expect(await areas.wearSessions.keepReminderHours()).toBe(NOTHING_WRITTEN);
});

test('the session that began last is the running one', async () => {
  const { wearSessions } = areas;
  expect(await wearSessions.getRunningSession()).toBeNull();
  await wear({ startTimestamp: START - HOUR });
  const later = await wear({ kind: 'tucking' });
  // This session starts last but has a length: it decides the latest kind, yet can't be the
  // running session. Starting on DAY + 2, it also lies beyond the day asked for below.
  await wear({ startTimestamp: START + 48 * HOUR, durationMs: HOUR, kind: 'compression' });
  expect(await wearSessions.getRunningSession()).toMatchObject({ id: later });
  expect(await wearSessions.latestKind()).toBe('compression');
  expect(await wearSessions.lastWriteEpochDay(DAY)).toBe(DAY);
  expect(await wearSessions.lastWriteEpochDay(DAY - 1)).toBeNull();
});

// Eight hours exactly already counts as long, 7.9 doesn't; with the cue off, or for another kind,
// the answer is false.
test.each([
  ['binder', 8, true, true],
  ['binder', 7.9, true, false],
  ['binder', 8, false, false],
  ['tucking', 9, true, false],
])('a %s worn for %f hours, with the cue %s: %s', (kind, hours, cueOn, isLong) => {
  const session = { kind, startTimestamp: START, durationMs: null };
  expect(isLongBinderSession(session, START + hours * HOUR, cueOn)).toBe(isLong);
});
