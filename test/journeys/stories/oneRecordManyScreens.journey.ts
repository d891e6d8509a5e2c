/** What is recorded in one place is known in all others; a hidden area is nowhere, and loses nothing. */
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';
import type { Page } from '@playwright/test';

const SURGERY = 'Spring surgery';
const MILESTONE = 'Spring walk';

const sheetIsGone = (page: Page) => expect(page.locator('[data-sheet]')).toHaveCount(0);
const visible = (page: Page, text: string) =>
  page.locator('main').getByText(text, { exact: true }).filter({ visible: true });

/** The milestone of the same day shows when a screen has read all that it tells. */
const expectSurgeryTold = async (page: Page, times: 0 | 1) => {
  const expectBoth = async (milestone: string, surgery: string) => {
    await expect(visible(page, milestone)).toHaveCount(1);
    await expect(visible(page, surgery)).toHaveCount(times);
  };
  await openPath(page, '/');
  await expectBoth('Milestone', 'Surgery date');
  await openPath(page, '/day/today');
  await expectBoth(MILESTONE, 'Surgery date');
  await openPath(page, '/search');
  await page.getByRole('searchbox').fill('spring');
  await expectBoth(MILESTONE, SURGERY);
  await openPath(page, '/stats');
  const list = page.locator('[data-rail-items] [data-disclosure-toggle]');
  if ((await list.getAttribute('aria-expanded')) === 'false') await list.click();
  await expectBoth(MILESTONE, SURGERY);
  await openPath(page, '/more');
  await expect(page.locator('main a[href="/transition/milestones"]:visible')).toHaveCount(1);
  await expect(page.locator('main a[href="/health/surgery"]:visible')).toHaveCount(times);
};

const toggleSurgery = async (page: Page) => {
  await openPath(page, '/settings');
  await page.locator('[data-list-row="features"]').click();
  await pressCalmly(page.locator('[data-feature-module="surgery"]'));
  await pressCalmly(page.locator('[data-features-close]'));
  await sheetIsGone(page);
};

test('a surgery is told wherever its day is, unless surgeries are hidden', async ({ page }) => {
  // Five screens are looked at three times each.
  test.setTimeout(240_000);
  await setUpJournal(page);
  await openPath(page, '/transition/milestones');
  await page.locator('[data-notice-action]').first().click();
  await pressCalmly(page.getByRole('button', { name: 'Create your own' }));
  await page.locator('[data-milestone-name]').fill(MILESTONE);
  await pressCalmly(page.locator('[data-save-milestone]'));
  await sheetIsGone(page);
  await openPath(page, '/health/surgery');
  await page.locator('[data-notice="surgery-empty"] button').click();
  await page.getByLabel('Procedure', { exact: true }).fill(SURGERY);
  await page.locator('[data-pick-procedure-kind]').click();
  await pressCalmly(page.locator('[data-procedure-kind-option="chest_reconstruction"]'));
  await page.locator('[name="surgery-date"]').click();
  const today = new Date().toLocaleDateString('sv-SE');
  await page.locator('[data-date-picker-entry]').fill(today);
  await page.locator('[data-date-picker-apply]').click();
  await pressCalmly(page.locator('[data-save-procedure]'));
  await sheetIsGone(page);

  await expectSurgeryTold(page, 1);
  await openPath(page, '/health/clinician-summary');
  await expect(page.locator('[data-summary-page]').first()).toContainText(SURGERY);
  await toggleSurgery(page);
  await expectSurgeryTold(page, 0);
  await toggleSurgery(page);
  await expectSurgeryTold(page, 1);
});

test('a dose in an entry stands in the log and moves the stock, and back', async ({ page }) => {
  const expectStock = async (tablets: number) => {
    await openPath(page, '/care');
    const stock = page.locator('[data-list-row="medication-stock"]');
    await expect(stock).toContainText(`${tablets} tablets`);
  };
  await setUpJournal(page);
  await openPath(page, '/care/regimen');
  await page.locator('[data-notice-action]').click();
  await pressCalmly(page.locator('[data-list-row="estradiol_oral"]'));
  await page.getByLabel('Dose', { exact: true }).fill('2');
  await page.getByLabel('Unit').fill('mg');
  await pressCalmly(page.locator('[data-save-regimen]'));
  await sheetIsGone(page);
  await openPath(page, '/care');
  await pressCalmly(page.locator('[data-list-row="medication-stock"]'));
  await pressCalmly(page.locator('[data-add-stock]'));
  await page.getByLabel('Drug', { exact: true }).fill('Estradiol');
  await page.getByLabel('Quantity').fill('30');
  await page.getByLabel('Unit', { exact: true }).fill('tablets');
  await pressCalmly(page.locator('[data-save-stock]'));
  await expect(page.locator('[data-list-row="stock"]')).toBeVisible();
  await expect(page.locator('[data-sheet]')).toHaveCount(1);
  await page.keyboard.press('Escape');
  await sheetIsGone(page);

  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  await pressCalmly(page.locator('[data-entry-continue]'));
  await pressCalmly(page.locator('[data-entry-continue]'));
  await page.locator('[data-log-dose]').click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
  await expectStock(29);

  // The day leads to the dose itself.
  await openPath(page, '/day/today');
  await page.getByRole('link', { name: /Estradiol 2\smg/ }).click();
  const dose = page.locator('[data-list-row="dose"]');
  await pressCalmly(dose);
  await pressCalmly(page.locator('[data-delete-dose]'));
  await pressCalmly(page.locator('[data-confirm-delete-dose]'));
  await expect(dose).toHaveCount(0);
  await expectStock(30);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expectStock(29);
});
