/** One day on which everything goes wrong, in turn: what was saved stays, and what to do is said. */
import type { Page } from '@playwright/test';
import { BACKUP_PASSWORD, exportBackup, pickBackup } from '../backups.ts';
import { test } from '../host.ts';
import { expect } from '../journey.ts';
import {
  expectOpenJournal,
  keepMessages,
  leaveApp,
  openPath,
  pressCalmly,
  returnToApp,
  setUpJournal,
  typePin,
  waitForCalm,
} from '../person.ts';

// One width in each language.
test.use({
  screensMove: true,
  locale: ({ hasTouch }, use) => use(hasTouch ? 'en-GB' : 'pl-PL'),
  actionTimeout: 40_000,
});

const SAID = {
  noRoomToSave: /^There isn’t enough free space left|^Brakuje wolnego miejsca, żeby to zapisać/,
  noRoomToImport: /as it was\. Free up some space|jak przedtem\. Zwolnij trochę miejsca/,
  backedUp: /Check your downloads|Sprawdź pobrane pliki/,
  updateReloads: /Save any unfinished changes first|Najpierw zapisz niedokończone zmiany/,
  notImported: /Your journal is exactly as it was|Dziennik jest dokładnie taki jak przedtem/,
};
const expectToast = (page: Page, text: RegExp) =>
  expect(page.locator('[data-toast]').getByText(text).last()).toBeVisible();

const note = (page: Page) => page.locator('textarea');

/** It is sealed: from outside only its length can be told. */
const countKeptWork = (page: Page) =>
  page.evaluate(() => localStorage.getItem('tavelind-entry-draft')?.length ?? 0);

const write = async (page: Page, text: string) => {
  await openPath(page, '/entry/new/today');
  await page.locator('[data-first-step-moods] [data-mood="4"]').click();
  for (let step = 0; step < 3; step += 1) {
    await pressCalmly(page.locator('[data-entry-continue]'));
  }
  const before = await countKeptWork(page);
  await note(page).fill(text);
  await expect.poll(() => countKeptWork(page)).toBeGreaterThan(before);
};
const save = async (page: Page) => {
  await pressCalmly(page.locator('[data-save]'));
  await expect(page.locator('[data-save]')).toHaveCount(0);
};

const addPhoto = async (page: Page) => {
  const buffer = await page.screenshot({ type: 'jpeg' });
  await page.locator('[data-section-chip="photos"]').click();
  const chooser = page.waitForEvent('filechooser');
  await page.locator('[data-add-photo]').click();
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer });
  await pressCalmly(page.locator('[data-photo-day-skip]'));
  await expect(page.locator('[data-media-item]')).toHaveCount(1);
};

/** Everything that is saved, each once. */
const expectSaved = async (page: Page, ...notes: string[]) => {
  await openPath(page, '/day/today');
  const shown = page.locator('[data-entry-note]');
  await expect(shown).toHaveCount(notes.length);
  expect((await shown.allTextContents()).toSorted()).toEqual(notes.toSorted());
  await openPath(page, '/media/photos');
  await expect(page.locator('[data-photo-cell] img')).toHaveCount(1);
};

const chooseRestore = async (page: Page, backup: Buffer) => {
  await openPath(page, '/settings/export');
  await pickBackup(page, page.locator('[data-pick-file]'), backup);
  await page.locator('#imp-pass').fill(BACKUP_PASSWORD);
  await page.locator('[data-import-mode="replace"]').click();
  await page.locator('[data-import]').click();
  await waitForCalm(page.locator('[data-confirm-replace]'));
};

/** A journal opens slowly on a busy machine. */
const OPENS_WITHIN = { timeout: 30_000 };

/** Back into the editor, which has no navigation. */
const unlockEditor = async (page: Page) => {
  await typePin(page);
  await expect(page.locator('[data-save]:enabled')).toBeVisible(OPENS_WITHIN);
};

/** No room at all is left; gives the way to make some again. */
const fillDevice = async (page: Page, origin: string) => {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  return () => devtools.send('Storage.overrideQuotaForOrigin', { origin });
};

/** The tab dies with the save, and is loaded again. */
const crashWhileSaving = async (page: Page) => {
  const context = page.context();
  const address = page.url();
  const devtools = await context.newCDPSession(page);
  const crashed = page.waitForEvent('crash');
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-save]')!.click());
  devtools.send('Page.crash').catch(() => undefined);
  await crashed;
  await page.close();
  const next = await context.newPage();
  await keepMessages(next);
  await next.goto(address);
  await unlockEditor(next);
  return next;
};

test('nothing that was saved is lost, and unsaved text comes back', async ({
  page: firstPage,
  host,
}) => {
  test.setTimeout(400_000);
  let page = firstPage;
  await keepMessages(page);
  await setUpJournal(page);
  await page.evaluate(async () => {
    const { active } = await navigator.serviceWorker.ready;
    while (active?.state !== 'activated') await new Promise((wait) => setTimeout(wait, 50));
  });

  const backup = await test.step('the disk is full', async () => {
    await write(page, 'on a full disk');
    await addPhoto(page);
    const makeRoom = await fillDevice(page, host.address);
    await pressCalmly(page.locator('[data-save]'));
    await expectToast(page, SAID.noRoomToSave);
    await expect(note(page)).toHaveValue('on a full disk');
    await makeRoom();
    await save(page);
    await expectSaved(page, 'on a full disk');

    const makeRoomAgain = await fillDevice(page, host.address);
    const { bytes } = await exportBackup(page);
    await expectToast(page, SAID.backedUp);
    await chooseRestore(page, bytes);
    await page.locator('[data-confirm-replace]').click();
    await expect(page.locator('[data-import-error]')).toHaveText(SAID.noRoomToImport);
    await makeRoomAgain();
    await expectSaved(page, 'on a full disk');
    return bytes;
  });

  await test.step('the tab dies while it saves', async () => {
    await write(page, 'while the tab died');
    page = await crashWhileSaving(page);
    // Whichever came first: what wasn't saved yet is still there to be saved.
    if ((await countKeptWork(page)) > 0) {
      await expect(note(page)).toHaveValue('while the tab died');
      await save(page);
    }
    await expectSaved(page, 'on a full disk', 'while the tab died');
  });

  await test.step('an update waits', async () => {
    await write(page, 'before the update');
    host.publish({ version: '1.9.0' });
    await returnToApp(page);
    // The whole release is stored first.
    const notice = page.locator('[data-update-notice]');
    await expect(notice).toContainText(SAID.updateReloads, { timeout: 90_000 });
    // The browser asks, too, before it lets go of a page with unsaved text.
    page.once('dialog', (question) => void question.accept());
    await page.locator('[data-update-apply]').click();
    await expect(page.locator('[data-pin-pad]')).toBeVisible(OPENS_WITHIN);
    await unlockEditor(page);
    await expect(note(page)).toHaveValue('before the update');
    await save(page);
  });

  let all = ['on a full disk', 'while the tab died', 'before the update'];
  await test.step('the app locks in the middle of a restore', async () => {
    await openPath(page, '/settings/access-mode');
    await page.locator('[data-lock-after-choice="immediately"]').click();
    await chooseRestore(page, backup);
    await page.locator('[data-confirm-replace]').click();
    await expect(page.locator('[data-import]')).toBeDisabled();
    await leaveApp(page);
    await expect(page.locator('[data-pin-pad]')).toBeVisible();
    await returnToApp(page);
    await typePin(page);
    // Whichever came first, nothing is half there. The lock may have swallowed the message of success.
    await expect(page.locator('[data-import]')).toBeEnabled(OPENS_WITHIN);
    const refusal = page.locator('[data-import-error]');
    if ((await refusal.count()) > 0) await expect(refusal).toHaveText(SAID.notImported);
    else all = ['on a full disk'];
    await expectSaved(page, ...all);
  });

  await test.step('the network is gone', async () => {
    host.goOffline();
    await page.reload();
    await typePin(page);
    await expectOpenJournal(page);
    await write(page, 'without a network');
    await save(page);
    await expectSaved(page, ...all, 'without a network');
  });
});
