/** Finding entries again, and bringing them back. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';
import type { Page } from '@playwright/test';

/**
 * The button's disappearance is the sign that saving is over. Without waiting for it, the next
 * change of screen could come in the middle.
 */
const save = async (page: Page) => {
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
};
/**
 * Leaves an entry for today with mood 4 and no text, saved from the first step.
 */
const logMood = async (page: Page) => {
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  await save(page);
};
/**
 * Both buttons have the same name. The second is looked for inside the dialog, so that it can't be
 * mistaken for the one that opened it.
 */
const removeOpenEntry = async (page: Page) => {
  await page.getByRole('button', { name: 'Delete entry' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete entry' }).click();
};

test('a word leads to its entry and back to what was found; a deleted entry comes back whole', async ({
  page,
  hasTouch,
}) => {
  // Locators are looked up anew at each use, so these two serve the calendar, the search and the
  // day alike.
  const field = page.getByRole('searchbox');
  const cards = page.locator('[data-entry-card]');
  await setUpJournal(page);
  // Two entries are needed: one gets the word, and the other shows that the search leaves
  // something out and that deleting takes only one.
  await logMood(page);
  await logMood(page);
  await openPath(page, '/calendar');
  await cards.first().click();
  await page.locator('textarea').fill('Weekend: Kraków nocą');
  await save(page);

  await page.locator('a[href="/search"]').click();
  // On a phone, the keyboard stays away until the field is tapped.
  await expect(hasTouch ? page.getByRole('heading', { level: 1 }) : field).toBeFocused();
  // Typed in small letters and without the accent, the beginning of a word has to find “Kraków”.
  await field.fill('krak');
  await expect(cards).toHaveCount(1);
  await expectAccessible(page, 'found');
  await page.locator('[data-filter-toggle]').click();
  // The entry found has mood 4, so it stays in the list while the filter is on.
  await pressCalmly(page.locator('[data-filter-mood="4"]'));
  await expectAccessible(page, 'filters');
  await page.keyboard.press('Escape');
  await expect(page.locator('[data-active-filter-chip]')).toHaveCount(1);

  // This works only with a single card: a click on a locator that matches several fails.
  await cards.click();
  await expect(page.locator('textarea')).toHaveValue(/Kraków/);
  await page.goBack();
  // Back has to restore both the word and the filter, and the same holds after the deletion below.
  await expect(field).toHaveValue('krak');
  await expect(page.locator('[data-active-filter-chip]')).toHaveCount(1);
  await pressCalmly(cards);
  await removeOpenEntry(page);
  await expect(field).toHaveValue('krak');
  await expect(cards).toHaveCount(0);
  // The day still shows the entry without text, so just one of the two was deleted.
  await openPath(page, '/day/today');
  await expect(cards).toHaveCount(1);

  await openPath(page, '/settings/trash');
  await expectAccessible(page, 'trash');
  await page.locator('[data-restore-entry]').click();
  await expect(page.getByRole('heading', { level: 2 })).toHaveText('Trash is empty');
  await openPath(page, '/search');
  // A search opened afresh starts empty, unlike one returned to with Back.
  await expect(field).toHaveValue('');
  await field.fill('krak');
  await cards.click();
  await expect(page.locator('textarea')).toHaveValue(/Kraków/);
});

test('tags are renamed, hidden and moved for the next entry', async ({ page }) => {
  const activities = '[data-tag-group="activities"]';
  await setUpJournal(page);
  await openPath(page, '/settings/tags');
  const group = page.locator(activities);
  await group.locator('[data-disclosure-toggle]').click();
  await expectAccessible(page, 'tags');
  await page.locator('[data-edit-tag="a-work"]').click();
  await page.getByRole('textbox').fill('Rynek');
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  // Each of the three changes is made to a different tag, so the entry screen can show them apart:
  // a new name, a missing tag and a new place.
  await page.locator('[data-tag-hide="a-friends"]').click();
  await page.locator('[data-managed-tag="a-family"] [data-up]').click();
  // Counting starts at zero, so this is the second place.
  await expect(group.locator('[data-managed-tag]').nth(1)).toHaveAccessibleName('family');

  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  await page.locator('[data-entry-continue]').click();
  const offered = page.locator(`${activities} [data-tag]`);
  // The renamed tag keeps the first place, and the moved one follows it because the hidden one is
  // no longer offered.
  await expect(offered.first()).toHaveText('Rynek');
  await expect(offered.nth(1)).toHaveText('family');
  await expect(page.locator('[data-tag="a-friends"]')).toHaveCount(0);
});
