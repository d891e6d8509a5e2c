/*
 * Renders the whole screen in a browser on top of a journal and checks what a reader would see.
 * Each test writes its entries through the journal's own methods, shows a cadence and then looks
 * elements up by their data attributes. Reading is asynchronous, so a test first polls for
 * something that must appear; a check that something is absent means little before that. The days
 * are reckoned from today, not fixed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayAndMonth } from '#lib/kit/format/days.ts';
import { getRecapPeriod, type RecapCadence } from '#lib/stats/recapPeriods.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import WrappedScreen from './+page.svelte';

// Vitest hoists these calls above the imports, so the screen already gets the replaced modules.
// Both names lead to one module, which lets address and navigation share state.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const week = getRecapPeriod('week', today);
const year = getRecapPeriod('year', today);

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Gives undefined for a missing element, and joins text from several lines with single spaces.
 */
const textOf = (selector: string) => find(selector)?.innerText.replaceAll(/\s+/g, ' ').trim();
const title = () => textOf('[data-wrapped-title]');

const show = (cadence: RecapCadence) => render(WrappedScreen, { data: { cadence } });
/**
 * Writes one after another, all on the same day. `more` is spread last, so it can replace the mood
 * of 3.
 */
const write = async (count: number, epochDay: number, more: object = {}) => {
  for (let entry = 0; entry < count; entry += 1) {
    await journal.entries.upsertEntry({ epochDay, mood: 3, ...more });
  }
};

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  // A test below turns the screen off through this object, which would otherwise carry over into
  // the next one.
  prefs.surfaceOverrides = {};
  await openJournal();
});

test('the week that has ended is reviewed from five entries on, while they are written', async () => {
  await write(4, week.end);
  // These fall on the day after the week. Were they counted, 4 + 3 would pass the floor of five.
  await write(3, week.end + 1);
  await show('week');
  await expect
    .poll(() => textOf('[data-wrapped-thin]'))
    .toBe(
      `Too few entries for Wrapped ${formatDayAndMonth(week.start)} to ${formatDayAndMonth(week.end)}: 4 entries. Wrapped is available from 5 entries.`,
    );
  // Written while the screen is open, so it has to notice by itself. Being on the first day, it
  // also shows that the start belongs to the week. The average becomes (4 × 3 + 5) / 5 = 3.4.
  await write(1, week.start, { mood: 5 });
  await expect.poll(title).toBe('Your week');
  expect(textOf('[data-wrapped-figure="entries"]')).toBe('Entries 5');
  expect(textOf('[data-wrapped-figure="mood"]')).toBe('Average mood 3.4');
  expect(find('[data-chart-card="wrapped-mood"]')).not.toBeNull();
  expect(find('[data-wrapped-milestone]')).toBeNull();
});

test('nothing is counted from a milestone that is still ahead', async () => {
  const name = 'Top surgery';
  const id = await journal.milestones.upsertMilestone({ name, epochDay: today + 92 });
  prefs.journeyAnchorMilestoneId = id;
  await write(5, week.end);
  await show('week');
  await expect.poll(title).toBe('Your week');
  expect(find('[data-wrapped-figure="anchor"]')).toBeNull();
  // The same id moves the milestone instead of adding one, so the preference still points to it.
  await journal.milestones.upsertMilestone({ id, name, epochDay: today - 5 });
  await expect
    .poll(() => textOf('[data-wrapped-figure="anchor"]'))
    .toBe('Since Top surgery 5 days');
});

test('nothing is read of a period that is kept out of view, or while reviews are off', async () => {
  const recap = vi.fn();
  // Opened anew so that the spy is in place before the screen can ask for a recap.
  await openJournal({
    watch: ({ stats }) => void vi.spyOn(stats, 'recap').mockImplementation(recap),
  });
  // Covers just the last day of the week: one shared day is enough to keep the whole period out of
  // view.
  const era = await journal.eras.upsertEra({
    name: 'Before',
    startEpochDay: week.end,
    endEpochDay: week.end,
  });
  await journal.eraMutes.setEraMuted(era, true);
  await show('week');
  await expect.element(page.getByText('Kept out of view')).toBeVisible();
  // The era is still muted, so this also shows that being off takes precedence.
  prefs.surfaceOverrides = { wrapped: false };
  await expect.element(page.getByText('Wrapped is off')).toBeVisible();
  expect(find('[data-segmented]')).toBeNull();
  expect(recap).not.toHaveBeenCalled();
});

test('a review that can’t be read doesn’t pass for an empty one, nor for that of another period', async () => {
  // Looked up on each call, so the test can switch between failing and working without a new spy.
  let fails = true;
  await openJournal({
    watch({ stats }) {
      // Taken before the spy replaces it; otherwise the spy would call itself.
      const recap = stats.recap;
      vi.spyOn(stats, 'recap').mockImplementation(async (...days) => {
        if (fails) throw new Error('no');
        return recap(...days);
      });
    },
  });
  await write(5, week.end);
  const screen = await show('week');
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  // A failed read must not look like a week with too few entries.
  expect(find('[data-wrapped-thin]')).toBeNull();

  fails = false;
  find('[data-notice-action]')!.click();
  await expect.poll(title).toBe('Your week');
  fails = true;
  // The same component gets another cadence, and the title of the week must not stay behind when
  // the year fails.
  await screen.rerender({ data: { cadence: 'year' } });
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect(title()).toBeUndefined();
});

test('a year shows all its days, at a glance and in words', async () => {
  // Five entries of 1 and one of 5 make 10 / 6, shown as 1.7.
  await write(5, year.start, { mood: 1, tags: ['e-happy'] });
  await write(1, year.end, { mood: 5 });
  await journal.milestones.upsertMilestone({ name: 'New name', epochDay: year.end });
  const letter = { epochDay: year.end, text: 'Dear me' };
  await journal.letters.addLetter({ ...letter, unlockEpochDay: today });
  // Differs from the letter above only in opening tomorrow, so just one of the two may be shown.
  await journal.letters.addLetter({ ...letter, unlockEpochDay: today + 1 });
  await show('year');
  await expect.poll(() => textOf('[data-wrapped-cover-year]')).toBe(String(year.year));
  expect(textOf('[data-wrapped-figure="mood"]')).toBe('Average mood 1.7 / 5');
  expect(textOf('[data-wrapped-tags]')).toBe('happy (5)');
  expect(textOf('[data-wrapped-milestone]')).toBe('New name 31 December');
  expect(document.querySelectorAll('[data-letter]')).toHaveLength(1);
  const stepOf = (day: number) => find(`[data-year-cell="${day}"]`)?.dataset.yearStep;
  // The lowest mood gives step 1, a day without entries 0 and the highest mood 4.
  expect([year.start, year.start + 1, year.end].map(stepOf)).toEqual(['1', '0', '4']);

  await page.getByRole('button', { name: 'Every day as a list' }).click();
  const back = page.getByRole('button', { name: 'Previous month' });
  // `force` skips the wait for the button to become clickable. January must be showing afterwards.
  await back.click({ force: true });
  await expect.element(page.getByRole('list', { name: 'January' })).toBeVisible();
  expect(textOf(`[data-year-day="${year.start}"]`)).toMatch(/ 1 1\.0$/);
  // Eleven steps lead from January to December; the twelfth must not leave the year.
  for (let month = 0; month < 12; month += 1) find('[data-next-month]')!.click();
  await expect.element(page.getByRole('list', { name: 'December' })).toBeVisible();
  expect(textOf(`[data-year-day="${year.end - 1}"]`)).toMatch(/ 30 Not logged$/);
});
