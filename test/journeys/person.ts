/** What a person does again and again in a journey. */
import { expect, type Locator, type Page } from '@playwright/test';
import { LONG_CALM_MS } from '../../src/lib/shell/calm.ts';
import { startSavedJournal } from './savedJournal.ts';

export const PIN = '1234';

/** Until nothing on the screen moves or fades any more. */
export const waitForRest = (page: Page) =>
  page.evaluate(async () => {
    const moving = document
      .getAnimations()
      .filter(
        ({ effect, playState }) =>
          playState === 'running' && effect?.getComputedTiming().endTime !== Infinity,
      );
    await Promise.allSettled(moving.map(({ finished }) => finished));
    for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
  });

/** For this long, a press near the last one may count as the second tap of a double tap. */
export const waitForCalm = async (target: Locator) => {
  // A screen that has just come may draw the target anew.
  await expect(() => target.scrollIntoViewIfNeeded()).toPass();
  await waitForRest(target.page());
  await target.page().waitForTimeout(LONG_CALM_MS);
};
/** Presses a control once it has come to rest, as somebody does who looks first. */
export const pressCalmly = async (target: Locator) => {
  await target.waitFor();
  await waitForRest(target.page());
  await target.click();
};

/** Before the app starts: a busy machine may look for a message only when it would have gone. */
export const keepMessages = (page: Page) =>
  page.addInitScript(() => {
    const MESSAGE_MS = 4000;
    const later = window.setTimeout.bind(window);
    const slowly = (act: () => void, ms?: number) => later(act, ms === MESSAGE_MS ? 60_000 : ms);
    window.setTimeout = slowly as typeof setTimeout;
  });

export const typePin = async (page: Page, pin = PIN) => {
  for (const digit of pin) await page.locator(`[data-key="${digit}"]`).click();
};

/**
 * The navigation shows while no lock screen does, so a little before the journal is open, too. `expect`
 * would have the page describe itself each time that it looks too early, and delay what it waits for.
 */
export const expectOpenJournal = (page: Page) =>
  page
    .locator('[data-boot="ready"]')
    .locator('[data-app-rail], [data-app-nav]')
    .filter({ visible: true })
    .waitFor({ timeout: 20_000 });

/** The first screen of a device without a journal. */
export const expectFirstStart = (page: Page) =>
  expect(page.locator('[data-setup-step="welcome"]')).toBeVisible({ timeout: 30_000 });

/** From the first start straight to a way in which the journal can open. */
export const chooseLock = async (page: Page, mode: string) => {
  await page.goto('/');
  await page.locator('[data-leave-setup]').click();
  const way = page.locator(`[data-list-row="${mode}"]`);
  await way.waitFor();
  // Where it comes up below the last press, the first one on it is that one's second tap.
  await expect(async () => {
    if (await way.isVisible()) await way.click();
    await expect(way).toHaveCount(0, { timeout: 2000 });
  }).toPass();
};

/** The new journal is there: shows every area of the app, and leaves out the other questions. */
export const skipRestOfSetup = async (page: Page) => {
  const leave = page.locator('[data-leave-setup]');
  await leave.waitFor({ timeout: 30_000 });
  const backFromLock = page.locator('[data-setup-step="lock"] [data-back]');
  // After a start that was cut short, the setup may begin anew.
  if (await backFromLock.isVisible()) {
    await backFromLock.click();
    await page.locator('[data-feature-module]').first().waitFor();
    await page.evaluate(() => {
      const hidden = '[data-feature-module][aria-checked="false"]';
      document.querySelectorAll<HTMLElement>(hidden).forEach((area) => area.click());
    });
  }
  await leave.click();
  await expectOpenJournal(page);
};

/** From the first start through the setup to Today. */
export const makeJournal = async (page: Page, pin = PIN) => {
  await chooseLock(page, 'pin');
  await page.locator('[data-access-continue]').click();
  await typePin(page, pin);
  await expect(page.getByRole('heading', { level: 2 })).toHaveText(/once more|jeszcze raz/);
  await typePin(page, pin);
  await skipRestOfSetup(page);
};

/**
 * Like `makeJournal`, but with a copy of a journal that was set up before all journeys, which takes a third of
 * the time. For every journey that isn't about a new journal.
 */
export const setUpJournal = async (page: Page) => {
  if (!(await startSavedJournal(page))) return makeJournal(page);
  await typePin(page);
  await expectOpenJournal(page);
};

/** The database's worker goes on for a moment after its page has gone, and nobody else gets at its files then. */
export const loseDatabase = (page: Page) =>
  expect(() =>
    page.evaluate(async () => {
      const root = await navigator.storage.getDirectory();
      for await (const name of root.keys()) {
        if (name.startsWith('mc-pool-')) await root.removeEntry(name, { recursive: true });
      }
    }),
  ).toPass();

/** Follows a link inside the app, as a tap would, so that the journal stays open. */
export const openPath = async (page: Page, path: string) => {
  await page.evaluate((href) => {
    const link = document.createElement('a');
    link.href = href;
    document.querySelector('main')!.append(link);
    link.click();
    link.remove();
  }, path);
  await page.waitForURL((url) => url.pathname === path.split('?')[0]);
};

const setVisibility = (page: Page, state: 'hidden' | 'visible') =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  }, state);

/** Another app or tab takes the screen. */
export const leaveApp = (page: Page) => setVisibility(page, 'hidden');
export const returnToApp = (page: Page) => setVisibility(page, 'visible');

/** Goes on with Tab until the focus stands where it should; fails when the keyboard never gets there. */
export const tabTo = async (page: Page, selector: string) => {
  for (let step = 0; step < 200; step += 1) {
    if (await page.evaluate((wanted) => document.activeElement?.matches(wanted), selector)) return;
    await page.keyboard.press('Tab');
  }
  throw new Error(`the keyboard never reached ${selector}`);
};
export const pressByKeyboard = async (page: Page, selector: string) => {
  await tabTo(page, selector);
  await page.keyboard.press('Enter');
};
