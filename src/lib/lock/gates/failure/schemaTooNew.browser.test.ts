/*
 * Presses the update button of one mounted `SchemaTooNew` three times and checks the sentence
 * after each search: it failed, it found nothing newer, or a newer release is waiting. The results
 * are steered through a spied `serviceWorker.register` and a `phoneShell` global.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { beginJournalWrite } from '#lib/data/sqlite/writeActivity.ts';
import SchemaTooNew from './SchemaTooNew.svelte';
import { texts } from '../texts.ts';

const SHELL_CACHE = 'tavelind-shell-0';

const look = async () => {
  await page.getByRole('button', { name: texts.checkForUpdate }).click();
  return expect.element(page.getByRole('status'));
};

afterEach(() => {
  // Also done within the test; here it covers a test that stops at a failed expectation before it
  // gets there.
  Reflect.deleteProperty(globalThis, 'phoneShell');
  vi.restoreAllMocks();
});

test('each search for a newer release says how it ended, and can be repeated', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const register = vi.spyOn(navigator.serviceWorker, 'register');
  await render(SchemaTooNew);

  register.mockRejectedValueOnce(new Error('no connection'));
  await (await look()).toHaveTextContent(texts.updateCheckFailed);

  // Created before the search, so that its disappearance afterwards is the work of the search.
  await caches.open(SHELL_CACHE);
  Object.assign(globalThis, { phoneShell: {} });
  await (await look()).toHaveTextContent(texts.nothingNewer);
  await expect.poll(() => caches.has(SHELL_CACHE)).toBe(false);
  Reflect.deleteProperty(globalThis, 'phoneShell');

  const worker = () => Object.assign(new EventTarget(), { state: 'installed', postMessage() {} });
  const registration = { active: worker(), waiting: worker(), update: async () => undefined };
  register.mockResolvedValueOnce(Object.assign(new EventTarget(), registration) as never);
  // A journal write stays open during this search and is ended only after the sentence has been
  // checked.
  const end = beginJournalWrite();
  await (await look()).toHaveTextContent(texts.newerWaiting);
  end();
});
