/** Screens move into each other; whatever interrupts them, the person ends where they wanted to be. */
import type { Page } from '@playwright/test';
import { expect, test } from '../journey.ts';
import {
  expectOpenJournal,
  leaveApp,
  openPath,
  returnToApp,
  setUpJournal,
  typePin,
} from '../person.ts';

/** Moving screens are what this is about, at every width. */
test.use({ contextOptions: { reducedMotion: 'no-preference' } });

/** Remembers each way in which screens were moved. */
const watchMotions = (page: Page) =>
  page.evaluate(() => {
    const motions: string[] = [];
    const root = document.documentElement;
    new MutationObserver(() => {
      if (root.dataset.nav && root.dataset.nav !== motions.at(-1)) motions.push(root.dataset.nav);
    }).observe(root, { attributeFilter: ['data-nav'] });
    Object.assign(window, { motions });
  });
const motions = (page: Page) => page.evaluate<string[]>('motions');

const tab = (page: Page, path: string) =>
  page.locator(`:is([data-app-nav], [data-app-rail]) a[href="${path}"]`).filter({ visible: true });

const logMood = async (page: Page) => {
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-home-log]')).toBeVisible();
};

test('tabs and entries move into each other, and a quick hand is never too early', async ({
  page,
  hasTouch,
}) => {
  const tapAt = ({
    x,
    y,
    width,
    height,
  }: {
    x: number;
    y: number;
    width: number;
    height: number;
  }) => {
    const place = [x + width / 2, y + height / 2] as const;
    return hasTouch ? page.touchscreen.tap(...place) : page.mouse.click(...place);
  };
  await setUpJournal(page);
  await logMood(page);
  await watchMotions(page);
  await tab(page, '/calendar').click();
  await page.locator('[data-entry-card]').click();
  await expect(page.locator('textarea')).toBeVisible();
  await page.goBack();
  await expect(page.locator('[data-calendar-month]')).toBeVisible();
  expect(await motions(page)).toEqual(['fade-through', 'container']);

  // Each tap comes while the screens of the last one still move.
  const more = await tab(page, '/more').boundingBox();
  const today = await tab(page, '/').boundingBox();
  for (const place of [more!, today!, more!]) {
    await tapAt(place);
    await page.waitForTimeout(150);
  }
  await expect(page).toHaveURL('/more');
  await expect(page.locator('[data-screen-title="more"]')).toBeVisible();
  await expect(page.locator('main .screen')).toHaveCount(1);
  await expect(page.locator('html')).not.toHaveAttribute('data-nav');

  // The menu opens by a press that comes while screens change, and stays.
  const add = page.locator('[data-nav-fab], [data-rail-add]').filter({ visible: true });
  const addBox = await add.boundingBox();
  await tapAt(today!);
  await page.waitForTimeout(150);
  await tapAt(addBox!);
  await page.waitForTimeout(500);
  await expect(page.locator('[data-fan]')).toBeVisible();
  // The next tap comes before the browser has taken the closed menu's step out of its history.
  await page.evaluate(() => {
    history.back = () => {
      Reflect.deleteProperty(history, 'back');
      history.back();
      document.querySelector<HTMLElement>('a[href="/calendar"]')!.click();
    };
  });
  await page.keyboard.press('Escape');
  await expect(page.locator('[data-calendar-month]')).toBeVisible();
  await expect(page.locator('[data-fan]')).toHaveCount(0);
  await page.goBack();
  await expect(page.locator('[data-home-log]')).toBeVisible();

  // Back again while rows of the screen still fade out.
  await openPath(page, '/doubt');
  await expect(page.locator('[data-breathing]')).toBeVisible();
  await openPath(page, '/doubt/comfort');
  await page.waitForTimeout(100);
  await page.goBack();
  await expect(page.locator('[data-breathing]')).toBeVisible();
});

test('a scale that is dragged while its screen arrives is set', async ({ page, hasTouch }) => {
  test.skip(!hasTouch, 'only a finger’s drag may be taken for scrolling');
  await setUpJournal(page);
  const slowly = '::view-transition-group(screen) { animation-duration: 5s !important }';
  await page.addStyleTag({ content: slowly });
  await page.locator('[data-home-log] [data-mood="4"]').click();
  const scale = page.locator('[data-slider]').last();
  const { x, y, width, height } = (await scale.boundingBox())!;
  await expect(page.locator('html')).toHaveAttribute('data-nav');

  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...at: number[]) => {
    const touchPoints = at.map((part) => ({ x: x + part * width, y: y + height / 2 }));
    return session.send('Input.dispatchTouchEvent', { type, touchPoints });
  };
  await touch('touchStart', 0.2);
  for (const part of [0.3, 0.4, 0.6, 0.8]) await touch('touchMove', part);
  await touch('touchEnd');
  await expect(scale.locator('input')).toHaveValue('80');
});

test('a lock that comes while the journal opens wins', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await openPath(page, '/calendar');
  await leaveApp(page);
  await expect(page.locator('[data-applock]')).toBeVisible();
  await returnToApp(page);

  await page.evaluate(() => {
    const root = document.documentElement;
    const leave = () => {
      if (root.dataset.nav !== 'open' || !document.querySelector('[data-calendar-month]')) return;
      observer.disconnect();
      Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
      Object.assign(window, { hasLeft: true });
    };
    const observer = new MutationObserver(leave);
    observer.observe(root, { attributes: true, childList: true, subtree: true });
  });
  await typePin(page);
  await expect.poll(() => page.evaluate('window.hasLeft')).toBe(true);
  await expect(page.locator('[data-applock]')).toBeVisible();
  await expect(page.locator('[data-calendar-month]')).toHaveCount(0);
  await expect(page.locator('html')).not.toHaveAttribute('data-nav');

  await returnToApp(page);
  await typePin(page);
  await expectOpenJournal(page);
  await expect(page.locator('[data-calendar-month]')).toBeVisible();
});

test.describe('inside the phone shell', () => {
  test.use({ insidePhone: true });

  test('a tab is kept as it was left, until the journal locks', async ({ page }) => {
    const doors = page.locator('[data-retained-door]');
    const mark = () =>
      page.evaluate(() => {
        document.querySelector<HTMLElement>('[data-home-log]')!.dataset.marked = '';
      });
    const marked = page.locator('[data-home-log][data-marked]');

    await setUpJournal(page);
    await expect(async () => {
      await tab(page, '/calendar').click();
      await tab(page, '/').click();
      await expect(doors).toHaveCount(2, { timeout: 2000 });
    }).toPass();
    await mark();
    await tab(page, '/more').click();
    await expect(marked).toBeHidden();
    await openPath(page, '/settings');
    await expect(page.locator('[data-retained-active]')).toHaveCount(0);
    await tab(page, '/').click();
    await expect(marked).toBeVisible();

    await openPath(page, '/settings/access-mode');
    await page.locator('[data-lock-after-choice="immediately"]').click();
    await openPath(page, '/');
    await page.evaluate('__lockOnLeaveFromNative()');
    await expect(page.locator('[data-applock]')).toBeVisible();
    await expect(doors).toHaveCount(0);
    await typePin(page);
    await expect(page.locator('[data-home-log]')).toBeVisible();
    await expect(marked).toHaveCount(0);
  });
});
