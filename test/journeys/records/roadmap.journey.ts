/** The roadmap by keyboard: a step becomes a milestone, and the legal steps bring their institutions. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressByKeyboard, setUpJournal } from '../person.ts';

test('steps are ticked, and a change of papers is followed', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/more');
  await page.locator('a[href="/transition/roadmap"]').click();
  // Ticking the step doesn't finish it here: an offer to record a milestone comes first, and the
  // status is looked at only after that is confirmed.
  await pressByKeyboard(page, '[data-goal="social-family"] .tick');
  await expect(page.locator('[data-confirm-milestone]')).toBeVisible();
  await expectAccessible(page, 'milestone offer');
  await pressByKeyboard(page, '[data-confirm-milestone]');
  // The sheet has to be gone before the list behind it is used again.
  await expect(page.locator('[data-sheet]')).toHaveCount(0);
  await expect(page.locator('[data-goal="social-family"]')).toHaveAttribute(
    'data-status',
    'checked',
  );

  await page.getByRole('switch', { name: 'Polish legal steps' }).click();
  // The count is retried until exactly eight are there, so the accessibility check that follows
  // sees the whole list and not a half-drawn one.
  await expect(page.locator('[data-institution]')).toHaveCount(8);
  await expectAccessible(page, 'roadmap');
  await page.locator('[data-institution="pl-legal-bank"]').click();
  await pressByKeyboard(page, '[data-record-change]');
  // One recorded change gives one row, so a key press that counted twice would fail here.
  await expect(page.locator('[data-list-row="institution-change"]')).toHaveCount(1);
  await expectAccessible(page, 'institution');
});
