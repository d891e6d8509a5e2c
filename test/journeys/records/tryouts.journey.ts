/** A name is tried out for a while, and stays. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';

test('a name is tried out, felt, and becomes the name in the app', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/transition/tryouts');
  await pressCalmly(page.locator('[data-notice="tryouts-empty"] [data-notice-action]'));
  await page.getByLabel('Name', { exact: true }).fill('Robin');
  await pressCalmly(page.locator('[data-save-tryout]'));
  // The new tryout opens at its own address, which ends in an id of 36 characters: 32 hexadecimal
  // digits and 4 hyphens.
  await expect(page).toHaveURL(/\/transition\/tryouts\/[\da-f-]{36}$/);

  const note = page.getByLabel('Note', { exact: true });
  await pressCalmly(page.locator('[data-mood="4"]'));
  await note.fill('It fits');
  // It is kept as soon as the typing rests.
  await page.waitForTimeout(500);
  // The note hasn't been saved as a feeling yet, so what comes back after the PIN can only be the
  // kept draft.
  await page.reload();
  await typePin(page);
  await expect(note).toHaveValue('It fits');
  await pressCalmly(page.locator('[data-save-feeling]'));
  await expect(page.locator('[data-list-row="feeling"]')).toContainText('It fits');
  // Saving moves the text into the list and empties the field. A draft left behind would be
  // offered a second time.
  await expect(note).toHaveValue('');
  await expectAccessible(page, 'a tryout');

  // Nobody was asked, so nothing is given up.
  await note.fill('Never mind');
  await pressCalmly(page.locator('[data-screen-back]'));
  await expectAccessible(page, 'tryouts');
  await pressCalmly(page.locator('[data-tryout-card] a'));
  // Leaving by the screen's own button keeps the draft as the reload did, and coming back has to
  // show it.
  await expect(note).toHaveValue('Never mind');

  await pressCalmly(page.locator('[data-adopt-tryout]'));
  await expectAccessible(page, 'adopting');
  await pressCalmly(page.locator('[data-adopt-with-milestone]'));
  // A name that has been adopted can't be adopted again, so the button goes.
  await expect(page.locator('[data-adopt-tryout]')).toHaveCount(0);
  await openPath(page, '/');
  await expect(page.locator('[data-home-hello]')).toContainText('Robin');
});
