/** The summary for a clinician, as it comes out of the printer. */
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';
import type { Page } from '@playwright/test';

/**
 * Prints the page to a PDF, which Playwright can do only in Chromium, and reads the text back from
 * it, so the tests judge what is on paper and not what the document holds.
 */
const print = async (page: Page) => {
  const file = await page.pdf({ format: 'A4', preferCSSPageSize: true });
  const pdf = await getDocument({ data: new Uint8Array(file), verbosity: 0 }).promise;
  const texts: string[] = [];
  // The pages of a PDF are counted from 1.
  for (let number = 1; number <= pdf.numPages; number += 1) {
    const { items } = await (await pdf.getPage(number)).getTextContent();
    // Some items only mark structure and carry no text, so they add an empty string.
    texts.push(...items.map((item) => ('str' in item ? item.str : '')));
  }
  // A PDF cuts text into pieces at places of its own, so they are joined with nothing between
  // them. Each run of white space becomes one space, and a phrase is found even where it wraps.
  return texts.join('').replaceAll(/\s+/g, ' ');
};

test('paper gets every row, no navigation, and no drug that was left out', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/care/regimen');
  await pressCalmly(page.locator('[data-notice-action]'));
  await pressCalmly(page.locator('[data-list-row="own-episode"]'));
  await page.getByLabel('Drug', { exact: true }).fill('Sertraline');
  await page.getByLabel('Dose', { exact: true }).fill('25');
  await page.getByLabel('Unit').fill('mg');
  await page.getByLabel('Route').fill('oral');
  await page.locator('[data-save-regimen]').press('Enter');
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  await openPath(page, '/care/labs');
  await pressCalmly(page.locator('[data-notice-action]'));
  await page.locator('[data-analyte="estradiol"]').click();
  await page.getByLabel('Value', { exact: true }).fill('165');
  await page.locator('[data-save-lab-result]').press('Enter');
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  await pressCalmly(page.locator('[data-list-row="lab-result"]'));
  const ask = page.locator('[data-add-to-prep-list]');
  // Thirteen is one more than the screen lists: it shows twelve and says "and 1 more", while the
  // paper must have them all.
  for (let question = 0; question < 13; question += 1) {
    // `press` doesn't wait for a control to be enabled, as `click` does. Without this check a key
    // could fall on a button still busy with the question before.
    await expect(ask).toBeEnabled();
    await ask.press('Enter');
  }
  // The last question has to be taken in, too, before the sheet is closed.
  await expect(ask).toBeEnabled();
  await page.keyboard.press('Escape');
  await expect(page.locator('[data-sheet]')).toHaveCount(0);

  await openPath(page, '/health/clinician-summary');
  await expect(page.getByText('and 1 more, all in the printed copy')).toBeVisible();
  await expect(page.locator('[data-summary-print]')).toBeVisible();
  await expectAccessible(page, 'clinician summary');

  const paper = await print(page);
  expect(paper.match(/Ask about the estradiol result/g)).toHaveLength(13);
  expect(paper).toContain('Self-reported records.');
  // The drug was recorded above but not chosen for the summary. The other words belong to the
  // screen: its navigation, its controls and the note about the shortened list.
  for (const absent of ['Sertraline', 'Look back', 'Settings', 'Preview', 'Print', 'more, all']) {
    expect(paper).not.toContain(absent);
  }

  // The browser's own menu prints with the settings open, too.
  await pressCalmly(page.locator('[data-settings-row]'));
  // The open settings do name the drug, so the comparison below shows that nothing of the sheet
  // gets onto the paper.
  await expect(page.locator('[data-drug="Sertraline"]')).toBeVisible();
  expect(await print(page)).toBe(paper);

  await page.getByLabel('Pronouns').fill('she/her');
  // Nothing is pressed to save: going back closes the sheet, and the pronouns must already stand
  // on the page.
  await page.goBack();
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  await expect(page.locator('[data-summary-page]')).toContainText('she/her');
});
