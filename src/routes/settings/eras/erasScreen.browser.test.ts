import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ErasScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const day = (text: string) => epochDayFromIsoDate(text)!;
const dates = () =>
  ['era-start', 'era-end'].map(
    (name) => document.querySelector<HTMLInputElement>(`input[name="${name}"]`)?.value,
  );
const openAt = async (query = '') => {
  route.url = new URL(`https://app.example/settings/eras${query}`);
  visited.length = 0;
  return render(ErasScreen);
};

beforeEach(() => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
});

test('eras stand in the order of life, with what is open about them', async () => {
  await openJournal({
    async hold({ eras }) {
      const add = (name: string, start: string | null, end: string | null) =>
        eras.upsertEra({
          name,
          startEpochDay: start === null ? null : day(start),
          endEpochDay: end === null ? null : day(end),
        });
      await add('After I moved', '2024-03-03', null);
      await add('First year', '2023-01-01', '2023-12-31');
      await add('Before I knew', null, '2022-12-31');
    },
  });
  await openAt();
  await expect
    .poll(() =>
      [...document.querySelectorAll<HTMLElement>('[data-era]')].map(({ innerText }) =>
        innerText.split(/\n+/),
      ),
    )
    .toEqual([
      ['Before I knew', 'Up to 31 Dec 2022, no start'],
      ['First year', '1 Jan 2023 to 31 Dec 2023'],
      ['After I moved', 'From 3 Mar 2024, still running'],
    ]);
});

test('a link brings the days of a new era along, once, and no unsaved words of another', async () => {
  await openJournal();
  const first = await openAt(`?start=${day('2026-02-01')}`);
  await expect.element(page.getByRole('dialog', { name: 'New era' })).toBeVisible();
  expect(dates()).toEqual(['1 Feb 2026', undefined]);
  expect(visited).toEqual(['/settings/eras']);
  await page.getByLabelText('Name').fill('After I moved');
  // As a lock does.
  await first.unmount();
  runSessionResetHooks();

  await openAt(`?start=${day('2026-04-01')}&end=${day('2026-04-30')}`);
  await expect.poll(dates).toEqual(['1 Apr 2026', '30 Apr 2026']);
  await expect.element(page.getByLabelText('Name')).toHaveValue('');
});

test('a day that is none begins no era', async () => {
  await openJournal();
  await openAt(`?start=soon&end=${day('2026-04-30')}`);
  await expect.element(page.getByText('No eras yet.')).toBeVisible();
  expect([visited, document.querySelector('[data-sheet]')]).toEqual([[], null]);
});
