import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { monthsBefore, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import OnThisDayList from './OnThisDayList.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const yearAgo = monthsBefore(today, 12);
const monthAgo = monthsBefore(today, 1);

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const shownDays = () =>
  [...document.querySelectorAll<HTMLElement>('[data-lookback]')].map((day) => [
    day.dataset.lookback,
    day.querySelector('h2')!.textContent,
    day.querySelectorAll('[data-entry-card]').length,
    day.querySelectorAll('[data-letter]').length,
  ]);

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});

test('good days come back, a letter alone brings nothing else, and a muted era stays away', async () => {
  await openJournal({
    async hold({ entries, letters, eras }) {
      await entries.upsertEntry({ epochDay: monthsBefore(today, 36), mood: 5 });
      await entries.upsertEntry({ epochDay: yearAgo, mood: 5 });
      await entries.upsertEntry({ epochDay: monthsBefore(today, 6), mood: 2 });
      await entries.upsertEntry({ epochDay: monthAgo, mood: 1 });
      const write = (epochDay: number, unlockEpochDay: number, text: string) =>
        letters.addLetter({ epochDay, unlockEpochDay, text });
      await write(monthAgo - 9, monthAgo, 'It opened');
      await write(yearAgo - 30, yearAgo, 'Of a time to be muted');
      await write(monthAgo, today + 1, 'Still sealed');
      await eras.upsertEra({ name: 'First', startEpochDay: null, endEpochDay: yearAgo - 1 });
    },
  });
  await render(OnThisDayList);
  await expect.poll(shownDays).toEqual([
    ['year-3', '3 years ago', 1, 0],
    ['year', 'A year ago', 1, 1],
    ['month', 'A month ago', 0, 1],
  ]);
  await expect.element(page.getByText(/^Opened /).first()).toBeVisible();
  expect(find('[data-lookback="month"] h3')).toBeNull();

  const [{ id }] = await journal.eras.getEras();
  await journal.eraMutes.setEraMuted(id, true);
  await expect.poll(shownDays).toEqual([
    ['year', 'A year ago', 1, 0],
    ['month', 'A month ago', 0, 1],
  ]);
  await journal.areaStates.setAreasHidden(['letters'], true);
  await expect.poll(() => shownDays().map(([key]) => key)).toEqual(['year']);
});

test('a photo is drawn only once somebody wants to see it, and the keyboard follows', async () => {
  const bytes = await drawPicture(40, 30);
  await openJournal({
    hold: ({ entries }) =>
      entries.upsertEntry({
        epochDay: yearAgo,
        mood: 5,
        attachPhotos: [{ full: bytes, thumb: bytes }],
      }),
  });
  await render(OnThisDayList);
  const cover = page.getByRole('button', { name: 'Show photo' });
  await expect.element(cover).toBeVisible();
  expect(find('.photo-thumb')).toBeNull();
  await cover.click();
  await expect.poll(() => find('[data-resurfaced-photo] .photo-thumb')).not.toBeNull();
  expect(document.activeElement).toBe(find('[data-resurfaced-photo]'));
});

test('a journal that can’t be read doesn’t look like one without good days', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let fails = true;
  await openJournal({
    watch({ stats }) {
      const { isGoodDay } = stats;
      stats.isGoodDay = (day) => (fails ? Promise.reject(new Error('no')) : isGoodDay(day));
    },
  });
  await render(OnThisDayList);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  fails = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('No matching days today')).toBeVisible();
});
