/** Inside the phone shell: the phone's own check opens the journal, and says why when it doesn't. */
import type { Page } from '@playwright/test';
import { expect, test } from '../journey.ts';
import {
  chooseLock,
  expectOpenJournal,
  openPath,
  pressCalmly,
  setUpJournal,
  skipRestOfSetup,
  typePin,
} from '../person.ts';
import { leaveOnPhone } from '../phone.ts';

test.use({ insidePhone: true });

/** What the person does when the phone asks for a fingerprint, from now on. */
const answerPrompts = (page: Page, outcome: string) =>
  leaveOnPhone(page, 'keystore-prompt-outcome', outcome);

/**
 * Fits the modes that ask for no secret of their own: the choice is submitted at once, with no PIN
 * or passphrase step between.
 */
const setUp = async (page: Page, mode: string) => {
  await chooseLock(page, mode);
  await page.locator('[data-access-submit]').click();
  await skipRestOfSetup(page);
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
    // The phone asks while the app starts, so the answer has to be laid ready before the reload.
    await answerPrompts(page, outcome);
    await page.reload();
    // A plain string must be the whole text, while the pattern for 'lockedOut' leaves its middle
    // open.
    await expect(status).toHaveText(text);
    // A message alone could also stand above an open journal. The missing navigation shows that it
    // stayed shut.
    await expect(page.locator('[data-app-rail], [data-app-nav]')).toHaveCount(0);
  }
  await answerPrompts(page, 'cancelled');
  await page.reload();
  await expect(status).toHaveText('Cancelled.');
  // The answer changes while the refusal is on screen, so the retry button has to ask the phone
  // anew without a reload.
  await answerPrompts(page, 'authenticated');
  await page.locator('[data-key-retry]').click();
  await expectOpenJournal(page);
});

test('without a lock the journal opens by itself', async ({ page }) => {
  await setUp(page, 'unlocked');
  // Any prompt would now be refused, so the journal can open only if the phone isn't asked at all.
  await answerPrompts(page, 'cancelled');
  await page.reload();
  await expectOpenJournal(page);
});

test('the phone counts wrong PINs, also across a restart', async ({ page }) => {
  await setUpJournal(page);
  await page.reload();
  const status = page.locator('[data-pin-status]');
  await typePin(page, '4321');
  await expect(status).toHaveAttribute('data-pin-status', 'wrong');
  await typePin(page, '4321');
  await expect(status).toHaveText(/Try again in 1s/);
  await page.reload();
  // The keys take nothing until the wait is over.
  await typePin(page, '4321');
  // The second wrong PIN cost one second and this third one costs two. A count that began anew at
  // the reload would have let it off with no wait, like the very first.
  await expect(status).toHaveText(/Try again in 2s/);
  await typePin(page);
  await expectOpenJournal(page);
});

test('what the camera brings back to a lock screen is in its entry after the PIN', async ({
  page,
}) => {
  const writing = page.locator('[data-entry-step="writing"]');
  // The wait for the file chooser begins before the press, as the chooser could otherwise open
  // unnoticed.
  const chooseNext = async (button: string, name: string, mimeType: string, buffer: Buffer) => {
    const chooser = page.waitForEvent('filechooser');
    await page.locator(button).click();
    await (await chooser).setFiles({ name, mimeType, buffer });
  };
  await setUpJournal(page);
  await openPath(page, '/settings/access-mode');
  await page.locator('[data-lock-after-choice="immediately"]').click();
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  // Three more steps lie between the mood and the writing step, where the photo and video sections
  // are.
  for (let step = 0; step < 3; step += 1) {
    await pressCalmly(page.locator('[data-entry-continue]'));
  }
  await page.locator('[data-section-chip="photos"]').click();
  await chooseNext(
    '[data-add-photo]',
    'photo.jpg',
    'image/jpeg',
    await page.screenshot({ type: 'jpeg' }),
  );
  await pressCalmly(page.locator('[data-photo-day-skip]'));

  const video = Buffer.from(await page.evaluate(recordVideo));
  await page.locator('[data-section-chip="video"]').click();
  // The picker stays away for 600,000 ms, which is ten minutes. As the journal locks immediately,
  // the video comes back to a lock screen, and the PIN pad is awaited before typing.
  await leaveOnPhone(page, 'picker-behaviour', { awayMs: 600_000 });
  await chooseNext('[data-capture-video]', 'video.webm', 'video/webm', video);
  await expect(page.locator('[data-key="1"]')).toBeVisible();
  await typePin(page);
  // Both counts matter: the video that arrived during the lock has to be added, and the photo
  // chosen before it must not be lost.
  await expect(writing.locator('[data-section-chip="video"] b')).toHaveText('1');
  await expect(writing.locator('[data-section-chip="photos"] b')).toHaveText('1');
  await expect(writing.locator('.video-note video')).toBeVisible();
});

/** Runs in the page. */
const recordVideo = async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  const recorder = new MediaRecorder(stream, { mimeType: 'video/webm' });
  // The listener is set before recording starts. Without a time slice the recorder hands over its
  // data when it stops, so the first blob is the whole video.
  const recorded = new Promise<Blob>((resolve) => {
    recorder.addEventListener('dataavailable', ({ data }) => resolve(data));
  });
  recorder.start();
  setTimeout(() => recorder.stop(), 500);
  const video = await recorded;
  stream.getTracks().forEach((track) => track.stop());
  // A blob can't be passed from the page to the test, so the bytes travel as plain numbers and
  // become a buffer there.
  return [...new Uint8Array(await video.arrayBuffer())];
};
