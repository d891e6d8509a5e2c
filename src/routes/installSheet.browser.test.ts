import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { captureInstallRequest, installPrompt } from '#lib/shell/offline/installRequest.ts';
import { clearToasts, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import InstallSheet from './InstallSheet.svelte';
import { texts } from './installTexts.ts';

const offer = () => page.getByRole('dialog', { name: texts.title });

const openWithRequest = () => {
  history.replaceState(history.state, '', '?install=1&day=3#top');
  captureInstallRequest();
  expect(location.search + location.hash).toBe('?day=3#top');
};
const handOverPrompt = (outcome: string, prompt = vi.fn(async () => undefined)) => {
  const event = new Event('beforeinstallprompt', { cancelable: true });
  window.dispatchEvent(Object.assign(event, { prompt, userChoice: Promise.resolve({ outcome }) }));
  expect(event.defaultPrevented).toBe(true);
  return prompt;
};

afterEach(() => {
  clearToasts();
  installPrompt.prompt = null;
  vi.restoreAllMocks();
});

test.each([
  ['accepted', [texts.installed]],
  ['dismissed', []],
])("the browser's own question, %s", async (outcome, told) => {
  openWithRequest();
  await render(InstallSheet);
  const prompt = handOverPrompt(outcome);
  await page.getByRole('button', { name: texts.install, exact: true }).click();
  await expect.element(offer()).not.toBeInTheDocument();
  expect(prompt).toHaveBeenCalledOnce();
  window.dispatchEvent(new Event(outcome === 'accepted' ? 'appinstalled' : 'unrelated'));
  expect(toasts().map(({ message }) => message)).toEqual(told);
});

test('nothing is offered in the installed app, nor twice', async () => {
  const inWindow = window.matchMedia.bind(window);
  vi.spyOn(window, 'matchMedia').mockImplementation((query) =>
    query.includes('standalone') ? ({ matches: true } as MediaQueryList) : inWindow(query),
  );
  openWithRequest();
  installPrompt.at -= 2000;
  await render(InstallSheet);
  await expect.poll(() => installPrompt.pending).toBe(false);
  vi.restoreAllMocks();
  await render(InstallSheet);
  await new Promise((wait) => setTimeout(wait, 100));
  await expect.element(offer()).not.toBeInTheDocument();
});
