/** What was lost or damaged on the device: the app says what it is, and offers only what can help. */
import type { Page } from '@playwright/test';
import { expect, test } from './journey.ts';
import { expectOpenJournal, openPath, setUpJournal, typePin } from './person.ts';

/**
 * Reads the labels that are there at this moment, in page order, and waits for nothing. A screen
 * that hasn't come yet gives an empty list, so callers have to poll or wait for the failure first.
 */
const waysOut = (page: Page) =>
  page
    .locator('[data-boot-failure] button')
    .evaluateAll((buttons) => buttons.map((button) => button.textContent!.trim()));

/** Writes over a page of every file large enough to be the database. */
const damageDatabase = (page: Page) =>
  page.evaluate(async () => {
    const damage = async (folder: FileSystemDirectoryHandle) => {
      for await (const entry of folder.values()) {
        // Only files above 8192 bytes are touched, so the zeros written from 4096 up to 8191 lie
        // inside the file and its length stays the same.
        if (entry instanceof FileSystemDirectoryHandle) await damage(entry);
        else if (entry instanceof FileSystemFileHandle && (await entry.getFile()).size > 8192) {
          // Without `keepExistingData` the file would start out empty, and the journal would be
          // lost instead of damaged in one place.
          const file = await entry.createWritable({ keepExistingData: true });
          await file.write({ type: 'write', position: 4096, data: new Uint8Array(4096) });
          // What was written reaches the file only when the stream is closed.
          await file.close();
        }
      }
    };
    await damage(await navigator.storage.getDirectory());
  });

test('a damaged journal can be tried again, restored or begun anew', async ({ page }) => {
  await setUpJournal(page);
  await page.reload();
  await expect(page.locator('[data-pin-pad]')).toBeVisible();
  // The damage is done while the lock screen waits, so the right PIN is accepted on the keys and
  // the trouble shows only when the journal should open.
  await damageDatabase(page);
  await typePin(page);
  await expect(page.locator('[data-boot-failure="unreadable"]')).toBeVisible();
  await expect
    .poll(() => waysOut(page))
    .toEqual([
      'Try opening again',
      'Restore from a saved backup',
      'Start over on this device',
      'Copy details for a bug report',
    ]);

  await page.getByRole('button', { name: 'Start over on this device' }).click();
  await page.getByRole('dialog').locator('.btn-danger').click();
  await expect(page.locator('[data-list-row="pin"]')).toBeVisible();
  // Starting over has to end in a journal that opens, not just in the first screen.
  await setUpJournal(page);
});

test('a window that keeps no files says so, and offers nothing that would fail', async ({
  page,
}) => {
  // Has to come before `goto`: an init script runs ahead of the page's own code, so the app's
  // first request for the folder is already refused.
  await page.addInitScript(() => {
    navigator.storage.getDirectory = () =>
      Promise.reject(new DOMException('denied', 'SecurityError'));
  });
  await page.goto('/');
  await expect(page.locator('[data-boot-failure="private-window"]')).toBeVisible();
  // The failure screen has been awaited, so an empty list here means that it has no buttons, not
  // that it is late.
  expect(await waysOut(page)).toEqual([]);
});

test('when the browser has lost the key, the written one still opens the journal', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/settings/recovery-key');
  await page.locator('[data-make-recovery-key]').click();
  await typePin(page);
  // The key is kept in the test, because the page that shows it is gone after the reload.
  const recoveryKey = await page.locator('[data-recovery-key]').innerText();
  await page.locator('[data-recovery-key-done]').click();
  await expect(page.locator('[data-recovery-key-step="active"]')).toBeVisible();

  // Takes away this one file and leaves the rest of the storage as it is. `removeEntry` rejects
  // when there is no such file, so the test stops here if the key is kept under another name.
  await page.evaluate(async () =>
    (await navigator.storage.getDirectory()).removeEntry('keystore.json'),
  );
  await page.reload();
  await page.locator('[data-use-recovery-key]').click();
  await page.locator('[data-recovery-key-input]').fill(recoveryKey);
  await page.keyboard.press('Enter');
  await page.locator('[data-post-recovery-setup] [data-list-row="pin"]').click();
  await page.locator('[data-access-continue]').click();
  // Differs from the PIN of `setUpJournal`, so the openings below can't come from the old lock.
  await typePin(page, '5678');
  await expect(page.getByRole('heading', { level: 2 })).toHaveText('Type it once more');
  await typePin(page, '5678');
  await expectOpenJournal(page);
  // A second start shows that the new PIN was kept and that the written key isn't needed again.
  await page.reload();
  await typePin(page, '5678');
  await expectOpenJournal(page);
});
