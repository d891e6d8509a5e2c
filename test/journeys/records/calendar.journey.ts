/*
 * Records two moods for the same day and checks how the month grid sums them up after each. The
 * first entry is made on the home screen, the second from the day's own page, and both go through
 * the same two helpers. The steps build on each other: the count of two and the range hold only
 * because the first entry is still there.
 */
import { expect, test } from '../journey.ts';
import { pressCalmly, setUpJournal } from '../person.ts';
import type { Page } from '@playwright/test';

const chooseMood = (page: Page, mood: number) => pressCalmly(page.locator(`[data-mood="${mood}"]`));
const save = (page: Page) => page.locator('[data-save]').click();

test('a day that went from bad to good is found again in the calendar', async ({ page }) => {
  await setUpJournal(page);
  await chooseMood(page, 2);
  await save(page);
  await expect(page.locator('[data-home-log]')).toBeVisible();

  await page.locator('a[href="/calendar"]').filter({ visible: true }).click();
  await page.getByRole('button', { name: 'Show month' }).click();
  // A locator is looked up anew at each use, so this one also serves after the month has been
  // closed and shown again.
  const today = page.locator('[data-cal-month-state="grid"] .is-today').getByRole('link');
  // The name has to end after the count, as a single entry has no range.
  await expect(today).toHaveAccessibleName(/, 1 entry$/);
  await today.click();

  await page.getByRole('button', { name: 'Add another entry for this day' }).click();
  await chooseMood(page, 4);
  await save(page);
  await expect(page.getByRole('heading', { name: '2 entries this day' })).toBeVisible();

  await page.locator('[data-screen-back]').click();
  await page.getByRole('button', { name: 'Show month' }).click();
  // The moods 2 and 4 give the range from 2.0 to 4.0.
  await expect(today).toHaveAccessibleName(/, 2 entries, from 2\.0 to 4\.0$/);
  await expect(page.locator('[data-entry-card]')).toHaveCount(2);
});
