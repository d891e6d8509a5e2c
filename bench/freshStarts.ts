/**
 * What somebody meets who has just started the browser: the lock, Today, and the first visit to a
 * screen. The app is kept on the device, and the journal holds ten years.
 */
import { cp, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SPLASH_CALM_FRAMES, SPLASH_MARK_LEAVE_MS } from '#lib/lock/start/splash.ts';
import { PIN, setUpJournal, typePin } from '../test/journeys/person.ts';
import { serveRelease } from '../scripts/serve.ts';
import { withDevice, withProfile } from './device.ts';
import { measureEmptyChange } from './firstScreens.ts';
import { keepApp } from './startPage.ts';
import { findWorker, measureTap, offerLink, order, toRow, type MeasuredAnswer } from './taps.ts';
import { median, type Measurement } from './table.ts';
import type { Page } from 'playwright';

/**
 * Four screens make 20 starts. Each start gives one sample for the pad and one for the unlock,
 * while a screen's own rows rest on five.
 */
const STARTS_A_SCREEN = 5;
/** The splash waits until the screen is calm, and takes its time to leave: nothing can be pressed meanwhile. */
const PAD_LIMIT_MS = 400 + (SPLASH_CALM_FRAMES * 1000) / 60 + SPLASH_MARK_LEAVE_MS;
const FIRST_LIMIT_MS = 150;
const AGAIN_LIMIT_MS = 100;
/** Until the browser has come to rest. */
const REST_MS = 500;
/** Nobody taps at the very moment at which Today appears. */
const FIRST_LOOK_MS = 1000;

const COUNT_LINE = '[data-home-count]';
const DAYS_AGO = 400;
/**
 * Whole days since 1970 in UTC, fixed when the module loads: 1,700,000,000,000 ms are 19,675.9
 * days, which gives 19,675.
 */
const today = Math.floor(Date.now() / 86_400_000);

interface Screen {
  readonly name: string;
  /** Another day each time: what was read for one says nothing of the next. */
  readonly path: (visit: number) => string;
  /** What only records bring. */
  readonly shows: string;
  /** An entry can be saved there. */
  readonly saves?: boolean;
}

const screens: readonly Screen[] = [
  {
    name: 'a day',
    // Run 0 asks for visits 0 and 1, run 4 for 8 and 9, so the days lie 400 to 409 days back and
    // none comes twice.
    path: (visit) => `/day/${today - DAYS_AGO - visit}`,
    shows: '.day [data-day-card]',
  },
  {
    name: 'a new entry',
    path: () => '/entry/new/today',
    shows: '[data-entry-step] [data-dim-name]',
    saves: true,
  },
  { name: 'the calendar', path: () => '/calendar', shows: '[data-day-card]' },
  { name: 'the dose log', path: () => '/care/doses', shows: '[data-shown-days]' },
];

/** A copy of the release whose database worker has the stopwatch: a kept app asks for no other. */
const withMeasuredRelease = async <Result>(work: (address: string) => Promise<Result>) => {
  const folder = await mkdtemp(join(tmpdir(), 'bench-release-'));
  try {
    await cp('build', folder, { recursive: true });
    await cp('.cache/bench', join(folder, 'bench'), { recursive: true });
    const workers = join(folder, '_app/immutable/workers');
    const [database] = (await readdir(workers)).filter((file) => file.startsWith('database-'));
    // The file keeps its name, so whatever starts it by that name gets the measured worker. The
    // import leads to the `bench` folder copied above. If no name began with `database-`, `join`
    // would throw on undefined.
    await writeFile(join(workers, database), "import '/bench/databaseWorker.js';");
    const { address, stop } = await serveRelease(0, folder);
    try {
      // Without `await`, `finally` would stop the server while the work was still going on.
      return await work(address);
    } finally {
      stop();
    }
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
};

const prepare = async (page: Page, address: string) => {
  await setUpJournal(page);
  const worker = await findWorker(page);
  // The worker has its key only once the journal is open, and `writePhotoFiles` reads from the
  // store in memory that is handed to `writeTenYears`. So these steps can't change places.
  await order(worker, 'writeTenYears');
  await order(worker, 'writePhotoFiles');
  await keepApp(page.context(), address);
  // The stopwatch's own files are in no list of the release.
  await page.evaluate(async () => {
    // The page's resource timings name what it has loaded, and the addresses with `/bench/` go
    // into the first cache. If one can't be fetched, `addAll` rejects and the preparation fails.
    const loaded = performance.getEntriesByType('resource').map(({ name }) => name);
    const [name] = await caches.keys();
    const cache = await caches.open(name);
    await cache.addAll(loaded.filter((file) => file.includes('/bench/')));
  });
};

const PIN_KEY = `[data-key="${PIN.at(-1)}"]`;

const measurePad = async (page: Page) => {
  await page.waitForTimeout(REST_MS);
  // Going on at `commit` lets the polling begin before the page has finished loading.
  await page.goto('/', { waitUntil: 'commit' });
  const stands = await page.waitForFunction((key) => {
    const { left, top, width, height } =
      document.querySelector(key)?.getBoundingClientRect() ?? new DOMRect();
    // What lies on top at the key's centre decides: while something else covers the key, `closest`
    // finds nothing and the polling goes on. While there is no key, the empty rectangle leads to
    // the point 0, 0, with the same result.
    const pressed = document.elementFromPoint(left + width / 2, top + height / 2);
    // The first number ends the wait. It is the page's own clock, counted from the start of this
    // navigation, so the way back to Node adds nothing.
    return pressed?.closest(`${key}:enabled`) && performance.now();
  }, PIN_KEY);
  return (await stands.jsonValue()) as number;
};

const measureUnlock = async (page: Page) => {
  await page.waitForTimeout(REST_MS);
  // All digits but the last are typed beforehand, so that only the tap that completes the PIN is
  // timed.
  await typePin(page, PIN.slice(0, -1));
  await page.waitForTimeout(REST_MS);
  return measureTap(page, { tap: PIN_KEY, shows: COUNT_LINE });
};

const measureOpening = async (page: Page, path: string, shows: string) =>
  measureTap(page, { tap: await offerLink(page, path), shows });

/**
 * The next opening and the save both start from Today, so its count line has to be there again.
 */
const goBack = async (page: Page) => {
  await page.goBack();
  await page.locator(COUNT_LINE).waitFor();
  await page.waitForTimeout(REST_MS);
};

const measureSave = async (page: Page) => {
  // The line stands on Today before the save too, so its old text goes along to tell the new one
  // from it.
  const notText = await page.locator(COUNT_LINE).innerText();
  await page.locator('[data-home-log] [data-mood="4"]').click();
  await page.locator('[data-save]').waitFor();
  await page.waitForTimeout(REST_MS);
  return measureTap(page, { tap: '[data-save]', shows: COUNT_LINE, notText });
};

export const measureFreshStarts = (release: string): Promise<Measurement[]> =>
  withMeasuredRelease((address) =>
    withProfile(address, async (start) => {
      // Measured in a profile of its own, on the release without the stopwatch. The limits below
      // build on it.
      const change = await withDevice(release, (page) => measureEmptyChange(page.context()));
      // The preparation has a start of its own. Its browser closes, and each measured start finds
      // the journal and the kept app on the disk but nothing in memory.
      await start((page) => prepare(page, address), { keepsApp: true });

      const pads: number[] = [];
      const unlocks: MeasuredAnswer[] = [];
      const savings: MeasuredAnswer[] = [];
      const rows: Measurement[] = [];
      for (const { name, path, shows, saves } of screens) {
        const first: MeasuredAnswer[] = [];
        const again: MeasuredAnswer[] = [];
        for (let run = 0; run < STARTS_A_SCREEN; run += 1) {
          await start(
            async (page) => {
              pads.push(await measurePad(page));
              unlocks.push(await measureUnlock(page));
              await page.waitForTimeout(FIRST_LOOK_MS);
              first.push(await measureOpening(page, path(2 * run), shows));
              await goBack(page);
              again.push(await measureOpening(page, path(2 * run + 1), shows));
              // This leaves only the callback; the next run still follows.
              if (!saves) return;
              await goBack(page);
              savings.push(await measureSave(page));
            },
            { keepsApp: true },
          );
        }
        // The limit stands after the spread and so replaces the one from `toRow`. With an empty
        // change of 120 ms, the first opening may take 270 ms and the second 220 ms.
        rows.push(
          { ...toRow(`opening ${name} first`, first), limitMs: change.ms + FIRST_LIMIT_MS },
          { ...toRow(`opening ${name} again`, again), limitMs: change.ms + AGAIN_LIMIT_MS },
        );
      }
      // Here the limit from `toRow` stays, and the empty change is added to it below.
      const save = toRow('saving an entry, until Today shows it', savings);
      return [
        {
          name: 'from the address until the PIN pad can be pressed, the splash gone',
          ms: median(pads),
          limitMs: PAD_LIMIT_MS,
        },
        toRow('the right PIN until Today is drawn, without its key', unlocks, 'openedAt'),
        change,
        ...rows,
        { ...save, limitMs: change.ms + save.limitMs! },
      ];
    }),
  );
