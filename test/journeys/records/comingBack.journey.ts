/** Somebody names a stretch of their life, pauses for weeks, and is greeted once when they return. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, openPath, pressCalmly, setUpJournal, typePin } from '../person.ts';

test('after three weeks the app tells what has waited, once', async ({ page }) => {
  await page.clock.install({ time: new Date('2026-03-04T10:00') });
  await setUpJournal(page);
  await page.locator('[data-mood="5"]').click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-home-log]')).toBeVisible();

  await openPath(page, '/day/today');
  await page.locator('[data-day-era]').click();
  await page.locator('[data-era-name]').fill('After I moved');
  await pressCalmly(page.locator('[data-save-era]'));
  await expect(page.locator('[data-era]')).toContainText('4 Mar 2026, still running');
  // A reload would otherwise offer it again.
  expect(new URL(page.url()).search).toBe('');

  // Today would greet at once.
  await openPath(page, '/settings');
  await page.clock.setSystemTime(new Date('2026-03-25T10:00'));
  await page.goto('/');
  await typePin(page);
  const era = page.locator('[data-coming-back-item="era"]');
  await expect(era).toContainText('After I moved');
  expect(new URL(page.url()).pathname).toBe('/coming-back');
  await expectAccessible(page, 'coming back');
  await page.locator('[data-coming-back-done]').click();
  await expect(page.locator('[data-home-log]')).toBeVisible();

  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
  await expect(page.locator('[data-home-log]')).toBeVisible();
  await openPath(page, '/on-this-day');
  await expectAccessible(page, 'on this day');
  await openPath(page, '/');
  await expect(page.locator('[data-home-log]')).toBeVisible();
  expect(new URL(page.url()).pathname).toBe('/');
});
