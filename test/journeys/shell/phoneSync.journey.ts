/** Inside the phone shell: what the phone collected comes into the app, and its Back leads through it. */
import type { Page } from '@playwright/test';
import { expect, test } from '../journey.ts';
import { keepMessages, openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';
import { callsOnPhone, leaveOnPhone, pressBack } from '../phone.ts';

test.use({ insidePhone: true });

/**
 * Counts the calls since the record began, so a test compares totals and not single presses.
 */
const minimized = async (page: Page) => (await callsOnPhone(page, 'App.minimizeApp')).length;

test('what was tapped on notifications waits for the unlock, and Back leads out of it step by step', async ({
  page,
}) => {
  await keepMessages(page);
  await setUpJournal(page);
  // The app must have reached the phone once before anything is left there for it.
  await expect
    .poll(async () => (await callsOnPhone(page, 'Reminders.sync')).length)
    .toBeGreaterThan(0);
  // No regimen was set up, so the dose can't be assigned to one. The notice below says so, and
  // shows that the tap was not lost.
  const taken = { id: 'tap', reminderId: 'gone', drug: 'Estradiol', action: 'taken' };
  await leaveOnPhone(page, 'dose-actions', [{ ...taken, postedAt: Date.now(), at: Date.now() }]);
  await leaveOnPhone(page, 'launch-route', '/entry/new/today?seedMood=4');
  // The phone starts the app anew.
  await page.reload();
  await typePin(page);
  const notice = page.locator('[data-toast-kind="dose-reminder-no-regimen"]');
  await expect(notice).toBeVisible({ timeout: 30_000 });
  /** The one before may still be on its way out. */
  const step = (name: string) => page.locator(`[data-entry-step="${name}"]:not([inert])`);
  // The mood comes from `seedMood=4` in the route, which had to wait behind the lock screen.
  await expect(step('today').locator('[data-mood="4"]')).toBeChecked();

  await pressCalmly(page.locator('[data-entry-continue]'));
  await expect(step('marks')).toBeVisible();
  // The first Back returns to the step before, the second leaves the entry.
  await pressBack(page);
  await expect(step('today')).toBeVisible();
  await pressBack(page);
  await page.waitForURL('/');
});

test('Back on the first screen and on a lock screen only puts the app away', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/calendar');
  await pressBack(page);
  await page.waitForURL('/');
  await pressBack(page);
  await expect.poll(() => minimized(page)).toBe(1);

  await openPath(page, '/calendar');
  await page.reload();
  await expect(page.locator('[data-key="1"]')).toBeVisible();
  // The lock screen can be visible before it listens for Back, so the press is repeated until one
  // counts. More than one may count, hence no exact number.
  await expect(async () => {
    await pressBack(page);
    expect(await minimized(page)).toBeGreaterThan(0);
  }).toPass();
  // Behind the lock nothing may have moved: Back must not change the address.
  await expect(page).toHaveURL('/calendar');
});

test('a tapped notification leads on at once, also at the lock screen, and Back to what was written', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await openPath(page, '/entry/new/today?open=photos');
  await page.locator('textarea').fill('half a thought');
  // The words were never saved. Back has to bring them back from the unfinished entry.
  const returnToWords = async () => {
    await page.waitForURL('/settings/reminders');
    await pressBack(page);
    await expect(page.locator('textarea')).toHaveValue('half a thought');
  };
  await leaveOnPhone(page, 'launch-route', '/settings/reminders');
  await page.evaluate('__launchRouteFromNative()');
  await returnToWords();

  await page.evaluate('__lockOnLeaveFromNative(false, performance.now())');
  await expect(page.locator('[data-key="1"]')).toBeVisible();
  // This time the app is not told about the route. It must find it by itself after the unlock.
  await leaveOnPhone(page, 'launch-route', '/settings/reminders');
  await typePin(page);
  await returnToWords();
});

test('photos that are shared while somebody writes wait until the entry is saved', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/entry/new/today?open=photos&seedMood=4');
  await page.locator('textarea').fill('half a thought');
  // The function is declared further down, which works because a test runs after the whole module
  // has been read. It is sent to the page as text, so it can't use anything declared outside it.
  await page.evaluate(sharePhoto);
  await page.evaluate('__launchRouteFromNative()');
  // The shared photo would lead away from the entry. Whoever stays gets to it after finishing.
  await pressCalmly(page.locator('[data-keep-editing]'));
  await pressCalmly(page.locator('[data-entry-finish]'));
  await page.waitForURL('/media/photos');
  await expect(page.locator('[data-photos-add-day-save]')).toBeVisible();
});

/** Draws in the page, since the driver can't hand a picture to it. */
const sharePhoto = async () => {
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext('2d')!.fillRect(0, 0, 40, 30);
  const photo = await canvas.convertToBlob({ type: 'image/jpeg' });
  await new Promise<void>((resolve) => {
    // Opened without a version, the database keeps the one it has. It must already exist with its
    // store `values`; a new one would be empty, and the transaction would fail.
    const opening = indexedDB.open('emulated-phone');
    opening.onsuccess = () => {
      const memory = opening.result.transaction('values', 'readwrite');
      memory.objectStore('values').put([photo], 'shared-files');
      // The photo counts as stored when the transaction completes, not when `put` is called. The
      // test may ask the app to look for it only then.
      memory.oncomplete = () => resolve(opening.result.close());
    };
  });
};
