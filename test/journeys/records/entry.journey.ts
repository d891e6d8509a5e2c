import { expect, test } from '../journey.ts';
import { expectAccessible } from '../accessibility.ts';
import {
  expectOpenJournal,
  leaveApp,
  openPath,
  pressCalmly,
  returnToApp,
  setUpJournal,
  typePin,
} from '../person.ts';
import type { Page } from '@playwright/test';

const note = 'Barista zwrócił się do mnie właściwym imieniem.';

const save = async (page: Page) => {
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
};
const continueEntry = (page: Page) => pressCalmly(page.locator('[data-entry-continue]'));
const openNote = async (page: Page) => {
  await expect(page.locator('[data-first-step-moods] [aria-checked="true"]')).toBeVisible();
  for (let step = 0; step < 3; step += 1) await continueEntry(page);
  return page.locator('textarea');
};

for (const [locale, count, logged, heard] of [
  ['en-GB', /^1 entry since/, /^Logged at/, /^good .*imieniem/],
  ['pl-PL', /^1 wpis od/, /^Zapisano o/, /^dobrze .*imieniem/],
] as const) {
  test.describe(`in ${locale}`, () => {
    test.use({ locale, screensMove: true });

    test('a first entry is there on Today, in the calendar and on its day, also after a reload', async ({
      page,
    }) => {
      await setUpJournal(page);
      await page.locator('[data-mood="4"]').click();
      await (await openNote(page)).fill(note);
      await save(page);

      const expectEntry = async () => {
        await expect(page.getByText(count)).toBeVisible();
        await expect(page.getByText(logged)).toBeVisible();
        await openPath(page, '/calendar');
        await expect(page.locator('[data-entry-card]')).toHaveAccessibleName(heard);
        await openPath(page, '/day/today');
        await expect(page.getByText(note)).toBeVisible();
      };
      await expectEntry();

      await page.goto('/');
      await typePin(page);
      await expectOpenJournal(page);
      await expectEntry();
    });
  });
}

test('a note being written comes back after a lock and a reload, and nobody can read it meanwhile', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="2"]').click();
  await (await openNote(page)).fill(note);
  await page.waitForTimeout(1000);

  await leaveApp(page);
  await expect(page.locator('[data-key="1"]')).toBeVisible();
  await expect(page.locator('textarea')).toHaveCount(0);
  const stored = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
  expect(stored).not.toContain('Barista');
  await returnToApp(page);
  await typePin(page);
  await expect(page.locator('textarea')).toHaveValue(note);

  await page.reload();
  await typePin(page);
  await expect(page.locator('textarea')).toHaveValue(note);
  await save(page);
  await expect(page.getByText(/^1 entry since/)).toBeVisible();

  // Saved is saved: the next entry starts empty.
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="3"]').click();
  await expect(await openNote(page)).toHaveValue('');
});

test('text lost with its page waits in its own editor; a face tapped later sets only the mood', async ({
  page,
}) => {
  const startAgain = async () => {
    await page.goto('/');
    await typePin(page);
    await expectOpenJournal(page);
  };
  const mood = page.locator('[data-first-step-moods] [aria-checked="true"]');
  await page.clock.install({ time: new Date('2026-03-04T21:50') });
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await openPath(page, '/');
  await page.locator('[data-mood="1"]').click();
  await (await openNote(page)).fill(note);
  await page.waitForTimeout(500);

  // The page itself comes back for the evening, even after midnight.
  await page.clock.setSystemTime(new Date('2026-03-05T00:10'));
  await page.reload();
  await typePin(page);
  await expect(page.locator('textarea')).toHaveValue(note);

  // The next day the app leads to the words. Another entry is written all the same, and opened to read it.
  await page.clock.setSystemTime(new Date('2026-03-05T09:06'));
  await page.goto('/');
  await typePin(page);
  await expect(page.locator('textarea')).toHaveValue(note);
  await page.goto('/entry/new/today');
  await typePin(page);
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  await expect(await openNote(page)).toHaveValue('');
  await page.locator('[data-save]').click();
  await expect(page.locator('textarea')).toHaveValue(note);
  await page.goto('/calendar');
  await typePin(page);
  await page.locator('[data-entry-card]').click();
  await expect(page.locator('textarea')).toHaveValue('');
  await openPath(page, '/entry/new/2026-03-04');
  await expect(page.locator('textarea')).toHaveValue(note);

  // On its own day again, a face is tapped on Today.
  await page.clock.setSystemTime(new Date('2026-03-04T22:10'));
  await startAgain();
  await page.locator('[data-mood="5"]').click();
  await expect(page.locator('textarea')).toHaveValue(note);
  for (let step = 0; step < 3; step += 1) {
    await pressCalmly(page.locator('[data-screen-back]'));
  }
  await expect(mood).toHaveAttribute('data-mood', '5');
  await page.locator('[data-first-step-moods] [data-mood="2"]').click();
  await page.waitForTimeout(500);
  await leaveApp(page);
  await expect(page.locator('[data-key="1"]')).toBeVisible();
  await returnToApp(page);
  await typePin(page);
  await expect(mood).toHaveAttribute('data-mood', '2');
  expect(page.url()).toMatch(/\/entry\/new\/today$/);
  await expect(await openNote(page)).toHaveValue(note);
  await save(page);
  await openPath(page, '/entry/new/today');
  await expect(page.locator('[data-save]:enabled')).toBeVisible();
  await expect(mood).toHaveCount(0);
});

test('a lock during a save leaves exactly one entry', async ({ page }) => {
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="3"]').click();
  await expect(page.locator('[data-save]:enabled')).toBeVisible();
  await page.evaluate(() => {
    document.querySelector<HTMLElement>('[data-save]')!.click();
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await expect(page.locator('[data-key="1"]')).toBeVisible();
  await returnToApp(page);
  await typePin(page);
  await expect(page.locator('[data-entry-saved], [data-home-log]')).toBeVisible();
  await openPath(page, '/day/today');
  await expect(page.locator('[data-entry-card]')).toHaveCount(1);
});

test('photos, voice and video notes outlast a reload, and go together with their files', async ({
  page,
}) => {
  const openSection = (key: string) => page.locator(`[data-section-chip="${key}"]`).click();
  const countFiles = () =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      const folder = await root.getDirectoryHandle('photos', { create: true });
      return (await Array.fromAsync(folder.keys())).length;
    });

  await setUpJournal(page);
  await page.locator('[data-mood="4"]').click();
  await openNote(page);
  await openSection('photos');
  const chooser = page.waitForEvent('filechooser');
  await page.locator('[data-add-photo]').click();
  const buffer = await page.screenshot({ type: 'jpeg' });
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer });
  await pressCalmly(page.locator('[data-photo-day-skip]'));
  await expectAccessible(page, 'photos');
  for (const section of ['voice', 'video']) {
    await openSection(section);
    const shown = page.locator(`#editor-section-${section}`);
    await shown.locator('[data-record="idle"]').click();
    await expect(shown.locator('[data-record="running"]')).toBeVisible();
    await page.waitForTimeout(500);
    await shown.locator('[data-record="running"]').click();
    await expect(shown.locator('[data-media-item]')).toBeVisible();
  }
  await expectAccessible(page, 'video');
  await save(page);
  expect(await countFiles()).toBe(4);

  await page.goto('/');
  await typePin(page);
  await expectOpenJournal(page);
  await openPath(page, '/calendar');
  await page.locator('[data-entry-card]').click();
  for (const [section, medium] of [
    ['photos', 'img'],
    ['voice', 'audio'],
    ['video', 'video'],
  ]) {
    await openSection(section);
    const item = page.locator(`#editor-section-${section} [data-media-item]`);
    await expect(item.locator(medium)).toHaveAttribute('src', /^blob:/);
    await item.getByRole('button', { name: /^Remove/ }).click();
    await expect(item).toHaveCount(0);
  }
  await save(page);
  await expect.poll(countFiles).toBe(0);
});

test('a deleted entry can be had back', async ({ page }) => {
  await setUpJournal(page);
  await page.locator('[data-mood="5"]').click();
  await save(page);
  await openPath(page, '/calendar');
  await page.locator('[data-entry-card]').click();
  await page.getByRole('button', { name: 'Delete entry' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete entry' }).click();
  await expect(page.locator('[data-entry-card]')).toHaveCount(0);
  await page.getByRole('button', { name: /Undo|Restore/ }).click();
  await expect(page.locator('[data-entry-card]')).toHaveCount(1);
});

for (const colorScheme of ['light', 'dark'] as const) {
  test.describe(`in the ${colorScheme} theme`, () => {
    test.use({ colorScheme });

    test('nothing on the way keeps anybody out', async ({ page }) => {
      await setUpJournal(page);
      await expectAccessible(page, 'today');
      await page.locator('[data-mood="4"]').click();
      await expectAccessible(page, 'mood and scales');
      await continueEntry(page);
      await page.locator('[data-family="e-happy"]').click();
      await expectAccessible(page, 'tags');
      await continueEntry(page);
      await page.locator('[data-body-region]').first().click();
      await expectAccessible(page, 'body');
      await continueEntry(page);
      await page.locator('textarea').fill(note);
      await expectAccessible(page, 'note');
      await save(page);
      await openPath(page, '/calendar');
      await expectAccessible(page, 'calendar');
      await page.locator('[data-entry-card]').click();
      await expect(page.locator('textarea')).toHaveValue(note);
      await expectAccessible(page, 'entry');
      for (const path of [
        '/day/today',
        '/settings',
        '/settings/notifications',
        '/settings/security',
        '/settings/access-mode',
      ]) {
        await openPath(page, path);
        await expectAccessible(page, path);
      }
    });
  });
}
