/** Taps in the app, timed until their answer is painted, beside what the engine took for them. */
import { median, type Measurement } from './table.ts';
import type { Page, Worker } from 'playwright';
import type { BenchOrder } from './databaseWorker.ts';

export const RUNS = 7;
/** What comes within it feels like the tap's own doing. */
const AT_ONCE_MS = 100;

/** The app's own database worker gives way to the one with the stopwatch. */
export const measureItsWorker = (page: Page) =>
  page.route('**/workers/database-*.js', (route) =>
    route.fulfill({
      body: "import '/bench/databaseWorker.js';",
      contentType: 'text/javascript',
    }),
  );

export const findWorker = async (page: Page) => {
  for (const worker of page.workers().toReversed()) {
    const name = await worker.evaluate(() => self.name).catch(() => '');
    if (name.includes('/database-')) return worker;
  }
  throw new Error('the app has started no database worker');
};

export const order = <Result = void>(
  worker: Worker,
  name: BenchOrder,
  parameters: { until?: number } = {},
): Promise<Result> =>
  worker.evaluate(
    ([op, args]) => {
      const { orders } = globalThis as unknown as {
        orders: Record<string, (args: object) => Promise<unknown>>;
      };
      return orders[op](args);
    },
    [name, parameters] as const,
  ) as Promise<Result>;

const LINK = 'data-bench-link';

/** A link to tap, on whatever screen shows; gives what to tap. */
export const offerLink = async (page: Page, path: string) => {
  await page.evaluate(
    ([href, mark]) => {
      const link = document.querySelector(`a[${mark}]`) ?? document.createElement('a');
      link.setAttribute('href', href);
      link.setAttribute(mark, '');
      document.querySelector('main')!.append(link);
    },
    [path, LINK],
  );
  return `[${LINK}]`;
};

export interface Step {
  /** What is tapped. */
  readonly tap: string;
  /** What is on the screen once the answer is drawn. */
  readonly shows: string;
  /** A text that `shows` had before, and must have no more. */
  readonly notText?: string;
}

interface Answer {
  /** Both on the clock that all of the browser shares. */
  readonly tappedAt: number;
  readonly shownAt: number;
  readonly longestTaskMs: number;
}

/** Taps, and waits until what is looked for has been painted. */
const tapAndWait = (page: Page, step: Step): Promise<Answer> =>
  page.evaluate(async ({ tap, shows, notText }) => {
    const tasks: number[] = [];
    const observer = new PerformanceObserver((list) =>
      tasks.push(...list.getEntries().map(({ duration }) => duration)),
    );
    observer.observe({ type: 'longtask' });
    /** What fades in can be read from the middle on. */
    const isLegible = (element: Element) => {
      let opacity = 1;
      for (let part: Element | null = element; part; part = part.parentElement) {
        opacity *= Number(getComputedStyle(part).opacity);
      }
      return opacity >= 0.5;
    };
    const isShown = () =>
      [...document.querySelectorAll<HTMLElement>(shows)].some(
        (element) =>
          element.checkVisibility() && element.innerText !== notText && isLegible(element),
      );
    const target = [...document.querySelectorAll<HTMLElement>(tap)].find((element) =>
      element.checkVisibility(),
    );
    if (!target) throw new Error(`nothing to tap: ${tap}`);
    if (isShown()) throw new Error(`already shown: ${shows}`);

    const now = () => performance.timeOrigin + performance.now();
    const tappedAt = now();
    target.click();
    await new Promise<void>((resolve) => {
      const look = () => (isShown() ? resolve() : requestAnimationFrame(look));
      requestAnimationFrame(look);
    });
    // The frame that shows it is painted before the next task runs.
    await new Promise((resolve) => setTimeout(resolve));
    const shownAt = now();
    await new Promise((resolve) => setTimeout(resolve, 500));
    observer.disconnect();
    return { tappedAt, shownAt, longestTaskMs: Math.max(0, ...tasks) };
  }, step);

export type MeasuredAnswer = Answer & { readonly bareMs: number; readonly openedAt: number };

export const measureTap = async (page: Page, step: Step): Promise<MeasuredAnswer> => {
  const worker = await findWorker(page);
  await order(worker, 'takeEngineMs');
  const answer = await tapAndWait(page, step);
  return {
    ...answer,
    // What the app does once it has answered is no part of the answer.
    bareMs: await order<number>(worker, 'takeEngineMs', { until: answer.shownAt }),
    openedAt: await order<number>(worker, 'takeOpeningTime'),
  };
};

/** `prepare` isn't counted; it gives the step that is. */
export const repeat = async (page: Page, prepare: (run: number) => Promise<Step>) => {
  const answers: MeasuredAnswer[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    answers.push(await measureTap(page, await prepare(run)));
  }
  return answers;
};

export const toRow = (
  name: string,
  answers: readonly MeasuredAnswer[],
  start: 'tappedAt' | 'openedAt' = 'tappedAt',
): Measurement => {
  const bareMs = median(answers.map((answer) => answer.bareMs));
  return {
    name,
    ms: median(answers.map((answer) => answer.shownAt - answer[start])),
    bareMs,
    limitMs: 1.5 * bareMs + AT_ONCE_MS,
    longestTaskMs: median(answers.map(({ longestTaskMs }) => longestTaskMs)),
  };
};
