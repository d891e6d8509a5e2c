/** The journal locks when the person goes away, and lets them back to where they were. */
import type { Page } from '@playwright/test';
import { expect, test } from '../journey.ts';
import {
  expectOpenJournal,
  leaveApp,
  openPath,
  pressCalmly,
  returnToApp,
  setUpJournal,
  typePin,
} from '../person.ts';

test.use({ screensMove: true });

test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    // The real clock is kept and only moved ahead, so time goes on running. Timers aren't touched:
    // a pause of a minute has passed for whoever asks Date.now, and for nobody else.
    const now = Date.now;
    let ahead = 0;
    Date.now = () => now() + ahead;
    // letPass(61) moves the clock on by 61,000 ms. The sum starts at zero again with each page
    // load.
    Object.assign(window, { letPass: (seconds: number) => (ahead += seconds * 1000) });
  }),
);

/**
 * The clock is moved while the app is away, so the app finds the time gone when it returns. The
 * call is given as text because TypeScript doesn't know letPass.
 */
const goAwayFor = async (page: Page, seconds: number) => {
  await leaveApp(page);
  await page.evaluate(`letPass(${seconds})`);
  await returnToApp(page);
};

const lockAfter = async (page: Page, choice: string) => {
  await openPath(page, '/settings/access-mode');
  await page.locator(`[data-lock-after-choice="${choice}"]`).click();
  // The next start goes by it from its first moment.
  const remembered = () => page.evaluate(() => localStorage.getItem('tavelind-boot-prefs'));
  // Waits until the choice is stored, since a journey may reload or leave right after this.
  await expect.poll(remembered).toContain(choice);
  await openPath(page, '/calendar');
};

const lockScreen = (page: Page) => page.locator('[data-applock]');

const openMonthSheet = async (page: Page) => {
  await page.locator('[data-calendar-month]').click();
  await expect(page.getByRole('dialog')).toBeVisible();
};
/** All texts that anything on the page still holds. */
const readMemory = async (page: Page) => {
  // Goes through the DevTools protocol, as a page can't read its own heap.
  const devtools = await page.context().newCDPSession(page);
  const parts: string[] = [];
  // The listener comes before the request, because the pieces arrive while the snapshot is being
  // taken.
  devtools.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => parts.push(chunk));
  // Clears away what nothing refers to any more, so that only texts still held are found.
  await devtools.send('HeapProfiler.collectGarbage');
  await devtools.send('HeapProfiler.takeHeapSnapshot');
  await devtools.detach();
  // The pieces are joined before anything is looked for, since a word could be cut in two between
  // them.
  return parts.join('');
};
/** Looks once, without waiting: a sheet that slides away can be read for 0.4 s. */
const expectNoSheet = async (page: Page) =>
  expect(await page.locator('[data-sheet]').count()).toBe(0);

test('set to lock at once, the journal closes with the page and opens where it was', async ({
  page,
}) => {
  await setUpJournal(page);
  await lockAfter(page, 'immediately');
  await openMonthSheet(page);
  await leaveApp(page);
  await expectNoSheet(page);
  await expect(lockScreen(page)).toBeVisible();
  // The calendar has to be gone from the page and not merely covered by the lock screen.
  await expect(page.locator('[data-calendar-month]')).toHaveCount(0);
  await returnToApp(page);

  // A wrong PIN comes first: it has to be told as wrong, and the right one has to work after it.
  await typePin(page, '4321');
  await expect(page.locator('[data-pin-status]')).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page);
  await expectOpenJournal(page);
  await expect(page).toHaveURL('/calendar');
  await expect(page.locator('[data-calendar-month]')).toBeVisible();
});

// An error at the lock would be told as "Something went wrong last time" by the next start.
test('a lock ends the choice of a stretch of time without an error', async ({ page }) => {
  await setUpJournal(page);
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
  await lockAfter(page, 'immediately');
  await openPath(page, '/stats');
  // The key press begins a choice and nothing ends it, so the lock comes in the middle.
  await page.locator('[data-span-edge]').first().press('ArrowLeft');
  await leaveApp(page);
  await expect(lockScreen(page)).toBeVisible();
});

test('a locked page holds no word of the journal', async ({ page }) => {
  const note = 'Told Zosia today';
  await setUpJournal(page);
  await lockAfter(page, 'immediately');
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  await page.locator('[data-entry-continue]').click();
  // Each step is awaited by name before going on, so that a press can't land on the step before
  // it.
  for (const step of ['marks', 'body']) {
    await page.locator(`[data-entry-step="${step}"]`).waitFor();
    await pressCalmly(page.locator('[data-entry-continue]'));
  }
  await page.locator('textarea').fill(note);
  await page.locator('[data-save]').click();
  // The field's disappearance tells that the entry is saved and its screen closed.
  await expect(page.locator('textarea')).toHaveCount(0);
  await openPath(page, '/day/today');
  // A search for the entry's words would itself leave them in the page's memory.
  await page.locator('a[href^="/entry/1"]').first().hover();
  // Code that remembers the last pressed element would keep them, too.
  await page.locator('[data-margin-note-add]').click();
  await expect(page.getByRole('dialog')).toBeVisible();

  await leaveApp(page);
  await expect(lockScreen(page)).toBeVisible();
  // Everything that could be read without tools: the address, the title and the whole markup.
  const readable = () =>
    page.evaluate(() => location.href + document.title + document.documentElement.outerHTML);
  await expect.poll(readable).not.toContain('Zosia');
  // Memory is let go some time after the lock, so snapshots are taken until one is free of the
  // word. They are large and slow, hence the longer limit.
  await expect
    .poll(async () => (await readMemory(page)).includes('Zosia'), { timeout: 30_000 })
    .toBe(false);

  // What still runs when the lock comes isn't told over the lock screen.
  await returnToApp(page);
  await typePin(page);
  await openPath(page, '/entry/1');
  await page.getByRole('button', { name: 'Delete entry' }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // All of this runs in one go inside the page. Sent as separate steps, the deletion could be
  // finished before the page is hidden.
  await page.evaluate(() => {
    const told: (string | null)[] = [];
    // Each change of the page notes down the toasts that stand there, so one that is shown only
    // briefly is caught as well.
    const listen = () =>
      document.querySelectorAll('[data-toast]').forEach((toast) => told.push(toast.textContent));
    new MutationObserver(listen).observe(document.body, { childList: true, subtree: true });
    Object.assign(window, { told });
    document.querySelector<HTMLElement>('[data-sheet] .btn-danger')!.click();
    // Set on the document itself, this hides the browser's own value for as long as the page
    // lives. The event then tells the app that it went out of sight.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden' });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  // That nothing is told can't be waited for, so a fixed second is given in which it could happen.
  await page.waitForTimeout(1000);
  expect(await page.evaluate('told')).toEqual([]);
});

test('a half-written note is there again after the lock, and stays unsaved', async ({ page }) => {
  await setUpJournal(page);
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
  await lockAfter(page, 'immediately');
  await openPath(page, '/day/today');
  await page.locator('[data-margin-note-add]').click();
  const note = page.locator('[data-margin-note-input]');
  await note.fill('Estradiol was');
  await leaveApp(page);
  await expectNoSheet(page);
  await returnToApp(page);
  await typePin(page);
  // The words were never saved, so they have to come through the lock as a draft.
  await expect(note).toHaveValue('Estradiol was');
  await pressCalmly(page.locator('[data-close-record]'));
  // Closing asks first, which shows that the restored text still counts as unsaved.
  await expect(page.locator('[data-keep-editing]')).toBeVisible();
});

test('set to lock after a minute, the journal stays open for a short errand', async ({ page }) => {
  await setUpJournal(page);
  await lockAfter(page, 'one-minute');
  // 50 s stays below the minute and the 61 s further down go just past it, so the limit is tried
  // from both sides.
  await goAwayFor(page, 50);
  await expectOpenJournal(page);
  await openMonthSheet(page);
  await goAwayFor(page, 61);
  // The sheet opened before leaving has to be closed by the lock as well.
  await expectNoSheet(page);
  await expect(lockScreen(page)).toBeVisible();
  await typePin(page);
  await expectOpenJournal(page);
});

/** One journey for each moment: all in one would take too long on a busy machine. */
for (const delay of [0, 150, 400, 800]) {
  // The delay is part of the title, as Playwright refuses two tests with the same one. The values
  // try the lock at different moments of the opening.
  test(`who leaves ${delay} ms after the last digit finds the journal locked, and can still open it`, async ({
    page,
  }) => {
    await setUpJournal(page);
    await lockAfter(page, 'immediately');
    // The reload makes the PIN open a page that has just started. The second half tries the same
    // without one.
    await page.reload();
    await typePin(page);
    await page.waitForTimeout(delay);
    await leaveApp(page);
    await returnToApp(page);
    // Gives an opening that was already under way the time to come through. Looked at sooner, the
    // PIN pad could be there and still give way to the journal.
    await page.waitForTimeout(500);
    await expect(page.locator('[data-boot-failure]')).toHaveCount(0);
    await expect(page.locator('[data-pin-pad]')).toBeVisible();
    // Neither form of the navigation may be there, so no part of the open journal was drawn behind
    // the lock.
    await expect(page.locator('[data-app-rail], [data-app-nav]')).toHaveCount(0);
    // The broken-off opening mustn't stand in the way of the next one.
    await typePin(page);
    await expectOpenJournal(page);

    // The same while the journal opens again in this page.
    await leaveApp(page);
    await expect(lockScreen(page)).toBeVisible();
    await typePin(page);
    await page.waitForTimeout(delay);
    await leaveApp(page);
    // The same pause as above, for an opening that might still finish after the page was left.
    await page.waitForTimeout(500);
    await expect(page.locator('[data-boot-failure]')).toHaveCount(0);
    await expect(lockScreen(page)).toBeVisible();
    await typePin(page);
    await expectOpenJournal(page);
  });
}
