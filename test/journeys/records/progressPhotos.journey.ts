/** Photos of one pose: the next shows the last one faintly, and two are looked at together. */
import { expect, test } from '../journey.ts';
import { expectAccessible } from '../accessibility.ts';
import { openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';

test('photos outlive a lock, and a step back finds the comparison as it was', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/transition/progress-photos');
  const cells = page.locator('[data-photo-cell]');
  const takePhoto = async () => {
    await pressCalmly(page.locator('[data-progress-take]'));
    await pressCalmly(page.locator('[data-progress-save]'));
    await expect(page.locator('[data-sheet]')).toHaveCount(0);
  };
  await page.locator('[data-notice="progress-photos-empty"] [data-notice-action]').click();
  await takePhoto();
  await expect(cells).toHaveCount(1);

  await page.reload();
  await typePin(page);
  await page.locator('[data-progress-open-camera]').click();
  await expect(page.locator('[data-progress-ghost]')).toBeVisible();
  await takePhoto();
  await expect(cells).toHaveCount(2);
  await expectAccessible(page, 'progress photos');

  await page.locator('[data-segment="compare"]').click();
  await cells.nth(0).click();
  await pressCalmly(cells.nth(1));
  await openPath(page, '/more');
  await page.goBack();
  await expect(page.locator('[data-compare-progress]')).toHaveText('Selected: 2/2');
  await pressCalmly(page.locator('[data-compare-open]'));
  await expect(page.getByText('Same day')).toBeVisible();
  await expectAccessible(page, 'two photos compared');
});
