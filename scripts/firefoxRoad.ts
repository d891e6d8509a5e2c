/** The short road through the built app in Firefox: set up, write, reload, read. */
import { setTimeout as sleep } from 'node:timers/promises';
import { findFirefox, openFirefox } from './firefox.ts';
import { serveRelease } from './serve.ts';

const LONGEST_WAIT_MS = 30_000;
const LONGEST_WALK_MS = 240_000;
/** Sooner, a press where the last one was is taken for the second tap of a double tap. */
const CALM_MS = 900;
const PIN = '1234';
const ENTER = '\uE007';
const NOTE = 'Barista zwrócił się do mnie właściwym imieniem.';

const file = findFirefox();
if (!file) {
  console.log('Firefox isn’t installed here: left out');
  process.exit(0);
}

const { address, stop } = await serveRelease();
const firefox = await openFirefox(file);

const until = async <Value>(what: string, look: () => Promise<Value>) => {
  const deadline = Date.now() + LONGEST_WAIT_MS;
  for (;;) {
    // While a page loads there is none to ask.
    const seen = await look().catch(() => undefined);
    if (seen) return seen;
    if (Date.now() > deadline) {
      const text = await firefox.run(() => `${location.href}\n${document.body.innerText}`);
      throw new Error(`It never came to "${what}". The page:\n${text}`);
    }
    await sleep(100);
  }
};

const see = (selector: string, text = '') =>
  until(`${selector} ${text}`, () =>
    firefox.run(
      (wanted, part) =>
        [...document.querySelectorAll<HTMLInputElement>(wanted)].some(
          (element) => element.checkVisibility() && element.innerText.includes(part),
        ),
      selector,
      text,
    ),
  );

/** Where it stands, once it stands still and nothing lies over it. */
const findPlace = (selector: string) =>
  firefox.run(async (wanted) => {
    const found = [...document.querySelectorAll(wanted)].find((one) => one.checkVisibility());
    found?.scrollIntoView({ block: 'center', behavior: 'instant' });
    const before = found?.getBoundingClientRect();
    await new Promise((resolve) => setTimeout(resolve, 100));
    const now = found?.getBoundingClientRect();
    if (!before || !now || before.x !== now.x || before.y !== now.y) return undefined;
    const x = Math.round(now.x + now.width / 2);
    const y = Math.round(now.y + now.height / 2);
    return found?.contains(document.elementFromPoint(x, y)) ? { x, y } : undefined;
  }, selector);

const press = async (selector: string, calmMs = CALM_MS) => {
  await see(selector);
  await sleep(calmMs);
  const { x, y } = (await until(`a press on ${selector}`, () => findPlace(selector)))!;
  await firefox.press(x, y);
};

/** Presses Enter on a control, as somebody does who has come there with Tab. */
const pressEnterOn = async (selector: string) => {
  await see(selector);
  await firefox.run((wanted) => document.querySelector<HTMLElement>(wanted)?.focus(), selector);
  await firefox.type(ENTER);
};

const typePin = async () => {
  for (const digit of PIN) await press(`[data-key="${digit}"]`, 0);
};
const openJournal = '[data-boot="ready"] :is([data-app-rail], [data-app-nav])';

const walk = async () => {
  await firefox.open(address);
  await press('[data-leave-setup]');
  await press('[data-list-row="pin"]');
  await press('[data-access-continue]');
  await see('[data-key]');
  await sleep(CALM_MS);
  await typePin();
  await see('h2', 'once more');
  await sleep(CALM_MS);
  await typePin();
  await until('a journal', () => firefox.run(() => !document.querySelector('[data-key]')));
  await press('[data-leave-setup]');
  await see(openJournal);
  // Firefox can be set to delete all data of websites when it closes: the notice warns of that.
  await see('[data-storage-notice]');

  await press('[data-rail-add]');
  await press('[data-fan-target="mood-4"]');
  for (let step = 0; step < 3; step += 1) await press('[data-entry-continue]');
  // It leads just one step back.
  await firefox.run(() => history.back());
  await press('[data-entry-continue]');
  await press('textarea');
  await firefox.type(NOTE);
  await press('[data-save]');
  await until('a saved entry', () => firefox.run(() => !document.querySelector('[data-save]')));

  await firefox.open(`${address}/day/today`);
  await see('[data-key]');
  await sleep(CALM_MS);
  await typePin();
  await see(openJournal);
  await see('main', NOTE);
  // Several links in a row can be opened with Enter.
  await pressEnterOn('[data-entry-card]');
  await see('[data-screen-title="entry"]');
  await pressEnterOn('[data-screen-back]');
  await see('[data-entry-card]');
  if (firefox.troubles.length > 0) throw new Error(firefox.troubles.join('\n'));
};

/** A browser that hangs answers no order. */
const giveUp = async () => {
  await sleep(LONGEST_WALK_MS, undefined, { ref: false });
  throw new Error('Firefox took too long');
};

try {
  await Promise.race([walk(), giveUp()]);
  console.log('A journal was set up, written in and read again in Firefox');
} catch (error) {
  console.error(error);
  process.exitCode = 1;
} finally {
  await firefox.stop();
  stop();
}
