/** Two months of somebody's life, looked back on and taken to paper. */
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { entryOfDiary, makeDiaryBackup } from '../../diaryBackup.ts';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';
import type { Page } from '@playwright/test';

const ENTRIES = 60;
const PHOTOS = 6;

const drawJpeg = async (page: Page) => {
  const address = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    canvas.getContext('2d')!.fillRect(0, 0, 150, 75);
    return canvas.toDataURL('image/jpeg');
  });
  return Buffer.from(address.split(',')[1], 'base64');
};

/** One entry a day until today, the latest with photos. */
const bringDiary = async (page: Page) => {
  const dayEntries = Array.from({ length: ENTRIES }, (_, back) => {
    const date = new Date();
    date.setDate(date.getDate() - back);
    const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
    const assets = back < PHOTOS ? [1] : [];
    return entryOfDiary({ id: back + 1, year, month, day, note: `Page ${back};`, assets });
  });
  const buffer = Buffer.from(await makeDiaryBackup({ dayEntries }, await drawJpeg(page)));
  await openPath(page, '/settings/export');
  await page.locator('[data-daylio]').click();
  const chooser = page.waitForEvent('filechooser');
  await pressCalmly(page.locator('[data-pick-daylio]'));
  await (await chooser).setFiles({ name: 'backup.daylio', mimeType: '', buffer });
  await pressCalmly(page.locator('[data-sheet] .btn-primary'));
  await expect(page.locator('[data-sheet]')).toHaveCount(0, { timeout: 60_000 });
};

const readPaper = async (page: Page) => {
  const file = await page.pdf({ format: 'A4', preferCSSPageSize: true });
  const pdf = await getDocument({ data: new Uint8Array(file), verbosity: 0 }).promise;
  const paper = { text: '', photos: 0 };
  for (let number = 1; number <= pdf.numPages; number += 1) {
    const sheet = await pdf.getPage(number);
    const { items } = await sheet.getTextContent();
    paper.text += items.map((item) => ('str' in item ? item.str : '')).join('');
    const { fnArray } = await sheet.getOperatorList();
    paper.photos += fnArray.filter((operation) => operation === OPS.paintImageXObject).length;
  }
  return paper;
};

test('a book of sixty entries comes out of the printer whole, and without the app around it', async ({
  page,
}) => {
  await setUpJournal(page);
  await bringDiary(page);

  await openPath(page, '/wrapped/month');
  await expect(page.locator('[data-wrapped-title]')).toBeVisible();
  await expectAccessible(page, 'review of a month');

  await openPath(page, '/settings/journal-book');
  await expect(page.locator('[data-book-summary]')).toContainText('60 entries, 6 photos');
  await expectAccessible(page, 'journal book');
  await page.evaluate(() => {
    window.print = () => (document.documentElement.dataset.printed = '');
  });
  await page.locator('[data-book-print]').click();
  await expect(page.locator('[data-printed]')).toBeAttached();

  const paper = await readPaper(page);
  expect(paper.text.match(/Page \d+;/g)).toHaveLength(ENTRIES);
  expect(paper.photos).toBe(PHOTOS);
  for (const absent of ['Look back', 'Settings', 'What goes in', 'Preview']) {
    expect(paper.text).not.toContain(absent);
  }
});
