import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { drawPicture } from '../../../test/pictures.ts';
import SearchScreen from './+page.svelte';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const MARCH_5 = epochDayOfYmd(2024, 3, 5)!;
const KRAKOW = 'Weekend: Kraków nocą';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const texts = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) => innerText.trim());
const notes = () => texts('[data-entry-note]');
const messages = () => toasts().map(({ message }) => message);
const status = () => find('[data-search-status]')?.textContent;
const field = () => page.getByRole('searchbox');

const holdFew = async ({ entries, milestones }: JournalAreas) => {
  await entries.upsertEntry({ epochDay: MARCH_5, mood: 5, note: KRAKOW });
  await entries.upsertEntry({ epochDay: MARCH_5 - 40, mood: 2, note: 'W domu', tags: ['a-work'] });
  await milestones.upsertMilestone({ name: 'Nowy dowód z Krakowa', epochDay: MARCH_5 + 9 });
};

beforeEach(() => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  route.url = new URL('https://app.example/search');
});

test('the beginning of a word finds entries and other records, and the name of a tag its entries', async () => {
  const searched = vi.fn();
  await openJournal({
    hold: holdFew,
    watch({ entries }) {
      const { searchEntries } = entries;
      entries.searchEntries = (...asked) => {
        searched(asked[0]);
        return searchEntries(...asked);
      };
    },
  });
  await render(SearchScreen);
  await expect.poll(() => texts('[data-idle-tag-chip]')).toEqual(['work']);
  await userEvent.type(field(), ' KRAK');
  await expect.poll(status).toBe('2 results');
  expect(searched.mock.calls).toEqual([['KRAK']]);
  await expect.poll(notes).toEqual([KRAKOW]);
  await expect
    .poll(() => texts('[data-search-hit]'))
    .toEqual([expect.stringMatching(/dowód[^]*Milestones · Mar/)]);

  await field().fill('wor');
  await expect.poll(notes).toEqual(['W domu']);
  await field().fill('qqq');
  await expect.element(page.getByText('Try a shorter word.')).toBeVisible();
  await press('[data-search-clear]');
  await expect.element(field()).toHaveFocus();
  await expect.poll(() => texts('[data-recent-search-row]')).toEqual(['qqq', 'wor', 'KRAK']);
  await press('[data-recent-search-row]:last-child');
  await expect.poll(notes).toEqual([KRAKOW]);
});

test('filters narrow the entries at once, and go one by one or all together', async () => {
  await openJournal({ hold: holdFew });
  await render(SearchScreen);
  const placeBelowCount = () => find('[data-search-scope]')!.offsetTop;
  await press('[data-filter-toggle]');
  await expect.poll(() => find('[data-search-scope]')).not.toBeNull();
  const place = placeBelowCount();
  await press('[data-filter-mood="5"]');
  await press('[data-filter-mood="2"]');
  await expect.poll(() => texts('[data-filter-count]')).toEqual(['2 results']);
  expect(placeBelowCount()).toBe(place);
  await press('[data-filter-flag="hasPhoto"]');
  await expect.poll(() => texts('[data-filter-count]')).toEqual(['Nothing found']);
  await press('[data-filter-scale="femininity"]');
  const [from, to] = document.querySelectorAll<HTMLElement>('[data-slider]');
  await userEvent.click(to, { position: { x: 3, y: 3 } });
  await userEvent.click(from, { position: { x: 150, y: 3 } });
  await expect.element(page.getByRole('slider').first()).toHaveValue('0');
  await userEvent.keyboard('{Escape}');
  await expect
    .poll(() => texts('[data-active-filter-chip]'))
    .toEqual(['Mood: bad', 'Mood: great', 'Has photo', 'Femininity: 0 to 0']);
  await expect.element(page.getByText('No entries match these filters.')).toBeVisible();

  await press('[data-active-filter-chip="scale"]');
  await press('[data-active-filter-chip="hasPhoto"]');
  await press('[data-active-filter-chip="moods-5"]');
  await expect.poll(notes).toEqual(['W domu']);
  await expect.poll(() => find('[data-filter-toggle]')!.innerText).toBe('Filters (1)');
  await field().fill('krak');
  await expect.poll(() => texts('[data-search-hit]').length).toBe(1);
  await press('[data-filter-clear]');
  await expect.poll(notes).toEqual([KRAKOW]);
  await expect.element(field()).toHaveValue('krak');
});

test('a long result comes in pages', async () => {
  await openJournal({
    async hold({ entries }) {
      for (let day = 0; day < 31; day += 1) {
        await entries.upsertEntry({ epochDay: MARCH_5 - day, mood: 3, note: 'słowo' });
      }
    },
  });
  route.url = new URL('https://app.example/search?q=slowo');
  await render(SearchScreen);
  await expect.poll(() => notes().length).toBe(30);
  expect(status()).toBe('31 results');
  await page.getByRole('button', { name: 'Show 1 more' }).click();
  await expect.poll(() => notes().length).toBe(31);
  expect(find('[data-search-more]')).toBeNull();
});

test('a search that fails says so, never shows the answer to another one, and can be tried again', async () => {
  let fails = false;
  await openJournal({
    hold: holdFew,
    watch({ entries }) {
      const { countSearchMatches } = entries;
      entries.countSearchMatches = async (...asked) => {
        if (fails) throw new Error('disk I/O error');
        return countSearchMatches(...asked);
      };
    },
  });
  await render(SearchScreen);
  await field().fill('krak');
  await expect.poll(notes).toEqual([KRAKOW]);
  fails = true;
  await field().fill('dom');
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect(notes()).toEqual([]);
  fails = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(notes).toEqual(['W domu']);
  expect(page.getByText("Couldn't read your journal").elements()).toEqual([]);
});

test('starred photos stay until their star is taken away, also when that fails first', async () => {
  const { db } = await openJournal({
    async hold({ entries }) {
      const picture = await drawPicture(60, 80);
      await entries.addPhotosToDay(MARCH_5, [{ full: picture, thumb: picture }]);
    },
  });
  const [{ id }] = await journal.photoLibrary.inJournal();
  await journal.photos.setStarred(id, true);
  route.url = new URL('https://app.example/search?starred');
  await render(SearchScreen);
  await expect.poll(status).toBe('1 result');
  vi.spyOn(db, 'run').mockRejectedValueOnce(new Error('disk I/O error'));
  await press('[data-unstar]');
  await expect.poll(messages).toEqual(['Could not save that. Try again.']);
  expect(find('[data-photo-key]')).not.toBeNull();
  await press('[data-unstar]');
  await expect.element(page.getByText('No entries match these filters.')).toBeVisible();
});
