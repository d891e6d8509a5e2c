/** Somebody moves to another device, goes on writing on both, and brings the two together again. */
import type { Page } from '@playwright/test';
import { BACKUP_PASSWORD, exportBackup, pickBackup } from '../backups.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';

const write = async (page: Page, note: string) => {
  await openPath(page, '/');
  await page.locator('[data-mood="4"]').click();
  // Waits until the mood is taken before going on. The three steps that follow are passed without
  // an answer.
  await expect(page.locator('[data-first-step-moods] [aria-checked="true"]')).toBeVisible();
  for (let step = 0; step < 3; step += 1) {
    await pressCalmly(page.locator('[data-entry-continue]'));
  }
  await page.locator('textarea').fill(note);
  await page.locator('[data-save]').click();
  // The save button disappearing is the sign that the entry is done. Callers export a backup right
  // after this, and it has to hold the note.
  await expect(page.locator('[data-save]')).toHaveCount(0);
};

const expectNotes = async (page: Page, ...notes: string[]) => {
  await openPath(page, '/day/today');
  const shown = page.locator('[data-entry-note]');
  // The count waits for the list to fill, whereas the texts below are read once. They are sorted
  // on both sides because the order within the day doesn't matter here; a note merged in twice
  // would already fail the count.
  await expect(shown).toHaveCount(notes.length);
  expect((await shown.allTextContents()).toSorted()).toEqual(notes.toSorted());
};

const merge = async (page: Page, bytes: Buffer) => {
  await openPath(page, '/settings/export');
  await pickBackup(page, page.locator('[data-pick-file]'), bytes);
  await page.locator('#imp-pass').fill(BACKUP_PASSWORD);
  await page.locator('[data-import]').click();
  // The two devices speak different languages, so the message may be in English or in Polish.
  await expect(page.getByText(/Backup merged|Dołączono/).last()).toBeVisible({ timeout: 30_000 });
};

test('two devices that each went on writing end with the same journal', async ({
  page,
  browser,
  baseURL,
}) => {
  // Two first starts, three backups, and a key derived for each time that one is read.
  test.setTimeout(360_000);
  await setUpJournal(page);
  await write(page, 'on the first');
  const { bytes } = await exportBackup(page);

  // A context of its own shares no storage with the first one, which makes it a second device.
  const device = await browser.newContext({ baseURL, locale: 'pl-PL' });
  const other = await device.newPage();
  await other.goto('/');
  await other.locator('[data-restore-start]').click();
  await pickBackup(other, other.locator('[data-restore-pick]'), bytes);
  await other.locator('#ob-restore-pass').fill(BACKUP_PASSWORD);
  await other.locator('[data-restore-check]').click();
  await other.locator('[data-list-row="pin"]').click();
  await other.locator('[data-access-continue]').click();
  await typePin(other);
  // Waits for the request to repeat the PIN, so that the second typing doesn't run into the first.
  await expect(other.getByRole('heading', { level: 2 })).toHaveText(/jeszcze raz/);
  await typePin(other);
  await other.locator('[data-leave-setup]').click();
  await expectOpenJournal(other);

  await write(other, 'on the second');
  await write(page, 'on the first again');
  // Both backups are made before either merge. If the second were exported after a merge, it might
  // already carry the notes of both, and the exchange would no longer be tested in both
  // directions.
  const fromFirst = await exportBackup(page);
  const fromSecond = await exportBackup(other);
  await merge(page, fromSecond.bytes);
  await merge(other, fromFirst.bytes);
  const all = ['on the first', 'on the first again', 'on the second'];
  await expectNotes(page, ...all);
  await expectNotes(other, ...all);
  await device.close();
});
