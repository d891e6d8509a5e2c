import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { applyCachedBootPreferences } from '#lib/data/prefs/prefs.svelte.ts';
import { refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import NavigationRail from './NavigationRail.svelte';
import { setChromeOrigin } from './tabs.svelte.ts';

vi.mock('$app/state', () => ({ page: { url: new URL('https://app.example/settings/tags') } }));

beforeEach(() => page.viewport(1280, 800));

test('a disguised app shows neither its mark nor its name', async () => {
  refreshBrandMotif(document);
  const { container } = await render(NavigationRail);
  const brand = container.querySelector('.rail-brand')!;
  expect(brand.textContent).toContain('tavelind');
  expect(brand.children).toHaveLength(2);

  applyCachedBootPreferences({ disguise: true });
  await expect.poll(() => brand.textContent!.trim()).toBe('Notes');
  expect(brand.children).toHaveLength(1);
  expect(container.innerHTML).not.toMatch(/tavelind/i);
  applyCachedBootPreferences({ disguise: false });
});

test('the settings have a place of their own in the rail, and none in the bar', async () => {
  setChromeOrigin('stats');
  const { container } = await render(NavigationRail);
  const current = () =>
    [...container.querySelectorAll<HTMLElement>('[aria-current]')].map((item) => ({
      ...item.dataset,
    }));
  await expect.poll(current).toEqual([{ railSettings: '' }]);

  await page.viewport(390, 800);
  const active = container.querySelector<HTMLElement>('[data-app-nav] .is-active')!;
  expect(active.dataset.navItem).toBe('stats');
  const pill = container.querySelector('[data-nav-pill="bar"]')!;
  await expect
    .poll(() => pill.getBoundingClientRect().left - active.getBoundingClientRect().left)
    .toBeCloseTo(0, 0);
});
