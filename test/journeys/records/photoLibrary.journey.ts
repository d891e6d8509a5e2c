/** Photos go straight into the library, outlive a lock, and are deleted and brought back there. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal, typePin, waitForRest } from '../person.ts';

/** As a camera writes them, one for each colour. */
const drawPhotos = (page: Page, colours: readonly string[]) =>
  page.evaluate(
    (all) =>
      all.map((colour) => {
        const canvas = document.createElement('canvas');
        const context = canvas.getContext('2d')!;
        context.fillStyle = colour;
        context.fillRect(0, 0, canvas.width, canvas.height);
        return canvas.toDataURL('image/jpeg').split(',')[1];
      }),
    colours,
  );

test('photos are added, seen, deleted and brought back', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/media/photos');
  const chooser = page.waitForEvent('filechooser');
  await pressCalmly(page.locator('[data-notice="photos-empty"] button'));
  const photos = await drawPhotos(page, ['teal', 'plum', 'gold']);
  await (
    await chooser
  ).setFiles(
    photos.map((photo, index) => ({
      name: `${index}.jpg`,
      mimeType: 'image/jpeg',
      buffer: Buffer.from(photo, 'base64'),
    })),
  );
  await expect(page.getByText('When were these photos taken?')).toBeVisible();
  await expectAccessible(page, 'the day of new photos');
  await pressCalmly(page.locator('[data-photos-add-day-save]'));
  const cells = page.locator('[data-photo-cell]');
  await expect(cells).toHaveCount(3);
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  await waitForRest(page);

  await page.reload();
  await typePin(page);
  await expect(cells.locator('img')).toHaveCount(3);
  await expectAccessible(page, 'photos');
  await pressCalmly(cells.first());
  await expect(page.locator('[data-photo-viewer] img')).toBeVisible();
  await expectAccessible(page, 'a photo');

  // The way to the record and back ends at the open photo.
  await pressCalmly(page.locator('[data-photo-owner]'));
  await expect(page.locator('[data-save-moods]')).toBeVisible();
  await waitForRest(page);
  await page.goBack();
  await expect(page.locator('[data-photo-viewer] img')).toBeVisible();
  await waitForRest(page);
  await page.keyboard.press('Escape');
  await expect(page).toHaveURL(/\/media\/photos$/);
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  await pressCalmly(page.locator('[data-hold-select-start]'));
  await cells.nth(0).click();
  await cells.nth(2).click();
  await pressCalmly(page.locator('[data-hold-select-delete]'));
  await pressCalmly(page.locator('[data-hold-select-confirm]'));
  await expect(cells).toHaveCount(1);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(cells.locator('img')).toHaveCount(3);
});
