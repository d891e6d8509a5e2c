/*
 * Runs scheduled and manual folder backups in a browser, with a journal, the IndexedDB record of
 * the folder and a directory in the origin's private file system. One page plays several devices
 * in turn: the journal and the record are replaced while the shared folder stays. Time is handed
 * to the scheduled check as a number, so a week or an hour passes without waiting. Failures are
 * brought about by replacing single browser methods, and the outcome is then read from the folder,
 * the record, the preferences and the messages together.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { verifyPickedArchive } from '../archive/archiveActions.ts';
import { fileByteStream } from '../archive/archivePicking.ts';
import {
  forgetBackupDestination,
  loadBackupDestination,
  loadFolderSync,
  recordBackupSuccess,
  retryRefusedMerge,
  saveBackupDestination,
  setFolderSyncEnabled,
} from './backupDestination.ts';
import { DAY_MS, HOUR_MS } from '../schedule/backupSchedule.ts';
import { runFolderBackup } from './folderBackup.ts';
import { queryFolderPermission } from './folderPicker.ts';
import { runScheduledFolderCheck } from './folderSchedule.ts';
import { scheduleTexts } from '../schedule/scheduleTexts.ts';

const password = 'correct horse';
const today = todayEpochDay();
/**
 * A fixed time of day, so that the steps below are exact distances from it, whatever the hour of
 * the run.
 */
const noon = timestampOfDayAndTime(today, '12:00');

let folder: FileSystemDirectoryHandle;

const makeFolder = async () => {
  // A random name gives each test an empty folder, as nothing here clears the directories of
  // earlier ones.
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle(crypto.randomUUID(), { create: true });
};

/** Another browser profile: a journal and a choice of its own, in the same folder. */
const enterDevice = async (backupPassword = password) => {
  // Has to come before the folder is saved again. Otherwise the same folder would be recognised,
  // its list of written backups carried over, and the other device's files taken for this one's
  // own.
  await forgetBackupDestination();
  await openJournal();
  await journal.archive.setBackupPassword(backupPassword);
  return saveBackupDestination(folder);
};

/** On a busy machine a message would be gone before it is looked for. */
const keepMessages = () => {
  // Taken before the spy is in place, or the replacement would call itself. The binding keeps
  // window as the receiver, which the browser's function needs.
  const later = window.setTimeout.bind(window);
  const MESSAGE_MS = 4000;
  // Only a delay of exactly 4000 ms is stretched, to a minute. Any other, say 250 ms, passes
  // unchanged.
  const slowly = (act: () => void, ms?: number) => later(act, ms === MESSAGE_MS ? 60_000 : ms);
  vi.spyOn(window, 'setTimeout').mockImplementation(slowly as typeof setTimeout);
};

beforeEach(async () => {
  keepMessages();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Preferences and messages live in modules that the tests share, so what one test leaves there
  // would count in the next.
  Object.assign(prefs, PREFERENCE_DEFAULTS);
  toasts().forEach(({ id }) => dismissToast(id));
  folder = await makeFolder();
  await enterDevice();
});
afterEach(() => vi.restoreAllMocks());

/**
 * The default signal is created anew for each call, so no check inherits a stop from another.
 */
const check = (at = noon, signal = new AbortController().signal) =>
  runScheduledFolderCheck(signal, at);
const names = async (from = folder) => (await Array.fromAsync(from.keys())).sort();
const messages = () => toasts().map(({ message }) => message);
const write = (note: string) => journal.entries.upsertEntry({ epochDay: today, mood: 4, note });
const notes = async () => (await journal.entries.entriesForDay(today)).map(({ note }) => note);

test('a due backup appears by itself and opens, and the sixth takes the place of the first', async () => {
  const own = [1, 2, 3, 4, 5].map((day) => `backup-auto-2026-03-0${day}.tvl`);
  const others = ['backup-2026-03-05.tvl', 'backup-auto-of-another-device.tvl'];
  for (const name of [...own, ...others]) await folder.getFileHandle(name, { create: true });
  // One millisecond short of a week at noon, so the first check must write nothing and the one at
  // noon + 1 must.
  await recordBackupSuccess((await loadBackupDestination())!, noon - 7 * DAY_MS + 1, own);
  await check();
  expect(await names()).toHaveLength(7);

  await check(noon + 1);
  const { written } = (await loadBackupDestination())!;
  // With the new file there are six of this device's own, and pruning counts from the newest: the
  // sixth, of 1 March, goes. The two other files aren't in the written list and stay.
  expect(written.slice(0, -1)).toEqual(own.slice(1));
  expect(await names()).toEqual([...written, ...others].sort());
  // Compared with the real clock, not with noon: this preference takes the moment of the snapshot,
  // while the folder record takes the time that was passed in.
  expect(prefs.lastBackupAt).toBeGreaterThan(Date.now() - 60_000);
  const newest = written.at(-1)!;
  const file = await (await folder.getFileHandle(newest)).getFile();
  const picked = { name: newest, bytes: () => fileByteStream(file) };
  expect(await verifyPickedArchive(picked, password)).toEqual({ ok: true });
});

test('two devices that share a folder receive what the other has written', async () => {
  await write('From the one');
  await check();
  await enterDevice();
  await setFolderSyncEnabled(true);
  await write('From the other');
  await check();
  expect((await notes()).sort()).toEqual(['From the one', 'From the other']);
  expect(messages()).toEqual([scheduleTexts.merged]);
  expect((await loadFolderSync()).last).toEqual({ outcome: 'merged', at: noon });
  // Nothing new lies in the folder, so a second check must not repeat the message.
  await check();
  expect(messages()).toHaveLength(1);

  await enterDevice('something else');
  await setFolderSyncEnabled(true);
  await check();
  await check();
  expect(messages()).toEqual([scheduleTexts.otherPassword]);
  expect(await notes()).toEqual([]);
  await journal.archive.setBackupPassword(password);
  // Drops the refused backups from the position but keeps those already seen, so the files that
  // the old password couldn't open are tried again.
  await retryRefusedMerge();
  await check();
  expect((await notes()).sort()).toEqual(['From the one', 'From the other']);
});

test('a device whose backup isn’t the newest is heard, too', async () => {
  // Sync is still off in this loop, so the second backup doesn't contain the first note. The third
  // device can get that note only from the older file.
  for (const note of ['From the first', 'From the second']) {
    await write(note);
    await check();
    await enterDevice();
  }
  await setFolderSyncEnabled(true);
  await check();
  expect((await notes()).sort()).toEqual(['From the first', 'From the second']);
  // Two files are merged, but only the newest one is announced.
  expect(messages()).toEqual([scheduleTexts.merged]);
  const { position } = await loadFolderSync();
  expect(position.seen).toHaveLength(2);
});

test('the same folder picked again keeps its backups apart from those of other devices', async () => {
  await check();
  const { written } = (await loadBackupDestination())!;
  // Picking again empties the sync position and the last success but keeps the written list. That
  // makes a backup due at once, and the list alone tells that the file already there is this
  // device's own.
  await saveBackupDestination(folder);
  await setFolderSyncEnabled(true);
  await check(noon + 1);
  expect((await loadFolderSync()).last).toBeNull();
  expect((await loadBackupDestination())!.written).toEqual([...written, expect.any(String)]);
});

test('a backup that reads back damaged leaves no file, and is told once', async () => {
  const { getFile } = FileSystemFileHandle.prototype;
  const damaged = vi
    .spyOn(FileSystemFileHandle.prototype, 'getFile')
    .mockImplementation(async function (this: FileSystemFileHandle) {
      const file = await getFile.call(this);
      // One byte is exchanged for another, so the size still matches and the digest has to reveal
      // the damage.
      return new File([file.slice(0, -1), 'x'], file.name);
    });
  await check();
  expect(await names()).toEqual([]);
  expect(messages()).toEqual([scheduleTexts.backupFailed]);
  expect((await loadBackupDestination())?.lastFailure).toEqual({ at: noon, kind: 'failed' });
  expect(prefs.lastBackupAt).toBeNull();

  const tries = () => damaged.mock.calls.length;
  const before = tries();
  // A failed backup is tried again after a full hour: one millisecond earlier the file must not be
  // touched.
  await check(noon + HOUR_MS - 1);
  expect(tries()).toBe(before);
  await check(noon + HOUR_MS);
  expect(tries()).toBeGreaterThan(before);
  expect(messages()).toHaveLength(1);
  damaged.mockRestore();
  await check(noon + 2 * HOUR_MS);
  expect(await loadBackupDestination()).toMatchObject({
    lastFailure: null,
    lastSuccessAt: noon + 2 * HOUR_MS,
  });
});

test('a folder without room is told from other failures', async () => {
  const full = new DOMException('no room', 'QuotaExceededError');
  // The file entry already exists when opening it for writing fails, so the empty folder below
  // shows that it was removed again.
  vi.spyOn(FileSystemFileHandle.prototype, 'createWritable').mockRejectedValue(full);
  const { result } = await runFolderBackup((await loadBackupDestination())!);
  expect(result).toEqual({ outcome: 'failed', reason: 'destination-full' });
  expect(await names()).toEqual([]);
});

test('a failure in the quiet hours is told when they are over', async () => {
  prefs.quietHoursEnabled = true;
  const write = vi.spyOn(FileSystemDirectoryHandle.prototype, 'getFileHandle');
  // An error that isn't a NotFoundError is thrown on while a free name is sought, so the backup
  // fails before it has a file.
  write.mockRejectedValue(new Error('no'));
  await check(timestampOfDayAndTime(today, '23:00'));
  expect([messages(), prefs.heldExportFailureNotice]).toEqual([[], true]);
  await check(timestampOfDayAndTime(today + 1, '07:00'));
  expect([messages(), prefs.heldExportFailureNotice]).toEqual([
    [scheduleTexts.backupFailed],
    false,
  ]);
});

test('a folder out of reach gets no file, and counts as missed from the first time on', async () => {
  const handle = FileSystemHandle.prototype as unknown as { queryPermission(): Promise<string> };
  const permission = vi.spyOn(handle, 'queryPermission').mockResolvedValue('prompt');
  await check();
  await check(noon + HOUR_MS);
  // The second miss is of the same kind, so the record keeps the time of the first.
  expect((await loadBackupDestination())?.lastFailure).toEqual({ at: noon, kind: 'lost-access' });
  expect([await names(), messages()]).toEqual([[], []]);
  permission.mockRestore();
  await check(noon + 2 * HOUR_MS);
  expect(await names()).toHaveLength(1);

  // The browser goes on granting a folder that is gone.
  const root = await navigator.storage.getDirectory();
  await root.removeEntry(folder.name, { recursive: true });
  expect(await queryFolderPermission(folder)).toBe('lost');
});

test('a stop or a lock takes back what was written so far', async () => {
  const destination = (await loadBackupDestination())!;
  const stop = new AbortController();
  const breakOff = [() => stop.abort(), runSessionResetHooks];
  for (const end of breakOff) {
    const onProgress = (done: number) => done > 0 && end();
    const { result } = await runFolderBackup(destination, {
      watch: { signal: stop.signal, onProgress },
    });
    expect(result).toEqual({ outcome: 'cancelled' });
  }
  expect(await names()).toEqual([]);
  // A cancelled run is noted neither as a success nor as a failure, so it doesn't put off the next
  // backup.
  expect(await loadBackupDestination()).toMatchObject({ lastFailure: null, lastSuccessAt: null });
  expect(prefs.lastBackupAt).toBeNull();
});

test('what the app was writing when it ended is gone after the next backup', async () => {
  const destination = (await loadBackupDestination())!;
  // With removal refused, the cleanup after the stop can't work, and the file stays behind as it
  // would after a sudden end of the app.
  const end = vi.spyOn(FileSystemDirectoryHandle.prototype, 'removeEntry').mockRejectedValue(1);
  const stop = new AbortController();
  const onProgress = (done: number) => done > 0 && stop.abort();
  await runFolderBackup(destination, { watch: { signal: stop.signal, onProgress } });
  end.mockRestore();
  const [leftover] = await names();
  expect(leftover).toBeDefined();
  // The object passed in was loaded before the leftover existed. Its name is found because the run
  // first reads the stored record again. The later time keeps the new file from taking the name
  // just freed.
  await runFolderBackup(destination, { now: noon + DAY_MS });
  expect(await names()).toEqual((await loadBackupDestination())!.written);
  expect(await names()).not.toContain(leftover);
});

test('a device without room still gets its journal into the folder, and no more often than others', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
  ) {
    // Aborting the transaction makes the write of the folder record fail as on a full device, and
    // the change is then kept in memory only.
    this.transaction.abort();
    return {} as IDBRequest<IDBValidKey>;
  });
  const write = vi.spyOn(FileSystemFileHandle.prototype, 'createWritable');
  write.mockRejectedValue(new Error('no'));
  await check();
  write.mockRestore();
  // The failure could not be stored, yet the copy in memory still holds back a new try before the
  // hour is over.
  await check(noon + HOUR_MS / 2);
  expect([await names(), messages()]).toEqual([[], [scheduleTexts.backupFailed]]);
  await check(noon + HOUR_MS);
  await check(noon + 2 * HOUR_MS);
  expect(await names()).toHaveLength(1);
  const { result } = await runFolderBackup((await loadBackupDestination())!);
  full.mockRestore();
  expect(result).toMatchObject({ outcome: 'ok' });
  expect(await names()).toHaveLength(2);
});

test('backups by hand come one after the other, can be given up meanwhile, and never undo a new choice of the folder', async () => {
  const destination = (await loadBackupDestination())!;
  // Both ask for the same second, so the later one moves its name on by 1000 ms. Both also start
  // from the same old record, and the list reaches two only because each reads the stored one when
  // its turn comes.
  await Promise.all([1, 2].map(() => runFolderBackup(destination, { now: noon })));
  const { written } = (await loadBackupDestination())!;
  expect([written.length, await names()]).toEqual([2, [...written].sort()]);

  const ends: string[] = [];
  const end = async (name: string, signal?: AbortSignal) => {
    const { result } = await runFolderBackup(destination, { watch: { signal } });
    ends.push(`${name} ${result.outcome}`);
  };
  const stop = new AbortController();
  const both = [end('first'), end('second', stop.signal)];
  stop.abort();
  await Promise.all(both);
  // The second is given up while it waits in the queue, so it answers before the first has
  // finished.
  expect(ends).toEqual(['second cancelled', 'first ok']);

  const running = runFolderBackup(destination);
  const other = await makeFolder();
  // The new choice has another pickedAt, so the running backup finds that the record is no longer
  // its own and leaves it alone.
  await saveBackupDestination(other);
  await running;
  const current = (await loadBackupDestination())!;
  expect(await current.folder.isSameEntry(other)).toBe(true);
  expect(current.written).toEqual([]);

  await forgetBackupDestination();
  // The run still has the handle it was given, but noting its result must not bring the forgotten
  // record back.
  await runFolderBackup(destination);
  expect(await loadBackupDestination()).toBeNull();
});
