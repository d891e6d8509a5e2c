/** A letter as a PDF: stored, read, filed under a surgery, and opened again from there. */
import type { Page } from '@playwright/test';
import { writePdf } from '../../pictures.ts';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';

// The PDF renderer is large, and a busy machine loads it slowly.
test.describe.configure({ timeout: 180_000 });

const storedText = (page: Page) =>
  page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const folder = await root.getDirectoryHandle('photos');
    const texts: string[] = [];
    for await (const file of folder.values()) {
      if (file.kind === 'file') texts.push(await (await file.getFile()).text());
    }
    return texts.join('\n');
  });

test('a PDF is stored, read page by page, and found again at its surgery', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/health/surgery');
  await pressCalmly(page.locator('[data-notice="surgery-empty"] button'));
  await page.getByLabel('Procedure', { exact: true }).fill('Top surgery');
  await pressCalmly(page.locator('[data-pick-procedure-kind]'));
  await pressCalmly(page.locator('[data-procedure-kind-option="chest_reconstruction"]'));
  await pressCalmly(page.locator('[data-save-procedure]'));
  await expect(page.locator('[data-procedure-card]')).toBeVisible();

  await openPath(page, '/media/documents');
  const chooser = page.waitForEvent('filechooser');
  await pressCalmly(page.locator('[data-notice="documents-empty"] button'));
  const buffer = Buffer.from(writePdf(3));
  await (await chooser).setFiles({ name: 'letter', mimeType: '', buffer });
  await page.locator('[data-document-title]').fill('Consent');
  await expectAccessible(page, 'new document');
  await pressCalmly(page.locator('[data-save-document]'));
  const row = page.locator('[data-list-row="document"]');
  await expect(row.locator('img')).toBeVisible();
  await expectAccessible(page, 'documents');
  const stored = await storedText(page);
  expect(stored.length).toBeGreaterThan(0);
  expect(stored).not.toMatch(/%PDF|JFIF/);

  await pressCalmly(row);
  await page.getByRole('button', { name: 'Next page' }).click();
  await expect(page.locator('[data-page-count]')).toHaveText('Page 2 of 3');
  await expect(page.locator('canvas[role="img"]')).toBeVisible();
  await pressCalmly(page.locator('[data-list-row="document-link"]'));
  await pressCalmly(page.getByRole('radio', { name: 'Top surgery' }));
  const link = page.getByRole('link', { name: 'Top surgery' });
  await expect(link).toBeVisible();
  await expectAccessible(page, 'document');

  await pressCalmly(link);
  await pressCalmly(page.getByRole('link', { name: 'Consent' }));
  await expect(page.locator('[data-page-count]')).toHaveText('Page 1 of 3');
  await page.locator('[data-screen-back]').click();
  await pressCalmly(page.locator('[data-source-return]'));
  await expect(page.locator('[data-page-count]')).toHaveText('Page 2 of 3');

  // The pages that were turned are no steps on the way back.
  await page.locator('[data-screen-back]').click();
  await expect(row).toBeVisible();
  await pressCalmly(row);
  await pressCalmly(page.locator('[data-delete-document]'));
  await pressCalmly(page.locator('[data-confirm-delete-document]'));
  await expect(page.locator('[data-notice="documents-empty"]')).toBeVisible();
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(row.locator('img')).toBeVisible();
});
