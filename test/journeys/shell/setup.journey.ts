/** The first start: every question in turn, and a journal that comes back from a backup. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../accessibility.ts';
import { BACKUP_PASSWORD, exportBackup, pickBackup } from '../backups.ts';
import { DISGUISE_MARK } from '../../../src/phone-shell/marks.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';
import { callsOnPhone } from '../phone.ts';

test.use({ screensMove: true });

const expectStep = (page: Page, step: string) =>
  expect(page.locator('[data-setup-step]')).toHaveAttribute('data-setup-step', step);

const goOn = async (page: Page, to: string) => {
  await pressCalmly(page.locator('[data-next]'));
  await expectStep(page, to);
};

const choosePin = async (page: Page) => {
  await page.locator('[data-list-row="pin"]').click();
  await page.locator('[data-access-continue]').click();
  await typePin(page);
  await expect(page.getByRole('heading', { level: 2 })).toHaveText(/once more|jeszcze raz/);
  await typePin(page);
  await expect(page.locator('[data-lock-after]')).toBeVisible({ timeout: 30_000 });
};

test('all questions lead to a journal that keeps the answers', async ({ page }) => {
  await page.goto('/');
  await goOn(page, 'name');
  await page.locator('#ob-name').fill('Maja');
  await page.keyboard.press('Enter');
  await expectStep(page, 'flag');
  await page.locator('[data-palette-pick="lesbian"]').click();
  await expect(page.locator('html')).toHaveAttribute('data-palette', 'lesbian');
  await page.goBack();
  await expectStep(page, 'name');
  await expect(page.locator('#ob-name')).toHaveValue('Maja');
  await goOn(page, 'flag');
  await goOn(page, 'scales');
  await page.locator('[data-list-row="scale-agender_gendered"]').click();
  await goOn(page, 'features');
  await page.locator('[data-feature-module="care"]').click();
  await expectAccessible(page, 'features');
  await goOn(page, 'lock');
  await page.goBack();
  await expect(page.getByText('Pick how your journal opens to continue.').last()).toBeVisible();
  const size = page.viewportSize()!;
  await page.setViewportSize({ width: 320, height: 420 });
  await page.locator('[data-list-row="passphrase"]').click();
  await expect(page.getByRole('heading', { name: 'Passphrase', level: 1 })).toBeInViewport({
    ratio: 1,
  });
  await page.locator('[data-access-back]').click();
  await page.setViewportSize(size);
  await choosePin(page);
  await page.locator('[data-lock-after-choice="five-minutes"]').click();
  await goOn(page, 'permissions');
  await goOn(page, 'disguise');
  await goOn(page, 'done');
  await expect(page.getByRole('heading', { name: 'You’re all set, Maja' })).toBeVisible();
  await pressCalmly(page.locator('[data-finish]'));
  await expectOpenJournal(page);
  await expect(page).toHaveURL('/');
  await expect(page.getByText('Hi Maja')).toBeVisible();

  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
  await expect(page.locator('html')).toHaveAttribute('data-palette', 'lesbian');
  await openPath(page, '/settings');
  await expect(page.locator('[data-list-row="security"]')).toContainText('5 minutes');
  await openPath(page, '/more');
  await expect(page.locator('[data-list-row="appointments"]')).toBeVisible();
  await expect(page.locator('[data-list-row="care"], [data-list-row="wear"]')).toHaveCount(0);
});

test.describe('inside the phone', () => {
  test.use({ insidePhone: true });

  test('a setup that the phone has ended goes on, and only its end changes the launcher', async ({
    page,
  }) => {
    await page.goto('/');
    await goOn(page, 'name');
    await page.locator('#ob-name').fill('Maja');
    await goOn(page, 'flag');
    await page.locator('[data-palette-pick="lesbian"]').click();
    await pressCalmly(page.locator('[data-leave-setup]'));
    await choosePin(page);
    await goOn(page, 'permissions');
    const launcher = () => callsOnPhone(page, 'Disguise.setLauncherIdentity');
    expect(await launcher()).toEqual([]);

    await page.goto('/');
    await typePin(page);
    await expectStep(page, 'permissions');
    await goOn(page, 'disguise');
    await goOn(page, 'done');
    await expect(page.getByRole('heading', { name: 'You’re all set, Maja' })).toBeVisible();
    expect(await launcher()).toEqual([]);
    await pressCalmly(page.locator('[data-finish]'));
    await expectOpenJournal(page);
    await expect.poll(launcher).toEqual([expect.objectContaining({ palette: 'lesbian' })]);
  });

  test('a phone that is still disguised shows no other name until the setup takes it off', async ({
    page,
  }) => {
    await page.addInitScript((mark) => localStorage.setItem(mark, 'true'), DISGUISE_MARK);
    await page.goto('/');
    await expect(page.getByText('Notes gives your feelings time and context.')).toBeVisible();
    await pressCalmly(page.locator('[data-leave-setup]'));
    await choosePin(page);
    await expect(page).toHaveTitle('Notes');
    await goOn(page, 'permissions');
    await goOn(page, 'disguise');
    await pressCalmly(page.getByRole('switch', { name: 'Disguise app' }));
    await goOn(page, 'done');
    await expect(page).toHaveTitle('Notes');
    await pressCalmly(page.locator('[data-finish]'));
    await expectOpenJournal(page);
    await expect(page).toHaveTitle('tavelind');
    const launcher = () => callsOnPhone(page, 'Disguise.setLauncherIdentity');
    await expect.poll(launcher).toEqual([expect.objectContaining({ disguised: false })]);
  });
});

test('a backup comes back on another device, also in its own language', async ({
  page,
  browser,
  baseURL,
}) => {
  await setUpJournal(page);
  await openPath(page, '/settings');
  await page.locator('[data-segmented="language"] [data-segment="en"]').click();
  await page.locator('[data-segmented="theme"] [data-segment="dark"]').click();
  await openPath(page, '/');
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expect(page.getByText('1 entry since')).toBeVisible();
  const { bytes } = await exportBackup(page);

  const device = await browser.newContext({ baseURL, locale: 'pl-PL' });
  const other = await device.newPage();
  await other.goto('/');
  await other.locator('[data-restore-start]').click();
  await expectStep(other, 'restore');
  await pickBackup(other, other.locator('[data-restore-pick]'), bytes);
  await other.locator('#ob-restore-pass').fill(BACKUP_PASSWORD);
  await pressCalmly(other.locator('[data-restore-check]'));
  await expectStep(other, 'lock');
  await choosePin(other);
  await other.locator('[data-leave-setup]').click();

  await expect(other.locator('html')).toHaveAttribute('lang', 'en', { timeout: 30_000 });
  await typePin(other);
  await expectOpenJournal(other);
  await expect(other).toHaveURL('/');
  await expect(other.getByText('1 entry since')).toBeVisible();
  await expect(other.locator('html')).toHaveAttribute('data-theme', 'dark');
  await device.close();
});
