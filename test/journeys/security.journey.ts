/*
 * Takes one journal from its first PIN to a new one, then to a recovery key and a passphrase, and
 * finally back in with that key. The stages depend on each other: 5678 confirms both the key and
 * the passphrase, and the key read midway is needed at the end. Loading a page locks the journal,
 * which is how a changed secret gets tried out.
 */
import { expect, test } from './journey.ts';
import { expectOpenJournal, openPath, setUpJournal, typePin } from './person.ts';

test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

test('a new PIN and a recovery key take effect, and the old PIN stops working', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-list-row="change-pin"]').click();
  await typePin(page);
  await expect(page.getByRole('heading', { name: 'Choose a PIN' })).toBeVisible();
  await typePin(page, '5678');
  await expect(page.getByRole('heading', { name: 'Type it once more' })).toBeVisible();
  await typePin(page, '5678');

  // There is no recovery key yet, so one is offered.
  await page.locator('[data-list-row="make-recovery-key"]').click();
  await page.locator('[data-make-recovery-key]').click();
  await typePin(page, '5678');
  const shown = page.locator('[data-recovery-key]');
  await expect(shown).toHaveText(/^(\w{5}-){4}\w{5}$/);
  // Read while it is on the screen, since the last step has to type it in.
  const recoveryKey = await shown.innerText();

  await page.locator('[data-screen-back]').click();
  await page.locator('[data-keep-writing-recovery-key]').click();
  await page.locator('[data-recovery-key-done]').click();
  await expect(page.locator('[data-recovery-key-step="active"]')).toBeVisible();

  await page.goto('/');
  await typePin(page);
  // The old PIN must be turned down before the new one is tried.
  await expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page, '5678');
  await expectOpenJournal(page);

  await openPath(page, '/settings/security');
  await page.locator('[data-list-row="access-mode"]').click();
  await page.locator('[data-list-row="passphrase"]').click();
  await page.locator('[data-access-continue]').click();
  // The passphrase and its repetition get the same text.
  for (const field of await page.locator('input[type="password"]').all()) {
    await field.fill('rather a long one');
  }
  await page.keyboard.press('Enter');
  await typePin(page, '5678');
  await expect(page.getByText('Passphrase · locks only when the app restarts')).toBeVisible();

  await page.reload();
  await page.getByRole('button', { name: 'Use a recovery key' }).click();
  await page.getByLabel('Recovery key', { exact: true }).fill(recoveryKey.toLowerCase());
  await page.keyboard.press('Enter');
  // Ends at the choice of a new way to open the journal, which follows an accepted key.
  await expect(page.locator('[data-post-recovery-setup]')).toBeVisible({ timeout: 20_000 });
});
