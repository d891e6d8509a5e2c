/*
 * Fills a journal with good and ordinary days, renders the evidence screen, and checks which notes
 * show at first, which on request, and what is offered when there are none. Days count back from
 * today, so the tests hold on any date.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import EvidenceScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const notes = () =>
  [...document.querySelectorAll('[data-entry-note]')].map(({ textContent }) => textContent.trim());

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});

test('a few good moments show first, whole days of them; the others on request', async () => {
  await openJournal({
    hold: async ({ entries }) => {
      for (let back = 0; back < 21; back++) {
        await entries.upsertEntry({
          epochDay: today - back,
          mood: 5,
          note: `${back} ago`,
          tags: ['g-euphoria'],
        });
      }
      // The star alone lets this one in, despite its low mood. It shares a day with “5 ago” and
      // comes before it, having been added later.
      await entries.upsertEntry({ epochDay: today - 5, mood: 2, note: 'later', starred: true });
      // A high mood without the tag or a star is not enough, so this note must not turn up.
      await entries.upsertEntry({ epochDay: today, mood: 5, note: 'not a sign of anything' });
    },
  });
  await render(EvidenceScreen);
  // Five days give five entries, still under the budget of six, so the sixth day is added whole:
  // seven notes.
  const first = ['0 ago', '1 ago', '2 ago', '3 ago', '4 ago', 'later', '5 ago'];
  await expect.poll(notes).toEqual(first);
  await page.getByRole('button', { name: 'See all 20' }).click();
  await expect.poll(() => notes().length).toBe(20);
  // Twenty entries are the nineteen from “0 ago” to “18 ago” and “later”; the two oldest are left
  // out.
  expect(notes().at(-1)).toBe('18 ago');
  const months = [...document.querySelectorAll('.month')].map(({ textContent }) => textContent);
  // A month that runs on from the first days into the others must not get a second heading.
  expect(months).toEqual([...new Set(months)]);
});

test('without a good moment it leads to entries, and to what helps', async () => {
  await openJournal();
  await render(EvidenceScreen);
  await expect
    .element(page.getByRole('link', { name: 'Browse entries' }))
    .toHaveAttribute('href', '/calendar');
  await expect
    .element(page.getByRole('link', { name: 'Things that help' }))
    .toHaveAttribute('href', '/doubt/comfort');
});
