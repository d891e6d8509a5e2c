/*
 * Runs the app against a host that a test can take off the network or let publish another release,
 * and checks what the service worker and its caches make of it. A test usually sets up a journal,
 * changes the host or the stored copies, loads the app again and unlocks it with the PIN. The
 * order is essential: a host that goes away before the worker has stored the release leaves
 * nothing to start from. State that no screen shows is read in the page, from the caches and the
 * worker's registration.
 */
import type { Page } from '@playwright/test';
import { version } from '../../../scripts/release/version.ts';
import { expect } from '../journey.ts';
import { test, type Host } from '../host.ts';
import {
  expectOpenJournal,
  loseDatabase,
  openPath,
  pressCalmly,
  returnToApp,
  setUpJournal,
  typePin,
} from '../person.ts';

// Each start stores or replaces a whole release.
test.describe.configure({ timeout: 120_000 });
// Without this, the same long tests would run again for each window size that is configured.
test.skip(({ hasTouch }) => !hasTouch, 'nothing here depends on the width');

/** The first visit ends when the whole app is kept. */
const visitOnce = async (page: Page) => {
  await setUpJournal(page);
  await page.evaluate(async () => {
    // `ready` resolves as soon as there is an active worker, but that one may still be activating.
    // The loop waits until it has finished.
    const { active } = await navigator.serviceWorker.ready;
    while (active?.state !== 'activated') await new Promise((wait) => setTimeout(wait, 50));
  });
};

/** As the first PDF file that is opened does. */
const keepPdfRenderer = async (page: Page) => {
  await page.evaluate(async () => {
    const { active } = await navigator.serviceWorker.ready;
    // The message brings no answer, so the cache is asked below until a file of the renderer turns
    // up.
    active!.postMessage('tavelind:cache-pdf-worker');
  });
  const isKept = () =>
    page.evaluate(async () => !!(await caches.match('/pdf-fonts/openjpeg.wasm')));
  await expect.poll(isKept).toBe(true);
};

const unlock = async (page: Page) => {
  await typePin(page);
  await expectOpenJournal(page);
};

/**
 * The worker stays registered and goes on answering; it has just lost its copies.
 */
const emptyCaches = (page: Page) =>
  page.evaluate(async () => {
    for (const name of await caches.keys()) await caches.delete(name);
  });

/**
 * Cache names end in the version, so what remains is a list of the releases kept. A cache with
 * another name would stay in it unshortened and fail the comparison. The order is that of text,
 * not of numbers: 1.10.0 would come before 1.9.0.
 */
const listReleases = (page: Page) =>
  page.evaluate(async () =>
    (await caches.keys()).map((name) => name.replace('tavelind-shell-', '')).sort(),
  );

for (const [language, settings] of [
  ['en-GB', 'Settings'],
  ['pl-PL', 'Ustawienia'],
] as const) {
  test.describe(`without a network, in ${language}`, () => {
    test.use({ locale: language });

    test('the app starts at any address, and opens the journal', async ({ page, host }) => {
      await visitOnce(page);
      await keepPdfRenderer(page);
      host.goOffline();
      // This request comes from the test, not from the page, so no worker can answer it. It proves
      // that the host is really gone.
      await expect(fetch(host.address)).rejects.toThrow();

      // This address was not opened before, and has a query besides. The worker must answer it
      // with the app all the same.
      await page.goto('/settings?from=/calendar');
      await unlock(page);
      await expect(page.getByRole('heading', { level: 1 })).toHaveText(settings);
      await openPath(page, '/settings/security');
      await expect(page.locator('[data-screen-back]')).toBeVisible();
      await page.reload();
      await unlock(page);
    });
  });
}

test('deleting everything leaves nothing but the app, which still starts offline', async ({
  page,
  host,
}) => {
  await visitOnce(page);
  host.goOffline();
  await openPath(page, '/settings');
  await page.locator('[data-list-row="erase"]').click();
  await pressCalmly(page.locator('[data-confirm-reset]'));
  await page.waitForURL((url) => url.pathname === '/onboarding');

  const setupShows = () => expect(page.locator('[data-boot="needs-setup"]')).toBeVisible();
  await setupShows();
  // Looks at the three places where a journal could leave something: files, databases and local
  // storage. The caches are not read, since the app itself may stay.
  const readLeft = () =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      const files: string[] = [];
      for await (const name of root.keys()) files.push(name);
      const databases = (await indexedDB.databases()).map(({ name }) => name);
      return { files, databases, kept: Object.keys(localStorage) };
    });
  // The new start has noted its language. The cache notes the new window, too: for a moment there is
  // noise, by which it tries how much room it has.
  await expect.poll(readLeft).toEqual({ files: [], databases: [], kept: ['interface-locale'] });
  // Back leads to an address from before the deletion. It must end in the setup too, not on an old
  // screen.
  await page.goBack();
  await setupShows();
});

test('a newer release is offered, taken over when asked, and tells what changed', async ({
  page,
  host,
}) => {
  await visitOnce(page);
  // On a first visit the page can start without a worker in charge of it. After the reload it runs
  // under the worker, as it would for somebody who comes back.
  await page.reload();
  await unlock(page);
  const news = page.locator('[data-what-changed-dot="true"]').filter({ visible: true });
  // No dot may show yet. Otherwise the one expected after the update would prove nothing.
  await expect(news).toHaveCount(0);

  host.publish({ version: '1.9.0' });
  // Coming back to the app is the occasion on which it can notice the release that was just
  // published.
  await returnToApp(page);
  await page.locator('[data-update-apply]').click();
  await expect(page.locator('[data-pin-pad]')).toBeVisible();
  await typePin(page);
  await expect(page.locator('[data-toast]')).toContainText('Updated to 1.9.0');
  await expect(page.locator('[data-update-band]')).toHaveCount(0);
  await expect(news.first()).toBeVisible();

  await openPath(page, '/settings');
  await page.locator('[data-list-row="about"]').click();
  await pressCalmly(page.locator('[data-list-row="about-what-changed"]'));
  await expect(page.locator('[data-what-changed]')).toContainText('Version 1.9.0');
  await page.locator('[data-what-changed-close]').click();
  // Having read the news is what puts the dot out.
  await expect(news).toHaveCount(0);
});

test('a window goes on with an older release until it closes', async ({ page, context, host }) => {
  await visitOnce(page);
  await page.reload();
  await unlock(page);

  const other = await context.newPage();
  await other.goto('/');
  host.publish({ version: '1.9.0' });
  await other.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    // The listener is in place before the worker is told to take over. Added later, it could miss
    // the change and wait for ever.
    const changed = new Promise((done) =>
      navigator.serviceWorker.addEventListener('controllerchange', done),
    );
    await registration.update();
    // `update()` can resolve while the new worker is still installing, so the loop waits until it
    // is ready to take over.
    while (!registration.waiting) await new Promise((wait) => setTimeout(wait, 50));
    registration.waiting.postMessage('tavelind:skip-waiting');
    await changed;
  });
  await other.reload();

  // The first window still runs the older release and opens a screen it has not shown before. The
  // scripts for it must come from that same release.
  await openPath(page, '/settings/security');
  await expect(page.locator('[data-screen-back]')).toBeVisible();
  // Both releases are kept while both are in use. The comparison relies on `version` coming before
  // 1.9.0 when sorted as text.
  expect(await listReleases(other)).toEqual([version, '1.9.0']);

  // With the last older window gone, nothing needs the older copy, and the next start can remove
  // it.
  await page.close();
  await other.reload();
  await expect.poll(() => listReleases(other)).toEqual(['1.9.0']);
});

/** A release that can't open the journal on this device. */
const startOlderRelease = async (page: Page, host: Host) => {
  // The worker and its copies have to go before the reload, or they would answer it with the
  // release that is already there. Files and databases are left alone, so the journal remains.
  await page.evaluate(async () => {
    for (const one of await navigator.serviceWorker.getRegistrations()) await one.unregister();
  });
  await emptyCaches(page);
  host.publish({ version: '1.2.9', schema: 124 });
  await page.reload();
  await typePin(page);
};

test('a journal from a newer release waits unchanged for the update', async ({ page, host }) => {
  await setUpJournal(page);
  await startOlderRelease(page, host);
  await expect(page.locator('[data-schema-too-new]')).toBeVisible();

  const look = page.locator('[data-look-for-newer]');
  await look.click();
  // The host still offers the same older release, so looking must end in this answer first. The
  // same button then finds the update.
  await expect(page.locator('[data-nothing-newer]')).toBeVisible({ timeout: 30_000 });
  host.publish();
  await look.click();
  // The whole release is stored first.
  await expect(page.locator('[data-pin-pad]')).toBeVisible({ timeout: 30_000 });
  await unlock(page);
});

test('an older window finds the release that another has changed over to', async ({
  page,
  context,
  host,
}) => {
  await setUpJournal(page);
  await startOlderRelease(page, host);
  // Takes the window as a parameter, because two windows look for the release one after the other.
  const lookForNewer = (window: Page) => window.locator('[data-look-for-newer]').click();
  await lookForNewer(page);
  await expect(page.locator('[data-nothing-newer]')).toBeVisible({ timeout: 30_000 });
  // From now on the older release comes from its offline copy.
  await page.reload();
  await typePin(page);
  await expect(page.locator('[data-schema-too-new]')).toBeVisible();

  host.publish();
  const other = await context.newPage();
  await other.goto('/');
  await typePin(other);
  await lookForNewer(other);
  await expect(other.locator('[data-pin-pad]')).toBeVisible({ timeout: 30_000 });
  // The first window was open all along and still shows the older release, although the worker has
  // changed in the meantime.
  await other.close();

  // Offline, the newer release can come only from the copy that the other window had stored.
  host.goOffline();
  await lookForNewer(page);
  await expect(page.locator('[data-pin-pad]')).toBeVisible();
  await unlock(page);
});

test('an offline copy that was deleted comes back', async ({ page, host }) => {
  await visitOnce(page);
  await emptyCaches(page);
  await page.reload();
  await unlock(page);
  // The search goes through all caches, whichever release they belong to. The host may go offline
  // only after this, since the copy is fetched from it again.
  const isKept = () => page.evaluate(async () => !!(await caches.match('/')));
  await expect.poll(isKept, { timeout: 30_000 }).toBe(true);
  host.goOffline();
  await page.reload();
  await unlock(page);
});

test('without an offline copy, a replaced release leads from a missing screen to the newer one', async ({
  page,
  host,
}) => {
  // The property stays but holds nothing, so the app can't register a worker and loads everything
  // from the host.
  await page.addInitScript(() =>
    Object.defineProperty(navigator, 'serviceWorker', { value: undefined }),
  );
  await setUpJournal(page);
  // The page still runs the release before this one. Its scripts for a screen not yet opened are
  // gone from the host, which is why an error screen is expected next; its button loads the newer
  // release, and the journal is locked again.
  host.publish({ version: '1.9.0' });
  await openPath(page, '/settings/security');
  await pressCalmly(page.locator('[data-error-home]'));
  await unlock(page);
  await openPath(page, '/settings/security');
  await expect(page.locator('[data-screen-back]')).toBeVisible();
});

test('trying again to open a journal takes a newer release that waits', async ({ page, host }) => {
  await visitOnce(page);
  host.publish({ version: '1.9.0' });
  await page.reload();
  await page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    // The newer worker must be installed and waiting before the database is lost, or trying again
    // would have nothing to take over.
    while (!registration.waiting) await new Promise((wait) => setTimeout(wait, 50));
  });
  await loseDatabase(page);
  await typePin(page);
  const retry = page.locator('[data-retry-boot]');
  // Requests wake the old worker again. A browser under test can end that worker in the middle of an answer:
  // a reload that it had to answer would wait for ever.
  await retry.evaluate((button) =>
    button.addEventListener('click', () => {
      // One request every 30 milliseconds for half a second makes about 16. The answers don't
      // matter.
      const asking = setInterval(() => void fetch('/favicon-trans.svg'), 30);
      setTimeout(() => clearInterval(asking), 500);
    }),
  );
  await retry.click();
  await expect(page.locator('[data-pin-pad]')).toBeVisible();
  // Nothing waits any more once the newer worker has taken over. A plain reload would show the PIN
  // pad too, so the pad alone is no proof.
  const isWaiting = () =>
    page.evaluate(async () => (await navigator.serviceWorker.ready).waiting !== null);
  expect(await isWaiting()).toBe(false);
});

test('a release that can’t start gives way to the next one', async ({ page, host, troubles }) => {
  await visitOnce(page);
  await page.evaluate(async () => {
    // After a single visit there is one release, so the first cache is the right one.
    const [name] = await caches.keys();
    const cache = await caches.open(name);
    // `keys()` returns a finished list, so replacing files during the loop doesn't lengthen it.
    for (const { url } of await cache.keys()) {
      if (!/\/entry\/.*\.js$/.test(url)) continue;
      // Browsers refuse a module without a JavaScript type. The script would then fail for that
      // reason and not with the error that is expected below.
      const headers = { 'content-type': 'text/javascript' };
      await cache.put(url, new Response('await Promise.reject(new Error())', { headers }));
    }
  });
  host.publish({ version: '1.9.0' });
  await page.reload();
  await page.evaluate(async () => {
    const registration = await navigator.serviceWorker.ready;
    while (!registration.waiting) await new Promise((wait) => setTimeout(wait, 50));
  });
  // The entry script fails at once, so this button has to work without it.
  await page.locator('#unstarted button').click();
  await unlock(page);
  // `splice(0)` reads the list and empties it, so the error that was provoked here doesn't remain
  // among the troubles.
  expect(troubles.splice(0)).toEqual(['error: Error']);
});

test('an address with "install" offers the installation once', async ({ page }) => {
  await setUpJournal(page);
  await page.goto('/calendar?install&month=2026-01');
  await typePin(page);
  const offer = page.getByRole('dialog', { name: 'Install the app' });
  await expect(offer).toBeVisible();
  // Just `install` is taken out of the address; the month stays. The reload below therefore no
  // longer asks for the offer.
  expect(new URL(page.url()).search).toBe('?month=2026-01');
  await offer.locator('[data-install-close]').click();
  await expect(offer).toHaveCount(0);

  await page.reload();
  await unlock(page);
  // A count of zero is true at once, even if the offer were about to appear. The pause gives it
  // time to do so.
  await page.waitForTimeout(2500);
  await expect(offer).toHaveCount(0);
});
