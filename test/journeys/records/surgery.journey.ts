/** A surgery from its first plan to the day itself, deleted by mistake and brought back. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';

test('a surgery is planned, gets its day, and outlives its deletion', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/health/surgery');
  await pressCalmly(page.locator('[data-notice="surgery-empty"] button'));
  await page.getByLabel('Procedure', { exact: true }).fill('Top surgery');
  await pressCalmly(page.locator('[data-pick-procedure-kind]'));
  await pressCalmly(page.locator('[data-procedure-kind-option="chest_reconstruction"]'));
  await pressCalmly(page.locator('[data-save-procedure]'));
  // No date has been given yet, and that leaves the surgery in its planning phase.
  await expect(page.locator('[data-procedure-card]')).toHaveAttribute('data-phase', 'planning');
  await expectAccessible(page, 'surgeries');

  await pressCalmly(page.locator('[data-open-procedure]'));
  await page.locator('#surgery-notes').fill('Ask about scars');
  await pressCalmly(page.locator('[data-save-notes]'));
  // The consult is saved as the form offers it. It is needed later, as the way from the
  // appointments to this surgery.
  await pressCalmly(page.locator('[data-add-consult]'));
  await pressCalmly(page.locator('[data-save-consult]'));
  await pressCalmly(page.locator('[data-notice="surgery-planning"] button'));
  // The notice has to lead straight to the missing date, with the focus already on its field.
  await expect(page.locator('[name="surgery-date"]')).toBeFocused();
  await page.locator('[name="surgery-date"]').click();
  // The Swedish locale writes dates as YYYY-MM-DD, just what the field asks for, and in local
  // time. An ISO string would be in UTC, which near midnight can be another day.
  const today = new Date().toLocaleDateString('sv-SE');
  await page.getByLabel('Date (YYYY-MM-DD)').fill(today);
  await page.getByRole('button', { name: 'Use date' }).click();
  await pressCalmly(page.locator('[data-save-procedure]'));
  // With today as its date, the surgery moves from planning to the day itself.
  await expect(page.locator('[data-notice="surgery-today"]')).toBeAttached();
  // What was in reach when it was saved still is.
  await expect(page.locator('[data-save-procedure]')).toBeInViewport();
  await expectAccessible(page, 'surgery');

  // The consult that leads to it is deleted with it, and no screen to go back to.
  await openPath(page, '/health/appointments');
  // The surgery is reached through its consult this time, so the screen that led here belongs to
  // something about to be deleted.
  await pressCalmly(page.locator('[data-visit-lead]'));
  await pressCalmly(page.locator('[data-appointment-procedure]'));
  await pressCalmly(page.locator('[data-delete-procedure]'));
  await pressCalmly(page.locator('[data-confirm-delete-procedure]'));
  // After the deletion the person has to land on the list of surgeries and not on the appointments
  // they came from.
  await expect(page).toHaveURL(/\/health\/surgery$/);
  await expect(page.locator('[data-notice="surgery-empty"]')).toBeVisible();
  await page.getByRole('button', { name: 'Undo' }).click();
  // Undo has to bring back the date as well, since the phase comes from it, and the notes with it.
  await pressCalmly(page.locator('[data-procedure-card][data-phase="surgery_day"]'));
  await expect(page.locator('#surgery-notes')).toHaveValue('Ask about scars');
});
