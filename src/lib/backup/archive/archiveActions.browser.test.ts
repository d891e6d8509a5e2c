/*
 * Runs picking, checking and restoring a backup against a real journal and preference store in the
 * browser. A helper encrypts the current journal into bytes, another feeds them through the file
 * chooser, and the tests then compare the results and the journal's contents. Each test begins
 * with a freshly opened journal and attached preferences, which have to be detached again
 * afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openPreferenceStore } from '#lib/data/prefs/preferenceStore.ts';
import {
  adoptName,
  attachPreferences,
  detachPreferences,
  prefs,
} from '#lib/data/prefs/prefs.svelte.ts';
import { journal } from '#lib/data/journal.ts';
import { ArchiveTooLargeError } from '#lib/data/rules/archiveErrors.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { restorePickedArchive, verifyPickedArchive } from './archiveActions.ts';
import {
  archiveErrorKind,
  exportSaveFailureMessage,
  importErrorMessage,
} from './archiveFailures.ts';
import { encryptArchive } from './archivePassword.ts';
import { pickArchiveFile, type PickedArchive } from './archivePicking.ts';

/**
 * Small costs keep key derivation quick. They are written into the header of the backup, so
 * opening it takes the same ones from there.
 */
const kdf = { memorySize: 256, iterations: 1, parallelism: 1, hashLength: 32 };
const today = todayEpochDay();

let logged: ReturnType<typeof vi.spyOn>;

beforeEach(async () => {
  holdFileChooser();
  // `attempt` logs every failure that it catches. The spy keeps expected ones out of the output
  // and lets a test prove that there were none.
  logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { db } = await openJournal();
  await attachPreferences(await openPreferenceStore(db));
});

afterEach(async () => {
  await detachPreferences();
  vi.restoreAllMocks();
});

/**
 * Takes the journal and preferences as they are at the call, so what a test changes afterwards is
 * not in the backup.
 */
const backUp = async (password: string) => {
  const contents = await journal.archive.snapshot();
  const pieces = encryptArchive({ ...contents, preferences: prefs }, password, { kdf });
  return new Uint8Array(
    await new Blob((await Array.fromAsync(pieces)) as BlobPart[]).arrayBuffer(),
  );
};

/**
 * The pick has to be started before the file is chosen and awaited after it, because it settles
 * only once the chooser is answered.
 */
const pick = async (bytes: Uint8Array) => {
  const answer = pickArchiveFile();
  await chooseFiles(new File([bytes as BlobPart], 'backup.tvl'));
  return answer;
};

const pickArchive = async (bytes: Uint8Array) =>
  ((await pick(bytes)) as { picked: PickedArchive }).picked;

test('one pick is checked, and then takes the place of the journal', async () => {
  prefs.name = 'Ola';
  await journal.entries.upsertEntry({ epochDay: today, mood: 4, note: 'Backed up' });
  const picked = await pickArchive(await backUp('caf\u00e9'));

  prefs.name = 'Changed since';
  await journal.entries.upsertEntry({ epochDay: today, mood: 1, note: 'New' });
  // The backup was locked with the one-character é, and this one is typed as e plus a combining
  // accent. Both normalize to the same password.
  expect(await verifyPickedArchive(picked, 'cafe\u0301')).toEqual({ ok: true });
  const notes = async () =>
    (await journal.entries.entriesForDay(today)).map(({ note }) => note).sort();
  // A merge keeps the note written since the backup beside the restored one, and leaves the
  // current name alone.
  expect(await restorePickedArchive(picked, 'caf\u00e9', 'merge')).toEqual({ ok: true });
  expect([await notes(), prefs.name]).toEqual([['Backed up', 'New'], 'Changed since']);

  // The same pick is read for the third time here, which works because `bytes()` starts a new
  // stream at each call.
  expect(await restorePickedArchive(picked, 'caf\u00e9', 'replace')).toEqual({ ok: true });
  expect([await notes(), prefs.name]).toEqual([['Backed up'], 'Ola']);
  expect(logged).not.toHaveBeenCalled();
});

test('a merge greets at once with the name that was adopted on the other device', async () => {
  adoptName('Ewa');
  const picked = await pickArchive(await backUp('secret'));
  // Without an adoption time, the name on this device gives way to the adopted one in the backup.
  Object.assign(prefs, { name: 'Ola', nameAdoptedAt: null });
  expect(await restorePickedArchive(picked, 'secret', 'merge')).toEqual({ ok: true });
  expect(prefs.name).toBe('Ewa');
});

test('each failure has a kind, and leaves the journal as it was', async () => {
  const backup = await backUp('secret');
  // One flipped bit near the end: `with` returns a copy, so the intact backup stays usable for the
  // other cases.
  const damaged = backup.with(backup.length - 9, backup[backup.length - 9] ^ 1);
  // Each case holds the bytes, the password that is typed and the expected kind. 'Secret' stays
  // 'wrong-password' because the second try, without a password, fails as well; for the backup
  // made without one that try succeeds, and gives 'no-password'.
  const cases: [Uint8Array, string, string][] = [
    [backup, 'Secret', 'wrong-password'],
    [backup, '', 'password-needed'],
    [await backUp(''), 'secret', 'no-password'],
    [damaged, 'secret', 'corrupt'],
    [backup.with(7, 3), 'secret', 'newer-version'],
    [new Uint8Array([0xff, 0xd8]), 'secret', 'not-an-archive'],
  ];
  // Written after the backups were made, so none of them contains it. A 'replace' that got through
  // in spite of its failure would remove this entry, and the count below would no longer be 1.
  await journal.entries.upsertEntry({ epochDay: today, mood: 4 });
  for (const [bytes, password, kind] of cases) {
    const picked = await pickArchive(bytes);
    expect(await verifyPickedArchive(picked, password)).toEqual({ ok: false, kind });
    expect(await restorePickedArchive(picked, password, 'replace')).toEqual({ ok: false, kind });
  }
  expect(await journal.entries.entriesForDay(today)).toHaveLength(1);

  expect(await pick(new Uint8Array())).toEqual({ ok: false, kind: 'empty-file' });
  expect(await restorePickedArchive(undefined, '', 'merge')).toEqual({
    ok: false,
    kind: 'pick-first',
  });
  // An answer without files stands for a cancelled chooser, which is no failure and so gives
  // undefined.
  const cancelled = pickArchiveFile();
  await chooseFiles();
  expect(await cancelled).toBeUndefined();
});

test('the person hears why, and what is still safe', () => {
  expect(importErrorMessage('not-an-archive')).toContain('from tavelind');
  // The name is put in when the message is asked for, so the disguise counts from the next call
  // on.
  prefs.disguise = true;
  expect(importErrorMessage('not-an-archive')).toContain('from Notes');
  prefs.disguise = false;
  const full = archiveErrorKind(new Error('SQLITE_FULL'));
  expect(importErrorMessage(full)).toContain('Free up some space');
  const messages = [
    new ArchiveTooLargeError(),
    new Error('x', { cause: new DOMException('', 'QuotaExceededError') }),
    Object.assign(new Error(), { code: 'destination-full' }),
    new Error('x'),
  ].map(exportSaveFailureMessage);
  // The first 28 characters are enough to tell the four messages apart.
  expect(messages.map((text) => text.slice(0, 28))).toEqual([
    'Your journal is too large fo',
    'Not enough free space to pre',
    'The place you chose is full,',
    "Couldn't finish the export. ",
  ]);
});
