/** Measures the app's screens on ten years of a journal, from a tap until the answer is painted. */
import {
  chooseLock,
  openPath,
  setUpJournal,
  skipRestOfSetup,
  typePin,
  PIN,
} from '../test/journeys/person.ts';
import { withDevice } from './device.ts';
import { serveBench } from './page.ts';
import { measureFirstScreens } from './firstScreens.ts';
import { findWorker, measureItsWorker, order, repeat, RUNS, toRow } from './taps.ts';
import { median, type Measurement } from './table.ts';
import type { Page } from 'playwright';

/**
 * The start, unlock and save measurements take a text in this element as the sign that Today is
 * drawn.
 */
const COUNT_LINE = '[data-home-count]';

/**
 * A reload locks the journal again for each run, and the last digit of the PIN is the tap.
 * `openedAt` splits the answer in two: the key's share has no engine time beside it, the rest goes
 * through `toRow`.
 */
const measureUnlock = async (page: Page): Promise<Measurement[]> => {
  const answers = await repeat(page, async () => {
    await page.reload();
    await typePin(page, PIN.slice(0, -1));
    // `measureTap` looks for the database worker next and throws if there is none, so the reloaded
    // page needs time to start it.
    await page.waitForTimeout(500);
    return { tap: `[data-key="${PIN.at(-1)}"]`, shows: COUNT_LINE };
  });
  return [
    {
      name: 'the right PIN, until its key is derived',
      ms: median(answers.map(({ tappedAt, openedAt }) => openedAt - tappedAt)),
    },
    toRow('from there until Today is drawn', answers, 'openedAt'),
  ];
};

const START_LIMIT_MS = 500;

/** Without a lock nobody has anything to type: from the page's address until Today is drawn. */
const measureStart = (address: string): Promise<Measurement> =>
  withDevice(address, async (page) => {
    // Both routes must stand before the app starts its worker: `order` reaches for `orders`, which
    // the replaced worker has to provide.
    await serveBench(page);
    await measureItsWorker(page);
    await chooseLock(page, 'device-bound');
    await page.locator('[data-access-submit]').click();
    await skipRestOfSetup(page);
    await order(await findWorker(page), 'writeTenYears');

    // Loading the engine counts here, so it is the release's own, from where it really lies.
    await page.unrouteAll();
    const starts: number[] = [];
    // Eight starts, of which the first is dropped; the median of the other seven is the fourth in
    // size.
    for (let run = 0; run <= RUNS; run += 1) {
      await page.waitForTimeout(1000);
      // Going on at the commit lets the check below run in the page while the app is still
      // starting.
      await page.reload({ waitUntil: 'commit' });
      // The clock is read inside the page, in the same check that finds the text, so the way back
      // to this process isn't counted. It runs from the start of the reload.
      const drawn = await page.waitForFunction(
        (line) => document.querySelector<HTMLElement>(line)?.innerText && performance.now(),
        COUNT_LINE,
      );
      starts.push((await drawn.jsonValue()) as number);
    }
    return {
      name: 'a start without a lock, until Today is drawn',
      // The first one has yet to fill the browser's cache.
      ms: median(starts.slice(1)),
      limitMs: START_LIMIT_MS,
    };
  });

/**
 * The count line is there before the tap as well, so only a text other than `notText` proves that
 * the new entry is drawn.
 */
const measureSave = async (page: Page) =>
  toRow(
    'saving an entry, until Today shows it',
    await repeat(page, async (run) => {
      const notText = await page.locator(COUNT_LINE).innerText();
      // Moods go round from 1 to 5: run 4 taps 5, run 5 taps 1 again.
      await page.locator(`[data-home-log] [data-mood="${1 + (run % 5)}"]`).click();
      await page.locator('[data-save]').waitFor();
      await page.waitForTimeout(600);
      return { tap: '[data-save]', shows: COUNT_LINE, notText };
    }),
  );

/** The number of the day in the middle of a month, counted back from this one. */
const middleOfMonth = (monthsBack: number) => {
  // A month below zero rolls into the year before: in March 2024, 7 months back is month -5, so 15
  // August 2023, day 19584.
  const now = new Date();
  return Date.UTC(now.getFullYear(), now.getMonth() - monthsBack, 15) / 86_400_000;
};

/** The newest day stands at the top of its month. */
const lastOfMonth = (monthsBack: number) => {
  // Day 0 of the following month is the last day of the wanted one: in March 2024, 1 month back
  // gives 29 February.
  const now = new Date();
  return Date.UTC(now.getFullYear(), now.getMonth() - monthsBack + 1, 0) / 86_400_000;
};

/**
 * Each run goes one month further, so the calendar ends `RUNS` months back, where `measureDay`
 * expects it.
 */
const measureMonth = async (page: Page) =>
  toRow(
    'a month back in the calendar',
    await repeat(page, async (run) => {
      await page.waitForTimeout(600);
      return {
        tap: '[aria-label="Previous month"]',
        shows: `[data-day-card="${lastOfMonth(run + 1)}"]`,
      };
    }),
  );

const measureDay = async (page: Page) =>
  toRow(
    'opening a day',
    await repeat(page, async (run) => {
      if (run > 0) await page.locator('[data-screen-back]').filter({ visible: true }).click();
      // Gives the 8th to the 14th, which every month has, and another day in each run.
      const day = middleOfMonth(RUNS) - 7 + run;
      await page.locator(`[data-cal-day] a[href="/day/${day}"]`).waitFor();
      await page.waitForTimeout(600);
      // The calendar has day cards too; without `.day`, one of those could pass for the opened
      // day.
      return {
        tap: `[data-cal-day] a[href="/day/${day}"]`,
        shows: `.day [data-day-card="${day}"]`,
      };
    }),
  );

const SHOWN_DAYS = '[data-shown-days]';

/**
 * The log is opened once, so each run adds to the list that the runs before it have lengthened.
 */
const measureDoseLog = async (page: Page) => {
  await openPath(page, '/care/doses');
  return toRow(
    'three more months in the dose log',
    await repeat(page, async () => {
      await page.waitForTimeout(600);
      const notText = await page.locator(SHOWN_DAYS).innerText();
      return { tap: '[data-earlier-doses]', shows: SHOWN_DAYS, notText };
    }),
  );
};

const FOUND = '[data-search-count]';

/** A common word, so that the list is long. */
const measureSearch = async (page: Page) => {
  await openPath(page, '/search');
  const field = page.getByRole('searchbox');
  // This first search leaves the recent row that the runs tap. The word is one of those that
  // tenYears.ts builds its notes from.
  await field.fill('spacer');
  return toRow(
    'searching everything for a word',
    await repeat(page, async () => {
      await page.locator(FOUND).waitFor();
      // The count must be gone before the tap, or `tapAndWait` throws because the answer already
      // shows.
      await field.fill('');
      await page.locator(FOUND).waitFor({ state: 'detached' });
      await page.waitForTimeout(600);
      return { tap: '[data-recent-search-row]', shows: FOUND };
    }),
  );
};

const measureJournalScreens = (address: string): Promise<Measurement[]> =>
  withDevice(address, async (page) => {
    await serveBench(page);
    await measureItsWorker(page);
    await setUpJournal(page);
    await order(await findWorker(page), 'writeTenYears');
    await order(await findWorker(page), 'writePhotoFiles');

    // The order matters: unlocking ends on Today, where the save begins, and the month must come
    // before the day.
    const rows = [...(await measureUnlock(page)), await measureSave(page)];
    await page.locator('a[href="/calendar"]').filter({ visible: true }).click();
    return [
      ...rows,
      await measureMonth(page),
      await measureDay(page),
      await measureDoseLog(page),
      await measureSearch(page),
      ...(await measureFirstScreens(page)),
    ];
  });

export const measureScreens = async (address: string): Promise<Measurement[]> => [
  await measureStart(address),
  ...(await measureJournalScreens(address)),
];
