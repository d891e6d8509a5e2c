/** The wear timer goes on while the app is closed, wherever it was started. */
import { expect, test } from '../journey.ts';
import { expectAccessible } from '../accessibility.ts';
import { openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';
import { callsOnPhone } from '../phone.ts';
import type { Page } from '@playwright/test';

test.use({ insidePhone: true });

/** Whether the phone would ring for something that is worn. */
const isPhoneSetToRing = async (page: Page) =>
  JSON.stringify((await callsOnPhone(page, 'Reminders.sync')).at(-1) ?? '').includes('Binder');

test('a session outlives a reload, and is stopped with its reminder', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/body/wear');
  await page.locator('[data-notice="wear-empty"] [data-notice-action]').click();
  await page.getByRole('switch', { name: 'Remind me' }).click();
  // The reminder is two hours away, so it can't come due while the journey runs.
  await page.getByLabel('Hours after starting').fill('2');
  await expectAccessible(page, 'a new wear session');
  await page.locator('[data-start-wear-session]').click();
  const running = page.locator('[data-wear-running]');
  await expect(running).toContainText('Binding now');
  // Only the latest list sent to the phone counts, and no list at all reads as false. It is polled
  // because the list may be sent after the screen has changed.
  await expect.poll(() => isPhoneSetToRing(page)).toBe(true);

  await page.reload();
  await typePin(page);
  // The session has to be found running after the PIN, with nothing pressed to start it again.
  await expect(running).toContainText('Binding now');
  await expectAccessible(page, 'the wear log');
  await page.locator('[data-wear-stop]').click();
  // Less than a minute has passed, so the length is told as zero hours and zero minutes.
  await expect(page.locator('[data-wear-session]')).toContainText('Binder · 0h 0m');
  // The list sent last must no longer name the binder, or the phone would still ring for a session
  // that is over.
  await expect.poll(() => isPhoneSetToRing(page)).toBe(false);

  await page.locator('[data-nav-fab], [data-rail-add]').filter({ visible: true }).click();
  // Chosen from the fan, a session starts at once, without the form.
  await pressCalmly(page.locator('[data-fan-target="wear"]'));
  await expect(running).toContainText('Binding now');
});
