/** Noticed changes, beside what is published about them, by keyboard. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressByKeyboard, pressCalmly, setUpJournal } from '../person.ts';

test('a change is marked by keyboard, beside the time in which it was expected', async ({
  page,
}) => {
  // The new journal has no regimen yet. One with a dose is saved first, so that the changes have a
  // treatment to be set beside.
  await setUpJournal(page);
  await openPath(page, '/care/regimen');
  await page.locator('[data-notice-action]').click();
  await pressCalmly(page.locator('[data-list-row="estradiol_oral"]'));
  await page.getByLabel('Dose', { exact: true }).fill('2');
  await pressCalmly(page.locator('[data-save-regimen]'));
  // The sheet closes once the regimen is saved. Leaving earlier could cut the saving short.
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  await openPath(page, '/more');
  await page.locator('a[href="/care/changes"]').click();
  // From here on the keyboard opens the context, then the group, and then marks the effect. The
  // order matters, because the timeline is awaited after the group has been opened.
  await pressByKeyboard(page, '[data-bands-context] button');
  await pressByKeyboard(page, '[data-effect-group="feminizing::skin_hair"] button');
  await expect(page.locator('[data-effects-timeline]')).toBeVisible();
  await pressByKeyboard(page, '[data-effect="skin_softening"]');
  await pressByKeyboard(page, '[data-save-effect]');
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  // The closed sheet alone would not prove that anything was kept; the mark on the list does.
  await expect(page.locator('[data-noticed-mark="skin_softening"]')).toBeVisible();
  await expectAccessible(page, 'changes');

  await page.locator('[data-manage-effects]').click();
  // This asks that the button is in the document, not that it can be seen, and so tells that the
  // screen has arrived before it is examined.
  await expect(page.locator('[data-add-effect-type]')).toBeAttached();
  await expectAccessible(page, 'manage changes');
});
