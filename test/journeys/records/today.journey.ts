/** Today as it is found again: arranged by the person, and with what they left unfinished. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';

test('an unfinished recovery key and the chosen rows are there after a reload', async ({
  page,
}) => {
  await setUpJournal(page);
  // Looked up anew at each use, so the same locator tells of the row before the change, after it
  // and after the reload.
  const meds = page.locator('[data-pinned-row="care"]');
  await expect(meds).toBeVisible();
  await page.locator('[data-edit-today]').click();
  await pressCalmly(page.locator('[data-edit-unpin="care"]'));
  await expectAccessible(page, 'arranging');
  await pressCalmly(page.locator('[data-edit-done]'));
  // A row that hasn't been drawn yet also counts as zero. Waiting for the edit button first makes
  // sure that Today is really there.
  await expect(page.locator('[data-edit-today]')).toBeVisible();
  await expect(meds).toHaveCount(0);

  await openPath(page, '/settings/recovery-key');
  await page.locator('[data-make-recovery-key]').click();
  await typePin(page);
  await expect(page.locator('[data-recovery-key]')).toBeVisible();
  // The key is left while it is still shown, and the way out has to be confirmed. This is what
  // makes it unfinished.
  await page.locator('[data-screen-back]').click();
  await pressCalmly(page.locator('[data-leave-recovery-key]'));

  await openPath(page, '/');
  await expect(page.locator('[data-recovery-key-notice]')).toBeVisible();
  await page.reload();
  // A reload locks the journal, so the PIN comes before anything can be looked at.
  await typePin(page);
  await expectOpenJournal(page);
  await expect(page.locator('[data-edit-today]')).toBeVisible();
  await expect(meds).toHaveCount(0);
  await expectAccessible(page, 'today');
  await page.locator('[data-recovery-key-notice] a').click();
  // Discarding the unfinished key has to take the notice off Today, too.
  await pressCalmly(page.locator('[data-list-row="discard-pending-recovery-key"]'));
  await openPath(page, '/');
  await expect(page.locator('[data-edit-today]')).toBeVisible();
  await expect(page.locator('[data-recovery-key-notice]')).toHaveCount(0);
});
