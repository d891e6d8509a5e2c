/** What was lost or damaged on the device: the app says what it is, and offers only what can help. */
import type { Page } from '@playwright/test';
import { expect, test } from '../journey.ts';
import {
  chooseLock,
  expectFirstStart,
  expectOpenJournal,
  loseDatabase,
  makeJournal,
  openPath,
  setUpJournal,
  skipRestOfSetup,
  typePin,
} from '../person.ts';

/**
 * Reads the labels once, without waiting, and gives an empty list when there are no buttons.
 * Callers must therefore wait for the failure screen first, or poll.
 */
const waysOut = (page: Page) =>
  page
    .locator('[data-boot-failure] button')
    .evaluateAll((buttons) => buttons.map((button) => button.textContent!.trim()));

/** Writes over a page of every file large enough to be the database. */
const damageDatabase = (page: Page) =>
  page.evaluate(async () => {
    const damage = async (folder: FileSystemDirectoryHandle) => {
      for await (const entry of folder.values()) {
        // Folders are searched to any depth. For a file above 8192 bytes, bytes 4096 to 8191
        // become zeros, so its beginning stays intact and its size doesn't change.
        if (entry instanceof FileSystemDirectoryHandle) await damage(entry);
        else if (entry instanceof FileSystemFileHandle && (await entry.getFile()).size > 8192) {
          // Without keepExistingData the writing would start from an empty file, and everything
          // outside the zeros would be lost as well.
          const file = await entry.createWritable({ keepExistingData: true });
          await file.write({ type: 'write', position: 4096, data: new Uint8Array(4096) });
          // The file itself changes only when the stream is closed.
          await file.close();
        }
      }
    };
    await damage(await navigator.storage.getDirectory());
  });

/**
 * Looks for the English text alone, and wants exactly one entry: an open but empty journal doesn't
 * pass.
 */
const expectLoggedMood = async (page: Page) => {
  await expectOpenJournal(page);
  await expect(page.getByText(/^1 entry since/)).toBeVisible();
};

/** One that opens without a secret, with a mood in it. */
const setUpOpenJournal = async (page: Page) => {
  await chooseLock(page, 'device-bound');
  await page.locator('[data-access-submit]').click();
  await skipRestOfSetup(page);
  await page.locator('[data-mood="4"]').click();
  await page.locator('[data-save]').click();
  await expectLoggedMood(page);
};

/**
 * The star covers the part of the worker's file name that changes from build to build.
 */
const DATABASE_WORKER = '**/workers/database-*.js';

/** Keeps one of the journal's files from the next database worker. */
const refuseFileOnce = (page: Page, refusal: string) =>
  page.route(
    DATABASE_WORKER,
    async (route) => {
      const response = await route.fetch();
      // Goes in front of the real worker code, so it is in place before the first file is opened.
      // The braces keep its names out of the worker's own. Opens one to three succeed, the fourth
      // throws, and later ones succeed again. As the route serves a single request, the next
      // worker gets the script unchanged.
      const refuse = `{
        const { prototype } = FileSystemFileHandle;
        const open = prototype.createSyncAccessHandle;
        let opened = 0;
        prototype.createSyncAccessHandle = async function () {
          opened += 1;
          if (opened === 4) throw new DOMException(${JSON.stringify(refusal)}, 'NotReadableError');
          return open.call(this);
        };
      }`;
      await route.fulfill({ response, body: refuse + (await response.text()) });
    },
    { times: 1 },
  );

test('a journal opens whole after a start at which one of its files did not', async ({ page }) => {
  await setUpOpenJournal(page);

  // The route has to be set before the reload that fetches the worker. With this message the
  // journal must open without any help from the person.
  await refuseFileOnce(page, 'Access Handles cannot be created');
  await page.reload();
  await expectLoggedMood(page);

  // The error has the same name and comes at the same open, and just its message differs. This one
  // must be shown to the person, and trying again then gets an unaltered worker.
  await refuseFileOnce(page, 'out of order');
  await page.reload();
  await expect(page.locator('[data-boot-failure="unknown"]')).toBeVisible();
  await page.locator('[data-retry-boot]').click();
  await expectLoggedMood(page);
});

/** Each meets the closing page at another moment. */
const ROUNDS = 4;

test('a page that opens while another closes finds the journal whole', async ({
  page,
  context,
}) => {
  await setUpOpenJournal(page);
  let last = page;
  for (let round = 0; round < ROUNDS; round += 1) {
    const next = await context.newPage();
    // Listening starts before the navigation, because a worker that started early would otherwise
    // be missed and the wait would hang.
    const worker = next.waitForEvent('worker');
    // Returns as soon as the navigation is committed, long before the page is ready, so that the
    // old page can close in the middle of the start.
    await next.goto('/', { waitUntil: 'commit' });
    await worker;
    // The four rounds wait 0, 70, 140 and 210 ms. The remainder by 300 would matter from a sixth
    // round on, where 350 becomes 50.
    await next.waitForTimeout((round * 70) % 300);
    await last.close();
    await expectLoggedMood(next);
    // The page just opened is the one that closes in the next round, so each round also inherits
    // whatever the last one left.
    last = next;
  }
});

test('a journal that is gone is not shown as a new one, and its photos stay', async ({ page }) => {
  await setUpJournal(page);
  await page.reload();
  await expect(page.locator('[data-pin-pad]')).toBeVisible();
  // The flag and the photo are put there before the database goes, so both of the starts below
  // meet them.
  await page.evaluate(async () => {
    localStorage.setItem('tavelind-orphan-sweep-retry', 'due');
    const root = await navigator.storage.getDirectory();
    const photos = await root.getDirectoryHandle('photos', { create: true });
    await photos.getFileHandle('photo', { create: true });
  });
  await loseDatabase(page);
  await typePin(page);
  await expect(page.locator('[data-boot-failure="unreadable"]')).toBeVisible();

  // The second try must end like the first. If the failed start had left an empty database behind,
  // this one could open it as a new journal.
  await page.locator('[data-retry-boot]').click();
  await typePin(page);
  await expect(page.locator('[data-boot-failure="unreadable"]')).toBeVisible();
  const photos = await page.evaluate(async () => {
    const names: string[] = [];
    const root = await navigator.storage.getDirectory();
    // The folder is asked for without creating it, so the test also fails if the whole folder is
    // gone.
    for await (const name of (await root.getDirectoryHandle('photos')).keys()) names.push(name);
    return names;
  });
  expect(photos).toEqual(['photo']);
});

test('a first setup that was cut short begins anew', async ({ page }) => {
  // The handler neither answers nor passes on the request, so the worker never starts and the
  // setup hangs after the PIN.
  await page.route(DATABASE_WORKER, () => {});
  await chooseLock(page, 'pin');
  await page.locator('[data-access-continue]').click();
  await typePin(page);
  await expect(page.getByRole('heading', { level: 2 })).toHaveText('Type it once more');
  await typePin(page);
  const keyIsKept = () =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      // A missing file becomes undefined and counts as size 0, and so does one that was created
      // but not yet written. Both mean that the key isn't kept.
      const file = await root.getFileHandle('keystore.json').catch(() => undefined);
      return ((await file?.getFile())?.size ?? 0) > 0;
    });
  // The reload must come after the key is written and before there is a database, which is the
  // very gap this test is about.
  await expect.poll(keyIsKept).toBe(true);

  await page.unrouteAll();
  await page.reload();
  // No lock is chosen again and the PIN is typed just once: the kept key is enough to go on with
  // the rest of the setup.
  await typePin(page);
  await skipRestOfSetup(page);
});

test('a page kept by the browser begins anew after an erase in another tab', async ({
  page,
  context,
}) => {
  // Three journals are begun, one after the other.
  test.slow();
  // Sends the events a browser fires when it puts a page into its back/forward cache and takes it
  // out again. The page really stays alive in its tab, so its memory survives the erase, as it
  // would in that cache. The void keeps the result of the dispatch from being sent back.
  const tell = (type: 'pagehide' | 'pageshow') =>
    page.evaluate(
      (event) => void dispatchEvent(new PageTransitionEvent(event, { persisted: true })),
      type,
    );
  await setUpJournal(page);
  await tell('pagehide');
  const other = await context.newPage();
  await other.goto('/');
  await other.locator('[data-forgot-passphrase]').click();
  await other.locator('[data-confirm-reset]').click();
  await expectFirstStart(other);
  // A tab behind another draws one frame a second.
  await page.bringToFront();
  await tell('pageshow');
  await expectFirstStart(page);

  // In the second round a new journal with another PIN takes the erased one's place. The kept page
  // must ask for that PIN instead of going on with what it remembers.
  await setUpJournal(page);
  await tell('pagehide');
  await other.bringToFront();
  await other.goto('/');
  await other.locator('[data-forgot-passphrase]').click();
  await other.locator('[data-confirm-reset]').click();
  await expectFirstStart(other);
  await makeJournal(other, '5678');
  // An open journal in this tab would keep the other page from opening it.
  await other.close();
  await page.bringToFront();
  await tell('pageshow');
  await typePin(page, '5678');
  await expectOpenJournal(page);
});

test('a damaged journal can be tried again, restored or begun anew', async ({ page }) => {
  await setUpJournal(page);
  await page.reload();
  await expect(page.locator('[data-pin-pad]')).toBeVisible();
  // A file that the database worker still holds open can't be written, so the damage is tried
  // until it goes through. Repeating it does no harm, as the same zeros land in the same place.
  await expect(() => damageDatabase(page)).toPass();
  await typePin(page);
  await expect(page.locator('[data-boot-failure="unreadable"]')).toBeVisible();
  await expect
    .poll(() => waysOut(page))
    .toEqual([
      'Try opening again',
      'Restore from a saved backup',
      'Start over on this device',
      'Copy details for a bug report',
      'Report a problem',
    ]);
  await page.getByRole('button', { name: 'Report a problem' }).click();
  await expect(page.locator('[data-problem-report]')).toContainText('Access: 4-digit PIN');
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Start over on this device' }).click();
  await page.getByRole('dialog').locator('.btn-danger').click();
  // The page starts anew.
  await expectFirstStart(page);
  await setUpJournal(page);
});

test('a window that keeps no files says so, and offers nothing that would fail', async ({
  page,
}) => {
  // The replacement has to be there before the app's first script asks for storage, so it is set
  // before the page is opened.
  await page.addInitScript(() => {
    navigator.storage.getDirectory = () =>
      Promise.reject(new DOMException('denied', 'SecurityError'));
  });
  await page.goto('/');
  await expect(page.locator('[data-boot-failure="private-window"]')).toBeVisible();
  expect(await waysOut(page)).toEqual([]);
});

test('when the browser has lost the key, the written one still opens the journal', async ({
  page,
}) => {
  await setUpJournal(page);
  await openPath(page, '/settings/recovery-key');
  await page.locator('[data-make-recovery-key]').click();
  await typePin(page);
  const recoveryKey = await page.locator('[data-recovery-key]').innerText();
  await page.locator('[data-recovery-key-done]').click();
  // The key has to be in force before the other one is taken away, or nothing would be left to
  // open the journal.
  await expect(page.locator('[data-recovery-key-step="active"]')).toBeVisible();

  // Removes the key file alone; the database stays as it was.
  await page.evaluate(async () =>
    (await navigator.storage.getDirectory()).removeEntry('keystore.json'),
  );
  await page.reload();
  await page.locator('[data-use-recovery-key]').click();
  await page.locator('[data-recovery-key-input]').fill(recoveryKey);
  await page.keyboard.press('Enter');
  await page.locator('[data-post-recovery-setup] [data-list-row="pin"]').click();
  await page.locator('[data-access-continue]').click();
  await typePin(page, '5678');
  await expect(page.getByRole('heading', { level: 2 })).toHaveText('Type it once more');
  await typePin(page, '5678');
  await expectOpenJournal(page);
  // The reload shows that the new PIN was written to the device again, and doesn't just hold for
  // the page that set it.
  await page.reload();
  await typePin(page, '5678');
  await expectOpenJournal(page);
});
