/** What a person does again and again in a journey. */
import { expect, type Page } from '@playwright/test';

export const PIN = '1234';

export const typePin = async (page: Page, pin = PIN) => {
  for (const digit of pin) await page.locator(`[data-key="${digit}"]`).click();
};

/** The navigation shows exactly while the journal is open. */
export const expectOpenJournal = (page: Page) =>
  expect(page.locator('[data-app-rail], [data-app-nav]').filter({ visible: true })).toBeVisible({
    timeout: 20_000,
  });

/** From the first start to Today. */
export const setUpJournal = async (page: Page, pin = PIN) => {
  await page.goto('/');
  await page.locator('[data-list-row="pin"]').click();
  await page.locator('[data-access-continue]').click();
  await typePin(page, pin);
  await expect(page.getByRole('heading', { level: 2 })).toHaveText(/once more|jeszcze raz/);
  await typePin(page, pin);
  await expectOpenJournal(page);
};
