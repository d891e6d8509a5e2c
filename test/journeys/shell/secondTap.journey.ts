/** Who taps twice gets what one tap gives, also where something else has come under the finger. */
import { LONG_CALM_MS } from '../../../src/lib/shell/calm.ts';
import { expect, test } from '../journey.ts';
import {
  expectOpenJournal,
  openPath,
  pressCalmly,
  setUpJournal,
  typePin,
  waitForCalm,
  waitForRest,
} from '../person.ts';
import type { Locator, Page } from '@playwright/test';

/** Moving screens are what this is about, at every width. */
test.use({ contextOptions: { reducedMotion: 'no-preference' } });

test.use({ viewport: { width: 360, height: 640 } });

/** The second tap bears the wanted time after the first one, however slow the machine is. */
const tapTwice = async (target: Locator, newcomer: Locator, isTouch: boolean, wait = 0.2) => {
  const page = target.page();
  await waitForCalm(target);
  const box = (await target.boundingBox())!;
  const place = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const session = await page.context().newCDPSession(page);
  const tap = async (timestamp: number) => {
    if (isTouch) {
      const touchPoints = [place];
      await session.send('Input.dispatchTouchEvent', {
        type: 'touchStart',
        touchPoints,
        timestamp,
      });
      await session.send('Input.dispatchTouchEvent', {
        type: 'touchEnd',
        touchPoints: [],
        timestamp,
      });
    } else {
      const press = { ...place, button: 'left', clickCount: 1, timestamp } as const;
      await session.send('Input.dispatchMouseEvent', { ...press, type: 'mousePressed' });
      await session.send('Input.dispatchMouseEvent', { ...press, type: 'mouseReleased' });
    }
  };
  const start = Date.now() / 1000;
  await tap(start);
  // Even a trial click presses, and would count as a press in between.
  await expect(newcomer).toBeInViewport();
  await waitForRest(page);
  // A tap may not bear a time that is still to come.
  await page.waitForTimeout(Math.max(0, (start + wait) * 1000 - Date.now()));
  await tap(start + wait);
  // The next press counts again.
  await page.waitForTimeout(LONG_CALM_MS);
};

/** Controls that act only once are safe from slow double taps, too. */
const SLOWLY = 0.5;

const sliders = (page: Page) => page.locator('[data-slider]');

test('a double tap erases, saves and changes nothing', async ({ page, hasTouch }) => {
  await setUpJournal(page);
  await page.reload();
  // However slow the machine is, the second tap comes before the eraser can be reached.
  const early = '[data-erases-all] { animation-play-state: paused !important }';
  await page.addStyleTag({ content: `:root { font-size: 130% !important } ${early}` });
  const eraser = page.locator('[data-confirm-reset]');
  await tapTwice(page.locator('[data-forgot-passphrase]'), eraser, hasTouch, 0.9);
  await expect(eraser).toBeEnabled();
  await page.keyboard.press('Escape');
  await expect(eraser).toHaveCount(0);
  // Nor does a key that is still held.
  await page.locator('[data-forgot-passphrase]').press('Enter');
  await expect(page.locator('[data-sheet-focus]')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(eraser).toHaveCount(0);
  await typePin(page);
  await expectOpenJournal(page);

  const face = page.locator('[data-home-log] [data-mood="3"]');
  await tapTwice(face, sliders(page).first(), hasTouch);
  await expect(page.locator('[data-first-step-moods] [data-mood="3"]')).toBeChecked();
  await expect(page.locator('[data-slider]:not(.is-unset)')).toHaveCount(0);

  const better = page.locator('[data-first-step-moods] [data-mood="4"]');
  await tapTwice(better, better, hasTouch);
  await expect(better).toBeChecked();

  const goOn = page.locator('[data-entry-continue]');
  await pressCalmly(goOn);
  await expect(page.locator('[data-entry-step="marks"]')).toBeVisible();
  await pressCalmly(goOn);
  await expect(page.locator('[data-entry-step="body"]')).toBeVisible();
  // The button that saves has taken the place of the pressed one.
  await tapTwice(goOn, page.locator('textarea'), hasTouch, SLOWLY);
  await page.locator('textarea').fill('Told Zosia today');

  await pressCalmly(page.locator('[data-section-chip="voice"]'));
  const recording = page.locator('[data-record="running"]');
  await tapTwice(page.locator('[data-record]'), recording, hasTouch, SLOWLY);
  await expect(recording).toBeVisible();
  await pressCalmly(recording);
  await pressCalmly(page.locator('[data-save]'));

  await page.locator('a[href="/calendar"]').filter({ visible: true }).click();
  await tapTwice(page.locator('[data-entry-card]'), page.locator('[data-save-moods]'), hasTouch);
  await expect(page.locator('[data-save-moods] [data-mood="4"]')).toBeChecked();
  await expect(page.locator('textarea')).toHaveValue('Told Zosia today');
});

test('nor does it press what the next screen has in that place', async ({ page, hasTouch }) => {
  await setUpJournal(page);
  await openPath(page, '/more');
  const letters = page.locator('main a[href="/transition/letters"]');
  const write = page.locator('[data-notice-action]');
  await tapTwice(letters, write, hasTouch);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await pressCalmly(write);
  await expect(page.getByRole('dialog')).toBeVisible();

  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await openPath(page, '/settings/access-mode');
  const pinPad = page.locator('[data-pin-pad]');
  await tapTwice(page.locator('[data-list-row="change-pin"]'), pinPad, hasTouch);
  await expect(pinPad).toBeVisible();
});
