/** The screens that hold ten years: how soon each shows, and whether it answers while it is used. */
import { openPath } from '../test/journeys/person.ts';
import { serveBench } from './page.ts';
import { offerLink, repeat, RUNS, toRow } from './taps.ts';
import { median, type Measurement } from './table.ts';
import type { BrowserContext, Page } from 'playwright';

interface Screen {
  readonly name: string;
  readonly path: string;
  /** What only its journal's records bring. */
  readonly shows: string;
  /** Something to choose there. */
  readonly choice?: string;
}

const LONGEST_TASK_MS = 50;
const ALL_YEARS = '[data-rail-area]';

const screens: readonly Screen[] = [
  { name: 'Today', path: '/', shows: '[data-home-count]' },
  {
    name: 'the calendar',
    path: '/calendar',
    shows: '[data-day-card]',
    choice: '[aria-label="Previous month"]',
  },
  { name: 'the statistics', path: '/stats', shows: '[data-reading]', choice: ALL_YEARS },
  // The span that was chosen last holds.
  { name: 'the statistics over all years', path: '/stats', shows: '[data-reading]' },
  { name: 'the list of areas', path: '/more', shows: '[data-hub-line]' },
  {
    name: 'the search',
    path: '/search',
    shows: '[data-idle-tag-chip]',
    choice: '[data-idle-tag-chip]',
  },
  {
    name: 'the dose log',
    path: '/care/doses',
    shows: '[data-shown-days]',
    choice: '[data-segment="schedule"]',
  },
  {
    name: 'the photo library',
    path: '/media/photos',
    shows: '[data-photo-cell]',
    choice: '[data-hold-select-start]',
  },
];

/** Gives a link to tap, on another screen. A saved setting makes the app forget what it has read. */
const approach = async (page: Page, { path, shows }: Screen) => {
  await openPath(page, '/settings/notifications');
  await page.locator(shows).filter({ visible: true }).first().waitFor({ state: 'detached' });
  await page.getByRole('switch').first().click();
  await page.waitForTimeout(600);
  return offerLink(page, path);
};

/** Down to the end in steps of most of a screen, then a choice; gives the longest task meanwhile. */
const scrollAndChoose = (page: Page, choice?: string) =>
  page.evaluate(async (toPress) => {
    const tasks: number[] = [];
    const observer = new PerformanceObserver((list) =>
      tasks.push(...list.getEntries().map(({ duration }) => duration)),
    );
    const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
    observer.observe({ type: 'longtask' });
    const main = document.querySelector('main')!;
    const isBelow = () => main.scrollTop + main.clientHeight < main.scrollHeight - 1;
    for (let step = 0; step < 60 && isBelow(); step += 1) {
      main.scrollTop += 0.8 * main.clientHeight;
      await rest(100);
    }
    if (toPress) document.querySelector<HTMLElement>(toPress)!.click();
    await rest(1000);
    observer.disconnect();
    return Math.max(0, ...tasks);
  }, choice);

const measureOpening = async (page: Page, screen: Screen) =>
  toRow(
    `opening ${screen.name}`,
    await repeat(page, async () => {
      return { tap: await approach(page, screen), shows: screen.shows };
    }),
  );

const measureUse = async (page: Page, screen: Screen) => {
  const { name, path, shows, choice } = screen;
  const tasks: number[] = [];
  for (let run = 0; run < 3; run += 1) {
    await approach(page, screen);
    await openPath(page, path);
    await page.locator(shows).first().waitFor();
    await page.waitForTimeout(600);
    tasks.push(await scrollAndChoose(page, choice));
  }
  return { name: `using ${name}`, longestTaskMs: median(tasks), limitMs: LONGEST_TASK_MS };
};

/** The browser's pictures of the old and the new screen take their time, whatever is on them. */
export const measureEmptyChange = async (context: BrowserContext) => {
  const page = await context.newPage();
  await serveBench(page);
  await page.goto('/bench/');
  const times: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    await page.waitForTimeout(600);
    times.push(
      await page.evaluate(async () => {
        const start = performance.now();
        await document.startViewTransition(() => document.body.append('new')).ready;
        await new Promise(requestAnimationFrame);
        await new Promise((resolve) => setTimeout(resolve));
        return performance.now() - start;
      }),
    );
  }
  await page.close();
  return { name: "the browser's own change between empty screens", ms: median(times) };
};

export const measureFirstScreens = async (page: Page): Promise<Measurement[]> => {
  const rows: Measurement[] = [await measureEmptyChange(page.context())];
  for (const screen of screens) {
    rows.push(await measureOpening(page, screen), await measureUse(page, screen));
  }
  return rows;
};
