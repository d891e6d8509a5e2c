/** For a hard moment: everything is there at once, and can be used by all. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, setUpJournal, typePin } from '../person.ts';

test('the safe space is found by its name, and is there right after the journal opens', async ({
  page,
}) => {
  // Nothing below sets the journal up again: the reload, the comfort item and the final look at
  // the hub all go on from this one.
  await setUpJournal(page);
  await openPath(page, '/more');
  const field = page.getByRole('searchbox');
  await field.fill('safe');
  // A plain string has to match the whole text, so "11 results" would not pass.
  await expect(page.locator('[data-hub-count]')).toHaveText('1 result');
  await expectAccessible(page, 'found in the hub');
  await page.locator('[data-list-row="doubt"]').click();
  await expect(page.locator('[data-breathing]')).toBeVisible();

  // The address outlives the reload while the open journal doesn't, so the PIN has to lead
  // straight back to the breathing screen, without the hub.
  await page.reload();
  await typePin(page);
  await page.locator('[data-breath-toggle]').click();
  await expect(page.locator('[data-breath-word]')).toHaveText('Inhale');
  await expectAccessible(page, 'safe space');

  await page.locator('[data-comfort-link]').click();
  await page.getByRole('button', { name: 'Add something' }).click();
  await page.locator('[data-comfort-text]').fill('Tea');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('[data-reorder-row]')).toHaveText('Tea');
  await expectAccessible(page, 'things that help');

  await openPath(page, '/support/resources');
  await expectAccessible(page, 'resources');
  await openPath(page, '/more');
  // `field` is a locator and is looked up again here, so it means the search box of the hub now
  // open. Were "safe" still in it, the list would stay narrowed.
  await expect(field).toHaveValue('');
  await expect(page.locator('[data-list-row="care"]')).toBeVisible();
});
