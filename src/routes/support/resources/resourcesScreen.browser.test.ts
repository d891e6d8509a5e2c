/*
 * Renders the screen of support resources and checks what each region lists, how its links are
 * built and that quick switching ends on the last choice. The counts follow the resource list, so
 * a new entry there changes them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import ResourcesScreen from './+page.svelte';
import { resourceDomain } from './supportResources.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const count = (selector: string) => document.querySelectorAll(selector).length;
/**
 * Regions drawn, resources with people behind them, and rows for reading.
 */
const groups = () => [
  count('[data-resource-region]'),
  count('[data-resource]'),
  count('[data-list-row]'),
];

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});

test('each part of the world has its people and its readings, a tap away', async () => {
  await render(ResourcesScreen);
  expect(groups()).toEqual([1, 5, 2]);
  await expect
    .element(
      page.getByRole('link', { name: 'Call Telefon Zaufania Lambda Warszawa: 22 628 52 22' }),
    )
    .toHaveAttribute('href', 'tel:226285222');
  // It has no phone number, so the site is its only link.
  expect(count('[data-resource="pl-transfuzja"] a')).toBe(1);
  await expect.element(page.getByText(/^Checked 21 October 2026\./)).toBeVisible();

  // Clicked without waiting in between, so changes overlap while motion is on. Only the last
  // region may remain.
  for (const name of ['UK and US', 'Poland', 'UK and US']) {
    (page.getByRole('radio', { name }).element() as HTMLElement).click();
  }
  await expect.poll(groups).toEqual([1, 2, 3]);
  // Whoever is there must not learn where the person came from.
  const sites = [...document.querySelectorAll<HTMLAnchorElement>('a[href^="https"]')];
  // Two resources with people and three to read, each with one site.
  expect(sites.map(({ rel }) => rel)).toEqual(Array(5).fill('noreferrer'));
});

test('a site is named without its "www."', () => {
  expect(resourceDomain('https://www.example.org/a')).toBe('example.org');
  expect(resourceDomain('https://help.example.org')).toBe('help.example.org');
});
