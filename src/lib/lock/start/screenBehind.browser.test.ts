import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import KitCheck from '#lib/kit/list/KitCheck.svelte';
import { writeCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import { startBehindLock } from './screenBehind.svelte.ts';

test('the first screen is loaded once the lock screen stands, and drawn however soon it opens', async () => {
  const splash = document.createElement('div');
  splash.id = 'splash';
  document.body.append(splash);
  writeCachedAccessMode('pin');
  const first = vi.fn().mockRejectedValueOnce(new Error('no network'));
  first.mockResolvedValue({ component: KitCheck });
  const other = vi.fn().mockResolvedValue({ component: KitCheck });
  const nodes = [first, other];
  startBehindLock({ nodes, dictionary: { '/': [0], '/calendar': [1] } });

  const { component } = await nodes[0]();
  expect(component).not.toBe(KitCheck);
  expect(first).not.toHaveBeenCalled();
  splash.remove();
  await expect.poll(() => first.mock.calls).toHaveLength(1);

  const { container } = await render(component);
  await expect.poll(() => container.querySelector('svg')).not.toBeNull();
  expect(await nodes[0]()).toEqual({ component });
  expect(await nodes[1]()).toEqual({ component: KitCheck });
  writeCachedAccessMode(null);
});
