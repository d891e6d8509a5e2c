import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { encryptArchive } from '#lib/backup/archive/archivePassword.ts';
import { archiveTexts } from '#lib/backup/archive/archiveTexts.ts';
import { runAutoExportCheck, stopPhoneBackupSchedule } from '#lib/backup/phone/phoneSchedule.ts';
import { nativeAutoExport } from '#lib/data/archive/nativeAutoExportBridge.ts';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { enterPhone } from '../../../../../test/device.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import { BACKUP_FOLDER, FOLDER_TROUBLE } from '../../../../phone-shell/AutoExport.ts';
import ExportScreen from '../+page.svelte';
import { archiveRun } from '../import/archiveRun.svelte.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const password = 'correct horse';
let phone: ReturnType<typeof enterPhone>;

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockImplementation(() => {});
  Object.assign(prefs, PREFERENCE_DEFAULTS);
  toasts().forEach(({ id }) => dismissToast(id));
  phone = enterPhone();
  await openJournal();
});
afterEach(async () => {
  await stopPhoneBackupSchedule();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
const wanted = () => page.getByRole('switch', { name: 'Scheduled backups' });
const status = () => document.querySelector('[data-auto-backup-status]')?.textContent ?? '';
const files = async () => ((await phone.memory.get<File[]>(BACKUP_FOLDER)) ?? []).length;
const latestToast = () => toasts().at(-1)?.message;

const setUp = async () => {
  await nativeAutoExport.setPassword({ password });
  await nativeAutoExport.pickDestination();
  await nativeAutoExport.configure({ enabled: true, schedule: 'weekly' });
};

test('scheduled backups are switched on once there are a password and a folder', async () => {
  await render(ExportScreen);
  await wanted().click();
  await expect.element(page.getByRole('dialog')).toMatchTextContent(/^Set backup password/);
  expect((await nativeAutoExport.status()).enabled).toBe(false);
  const type = (label: string, typed: string) =>
    page.getByRole('dialog').getByLabelText(label).fill(typed);
  await type('New backup password', password);
  await type('Repeat password', 'correct house');
  await button('Save password').click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/passwords don't match/);
  await type('Repeat password', password);
  await button('Save password').click();

  await expect.poll(latestToast).toBe('Choose a backup folder first.');
  await expect.element(wanted()).not.toBeChecked();
  await button(/^Destination/).click();
  await expect.poll(latestToast).toBe('Backup folder saved.');
  await expect.element(wanted()).toBeChecked();
  expect(await nativeAutoExport.status()).toMatchObject({ enabled: true, hasPassword: true });
});

test('the screen tells whether a backup was written, waits or was refused', async () => {
  await setUp();
  await render(ExportScreen);
  await page.getByLabelText('Backup password').first().fill('another password');
  await button('Back up now').click();
  await expect.poll(latestToast).toContain('nothing was backed up');
  expect(await files()).toBe(0);
  await page.getByLabelText('Backup password').first().fill('');

  await button('Back up now').click();
  await expect.poll(latestToast).toBe('Encrypted backup saved.');
  await expect.poll(status).toMatch(/Last success: \d.*Journal captured: \d/);
  expect(await files()).toBe(1);
  expect(prefs.lastBackupAt).not.toBeNull();

  await runAutoExportCheck(new AbortController().signal, Date.now());
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(status).toContain('is waiting to be saved to the folder.');

  const { AutoExport } = phone.plugins as { AutoExport: typeof nativeAutoExport };
  vi.spyOn(AutoExport, 'appendBackup').mockImplementationOnce(async () => runSessionResetHooks());
  await button('Back up now').click();
  await expect.poll(latestToast).toMatch(/^The app locked before the backup was done\./);

  await phone.memory.set(FOLDER_TROUBLE, 'destination-full');
  await button('Back up now').click();
  await expect.poll(latestToast).toMatch(/^Encrypted backup failed\. The backup folder is full\./);
  await expect.poll(status).toMatch(/Last failure: \d.*Encrypted backup failed\./);

  await phone.memory.set(FOLDER_TROUBLE, 'destination-revoked');
  await button('Back up now').click();
  await expect.poll(latestToast).toBe('Backup folder access was lost. Pick a folder again.');
  await expect.element(button(/^Destination/)).toMatchTextContent(/No folder chosen yet/);
  expect(await files()).toBe(1);
});

test('what the phone holds ready is made anew for a new password or journal, and when backups are on again', async () => {
  await setUp();
  const check = () => runAutoExportCheck(new AbortController().signal, Date.now());
  await check();
  await check();
  const staged = async () => (await nativeAutoExport.status()).stagedSnapshotAt ?? 0;
  let last = await staged();
  expect(last).toBeGreaterThan(0);
  const isMadeAnew = async () => (await staged()) > last;
  await render(ExportScreen);

  await page.getByRole('button', { name: /^Backup password/ }).click();
  await page.getByLabelText('New backup password').fill('another horse');
  await page.getByRole('dialog').getByLabelText('Repeat password').fill('another horse');
  await button('Save password').click();
  await expect.poll(isMadeAnew).toBe(true);

  last = await staged();
  await wanted().click();
  await expect.element(wanted()).not.toBeChecked();
  await wanted().click();
  await expect.poll(isMadeAnew).toBe(true);

  last = await staged();
  const contents = { ...(await journal.archive.snapshot()), preferences: prefs };
  const bytes = () => encryptArchive(contents, password);
  await archiveRun.import({ name: 'backup.tvl', bytes }, password, 'replace');
  await expect.poll(isMadeAnew).toBe(true);
});

test('another folder gets a backup at once, and the next one waits again', async () => {
  await setUp();
  const check = () => runAutoExportCheck(new AbortController().signal, Date.now());
  await check();
  await check();
  expect(await files()).toBe(1);
  await render(ExportScreen);
  await button(/^Destination/).click();
  await expect.poll(files).toBe(2);
  await stopPhoneBackupSchedule();
  await check();
  expect(await files()).toBe(2);
  expect((await nativeAutoExport.status()).stagedSnapshotAt).toBeGreaterThan(0);
});

const loseFolder = async () => {
  await phone.memory.set(FOLDER_TROUBLE, 'destination-revoked');
  await runAutoExportCheck(new AbortController().signal, Date.now());
  await phone.memory.delete(FOLDER_TROUBLE);
};

test('a lost folder is asked for until there is another, and backups go on with it', async () => {
  await setUp();
  await loseFolder();
  await render(ExportScreen);
  const lost = page.getByText('Backup folder access was lost.', { exact: false }).first();
  await expect.element(lost).toBeVisible();
  await expect.element(wanted()).toBeChecked();
  await button('Choose folder').first().click();
  await expect.poll(files).toBe(1);
  expect((await nativeAutoExport.status()).enabled).toBe(true);
  expect(prefs.backupFolderLost).toBe(false);
});

test('backups that are switched off after a lost folder stay off with another one', async () => {
  await setUp();
  await loseFolder();
  await render(ExportScreen);
  await page.getByText('Monthly', { exact: true }).click();
  await expect.poll(async () => (await nativeAutoExport.status()).schedule).toBe('monthly');
  await wanted().click();
  await expect.element(wanted()).not.toBeChecked();
  await button(/^Destination/).click();
  await expect.poll(latestToast).toBe('Backup folder saved.');
  expect((await nativeAutoExport.status()).enabled).toBe(false);
});

test('a journal that has outgrown its backups says so', async () => {
  await setUp();
  await openJournal({
    watch: ({ archive }) => {
      const { snapshot } = archive;
      vi.spyOn(archive, 'snapshot').mockImplementation(async () => ({
        ...(await snapshot()),
        files: [{ name: 'huge.webm', length: 2 ** 34 }],
      }));
    },
  });
  await render(ExportScreen);
  await button('Back up now').click();
  await expect.poll(latestToast).toBe(archiveTexts.saveFailures['too-large']);
});
