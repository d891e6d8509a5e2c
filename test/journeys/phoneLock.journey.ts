/** Inside the phone shell: the phone's own check opens the journal, and says why when it doesn't. */
import type { Page } from '@playwright/test';
import { expect, test } from './journey.ts';
import { expectOpenJournal, setUpJournal, typePin } from './person.ts';

// Makes the `troubles` fixture serve the emulated shell and run its installer before the app's own
// code.
test.use({ insidePhone: true });

/** What the person does when the phone asks for a fingerprint, from now on. */
const answerPrompts = (page: Page, outcome: string) =>
  page.evaluate(
    (answer) =>
      new Promise<void>((resolve, reject) => {
        // Nothing here creates the store `values`, so it has to exist already. The tests therefore
        // call this only after `setUp`.
        const opening = indexedDB.open('emulated-phone');
        opening.onsuccess = () => {
          const memory = opening.result.transaction('values', 'readwrite');
          memory.objectStore('values').put(answer, 'keystore-prompt-outcome');
          // Waits for the whole transaction, not just for the `put`, so a reload right afterwards
          // finds the answer stored.
          memory.oncomplete = () => resolve(opening.result.close());
          memory.onerror = () => reject(memory.error);
        };
      }),
    outcome,
  );

/**
 * Goes through the app's first screen with the lock named by `mode`. `setUpJournal` wouldn't do
 * here, as it opens the journal with a PIN.
 */
const setUp = async (page: Page, mode: string) => {
  await page.goto('/');
  await page.locator(`[data-list-row="${mode}"]`).click();
  await page.locator('[data-access-submit]').click();
  await expectOpenJournal(page);
};

test('the screen lock opens the journal, and a refusal says what helps', async ({ page }) => {
  await setUp(page, 'device-bound');
  await page.reload();
  await expectOpenJournal(page);

  const status = page.locator('[data-key-status]');
  for (const [outcome, text] of [
    ['cancelled', 'Cancelled.'],
    ['lockedOut', /Too many tries\. .* your device PIN still will\./],
    ['unenrolled', 'There is no fingerprint or face set up on this device.'],
  ] as const) {
    // The answer has to be left before the reload, because the phone is asked as the app starts.
    await answerPrompts(page, outcome);
    await page.reload();
    await expect(status).toHaveText(text);
    // An absent navigation would also pass on a page that is still loading. The status text
    // awaited above shows that the refusal has already come.
    await expect(page.locator('[data-app-rail], [data-app-nav]')).toHaveCount(0);
  }
  await answerPrompts(page, 'cancelled');
  await page.reload();
  await expect(status).toHaveText('Cancelled.');
  // The answer changes while the refusal stands on the screen. With no reload in between, it is
  // the retry button that opens the journal.
  await answerPrompts(page, 'authenticated');
  await page.locator('[data-key-retry]').click();
  await expectOpenJournal(page);
});

test('without a lock the journal opens by itself', async ({ page }) => {
  await setUp(page, 'unlocked');
  // Any prompt would now be cancelled, so a journal that opens after the reload didn't depend on
  // one.
  await answerPrompts(page, 'cancelled');
  await page.reload();
  await expectOpenJournal(page);
});

test('the phone counts wrong PINs, also across a restart', async ({ page }) => {
  await setUpJournal(page);
  await page.reload();
  const status = page.locator('[data-pin-status]');
  await typePin(page, '4321');
  // The first wrong PIN has to be judged before the second is typed, so that they count as two
  // tries.
  await expect(status).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page, '4321');
  await expect(status).toHaveText(/Try again in 1s/);
  await page.reload();
  // The keys take nothing until the wait is over.
  await typePin(page, '4321');
  // The second wrong PIN brought a wait of 1s and the third brings 2s. Had the reload cleared the
  // count, this one would be a first try again, which is only called wrong.
  await expect(status).toHaveText(/Try again in 2s/);
  await typePin(page);
  await expectOpenJournal(page);
});
