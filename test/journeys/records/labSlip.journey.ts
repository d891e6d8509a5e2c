/** A photographed lab slip becomes results, on the device and without a network. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../accessibility.ts';
import { expect } from '../journey.ts';
import { test } from '../host.ts';
import { openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';
import { leaveOnPhone } from '../phone.ts';

test.describe.configure({ timeout: 120_000 });

/** The text recognition reads nothing inside the boxes of a table. */
const LINES = [
  'Data pobrania: 05.03.2024 08:15',
  'Estradiol | 165 pg/mL | 20 - 350',
  'Testosteron | 2,1 nmol/L | 0,3 - 2,4',
];

const drawSlip = (page: Page) =>
  page.evaluate((lines) => {
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [1200, 600];
    const context = canvas.getContext('2d')!;
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.fillStyle = 'black';
    context.font = '44px sans-serif';
    lines.forEach((line, row) =>
      line.split(' | ').forEach((cell, column, cells) => {
        const [left, top] = [40 + 360 * column, 50 + 110 * row];
        context.fillText(cell, left + 20, top + 70);
        if (cells.length > 1) context.strokeRect(left, top, 360, 110);
      }),
    );
    return canvas.toDataURL('image/png').split(',')[1];
  }, LINES);

const choosePicture = async (page: Page, source: string, picture: string) => {
  await page.getByRole('button', { name: 'Import from photo' }).click();
  const chooser = page.waitForEvent('filechooser');
  await pressCalmly(page.locator(`[data-slip-source="${source}"]`));
  const buffer = Buffer.from(picture, 'base64');
  await (await chooser).setFiles({ name: 'slip.png', mimeType: 'image/png', buffer });
};
const expectReview = (page: Page) =>
  expect(page.locator('[data-save-slip]')).toBeVisible({ timeout: 60_000 });

test('a slip is read, reviewed and saved, and known when it is read again', async ({
  page,
  host,
}) => {
  await setUpJournal(page);
  await page.evaluate(async () => {
    const { active } = await navigator.serviceWorker.ready;
    while (active?.state !== 'activated') await new Promise((wait) => setTimeout(wait, 50));
  });
  await openPath(page, '/care/labs');
  const picture = await drawSlip(page);
  await choosePicture(page, 'gallery', picture);
  await expectReview(page);
  const rows = page.locator('[data-slip-row]');
  await expect(rows).toHaveCount(2);
  await expect(rows.first().getByLabel('Value')).toHaveValue('165');
  await expectAccessible(page, 'review of a lab slip');
  await rows.first().getByLabel('Value').fill('166');
  await pressCalmly(page.locator('[data-save-slip]'));
  await expect(page.locator('[data-toast]')).toContainText('Results saved: 2.');
  await expect(page.locator('[data-list-row="lab-result"]')).toContainText('2.1 nmol/L');
  await expectAccessible(page, 'lab results');

  // From its second start on, the app has all that it needs on the device.
  await page.reload();
  await typePin(page);
  host.goOffline();
  await choosePicture(page, 'gallery', picture);
  await expectReview(page);
  await expect(rows.nth(0).getByRole('switch')).toBeChecked();
  await expect(rows.nth(1)).toContainText('Duplicate');
  await expect(rows.nth(1).getByRole('switch')).not.toBeChecked();
});

test.describe('inside the phone', () => {
  test.use({ insidePhone: true });

  test('a slip that the camera brings back to a lock screen is read after the PIN', async ({
    page,
  }) => {
    await setUpJournal(page);
    await openPath(page, '/settings/access-mode');
    await page.locator('[data-lock-after-choice="immediately"]').click();
    await openPath(page, '/care/labs');
    await leaveOnPhone(page, 'picker-behaviour', { awayMs: 600_000 });
    await choosePicture(page, 'camera', await drawSlip(page));
    await typePin(page);
    await expectReview(page);
  });
});
