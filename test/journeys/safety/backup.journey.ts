/** The person's own copies: made, checked and brought back on one screen, and made by themselves. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../accessibility.ts';
import { BACKUP_PASSWORD as password, exportBackup, pickBackup } from '../backups.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';

/**
 * Starts from Today and waits until the save button is gone, so that what follows finds the entry
 * stored.
 */
const writeEntry = async (page: Page, mood: number) => {
  await openPath(page, '/');
  await page.locator(`[data-mood="${mood}"]`).click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
};
/**
 * The count is retried, so a list that is still loading doesn't fail it.
 */
const expectEntries = async (page: Page, count: number) => {
  await openPath(page, '/day/today');
  await expect(page.locator('[data-entry-card]')).toHaveCount(count);
};

/**
 * The same words can stand on the page more than once, and a locator that matches several would
 * fail. The last one is taken.
 */
const say = (page: Page, text: string) => expect(page.getByText(text).last()).toBeVisible();

test('a backup is made, checked, merged and put in the place of the journal', async ({ page }) => {
  await setUpJournal(page);
  await writeEntry(page, 4);
  // The backup holds the first entry only, as the second is written after it. That is why merging
  // ends with two entries and replacing with one.
  const { name, bytes: backup } = await exportBackup(page);
  expect(name).toMatch(/^backup-\d{4}-\d\d-\d\d\.tvl$/);
  await say(page, 'Encrypted. Check your downloads.');
  await expect(page.locator('[data-list-row="last-backup"]')).toContainText('today');

  await writeEntry(page, 2);
  await openPath(page, '/settings/export');
  const file = page.locator('[data-pick-file]');
  await pickBackup(page, file, backup);
  // Pressed without a password on purpose: the person has to be asked for it.
  await page.locator('[data-verify]').click();
  await say(page, 'Type the password this backup was made with.');
  await page.locator('#imp-pass').fill(password);
  await page.locator('[data-verify]').click();
  // Checking reads the file and leaves the journal alone, so merging afterwards starts from the
  // same two entries.
  await say(page, 'The backup is readable. Your journal is unchanged.');
  await expect(page.locator('[data-list-row="last-verified"]')).toContainText('today');
  await page.locator('[data-import]').click();
  await say(page, 'Backup merged.');
  // The entry in the backup is already in the journal, so merging mustn't double it: two, not
  // three.
  await expectEntries(page, 2);

  await openPath(page, '/settings/export');
  await pickBackup(page, file, backup);
  // The screen was opened afresh, so the file and the password are given again.
  await page.locator('#imp-pass').fill(password);
  await page.locator('[data-import-mode="replace"]').click();
  await page.locator('[data-import]').click();
  // The first press on import doesn't replace anything yet: it offers a backup of the present
  // journal, which leads to the export password. Import is then pressed again and confirmed.
  await pressCalmly(page.locator('[data-list-row="backup-first"]'));
  await expect(page.locator('#exp-pass')).toBeFocused();
  await pressCalmly(page.locator('[data-import]'));
  await pressCalmly(page.locator('[data-confirm-replace]'));
  await say(page, 'Journal replaced with the backup.');
  // Only the entry from the backup is left. The one written later went with the old journal.
  await expectEntries(page, 1);
});

test('a chosen folder gets its first backup by itself', async ({ page }) => {
  // Only the system's own dialog is left out.
  await page.addInitScript(() => {
    // Gives a real folder handle from the browser's private storage, so the app writes its files
    // as it would to a chosen folder.
    const pick = async () =>
      (await navigator.storage.getDirectory()).getDirectoryHandle('Copies', { create: true });
    Object.assign(window, { showDirectoryPicker: pick });
  });
  await setUpJournal(page);
  await openPath(page, '/settings');
  await page.locator('[data-list-row="export"]').click();
  await page.locator('[data-pick-folder]').click();
  await expect(page.locator('[data-pick-folder]')).toContainText('Copies');
  await page.locator('[data-change-backup-password]').click();
  // The password is typed twice, and both fields have to agree.
  for (const name of ['new-backup-password', 'repeat-backup-password']) {
    await page.locator(`[name="${name}"]`).fill(password);
  }
  await pressCalmly(page.locator('[data-backup-password-form] [type="submit"]'));
  const status = page.locator('[data-auto-backup-status]');
  // The digit matters: it shows that a time of success is told, though nobody pressed a button to
  // make this backup.
  await expect(status).toContainText(/Last success: \d/);
  await expectAccessible(page, 'export');

  // The bytes come out of the page as a plain array of numbers and are made into a buffer again
  // below.
  const bytes = await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle('Copies');
    // The folder is new in this journey, so the first file in it is the backup that was just made.
    const [handle] = await Array.fromAsync(folder.values());
    const file = await (handle as FileSystemFileHandle).getFile();
    return [...new Uint8Array(await file.arrayBuffer())];
  });
  // The file goes through the same check as one picked by hand, so the password set in the form
  // has to open it.
  await pickBackup(page, page.locator('[data-pick-file]'), Buffer.from(bytes));
  await page.locator('#imp-pass').fill(password);
  await page.locator('[data-verify]').click();
  await say(page, 'The backup is readable. Your journal is unchanged.');
});
