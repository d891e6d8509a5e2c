/*
 * Takes one SetupBackup through a chain of picks, passwords and checks, and compares its state
 * after each step. The steps build on one another: a check has to pass before the test can show
 * what keeps it and what undoes it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { journal } from '#lib/data/journal.ts';
import { encryptArchive } from '#lib/backup/archive/archivePassword.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { SetupBackup } from './backup.svelte.ts';

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  holdFileChooser();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await openJournal();
});
afterEach(() => void vi.restoreAllMocks());

const makeBackup = async (password: string) => {
  // One pass over little memory keeps the key derivation quick.
  const kdf = { memorySize: 256, iterations: 1, parallelism: 1, hashLength: 32 };
  const contents = await journal.archive.snapshot();
  const pieces = encryptArchive({ ...contents, preferences: prefs }, password, { kdf });
  return new File((await Array.fromAsync(pieces)) as BlobPart[], 'backup.tvl');
};

test('a check holds only for the very file and password that passed it', async () => {
  const file = await makeBackup('correct horse');
  const backup = new SetupBackup();
  const pick = async (...files: File[]) => {
    // Not awaited yet: the pick ends only after the chooser has been answered, so waiting here
    // would hang.
    const picking = backup.pick();
    await chooseFiles(...files);
    await picking;
  };
  const state = () => [backup.checked, backup.picked?.name, backup.failure?.kind];

  await backup.check();
  expect(state()).toEqual([false, undefined, 'pick-first']);
  await pick(file);
  await backup.check();
  expect(state()).toEqual([false, 'backup.tvl', 'password-needed']);
  backup.password = 'correct horse';
  expect(await backup.check()).toBe(true);
  expect(state()).toEqual([true, 'backup.tvl', undefined]);

  // Choosing no file counts as no answer, so the earlier file and its passed check both stay.
  await pick();
  expect(state()).toEqual([true, 'backup.tvl', undefined]);
  // Setting a password drops the check, so it must be run again even after the right one is back.
  backup.password = 'correct horses';
  expect(state()).toEqual([false, 'backup.tvl', undefined]);
  backup.password = 'correct horse';
  await backup.check();
  // A refused file also drops the check, but `picked` still holds the earlier backup.
  await pick(new File([], 'empty.tvl'));
  expect(state()).toEqual([false, 'backup.tvl', 'empty-file']);
});
