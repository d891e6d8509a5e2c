import { LATEST_SCHEMA_VERSION } from '../../../src/lib/data/schema/version.ts';
import { expect, test } from '../journey.ts';
import { expectOpenJournal, setUpJournal, typePin } from '../person.ts';

test.use({ contextOptions: { reducedMotion: 'no-preference' } });

const title = { en: 'Set up the app', pl: 'Skonfiguruj aplikację' };

for (const [language, expected] of [
  ['pl-PL', 'pl'],
  ['fr-FR', 'en'],
] as const) {
  test.describe(`a browser that prefers ${language}`, () => {
    test.use({ locale: language });

    test(`starts in "${expected}"`, async ({ page }) => {
      await page.goto('/');
      await expect(page.locator('html')).toHaveAttribute('lang', expected);
      await expect(page.getByText(title[expected]).first()).toBeVisible();
    });
  });
}

test('a saved language wins over the browser', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('interface-locale', 'pl'));
  await page.goto('/');
  await expect(page.getByText(title.pl).first()).toBeVisible();
});

for (const [language, missing] of [
  ['en', 'entry/app'],
  ['pl', 'nodes/0'],
] as const) {
  test(`without the file "${missing}" the start says what to do, in "${language}"`, async ({
    page,
    troubles,
  }) => {
    await page.addInitScript((saved) => localStorage.setItem('interface-locale', saved), language);
    const file = `**/_app/immutable/${missing}.*`;
    await page.route(file, (route) => route.abort());
    await page.goto('/');
    const notice = page.getByRole('alert');
    await expect(notice).toContainText(/Check the connection|Sprawdź połączenie/);
    expect(troubles.splice(0)).toEqual([expect.stringContaining(missing)]);
    await page.unroute(file);
    await notice.getByRole('button').click();
    await expect(page.getByText(title[language]).first()).toBeVisible();
  });
}

test('a start that takes very long says so until the app is there', async ({ page }) => {
  await page.clock.install();
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  await page.route('**/_app/immutable/entry/app.*', async (route) => {
    await arrival;
    await route.continue();
  });
  await page.goto('/', { waitUntil: 'commit' });
  await expect(page.locator('#splash')).toBeVisible();
  await page.clock.runFor(30_000);
  const notice = page.getByText('The app hasn’t loaded yet');
  await expect(notice).toBeVisible();
  arrive();
  await expect(page.getByText(title.en).first()).toBeVisible();
  await expect(notice).toBeHidden();
});

test('a damaged mirror, and a browser without storage, still start', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('tavelind-boot-prefs', '{"palette":'));
  await page.goto('/');
  await expect(page.getByText(title.en).first()).toBeVisible();

  await page.addInitScript(() => {
    Object.defineProperty(window, 'localStorage', {
      get: () => {
        throw new DOMException('denied', 'SecurityError');
      },
    });
  });
  await page.goto('/');
  await expect(page.getByText(title.en).first()).toBeVisible();
});

for (const [language, decoy] of [
  ['en-GB', 'Notes'],
  ['pl-PL', 'Notatki'],
] as const) {
  test.describe(`a disguised start in ${language}`, () => {
    test.use({ locale: language });

    test('it shows neither mark nor name in any frame', async ({ page }) => {
      await setUpJournal(page);
      await page.addInitScript(() => {
        const mirror = { disguise: true, palette: 'trans', theme: 'light' };
        localStorage.setItem('tavelind-boot-prefs', JSON.stringify(mirror));
        const seen: string[] = [];
        Object.assign(window, { seen });
        const look = () => {
          const mark = document.querySelector('#splash i, [data-flag-sun]');
          if (mark && getComputedStyle(mark).display !== 'none') seen.push('mark');
          const links = [...document.querySelectorAll('link')].map((link) => link.href).join(' ');
          if (/favicon-(?!notes)|\/manifest(?!-notes)|touch-icon\.png/.test(links))
            seen.push(links);
          if (/tavelind/i.test(`${document.title} ${document.body?.innerText}`)) seen.push('name');
          requestAnimationFrame(look);
        };
        requestAnimationFrame(look);
      });
      await page.reload();
      await expect(page.getByRole('heading', { level: 1 })).toHaveText(decoy);
      await expect(page).toHaveTitle(decoy);
      await expect(page.locator('html')).toHaveAttribute('data-palette', 'notes');
      await page.waitForTimeout(1500);
      expect(await page.evaluate(() => (window as unknown as { seen: string[] }).seen)).toEqual([]);
    });
  });
}

test('the splash is painted before any style sheet has come', async ({ page }) => {
  await page.route('**/*.css', () => {});
  await page.goto('/', { waitUntil: 'commit' });
  const painted = () => page.evaluate(() => performance.getEntriesByType('paint').length);
  await expect.poll(painted).toBeGreaterThan(0);
});

test('the engine of a known journal loads beside the app, and a failed one is replaced', async ({
  page,
}) => {
  await setUpJournal(page);
  const engines = async () => {
    const names = await Promise.all(page.workers().map((one) => one.evaluate(() => self.name)));
    return names.filter((name) => name.includes('/database-')).length;
  };

  let startApp = () => {};
  const appMayStart = new Promise<void>((resolve) => (startApp = resolve));
  await page.route('**/entry/start*.js', async (route) => {
    await appMayStart;
    await route.continue();
  });
  await page.reload({ waitUntil: 'commit' });
  await expect.poll(engines).toBe(1);
  startApp();
  await typePin(page);
  await expectOpenJournal(page);
  expect(await engines()).toBe(1);

  await page.route('**/workers/database-*.js', (route) => route.abort(), { times: 1 });
  await page.reload();
  await typePin(page);
  await expectOpenJournal(page);
});

test('after two starts that opened no journal, the lock screen offers to report the problem', async ({
  page,
}) => {
  await setUpJournal(page);
  await page.evaluate(() => {
    const crash = {
      type: 'RangeError',
      frames: ['a.js:7:1'],
      appVersion: '1.3.4',
      day: '2026-03-01',
    };
    localStorage.setItem('tavelind-last-crash', JSON.stringify(crash));
  });
  const offer = page.locator('[data-gate-report]');
  for (let start = 0; start < 2; start += 1) {
    await page.reload();
    await expect(page.locator('[data-pin-pad]')).toBeVisible();
    await expect(offer).toHaveCount(0);
  }
  await page.reload();
  await offer.click();
  const report = page.locator('[data-problem-report]');
  await expect(report).toContainText(`Database schema: ${LATEST_SCHEMA_VERSION}`);
  await expect(report).toContainText('Last error: RangeError (1.3.4, 2026-03-01)');
  await page.keyboard.press('Escape');
  await typePin(page);
  await expectOpenJournal(page);
});
