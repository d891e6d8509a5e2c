/*
 * Sets up a journal with a PIN, writes an entry and opens it again from the calendar, with nothing
 * but key presses. Focus is what ties the steps together: `tabTo` and `press` move on from
 * wherever the step before left it. Headings are therefore awaited, some of them with focus,
 * before the next key is sent. The text typed in the entry is what proves at the end that the
 * right one was found.
 */
import { expect, test } from '../journey.ts';
import { expectOpenJournal, PIN, pressByKeyboard as press, tabTo } from '../person.ts';

test('the keyboard alone sets up a journal, writes an entry and finds it again', async ({
  page,
}) => {
  await page.goto('/');
  await press(page, '[data-leave-setup]');
  await expect(page.locator('[data-list-row="pin"]')).toBeVisible();
  // Focus may land on the row or on a control inside it, so both are accepted.
  await press(page, '[data-list-row="pin"], [data-list-row="pin"] *');
  await press(page, '[data-access-continue]');
  await expect(page.getByRole('heading', { name: 'Choose a PIN' })).toBeVisible();
  await page.keyboard.type(PIN);
  // The second PIN must wait for this heading, or its digits could still count towards the first.
  await expect(page.getByRole('heading', { name: 'Type it once more' })).toBeVisible();
  await page.keyboard.type(PIN);
  const lockQuestion = page.getByRole('heading', { name: 'When should your journal lock?' });
  await expect(lockQuestion).toBeFocused({ timeout: 30_000 });
  await press(page, '[data-leave-setup]');
  await expectOpenJournal(page);

  await tabTo(page, '[data-mood]');
  // The two arrows end on mood 3, as is checked below. They move without choosing, so the address
  // is still the first screen; Space then chooses and opens the entry.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowRight');
  await expect(page).toHaveURL('/');
  await page.keyboard.press('Space');
  await expect(page).toHaveURL(/\/entry\/new\/today/);
  await expect(page.locator('[data-mood="3"]')).toHaveAttribute('aria-checked', 'true');

  await tabTo(page, '[role="slider"], input[type="range"]');
  await page.keyboard.press('End');
  await press(page, '[data-entry-continue]');
  // Focus has to move to the new heading. If it were lost with the old step, the next Tab would
  // start from an unforeseen place.
  await expect(page.getByRole('heading', { name: 'What marked it?' })).toBeFocused();
  await page.keyboard.press('Tab');
  await press(page, '[data-entry-continue]');
  await expect(page.getByRole('heading', { name: 'And your body?' })).toBeFocused();
  await press(page, '[data-entry-continue]');
  await tabTo(page, 'textarea');
  await page.keyboard.type('Written without a mouse.');
  await press(page, '[data-save]');
  await expect(page.locator('[data-save]')).toHaveCount(0);

  await press(page, 'a[href="/calendar"]');
  await press(page, '[data-entry-card]');
  await expect(page.locator('textarea')).toHaveValue('Written without a mouse.');
  await press(page, '[data-screen-back]');
  await expect(page).toHaveURL('/calendar');
});
