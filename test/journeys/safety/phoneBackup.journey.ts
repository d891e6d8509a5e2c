/** Inside the phone shell: backups run by themselves, and bring one device's entries to another. */
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, setUpJournal, typePin } from '../person.ts';
import { countOnPhone, leaveOnPhone } from '../phone.ts';

test.use({ insidePhone: true });

test('a due backup is written after the unlock, and another phone merges it', async ({ page }) => {
  const folder = { destinationUri: 'content://backups', schedule: 'weekly', written: [] };
  const settings = { ...folder, enabled: true, folderSync: true, read: [] };
  await setUpJournal(page);
  await leaveOnPhone(page, 'auto-export-password', 'correct horse');
  await leaveOnPhone(page, 'auto-export', settings);
  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
  await expect.poll(() => countOnPhone(page, 'backup-folder')).toBe(1);
  await openPath(page, '/settings/export');
  const status = page.locator('[data-auto-backup-status]');
  await expect(status).toContainText(/Last success: \d/);
  await leaveOnPhone(page, 'backup-folder-trouble', 'destination-full');
  await page.locator('[data-backup-now]').click();
  await expect(status).toContainText('The backup folder is full.');

  // The same folder, as a phone finds it that has written nothing there.
  await leaveOnPhone(page, 'auto-export', settings);
  await page.reload();
  await typePin(page);
  await expect(page.locator('[data-toast-kind="folder-sync"]')).toContainText('Merged');
});
