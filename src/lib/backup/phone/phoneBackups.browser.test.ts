/*
 * Drives the phone's scheduled check, the backup by hand and the merging of other devices' files
 * against a simulated phone, then looks at the folder, the notices, the toasts and the
 * preferences. The phone's memory is kept under a random id, so a second start within a test finds
 * what the first one left. The setup enters the phone before it opens the journal and sets the
 * password, folder and weekly schedule. Troubles are put in through the phone's memory or by
 * replacing single plugin calls, and time moves by the `at` handed to the check.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { BACKUP_FOLDER, FOLDER_TROUBLE } from '../../../phone-shell/AutoExport.ts';
import { nativeAutoExport } from '#lib/data/archive/nativeAutoExportBridge.ts';
import { journal } from '#lib/data/journal.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { deriveArgon2idKey } from '#lib/lock/keys/keyDerivation.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { verifyPickedArchive } from '../archive/archiveActions.ts';
import { encryptArchive } from '../archive/archivePassword.ts';
import { fileByteStream } from '../archive/archivePicking.ts';
import { HOUR_MS } from '../schedule/backupSchedule.ts';
import { stopFolderWork } from '../schedule/folderQueue.ts';
import { runNativeAutoExport } from './phoneBackup.ts';
import { runAutoExportCheck } from './phoneSchedule.ts';
import { scheduleTexts } from '../schedule/scheduleTexts.ts';
import type { ShellMemory } from '../../../phone-shell/memory.ts';

/**
 * Both look the same, but here é is one code point and below it is an e followed by a combining
 * accent. The phone gets the decomposed form and the archive is opened with the composed one, so
 * the first test passes only if both lead to the same key.
 */
const composed = 'caf\u00e9 au lait';
const decomposed = 'cafe\u0301 au lait';
const today = todayEpochDay();

let phone: string;
let memory: ShellMemory;
let notices: { title: string; body: string }[];

/** The phone starts the app, on its own or after it was ended. */
const startApp = () => {
  const { memory: ofPhone, plugins } = enterPhone(phone);
  memory = ofPhone;
  const plugin = plugins.AutoExport as typeof nativeAutoExport;
  // Every start yields a plugin to spy on afresh; without this, a notice after a restart would not
  // reach `notices`.
  vi.spyOn(plugin, 'notifyFailure').mockImplementation(async (notice) => void notices.push(notice));
  return plugin;
};

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The preferences are one shared object, so they are reset in place; otherwise `lastBackupAt` or
  // a failure mark of one test would change what the next check does.
  Object.assign(prefs, PREFERENCE_DEFAULTS);
  notices = [];
  phone = crypto.randomUUID();
  startApp();
  await openJournal();
  toasts().forEach(({ id }) => dismissToast(id));
  await nativeAutoExport.setPassword({ password: decomposed });
  await nativeAutoExport.pickDestination();
  await nativeAutoExport.configure({ enabled: true, schedule: 'weekly' });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Calls the check directly, without the minute's gap that the periodic runner keeps between two
 * checks. Nobody can abort this signal, so tests that stop a check make their own.
 */
const check = (at = Date.now()) => runAutoExportCheck(new AbortController().signal, at);
/**
 * The folder has no entry in memory until something is put there, which counts as empty.
 */
const files = async () => (await memory.get<File[]>(BACKUP_FOLDER)) ?? [];
const messages = () => toasts().map(({ message }) => message);

/**
 * Takes the path of a backup by hand: no `scheduled` and no `now` are passed. `recorded` tells how
 * often the backup was reported as made, which should happen for a success only.
 */
const backUpNow = async (signal?: AbortSignal) => {
  const recordBackup = vi.fn();
  const source = { snapshot: await journal.archive.snapshot(), preferences: prefs };
  const backup = await runNativeAutoExport(source, { recordBackup, watch: { signal } });
  return { ...backup, recorded: recordBackup.mock.calls.length };
};

test('a due backup is written, and the next one held ready until it is due', async () => {
  await check();
  const [file] = await files();
  const picked = { name: file.name, bytes: () => fileByteStream(file) };
  expect(await verifyPickedArchive(picked, composed)).toEqual({ ok: true });
  const { lastSnapshotAt } = await nativeAutoExport.status();
  expect(prefs.lastBackupAt).toBe(lastSnapshotAt);

  // The first check found nothing due later and wrote at once; this one finds no staged copy, so
  // `needsSnapshot` asks for one although the last backup is fresh.
  await check();
  const { stagedSnapshotAt, nextDueAt } = await nativeAutoExport.status();
  expect(stagedSnapshotAt).toBeGreaterThan(lastSnapshotAt!);
  await check();
  expect((await nativeAutoExport.status()).stagedSnapshotAt).toBe(stagedSnapshotAt);
  // On the last day it is renewed, so that it holds what was written since.
  await check(nextDueAt! - HOUR_MS);
  // One hour before the due time lies within the last 24 hours, and the staged copy was made
  // before they began, so `needsSnapshot` is true again.
  expect((await nativeAutoExport.status()).stagedSnapshotAt).toBeGreaterThan(stagedSnapshotAt!);
  // The staged copies stay out of the folder: it still holds just the first file.
  expect([await files(), notices]).toEqual([[file], []]);
});

test('a full folder is told once, and tried again after an hour', async () => {
  await memory.set(FOLDER_TROUBLE, 'destination-full');
  // The defaults hide the titles, which would leave the notice without a body, as the next test
  // shows.
  prefs.hideNotificationTitles = false;
  await check();
  await check();
  expect(notices).toEqual([
    { title: scheduleTexts.backupFailed, body: scheduleTexts.nothingSaved, channelName: 'Backups' },
  ]);
  expect(prefs.lastBackupAt).toBeNull();

  await memory.delete(FOLDER_TROUBLE);
  await check();
  // The folder works again, but the failure is less than an hour old, so the check returns before
  // it tries.
  expect(await files()).toEqual([]);
  await check(Date.now() + HOUR_MS);
  expect(await files()).toHaveLength(1);
  // The check that succeeded had read the status before its backup, with the old failure still in
  // it. Only a further check sees none and clears `lastExportFailureNotifiedAt`.
  await check();
  expect([notices.length, prefs.lastExportFailureNotifiedAt]).toEqual([1, null]);
});

test('a journal that cannot be read is told once, too', async () => {
  // The snapshot fails before the phone is asked for anything, so the phone's status holds no
  // failure. `ownFailureAt` in the schedule has to remember it, both for the hour's wait and to
  // keep the second failure quiet.
  const read = vi.fn(() => Promise.reject(new Error('no')));
  await openJournal({
    watch: ({ archive }) => vi.spyOn(archive, 'snapshot').mockImplementation(read),
  });
  await check();
  await check(Date.now() + HOUR_MS);
  expect(read).toHaveBeenCalledTimes(2);
  expect(notices).toEqual([{ title: 'Backups', body: '', channelName: 'Backups' }]);
});

test('a folder that was taken back switches the schedule off, and the screens ask for another', async () => {
  await memory.set(FOLDER_TROUBLE, 'destination-revoked');
  await check();
  // The first check has given the folder up and switched the schedule off, so this one has no
  // reason for a second toast.
  await check();
  expect(messages()).toEqual([scheduleTexts.folderAccessLost]);
  expect(await nativeAutoExport.status()).toMatchObject({ enabled: false, destinationUri: '' });
  expect(await backUpNow()).toEqual({ outcome: 'needs-destination', recorded: 0 });
  expect(prefs.backupFolderLost).toBe(true);
});

test('a backup that the phone wrote after the app had ended counts at the next start', async () => {
  await memory.set(FOLDER_TROUBLE, 'killed');
  const end = new AbortController();
  // Not awaited, because the phone writes the file but the app doesn't learn of it. The poll below
  // asks the phone itself.
  void runAutoExportCheck(end.signal, Date.now());
  const isWritten = async () => Boolean((await nativeAutoExport.status()).lastSnapshotAt);
  await expect.poll(isWritten).toBe(true);
  expect(prefs.lastBackupAt).toBeNull();
  await memory.delete(FOLDER_TROUBLE);
  // Ends the check of the first start, so that only the new start can record the backup.
  end.abort();
  startApp();
  await check();
  expect(prefs.lastBackupAt).toBe((await nativeAutoExport.status()).lastSnapshotAt);
});

test('by hand, what may pass is tried again, and each end is told apart', async () => {
  const plugin = startApp();
  const finish = vi.spyOn(plugin, 'finishBackup');
  finish.mockRejectedValueOnce(new Error('partial-write'));
  expect(await backUpNow()).toMatchObject({ outcome: 'ok', recorded: 1 });
  // Unlike a partial write, this error is not tried again: a second try would have succeeded,
  // since the call is replaced just once.
  finish.mockRejectedValueOnce(new Error('no such transfer'));
  expect(await backUpNow()).toMatchObject({ outcome: 'failed', reason: 'no such transfer' });
  finish.mockResolvedValueOnce({});
  expect(await backUpNow()).toMatchObject({ reason: 'verification-failed', recorded: 0 });

  // Watched only from here on, so the two calls counted below belong to the missing password and
  // the cancelled backup.
  const abort = vi.spyOn(plugin, 'abortBackup');
  vi.spyOn(plugin, 'deriveKey').mockResolvedValueOnce({});
  expect(await backUpNow()).toMatchObject({ outcome: 'failed', reason: 'no-password' });
  const stop = new AbortController();
  // Stops the backup in the middle of the key derivation and never answers, so only the signal can
  // end the wait.
  vi.spyOn(plugin, 'deriveKey').mockImplementationOnce(() => {
    stop.abort();
    return new Promise(() => {});
  });
  expect(await backUpNow(stop.signal)).toMatchObject({ outcome: 'cancelled' });
  expect(abort).toHaveBeenCalledTimes(2);
  expect(await files()).toHaveLength(1);
});

test('what another device left is merged, also where its password was typed another way', async () => {
  // With the schedule off, a check merges but adds no backup of its own to the folder.
  await nativeAutoExport.configure({ enabled: false, schedule: 'weekly' });
  await nativeAutoExport.configureFolderSync({ enabled: true });
  // Writes an entry into a fresh journal, encrypts that journal into a file, and opens another
  // fresh one. The entry then exists only in the folder, so `count` shows what was merged since.
  const leave = async (password: string, lastModified: number, beside: File[] = []) => {
    await openJournal();
    await journal.entries.upsertEntry({ epochDay: today, mood: 4, note: 'From the other' });
    const contents = { ...(await journal.archive.snapshot()), preferences: prefs };
    const pieces = encryptArchive(contents, (...given) => deriveArgon2idKey(password, ...given));
    const bytes = (await Array.fromAsync(pieces)) as BlobPart[];
    await memory.set(BACKUP_FOLDER, [...beside, new File(bytes, 'other.tvl', { lastModified })]);
    await openJournal();
  };
  const count = async () => (await journal.entries.entriesForDay(today)).length;

  await leave(decomposed, 1000);
  await check();
  await check();
  expect([await count(), messages()]).toEqual([1, [scheduleTexts.merged]]);
  await leave('something else', 2000);
  await check();
  await check();
  expect([await count(), messages()]).toEqual([0, [scheduleTexts.otherPassword]]);
  expect((await nativeAutoExport.status()).folderLastOutcome).toBe('wrong-password');

  // A third device may have written before the other one did.
  await leave(decomposed, 4000);
  // The file of 3000 comes after the one of 4000 was left but before it was looked at. One check
  // must take both, newest first, which gives two entries.
  await leave(decomposed, 3000, await files());
  await check();
  expect(await count()).toBe(2);
});

test('a folder that gives no answer holds up neither another one nor an erase', async () => {
  await nativeAutoExport.configureFolderSync({ enabled: true });
  const asked = Promise.withResolvers<{ path: string; modifiedAt: number }>();
  const plugin = startApp();
  const stage = vi.spyOn(plugin, 'stageFolderArchive').mockReturnValue(asked.promise);
  const finish = vi.spyOn(plugin, 'finishFolderArchive');
  const silent = vi.spyOn(plugin, 'status').mockReturnValueOnce(new Promise(() => {}));
  // The first round hangs at the status, the second at the copying, since the silent status is
  // replaced for one call only. Awaiting `checking` proves that an abort frees the check in both
  // places.
  for (const unanswered of [silent, stage]) {
    const end = new AbortController();
    const checking = runAutoExportCheck(end.signal, Date.now());
    await expect.poll(() => unanswered.mock.calls.length).toBe(1);
    end.abort();
    await checking;
  }
  await stopFolderWork();
  // The phone still learns what became of a copy that it has made in vain.
  asked.resolve({ path: 'late', modifiedAt: 1000 });
  await expect
    .poll(() => finish.mock.calls)
    .toEqual([[{ modifiedAt: 1000, outcome: 'cancelled' }]]);
});
