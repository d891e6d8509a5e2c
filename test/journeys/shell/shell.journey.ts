import type { Page } from '@playwright/test';
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';

test.use({ screensMove: true });

const pathOf = (page: Page) => new URL(page.url()).pathname;
const tab = (page: Page, path: string) =>
  page.locator(`a[href="${path}"]`).filter({ visible: true }).first();
const openTab = (page: Page, path: string) => tab(page, path).click();
const countLoads = (page: Page) => {
  const loads = { count: 0 };
  page.on('load', () => (loads.count += 1));
  return loads;
};

test('Back closes a sheet, then leaves the screen, with no step that does nothing', async ({
  page,
}) => {
  await setUpJournal(page);
  await openTab(page, '/calendar');
  const sheet = page.getByRole('dialog');
  for (let round = 0; round < 2; round += 1) {
    await page.locator('[data-calendar-month]').click();
    await expect(sheet).toBeVisible();
    await page.goBack();
    await expect(sheet).toBeHidden();
    expect(pathOf(page)).toBe('/calendar');
  }
  await page.locator('[data-calendar-month]').click();
  await page.keyboard.press('Escape');
  await expect(sheet).toBeHidden();

  await page.goBack();
  await expect(page).toHaveURL('/');
  await expectOpenJournal(page);
});

test('Back finds the place in a long screen again, and its tab leads to the top', async ({
  page,
}) => {
  await setUpJournal(page);
  await page.setViewportSize({ width: page.viewportSize()!.width, height: 320 });
  await openTab(page, '/settings');
  const region = page.locator('[data-app-scroll-region]');
  const offset = () => region.evaluate(({ scrollTop }) => Math.round(scrollTop));
  const scrollTo = (top: number) => region.evaluate((element, to) => element.scrollTo(0, to), top);
  await expect(page.locator('[data-segment="pl"]')).toBeAttached();
  await scrollTo(150);
  // A click with the mouse would scroll first.
  await page.locator('a[href="/settings/security"]').dispatchEvent('click');
  await expect(page).toHaveURL('/settings/security');
  await expect.poll(offset).toBe(0);
  await page.goBack();
  await expect.poll(offset).toBe(150);

  await openTab(page, '/calendar');
  await expect.poll(offset).toBe(0);
  await scrollTo(60);
  await pressCalmly(tab(page, '/calendar'));
  await expect.poll(offset).toBe(0);
});

test('an address without a screen says so, and leaves the journal open', async ({ page }) => {
  await setUpJournal(page);
  const loads = countLoads(page);
  await openPath(page, '/no/such-screen');
  await expect(page.locator('[data-error-screen="not-found"]')).toBeVisible();
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
  // The heading speaks for the screen; nothing else reads the page's title aloud.
  const speaking = page.locator('[aria-live]').filter({ hasText: 'tavelind', visible: true });
  await expect(speaking).toHaveCount(0);
  await expectAccessible(page, 'an unknown address');

  await page.locator('[data-error-home]').click();
  await expect(page.locator('[data-error-screen]')).toHaveCount(0);
  await expectOpenJournal(page);
  expect(loads.count).toBe(0);
});

test('a screen that fails leaves the place where it did, and no word of the journal', async ({
  page,
}) => {
  await setUpJournal(page);
  const expectRecord = async () => {
    await expect(page.locator('[data-error-screen="failed"]')).toBeVisible();
    const readRecord = () => page.evaluate(() => localStorage.getItem('tavelind-last-crash'));
    await expect.poll(readRecord).toMatch(/"frames":\["[\w./-]+\.js:\d+:\d+"/);
    expect(await readRecord()).not.toContain('Zosia');
    await page.evaluate(() => localStorage.removeItem('tavelind-last-crash'));
  };

  // While it is drawn.
  await page.evaluate(() => {
    Object.defineProperty(Intl.DateTimeFormat.prototype, 'format', {
      get() {
        throw new Error('Told Zosia');
      },
      configurable: true,
    });
  });
  await openPath(page, '/calendar');
  await expectRecord();

  // While it loads.
  await page.route('**/nodes/*.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'throw new Error("Told Zosia");' }),
  );
  await openPath(page, '/settings');
  await expectRecord();
});

test('another language comes with one reload, and stays with the journal', async ({ page }) => {
  await setUpJournal(page);
  await page.goto('/settings/reminders');
  await typePin(page);
  await expect(page).toHaveURL('/settings');

  const loads = countLoads(page);
  await page.locator('[data-segment="pl"]').click();
  await expect(page.locator('html')).toHaveAttribute('lang', 'pl');
  await typePin(page);
  await expect(page.getByRole('heading', { level: 1, name: 'Ustawienia' })).toBeVisible();
  await expect(page.locator('[data-segment="pl"]')).toHaveAttribute('aria-checked', 'true');
  expect(loads.count).toBe(1);
  await expectAccessible(page, 'the settings');

  // The device has forgotten the language; the journal hasn't.
  await page.evaluate(() => localStorage.removeItem('interface-locale'));
  await page.reload();
  await expect(page.locator('html')).toHaveAttribute('lang', 'en');
  await typePin(page);
  await expect(page.locator('html')).toHaveAttribute('lang', 'pl');
});

test('what was chosen before there is a journal is kept in it', async ({ page }) => {
  await page.goto('/');
  await page.evaluate(() => {
    localStorage.setItem('setup-language', 'pl');
    localStorage.setItem('interface-locale', 'pl');
  });
  await setUpJournal(page);
  await openTab(page, '/settings');
  await expect(page.locator('[data-segment="pl"]')).toHaveAttribute('aria-checked', 'true');
  expect(await page.evaluate(() => localStorage.getItem('setup-language'))).toBeNull();
});
