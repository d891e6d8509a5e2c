/** A dose is logged from the add button, by keyboard, and is there after a reload. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import {
  expectOpenJournal,
  openPath,
  pressByKeyboard,
  pressCalmly,
  setUpJournal,
  tabTo,
  typePin,
  waitForCalm,
} from '../person.ts';

test('the add button leads to the form, Back asks first, and the dose stays', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/care/regimen');
  await pressCalmly(page.locator('[data-notice-action]'));
  await pressCalmly(page.locator('[data-list-row="estradiol_oral"]'));
  await page.getByLabel('Dose', { exact: true }).fill('4');
  await page.getByLabel('Unit').fill('mg');
  await page.getByLabel('Route').fill('intramuscular');
  await pressCalmly(page.locator('[data-save-regimen]'));
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  await page.locator('[data-nav-fab], [data-rail-add]').filter({ visible: true }).click();
  await pressCalmly(page.locator('[data-fan-target="dose"]'));
  await expect(page).toHaveURL('/care/doses');
  // Until it rests, the sheet itself takes the focus.
  await waitForCalm(page.locator('[data-dose-part="what"]'));
  await expectAccessible(page, 'dose form');
  await tabTo(page, '[data-injection-site]');
  await page.keyboard.press('ArrowLeft');
  await expect(page.locator('[data-injection-site="loveHandle-right"]')).toBeChecked();

  await page.goBack();
  await pressCalmly(page.locator('[data-keep-editing]'));
  await pressByKeyboard(page, '[data-save-dose]');
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  await expect(page.locator('[data-list-row="dose"]')).toContainText('Flank, right');
  await expectAccessible(page, 'dose log');

  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
  await expect(page.locator('[data-list-row="dose"]')).toContainText('Estradiol 4 mg');
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
});
