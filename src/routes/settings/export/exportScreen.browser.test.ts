/*
 * Runs the export screen, and the import and export runs behind it, in a real browser against a
 * journal opened anew for each test. The tests compare what the person is told, on the screen or
 * in toasts, with what was really recorded: entries, the time of the last backup and the last
 * check. Toasts and preferences are shared module state, so the setup resets them before each
 * test. The journal then gets one entry for today, which a failed import must leave alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { encryptArchive } from '#lib/backup/archive/archivePassword.ts';
import { journal } from '#lib/data/journal.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../test/device.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { REMINDER_STATUS } from '../../../phone-shell/Reminders.ts';
import ExportScreen from './+page.svelte';
import { archiveRun } from './import/archiveRun.svelte.ts';
import { exportRun } from './manual/exportRun.svelte.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
/**
 * Very low costs for deriving the key, so that making encrypted backups doesn't slow the tests
 * down.
 */
const kdf = { memorySize: 256, iterations: 1, parallelism: 1, hashLength: 32 };

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockImplementation(() => {});
  holdFileChooser();
  Object.assign(prefs, PREFERENCE_DEFAULTS);
  // Toasts left by an earlier test would break the checks below, which compare the whole list.
  toasts().forEach(({ id }) => dismissToast(id));
  await openJournal();
  await journal.entries.upsertEntry({ epochDay: today, mood: 4 });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * The exact match matters: "CSV" is also part of "Export plain CSV".
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
const pick = async (bytes: Uint8Array) => {
  await page.getByRole('button', { name: /^Backup file/ }).click();
  await chooseFiles(new File([bytes as BlobPart], 'backup.tvl'));
};
const type = (id: string, password: string) => page.elementLocator(field(id)).fill(password);
const field = (id: string) => document.querySelector<HTMLElement>(`#${id}`)!;
/**
 * Gives the machine-readable kind and the visible text together, so one poll waits until both
 * belong to the same error.
 */
const problem = () => {
  const shown = document.querySelector('[data-import-error]');
  return [shown?.getAttribute('data-import-error'), shown?.textContent.trim()];
};
const told = () => toasts().map(({ message }) => message);

test('each backup that cannot be read says why, when imported and when checked', async () => {
  const contents = { ...(await journal.archive.snapshot()), preferences: prefs };
  const pieces = (await Array.fromAsync(encryptArchive(contents, 'secret', { kdf }))) as BlobPart[];
  const backup = new Uint8Array(await new Blob(pieces).arrayBuffer());
  // Flips the lowest bit of the ninth byte from the end. `with` returns a copy, so the sound
  // backup stays usable for the other cases.
  const damaged = backup.with(backup.length - 9, backup[backup.length - 9] ^ 1);
  await render(ExportScreen);

  await press('Import backup');
  await expect.poll(problem).toEqual(['pick-first', 'Pick a backup file first.']);
  // Each case differs from a good import in one respect. The wrong password is off by a single
  // capital, and the damaged and the newer file are paired with the right password, so the
  // password can't be the cause.
  const cases = [
    [backup, 'Secret', 'wrong-password', /^That password doesn’t unlock this file\./],
    [backup, '', 'password-needed', /^Type the password this backup was made with\.$/],
    [damaged, 'secret', 'corrupt', /^This file is damaged/],
    [backup.with(7, 3), 'secret', 'newer-version', /^This backup was made by a newer version/],
    [new Uint8Array([0xff, 0xd8]), '', 'not-an-archive', /^This isn’t a backup file from/],
  ] as const;
  for (const [bytes, password, kind, text] of cases) {
    await pick(bytes);
    await type('imp-pass', password);
    // Importing and checking must give the same kind and text for the same file and password.
    for (const [button, ending] of [
      ['Import backup', kind === 'password-needed' ? '' : /(Nothing was imported|it was)\.$/],
      ['Verify backup', ''],
    ] as const) {
      await press(button);
      await expect.poll(problem).toEqual([kind, expect.stringMatching(text)]);
      expect(problem()[1]).toMatch(ending);
      // The button must come back after each failure, or the next round couldn't press it.
      await expect.element(page.getByRole('button', { name: button })).toBeEnabled();
    }
  }
  // An empty file is refused as soon as it is picked; no button is pressed here.
  await pick(new Uint8Array());
  await expect.poll(problem).toEqual(['empty-file', expect.stringContaining('nothing in it')]);
  // Still just the entry from the setup, and no failed check has counted as a verification.
  expect(await journal.entries.entriesForDay(today)).toHaveLength(1);
  expect(prefs.lastVerifiedAt).toBeNull();
});

test('an import that fails after its screen was taken away is told all the same', async () => {
  // Not awaited, so the screen is taken away while the import is still under way. Its error then
  // has to come as a toast.
  void archiveRun.import(undefined, '', 'replace');
  archiveRun.loseScreen();
  await expect.poll(told).toEqual(['Pick a backup file first.']);
});

test('reminders that come with a backup may ring on a phone that was never asked', async () => {
  const { memory } = enterPhone();
  // The phone starts out with notifications denied. Merging a backup that holds an enabled
  // reminder has to end with them granted.
  await memory.set(REMINDER_STATUS, { notifications: 'denied' });
  const daily = { recurrence: 'DAILY', interval: null, anchorEpochDay: null } as const;
  const reminder = { title: 'Gel', time: '08:00', epochDay: null, enabled: true, ...daily };
  await journal.reminders.upsertReminder(reminder);
  const contents = { ...(await journal.archive.snapshot()), preferences: prefs };
  const bytes = () => encryptArchive(contents, 'secret', { kdf });
  await archiveRun.import({ name: 'backup.tvl', bytes }, 'secret', 'merge');
  await expect.poll(() => memory.get(REMINDER_STATUS)).toEqual({ notifications: 'granted' });
});

test('only a file that can be restored counts as a backup', async () => {
  // Keeps the export from starting a real download when it clicks its link.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  // The CSV goes first, so lastBackupAt must still be null after it; in the other order the
  // encrypted export would already have set it.
  await exportRun.start('csv');
  expect(prefs.lastBackupAt).toBeNull();
  await exportRun.start('encrypted');
  expect(prefs.lastBackupAt).not.toBeNull();
  expect(told()).toEqual([
    'CSV exported. Check your downloads.',
    'Exported without a password. Check your downloads.',
  ]);
});

test('a password that is too short for a backup stops it before any question', async () => {
  await render(ExportScreen);
  // Seven characters, one fewer than the minimum of 8.
  await type('exp-pass', 'seven 7');
  // Enter is pressed twice, yet the message may appear only once and no dialog may open.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(told()).toEqual(['Use at least 8 characters.']);
  expect(document.querySelector('[role="dialog"]')).toBeNull();
});

test('a password typed differently the second time makes no backup', async () => {
  await render(ExportScreen);
  await type('exp-pass', 'correct horse');
  // One "r" is left out. Once the repeat is corrected the same button leads on to the dialog,
  // which shows that the mismatch alone had stopped it.
  await type('exp-pass-repeat', 'corect horse');
  await press('Encrypt & download');
  expect(told()).toEqual(["The two passwords don't match."]);
  await type('exp-pass-repeat', 'correct horse');
  await press('Encrypt & download');
  await expect
    .element(page.getByRole('dialog', { name: 'Keep the backup password' }))
    .toBeVisible();
});

test('an export that failed tells why, and counts as no backup', async () => {
  const full = new DOMException('', 'QuotaExceededError');
  // Opens the journal a second time, now with a snapshot that fails as it would on a full disk.
  await openJournal({
    watch: ({ archive }) => vi.spyOn(archive, 'snapshot').mockRejectedValue(full),
  });
  await render(ExportScreen);
  await press('CSV');
  await press('Export plain CSV');
  await expect.poll(told).toEqual([expect.stringContaining('Not enough free space')]);
  expect(prefs.lastBackupAt).toBeNull();
  // The failed run must release the button so that the person can try again.
  await expect.element(page.getByRole('button', { name: 'CSV', exact: true })).toBeEnabled();
});
