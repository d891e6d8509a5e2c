/** The add button begins an entry from anywhere: in one gesture, by keyboard, and the first one, too. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { pressCalmly, setUpJournal, tabTo, waitForCalm } from '../person.ts';
import type { Locator, Page } from '@playwright/test';

test.use({ screensMove: true });

/**
 * The button stands in one of two places, so both are looked up and only the visible one is kept.
 * A locator that matched two elements would fail at the first press.
 */
const addButton = (page: Page) =>
  page.locator('[data-nav-fab], [data-rail-add]').filter({ visible: true });
const face = (page: Page, mood: number) => page.locator(`[data-fan-target="mood-${mood}"]`);
/**
 * The callers poll this, because the choice may be marked a moment after the address has changed.
 */
const chosenMood = (page: Page) =>
  page.locator('[data-first-step-moods] [aria-checked="true"]').getAttribute('data-mood');

/** As a practised hand does it, without waiting for the fan to stand. */
const dragTo = async (page: Page, target: Locator, isTouch: boolean) => {
  // Gives the middle in viewport coordinates, which both mouse and touch events take: x 10 and
  // width 40 give 30. An element without a box yields null, so it has to be rendered by then.
  const centre = async (element: Locator) => {
    const { x, y, width, height } = (await element.boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  const from = await centre(addButton(page));
  if (!isTouch) {
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    // The face is measured only now, since it is the press on the button that brings up the fan.
    // Measured earlier, there would be nothing to aim at.
    const to = await centre(target);
    // Three steps send moves in between, so the page sees a drag and not one jump.
    await page.mouse.move(to.x, to.y, { steps: 3 });
    await page.mouse.up();
    return;
  }
  // Playwright's own touchscreen can only tap, so the drag is sent through the DevTools protocol,
  // which needs Chromium.
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: (typeof from)[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', from);
  await touch('touchMove', await centre(target));
  // A touch end carries no points: the protocol wants the list empty once the finger is lifted.
  await touch('touchEnd');
};

test('a press that goes on to a face begins an entry with that mood', async ({
  page,
  hasTouch,
}) => {
  await setUpJournal(page);
  await waitForCalm(addButton(page));
  await dragTo(page, face(page, 4), hasTouch);
  await expect(page).toHaveURL('/entry/new/today');
  await expect.poll(() => chosenMood(page)).toBe('4');
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-toast-kind="saved"]')).toBeVisible();

  await pressCalmly(addButton(page));
  await expect(page.locator('[data-fan]')).toBeVisible();
  // Taken while the fan stands open, so that Back from another page is held to the very address
  // that was left.
  const before = page.url();
  await page.goto('/care/doses');
  await page.goBack();
  await expect(page).toHaveURL(before);
});

test('the first entry can be begun from the empty calendar, by keyboard alone', async ({
  page,
}) => {
  await setUpJournal(page);
  await page.locator('a[href="/calendar"]').filter({ visible: true }).click();
  const newEntry = page.getByRole('button', { name: 'New entry' });
  await pressCalmly(newEntry);
  await expect(page.locator('[data-fan] :focus')).toBeVisible();
  await expectAccessible(page, 'quick add');
  await page.keyboard.press('Escape');
  await expect(newEntry).toBeFocused();
  // Enter goes to whatever has the focus, so it opens the fan again only because Escape gave the
  // focus back to the button.
  await page.keyboard.press('Enter');
  await expect(page.locator('[data-fan] :focus')).toBeVisible();
  // Back takes away the fan alone: the calendar's address has to be there still.
  await page.goBack();
  await expect(page.locator('[data-fan]')).toHaveCount(0);
  await expect(page).toHaveURL('/calendar');

  await tabTo(page, '[data-nav-fab], [data-rail-add]');
  await page.keyboard.press('Enter');
  // The fan is walked with Tab as well, so a face has to be reachable without a pointer.
  await tabTo(page, '[data-fan-target="mood-2"]');
  await page.keyboard.press('Enter');
  await expect.poll(() => chosenMood(page)).toBe('2');
  await expect(page.locator('[data-fan]')).toHaveCount(0);
});
