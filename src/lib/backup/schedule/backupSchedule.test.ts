/*
 * Checks the rules of the schedule with fixed times, and the choice of the next foreign archive
 * with made-up folders. The times are taken around noon of today, so no clock has to be replaced.
 * The folder test carries its position from step to step, so the order of its lines matters.
 */
import { expect, test } from 'vitest';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  DAY_MS,
  decideFailureNotice,
  HOUR_MS,
  isBackupDue,
  isWaitingToRetry,
} from './backupSchedule.ts';
import { advanceFolderSyncPosition, findNewestForeignArchive } from '../folder/folderSync.ts';
import type { FolderSyncPosition } from '../folder/backupDestination.ts';
import type { FolderMergeResult } from '../archive/foreignArchive.ts';

const today = todayEpochDay();
const at = (time: string) => timestampOfDayAndTime(today, time);
const noon = at('12:00');

test('a backup is due after a week or thirty days, and a failed one waits for an hour', () => {
  // A negative number lies in the future: -1000 hours is noon plus 1000 hours, as after a clock
  // that ran ahead. Such a backup counts as due, and such a failure causes no wait.
  const hoursAgo = (hours: number | null) => hours && noon - hours * HOUR_MS;
  const cases: ['weekly' | 'monthly', number | null, boolean][] = [
    ['weekly', null, true],
    ['weekly', 7 * 24 - 1, false],
    ['weekly', 7 * 24, true],
    ['monthly', 30 * 24 - 1, false],
    ['monthly', 30 * 24, true],
    // The clock was wrong then.
    ['weekly', -1000, true],
  ];
  for (const [schedule, hours, due] of cases) {
    expect(isBackupDue({ schedule, lastSuccessAt: hoursAgo(hours) }, noon)).toBe(due);
  }
  // 0.9 hours is 54 minutes, still within the wait; at exactly one hour the wait is over.
  const waits = [null, 0, 0.9, 1, -1000].map((hours) => isWaitingToRetry(hoursAgo(hours), noon));
  expect(waits).toEqual([false, false, true, false, false]);
});

test('a failure is told at once, after the quiet hours, or not at all', () => {
  const quiet = { enabled: true, start: '22:00', end: '07:00' };
  const decide = (given: Partial<Parameters<typeof decideFailureNotice>[0]>) =>
    decideFailureNotice({
      enabled: true,
      failedNow: false,
      held: false,
      quiet,
      at: noon,
      ...given,
    });
  const nothing = { post: false, held: false };
  expect(decide({})).toEqual(nothing);
  expect(decide({ failedNow: true })).toEqual({ post: true, held: false });
  // The quiet hours run over midnight: 23:00 and 06:59 are both inside, while 07:00, the end
  // itself, is already outside.
  expect(decide({ failedNow: true, at: at('23:00') })).toEqual({ post: false, held: true });
  expect(decide({ held: true, at: at('06:59') })).toEqual({ post: false, held: true });
  expect(decide({ held: true, at: at('07:00') })).toEqual({ post: true, held: false });
  // With notices switched off, a held failure is dropped and not kept for later.
  expect(decide({ held: true, failedNow: true, enabled: false })).toEqual(nothing);
});

/** A folder with files of these names, sizes and times, in this order. */
const folderOf = (...files: [name: string, modifiedAt: number, size?: number][]) => ({
  async *entries() {
    // A directory with the name of an archive, which must be passed over.
    yield ['backups.tvl', { kind: 'directory' }];
    for (const [name, lastModified, size = 1] of files) {
      yield [name, { kind: 'file', getFile: async () => ({ lastModified, size }) }];
    }
  },
});

test('of other devices, each backup that was not tried yet is merged, the newest first', async () => {
  let position: FolderSyncPosition = {};
  // Finds one archive and moves the position on by the given result, as one round of a real merge
  // would.
  const next = async (folder: object, result: FolderMergeResult = 'merged') => {
    const found = await findNewestForeignArchive(
      folder as FileSystemDirectoryHandle,
      ['own.tvl'],
      position,
    );
    if (!found) return undefined;
    position = advanceFolderSyncPosition(position, found.modifiedAt, found.name, result);
    return found.name;
  };
  const folder = folderOf(
    ['old.tvl', 100],
    ['b.vwbackup', 200],
    ['a.tvl', 200],
    ['own.tvl', 300],
    ['notes.txt', 300],
    ['being-written.tvl', 300, 0],
  );
  // At the same time of 200, the later name comes first, so b goes before a. `no-space` and
  // `locked` leave b to be tried again; `wrong-password` settles it. The three entries of 300 are
  // newer but never chosen: one is our own, one is no archive and one is still empty.
  expect(await next(folder, 'no-space')).toBe('b.vwbackup');
  expect(await next(folder, 'locked')).toBe('b.vwbackup');
  expect(await next(folder, 'wrong-password')).toBe('b.vwbackup');
  expect(await next(folder)).toBe('a.tvl');
  expect(await next(folder)).toBe('old.tvl');
  expect(await next(folder)).toBeUndefined();
  // The same name with a newer time, 201 after 200, counts as a new backup.
  expect(await next(folderOf(['a.tvl', 201]))).toBe('a.tvl');

  // A wrong clock of another device hides nothing that is written later.
  const ahead: [string, number] = ['ahead.tvl', Date.now() + DAY_MS];
  expect(await next(folderOf(ahead, ['c.tvl', 300]))).toBe('ahead.tvl');
  // Once the file dated a day ahead is settled, c at 300 must still be found, though its time is
  // far lower.
  expect(await next(folderOf(ahead, ['c.tvl', 300]))).toBe('c.tvl');
  expect(await next(folderOf(ahead, ['c.tvl', 300]))).toBeUndefined();
  expect(await next(folderOf(ahead, ['d.tvl', 400]))).toBe('d.tvl');
});
