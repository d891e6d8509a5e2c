/** A regimen is opened by a link, kept by keyboard, and left with the browser's Back. */
import { expect, test } from '../journey.ts';
import { openPath, pressByKeyboard, pressCalmly, setUpJournal, waitForCalm } from '../person.ts';

test.use({ screensMove: true });

test('a link opens the regimen, the keyboard stays in its form, and Back asks first', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/care/regimen');
  await page.locator('[data-notice-action]').click();
  await pressCalmly(page.locator('[data-list-row="estradiol_oral"]'));
  await page.getByLabel('Dose', { exact: true }).fill('2');
  await pressCalmly(page.locator('[data-save-regimen]'));
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  // It leads to the first regimen, which tells that day.
  await pressCalmly(page.locator('[data-list-row="hrt-start"]'));
  await expect(page.getByLabel('Drug', { exact: true })).toHaveValue('Estradiol');
  await expect(page).toHaveURL(/\?episode=[\w-]+$/);
  // Until it rests, the sheet itself takes the focus.
  await waitForCalm(page.locator('[data-save-schedule]'));
  const focused = (mark: string) => expect(page.locator(`[data-${mark}]`)).toBeFocused();
  await pressByKeyboard(page, '[data-save-schedule]');
  await expect(page.getByText('Schedule saved.')).toBeVisible();
  await focused('save-schedule');
  await pressByKeyboard(page, '[data-new-pause]');
  await pressByKeyboard(page, '[data-add-pause]');
  await expect(page.getByText('Pause saved.')).toBeVisible();
  await focused('new-pause');

  await page.getByLabel('Unit').first().fill('mg');
  await page.goBack();
  await page.locator('[data-discard-record]').click();
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  await page.goBack();
  await expect(page).toHaveURL(/\/care\/regimen$/);
  await expect(page.locator('[data-list-row="episode"]')).toBeVisible();
});
