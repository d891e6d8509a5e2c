/** The ground of every journey: the built app in a real browser, which may ask nobody else. */
import { test as base, expect, type Locator, type Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import { ACTS_ONCE, CALM_MS, LONG_CALM_MS } from '../../src/lib/shell/calm.ts';
import { offerSavedJournal } from './savedJournal.ts';

export { expect };

interface JourneyOptions {
  /** Starts the app as if inside the phone shell. */
  insidePhone: boolean;
  /** At phone width, presses come while screens move: for journeys with many in quick succession. */
  screensMove: boolean;
}

const PHONE_SHELL = '.cache/phone-shell';

/** The emulated phone shell is no part of the release: it is laid beside it for this page only. */
const enterPhone = async (page: Page) => {
  await page.route('**/phone-shell/**', async (route) => {
    const file = new URL(route.request().url()).pathname.replace('/phone-shell/', '');
    const contentType = file.endsWith('.wasm') ? 'application/wasm' : 'text/javascript';
    await route.fulfill({ body: await readFile(`${PHONE_SHELL}/${file}`), contentType });
  });
  await page.addInitScript({ path: `${PHONE_SHELL}/installer.js` });
};

/**
 * The driver refuses the worker that keeps the app for use without a network. The app would ask for it
 * at every start, and first write megabytes to see whether there is room.
 */
const doWithoutOfflineCopy = (page: Page) =>
  page.context().addInitScript(() => Reflect.deleteProperty(Navigator.prototype, 'serviceWorker'));

/**
 * Pictures of whole screens that fade into each other take longer to draw than all else. Where motion
 * isn't the subject, screens change at once, as in the older browsers that can't do this.
 */
const changeScreensAtOnce = (page: Page) =>
  page
    .context()
    .addInitScript(() => Reflect.deleteProperty(Document.prototype, 'startViewTransition'));

/** Keys of a PIN are pressed in quick succession, and the app counts each press. */
const IS_TYPED = '[data-pin-pad] *';

let hasLearnt = false;

/**
 * At phone width, presses are touches: the driver's `click` is a mouse's on every device, and the events of a
 * finger come in another order. Before each press comes a short pause, as people look first.
 */
const pressAsPeopleDo = (page: Page, hasTouch: boolean) => {
  // All pages of a run have the same width.
  if (hasLearnt) return;
  hasLearnt = true;
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  const press = hasTouch ? locators.tap : locators.click;
  let pressedAt = 0;
  let lastActedOnce = false;
  locators.click = async function (this: Locator, options) {
    const { actsOnce, isTyped } = await this.evaluate(
      (pressed, [once, typed]) => ({
        actsOnce: pressed.matches(once),
        isTyped: pressed.matches(typed),
      }),
      [ACTS_ONCE, IS_TYPED] as const,
      options,
    );
    const calm = pressedAt + (actsOnce || lastActedOnce ? LONG_CALM_MS : CALM_MS) - Date.now();
    if (calm > 0 && !isTyped) await this.page().waitForTimeout(calm);
    await press.call(this, options);
    pressedAt = Date.now();
    lastActedOnce = actsOnce;
  };
};

export const test = base.extend<JourneyOptions & { troubles: string[] }>({
  insidePhone: [false, { option: true }],
  screensMove: [false, { option: true }],

  /** What went wrong on the page without the person seeing it; a journey must end with none. */
  troubles: [
    async (
      { page, baseURL, locale, hasTouch, serviceWorkers, contextOptions, insidePhone, screensMove },
      use,
    ) => {
      pressAsPeopleDo(page, hasTouch);
      if (serviceWorkers === 'block') await doWithoutOfflineCopy(page);
      const troubles: string[] = [];
      page.on('pageerror', (error) => troubles.push(`error: ${error.message}`));
      page.on('request', (request) => {
        const url = request.url();
        const own = url.startsWith(`${baseURL}/`) || /^(blob|data):/.test(url);
        if (!own) troubles.push(`asked for ${url}`);
      });
      if (contextOptions.reducedMotion === 'reduce') {
        if (screensMove && hasTouch) await page.emulateMedia({ reducedMotion: 'no-preference' });
        else await changeScreensAtOnce(page);
      }
      if (insidePhone) await enterPhone(page);
      offerSavedJournal(page, { device: insidePhone ? 'phone' : 'browser', locale });
      await use(troubles);
      expect(troubles).toEqual([]);
    },
    { auto: true },
  ],
});
