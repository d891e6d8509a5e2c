import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { beginJournalWrite } from '#lib/data/sqlite/writeActivity.ts';
import { releaseMessages } from '#lib/messages/releaseMessages.ts';
import { trackRegistration } from '#lib/shell/offline/updates.ts';
import { liveRegions } from '#lib/shell/toasts/announcer.svelte.ts';
import { kitMessages } from '../texts/kitMessages.ts';
import UpdateNotice from './UpdateNotice.svelte';

test('a waiting release is told once for all screens, and leaves all of them when dismissed', async () => {
  const worker = () => Object.assign(new EventTarget(), { state: 'installed' });
  const registration = Object.assign(new EventTarget(), { active: worker(), waiting: worker() });
  trackRegistration(registration as unknown as ServiceWorkerRegistration, {
    onControllerChange: () => () => {},
    remindBrowser: () => {},
    isAnsweredByOther: async () => false,
    reload: () => {},
  });
  const offer = page.getByRole('button', { name: releaseMessages.updateNow });

  await render(UpdateNotice);
  await expect.poll(() => liveRegions.polite).toBe(releaseMessages.newVersionReady);
  liveRegions.polite = '';
  const other = await render(UpdateNotice);
  await expect.element(offer.nth(1)).toBeVisible();
  await new Promise((wait) => setTimeout(wait, 200));
  expect(liveRegions.polite).toBe('');
  await other.unmount();

  const end = beginJournalWrite();
  await expect.element(offer).not.toBeInTheDocument();
  end();
  await expect.element(offer).toBeVisible();

  await page.getByRole('button', { name: kitMessages.dismiss }).click();
  await expect.element(offer).not.toBeInTheDocument();
  await render(UpdateNotice);
  await expect.element(offer).not.toBeInTheDocument();
});
