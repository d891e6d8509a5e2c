import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import BookScreen from './+page.svelte';

// Both mocks load the same module, so the page state and the navigation come from one place.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
/**
 * Runs of spaces and line breaks become one space, so layout doesn't affect a comparison. The
 * result is undefined if the element is missing.
 */
const textOf = (selector: string) => find(selector)?.innerText.replaceAll(/\s+/g, ' ').trim();
const scope = () => textOf('[data-app-savebar] [role="status"]');
const switchOf = (part: string) =>
  find(`[data-inclusion="${part}"] [role="switch"]`) as HTMLButtonElement;
const isOn = (part: string) => switchOf(part).ariaChecked === 'true';
/**
 * An enabled print button is the sign that the book has been read. It is polled, because rendering
 * finishes before that.
 */
const canPrint = () => expect.poll(() => find('[data-book-print]:enabled')).not.toBeNull();

/**
 * The mood is fixed at 4, which the preview shows as 'good'. `more` is spread last, so it can
 * replace any of the defaults.
 */
const write = (epochDay: number, time: string, more: object = {}) =>
  journal.entries.upsertEntry({
    epochDay,
    timestamp: timestampOfDayAndTime(epochDay, time),
    mood: 4,
    ...more,
  });

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  prefs.disguise = false;
  // The photo store has to be the one of the newly opened journal, or the screen would look for
  // the photos of this test's entries elsewhere.
  setActivePhotoStore((await openJournal()).files);
});

test('what is pressed is printed whole: every entry, and its photos once they are there', async () => {
  const full = await drawPicture(60, 40);
  // Runs from 59 days back to today, which makes 60 entries. Photos go to the days 40, 20 and 0
  // back, so there are 3.
  for (let back = 59; back >= 0; back -= 1) {
    const attachPhotos = back % 20 === 0 ? [{ full, thumb: full }] : [];
    await write(today - back, '10:00', { attachPhotos });
  }
  // The expectations run inside the call to print. If one fails, the call is recorded as a throw,
  // and the comparison with a single `return` at the end fails too.
  const printed = vi.spyOn(window, 'print').mockImplementation(() => {
    expect(all('[data-book-entry]')).toHaveLength(60);
    expect(all('[data-book-photo]')).toHaveLength(3);
  });
  await render(BookScreen);
  await canPrint();
  expect(find('[data-book-preview]')).toBeNull();
  expect(textOf('[data-book-summary]')).toBe('60 entries, 3 photos');
  find('[data-book-print]')!.click();
  // The second press comes before the first has had time to print. The single result expected
  // below shows that it doesn't print twice.
  find('[data-book-print]')!.click();
  await expect.poll(() => printed.mock.results).toEqual([{ type: 'return', value: undefined }]);
});

test('photos that are slow to read are waited for, and one that is gone holds nothing up', async () => {
  const { files } = await openJournal();
  const full = await drawPicture(60, 40);
  for (const back of [0, 1]) {
    await write(today - back, '10:00', { attachPhotos: [{ full, thumb: full }] });
  }
  const [{ photos }] = await journal.entries.entriesForDay(today);
  setActivePhotoStore({
    ...files,
    // Today's photo is reported as gone at once, and yesterday's arrives after 2.5 seconds, so one
    // of the two can be on paper.
    async read(name) {
      if (name === photos[0].fileName) return undefined;
      await new Promise((resolve) => setTimeout(resolve, 2500));
      return files.read(name);
    },
  });
  const printed = vi.spyOn(window, 'print').mockImplementation(() => {
    expect(all('[data-book-photo]')).toHaveLength(1);
  });
  await render(BookScreen);
  await canPrint();
  find('[data-book-print]')!.click();
  // 9 seconds leave room for the slow photo but end before the 10 seconds of
  // `BOOK_PHOTO_PATIENCE`. Waiting in vain for the missing photo would therefore fail the test.
  await expect
    .poll(() => printed.mock.results, { timeout: 9000 })
    .toEqual([{ type: 'return', value: undefined }]);
});

test('the browser’s own menu prints the whole book, too, with the photos of the preview', async () => {
  const full = await drawPicture(60, 40);
  // Counts the photos that are turned into image addresses, which tells whether any were loaded
  // before the preview was opened.
  const read = vi.spyOn(URL, 'createObjectURL');
  for (let back = 0; back < 30; back += 1) {
    await write(today - back, '10:00', { attachPhotos: back < 2 ? [{ full, thumb: full }] : [] });
  }
  await render(BookScreen);
  await canPrint();
  // That nothing happens can't be polled for, so an unwanted read gets a moment to show itself.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(read).not.toHaveBeenCalled();
  find('[data-book-preview-toggle]')!.click();
  await expect.poll(() => read.mock.calls.length).toBe(2);
  await new Promise((resolve) => setTimeout(resolve, 300));
  // It takes what is there at that moment.
  window.dispatchEvent(new Event('beforeprint'));
  // Nothing is awaited after the event, since the browser doesn't wait either: all 30 entries must
  // be on the page as soon as the listeners return.
  expect(all('[data-book-entry]')).toHaveLength(30);
  const photos = all('[data-book-photo]') as HTMLImageElement[];
  // A photo that isn't loaded gives `false` and a broken one 0, so 60 twice means that both
  // pictures were really drawn.
  expect(photos.map(({ complete, naturalWidth }) => complete && naturalWidth)).toEqual([60, 60]);
});

test('entries take with them what belongs to them, and don’t bring it back', async () => {
  await write(today, '10:00');
  await render(BookScreen);
  await canPrint();
  expect(scope()).toMatch(/\. Includes: Entries, Photos, Milestones$/);
  switchOf('tags').click();
  await expect.poll(() => isOn('tags')).toBe(true);
  switchOf('entries').click();
  await expect.poll(() => switchOf('photos').disabled).toBe(true);
  // Switching entries off also clears photos and tags in `setPart`; milestones don't depend on
  // entries and stay on.
  expect(['photos', 'tags', 'milestones'].map(isOn)).toEqual([false, false, true]);
  switchOf('entries').click();
  await expect.poll(() => switchOf('photos').disabled).toBe(false);
  // Switching entries on again makes the two switches usable, but their earlier values were not
  // kept.
  expect(['photos', 'tags'].map(isOn)).toEqual([false, false]);
  for (const part of all('[data-inclusion] [aria-checked="false"]')) part.click();
  await expect.poll(scope).toMatch(/\. Includes all parts$/);
});

test('an entry says when it was written, how it felt, and what it was about', async () => {
  // The later entry is written first, so the order checked below has to come from the time of day,
  // not from the order of writing.
  await write(today, '20:05', { note: 'Later' });
  await write(today, '08:00', { note: 'First\nand second line', tags: ['e-happy', 'e-calm'] });
  await journal.sideEffects.upsertSideEffect({
    name: 'Headache',
    severity: null,
    epochDay: today,
    resolvedEpochDay: null,
  });
  await render(BookScreen);
  await canPrint();
  // Both parts are off at first, so one press each switches them on.
  for (const part of ['tags', 'sideEffects']) switchOf(part).click();
  await canPrint();
  find('[data-book-preview-toggle]')!.click();
  const entry = (index: number) => all('[data-book-entry]')[index]?.innerText;
  await expect
    .poll(() => entry(0))
    .toMatch(/^.+ \d{4}\n+8:00 · good\n+First\nand second line\n+happy · calm$/);
  expect(entry(1)).toMatch(/20:05 · good\n+Later$/);
  // The pattern ends after one date: with no severity and no end, neither may leave a trace in the
  // line.
  expect(textOf('[data-book-side-effect]')).toMatch(/^Headache \d+ \w+ \d{4}$/);
});

test('days that make no range leave nothing to print, and an empty range says so', async () => {
  await render(BookScreen);
  await expect.element(page.getByText('Nothing to print for this range.')).toBeVisible();
  expect(find('[data-book-preview-toggle]')).toBeNull();
  await canPrint();
  await page.getByLabelText('Start date').click();
  await userEvent.click(page.getByRole('button', { name: 'Clear date' }));
  await expect.element(page.getByText('Choose a start and end date.')).toBeVisible();
  await expect.poll(() => find('[data-book-preview], [data-book-print]:enabled')).toBeNull();
});

test('what was left out by now can’t be printed, even when nothing can be read any more', async () => {
  let fails = false;
  await openJournal({
    watch({ journalBook }) {
      // Kept before the spy replaces it; otherwise the mock would call itself.
      const getBook = journalBook.getBook;
      vi.spyOn(journalBook, 'getBook').mockImplementation(async (...asked) => {
        if (fails) throw new Error('no');
        return getBook(...asked);
      });
    },
  });
  await write(today, '10:00');
  await render(BookScreen);
  await canPrint();
  // Set before the press, because changing a part makes the screen read the book again.
  fails = true;
  switchOf('photos').click();
  await expect.element(page.getByText("Couldn't refresh your journal")).toBeVisible();
  // The book read earlier still had the photos in it, so it must not stay printable after the
  // failed read.
  expect(find('[data-book-print]')).toHaveProperty('disabled', true);
  fails = false;
  find('[data-notice-action]')!.click();
  await canPrint();
});
