/** Browsers that lack something: what they can do without, and what they are told. */
import { expect, test } from '../journey.ts';
import { expectOpenJournal, makeJournal, openPath, pressCalmly, typePin } from '../person.ts';

// `title` is compared with the whole heading, so even its curly apostrophe has to match. `oldest`
// may be a part of a longer sentence.
for (const [locale, title, oldest] of [
  ['en-GB', 'This browser can’t keep a journal', 'Safari from version 17.4'],
  ['pl-PL', 'Ta przeglądarka nie może przechować dziennika', 'Safari od wersji 17.4'],
] as const) {
  test.describe(`in ${locale}`, () => {
    test.use({ locale });

    test('one that can’t keep a journal says so before it asks for anything', async ({ page }) => {
      // An init script runs before the scripts of the page, so the app already finds the method
      // gone when it first looks for it.
      await page.addInitScript(() => {
        Reflect.deleteProperty(StorageManager.prototype, 'getDirectory');
      });
      await page.goto('/');
      await expect(page.getByRole('heading', { level: 1 })).toHaveText(title);
      await expect(page.getByText(oldest)).toBeVisible();
    });
  });
}

test('one whose pages can’t write files keeps the key and the photos all the same', async ({
  page,
}) => {
  await page.addInitScript(() => {
    // Directories and file handles still work here. Just the way of writing through
    // `createWritable` is gone, so the key and the photo have to be stored by other means.
    Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
  });
  await makeJournal(page);
  await page.locator('[data-mood="4"]').click();
  for (let step = 0; step < 3; step += 1) await pressCalmly(page.locator('[data-entry-continue]'));
  await page.locator('[data-section-chip="photos"]').click();
  // The wait begins before the click. Begun after it, it could miss the chooser.
  const chooser = page.waitForEvent('filechooser');
  await page.locator('[data-add-photo]').click();
  // A picture of the page itself serves as a real JPEG, so the test needs no image file.
  const buffer = await page.screenshot({ type: 'jpeg' });
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer });
  await pressCalmly(page.locator('[data-photo-day-skip]'));
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);

  // Loading the app anew drops what the page held in memory: the PIN and the photo must now work
  // from what was stored.
  await page.goto('/');
  await typePin(page);
  await expectOpenJournal(page);
  await openPath(page, '/media/photos');
  await expect(page.locator('main img').first()).toHaveAttribute('src', /^blob:/);
});
