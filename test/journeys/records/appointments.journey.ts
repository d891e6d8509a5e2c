/** A visit from its booking to the entry that is written about it. */
import { expectAccessible } from '../accessibility.ts';
import { expect, test } from '../journey.ts';
import { openPath, pressCalmly, setUpJournal } from '../person.ts';

test('a visit is booked, prepared, gone through in the room, and written about', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/health/appointments');
  await pressCalmly(page.locator('[data-add]'));
  // Only the kind is filled in. The date stays as the form offers it, which the expectation below
  // shows to be today.
  await page.getByRole('textbox', { name: 'Kind' }).fill('Endocrinologist');
  await pressCalmly(page.locator('[data-save-appointment]'));
  await expect(page.locator('[data-visit-gap]')).toHaveText('today');
  for (const question of ['Can the dose go up?', 'When are the next labs?']) {
    await pressCalmly(page.locator('[data-add-prep]'));
    await page.getByRole('textbox', { name: 'New item' }).fill(question);
    await pressCalmly(page.locator('[data-save-appointment-item]'));
    // The sheet has to be gone before the next round presses the add button again.
    await expect(page.locator('[data-sheet]')).toHaveCount(0);
  }
  await expectAccessible(page, 'appointments');

  await page.locator('[data-list-row="in-the-room"]').click();
  // Moves on from the first question to the second, so the answer typed next belongs to the one
  // about the labs.
  await pressCalmly(page.locator('[data-room-next]'));
  await page.getByLabel('What they said').fill('In May');
  await expectAccessible(page, 'in the room');
  await pressCalmly(page.locator('[data-room-done]'));
  await expect(page).toHaveURL(/\/entry\/new\/today\?debriefFor=/);
  // Coming back from the new entry must find the same question and the answer typed there, not the
  // start of the list.
  await page.goBack();
  await expect(page.locator('[data-room-question]')).toHaveText('When are the next labs?');
  await expect(page.getByLabel('What they said')).toHaveValue('In May');
  await pressCalmly(page.locator('[data-room-done]'));
  // A click needs a single match, and `first` settles it where the same mood is offered more than
  // once.
  await page.locator('[data-mood="4"]').first().click();
  await page.locator('[data-save]').click();
  // The button goes once the entry is saved, and only then does the journey leave the screen.
  await expect(page.locator('[data-save]')).toHaveCount(0);

  await openPath(page, '/health/appointments');
  await pressCalmly(page.locator('[data-visit-lead]'));
  // Having been written about doesn't make a visit past: dated today, it still counts as upcoming.
  await expect(page.locator('[data-state="upcoming"]')).toBeVisible();
  await expectAccessible(page, 'appointment');
  // It was yesterday after all.
  await pressCalmly(page.locator('[name="appointment-date"]'));
  // The Swedish locale writes a date as year, month and day with hyphens, which is the form the
  // field asks for. It uses local time, where `toISOString` would give the day in UTC. One day is
  // 24 × 60 × 60 × 1000 = 86,400,000 ms.
  const yesterday = new Date(Date.now() - 86_400_000).toLocaleDateString('sv-SE');
  await page.getByLabel('Date (YYYY-MM-DD)').fill(yesterday);
  await page.getByRole('button', { name: 'Use date' }).click();
  await pressCalmly(page.locator('[data-save-appointment]'));
  await expect(page.locator('[data-state="past"]')).toBeVisible();
  // A past visit that has its entry must not ask for one. Its row leads to the entry itself, whose
  // address has a number where an unwritten one has `new`.
  await expect(page.locator('[data-visit-debrief-offer]')).toHaveCount(0);
  await pressCalmly(page.locator('[data-list-row="debrief"]'));
  await expect(page).toHaveURL(/\/entry\/\d+/);
});
