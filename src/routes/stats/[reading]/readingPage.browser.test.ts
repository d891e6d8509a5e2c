/*
 * Shows the page of a single reading in a browser, with the reading and its range taken from a
 * route that the tests set. `goTo` changes that route, `open` also renders the page and waits
 * until a reading shows, and `write` adds entries counted back from today. Figures are read as
 * plain text, so the expected strings hold the averages and shares worked out from the entries
 * written just before.
 */
import axe from 'axe-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs, selectMetric } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { readingHref, type ReadingKey } from '#lib/stats/readings/readingPages.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ReadingPage from './+page.svelte';

// The same file that `route` is imported from, so what `goTo` assigns is what the page reads.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

/**
 * Read once: entries and ranges are counted back from the same day.
 */
const today = todayEpochDay();
/**
 * `daysAgo(50, 30)` runs from 50 to 30 days ago; without a second number the range ends today.
 */
const daysAgo = (start: number, end = 0) => ({ start: today - start, end: today - end });

const find = <Found extends Element = HTMLElement>(selector: string) =>
  document.querySelector<Found>(selector);
/**
 * `innerText` leaves out what is not rendered, while `textsOf` below reads `textContent` and gets
 * hidden text as well. Both turn runs of white space into one space.
 */
const textOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ').trim();
const textsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map((part) =>
    part.textContent.replace(/\s+/g, ' ').trim(),
  );
/**
 * Waits for the option first, as the choices may come later than the picker. Setting `value` from
 * a script fires no event, so the change is sent by hand, and bubbles to reach listeners further
 * up.
 */
const pick = async (picker: string, value: string) => {
  const select = () => find<HTMLSelectElement>(`[data-chart-picker="${picker}"] select`);
  await expect.poll(() => select()?.querySelector(`[value="${value}"]`)).not.toBeNull();
  select()!.value = value;
  select()!.dispatchEvent(new Event('change', { bubbles: true }));
};
/**
 * No id is given, so a second call for the same day adds another entry to it.
 */
const write = (ago: number, mood: number, dims: Record<string, number> = {}, tags: string[] = []) =>
  journal.entries.upsertEntry({ epochDay: today - ago, mood, dims, tags });

/**
 * Changes the shared route object in place, so a page already rendered can move to another
 * reading. The key is a plain string, to let an unknown one through.
 */
const goTo = (key: string, span?: ReturnType<typeof daysAgo>) => {
  const address = span ? readingHref(key as ReadingKey, span) : `/stats/${key}`;
  Object.assign(route, { params: { reading: key }, url: new URL(address, 'https://app.example') });
};
const open = async (key: string, span?: ReturnType<typeof daysAgo>) => {
  goTo(key, span);
  const screen = await render(ReadingPage);
  await expect.poll(() => find('[data-read-group="shown"]')).not.toBeNull();
  return screen;
};
/**
 * Compares rule names and markup instead of a bare count, so a failure shows which elements are at
 * fault. Contrast is left out of the check.
 */
const expectAccessible = async (container: Element) => {
  const { violations } = await axe.run(container, {
    rules: { 'color-contrast': { enabled: false } },
  });
  expect(violations.map(({ id, nodes }) => [id, nodes.map(({ html }) => html)])).toEqual([]);
};

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  await openJournal();
  // The chosen measure belongs to the whole app, and one test below changes it.
  selectMetric(null);
});

test('an unknown reading leads back to the others', async () => {
  // Not by `open`, which waits for a reading to be shown.
  goTo('foo');
  await render(ReadingPage);
  await expect.element(page.getByText('No such reading')).toBeVisible();
  expect([textOf('h1'), find('h1')?.dataset.screenTitle]).toEqual(['Look back', 'stats-reading']);
  expect(find('[data-notice-action]')?.getAttribute('href')).toBe('/stats');
});

test('day by day, a measure is picked for the whole app and another laid over it', async () => {
  for (const ago of [1, 2, 3, 4, 5]) await write(ago, 4, { femininity: 10 * ago });
  // A second entry for yesterday makes that day 3.0. Averages go by day: (3 + 4 + 4 + 4 + 4) / 5
  // is 3.8, where the six entries alone would give 3.7.
  await write(1, 2);
  // Outside the range shown at first, which is why five days are counted and not six.
  await write(40, 1);
  const { container } = await open('day-by-day');
  await expect
    .poll(() => textsOf('[data-bar-row]'))
    .toEqual([
      'Mood 3.8 5 days',
      'dysphoria - euphoria 0 days',
      'Femininity 30 5 days',
      'Masculinity 0 days',
    ]);
  // The newest day comes first: yesterday, with moods 4 and 2.
  expect(textsOf('[data-chart-values] li')[0]).toMatch(/: 3.0, avg of 2 · from 2.0 to 4.0$/);
  await expectAccessible(container);

  await pick('stats-metric', 'femininity');
  expect(prefs.metricDimension).toBe('femininity');
  // A click from a script moves no focus, so the button gets it beforehand, as it would from the
  // keyboard.
  find('[data-compare-open]')!.focus();
  find('[data-compare-open]')!.click();
  await pick('stats-compare', 'mood');
  // The last line is the oldest day, five days ago, with femininity 10 * 5.
  await expect.poll(() => textsOf('[data-chart-values] li').at(-1)).toMatch(/: 50, Mood: 4.0$/);
  expect(document.activeElement?.id).toBe('stats-compare');
  await pick('stats-compare', '');
  await expect.poll(() => document.activeElement).toBe(find('[data-compare-open]'));

  // Days that know only one of them.
  goTo('day-by-day', daysAgo(50, 30));
  // This range holds just the entry from 40 days ago, which has a mood but no femininity.
  await expect.poll(() => textsOf('[data-chart-values] li')).toHaveLength(1);
  expect(find('[data-compare-open]')).toBeNull();
  expect(textOf('[data-chart-card="scales"]')).toContain('Not enough data in this range yet.');
});

test('the plane begins with the scales set most often, and changes its axes', async () => {
  // Opened while the journal is empty: the entries written next have to reach a page that is
  // already there.
  await open('plane');
  await expect.element(page.getByText('Not enough data in this range yet.')).toBeVisible();
  for (const ago of [1, 2, 3]) await write(ago, 4, { femininity: 20 * ago, masculinity: 10 });
  // Femininity is now set on four days, masculinity on three and the third scale on one, which
  // decides the first two axes. This day has no masculinity, so it gets no dot and three remain.
  await write(4, 4, { femininity: 100, euphoria_dysphoria: 50 });
  const readout = () => textsOf('[data-plane-readout] .visually-hidden')[0];
  await expect.poll(readout).toMatch(/Femininity: 20\. Masculinity: 10\.$/);
  expect(document.querySelectorAll('[data-plane-dot]')).toHaveLength(3);
  await expect
    .poll(() => document.querySelectorAll('[data-plane-label]').length)
    .toBeGreaterThan(0);
  await expectAccessible(document.body.querySelector('.screen')!);

  await pick('constellation-x', 'masculinity');
  await expect.poll(readout).toMatch(/Masculinity: 10\. Femininity: 20\.$/);
  // Home goes to the oldest dot, three days ago, where femininity is 20 * 3.
  find('[data-slider]')!.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Home', bubbles: true }),
  );
  await expect.poll(readout).toMatch(/Masculinity: 10\. Femininity: 60\.$/);

  // One scale alone makes no pair of axes.
  prefs.activeScales = ['femininity'];
  const tick = 'Tick two scales to plot one against the other.';
  await expect.element(page.getByText(tick)).toBeVisible();
});

test('a tag opens its entries, and good days have shares of their own', async () => {
  // 22 entries with one tag and 3 with another: 22 of 25 is 88%, 3 of 25 is 12%.
  for (let ago = 0; ago < 22; ago += 1) await write(ago, 5, {}, ['e-calm']);
  for (const ago of [23, 24, 25]) await write(ago, 1, {}, ['a-work']);
  const { container } = await open('tags');
  await expect
    .poll(() => textsOf('[data-div-row]'))
    .toEqual([
      'work 1.0 with · 5.0 without · 3 entries',
      'calm 5.0 with · 1.0 without · 22 entries',
    ]);
  expect(textsOf('[data-donut-slice]')).toEqual(['calm 88%', 'work 12%']);
  await expect.poll(() => textOf('[data-donut-total]')).toBe('25');
  await expectAccessible(container);

  // The three days with mood 1 drop out, so one tag has the whole share.
  await pick('tag-share-days', 'good');
  await expect.poll(() => textsOf('[data-donut-slice]')).toEqual(['calm 100%']);

  // This tag has 22 entries, two more than the sheet lists.
  find('[data-div-row="tag-e-calm-mood"]')!.click();
  await expect.element(page.getByText('Showing the 20 most recent.')).toBeVisible();
  await expect
    .poll(() => document.querySelectorAll('[data-sheet] [data-entry-card]'))
    .toHaveLength(20);
  await page.getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => find('[data-sheet]')).toBeNull();

  // Another reading waits for its own figures.
  goTo('cost');
  await expect.element(page.getByText('No costs in this range.')).toBeVisible();
  expect(find('[data-tag-scales]')).toBeNull();
});

test('costs are told by currency and area; a failed read is no empty range', async () => {
  // Looked up at each call of the mock, so setting it to false lets the next try succeed.
  let fails = true;
  await openJournal({
    hold: async ({ labs, appointments }) => {
      const lab = { epochDay: today, analyte: 'estradiol', value: 1 };
      await labs.upsertResult({ ...lab, cost: { amount: 40, currency: 'EUR' } });
      await labs.upsertResult({ ...lab, cost: { amount: 9, currency: 'GBP', refunded: true } });
      await labs.upsertResult({ ...lab, cost: { amount: 1, currency: 'GBP' } });
      // Without a day it stays out of the Euro sum, and is told in a line of its own.
      await appointments.upsertAppointment({
        kind: '',
        epochDay: null,
        cost: { amount: 5, currency: 'EUR' },
      });
    },
    watch: ({ costs }) => {
      // Taken before the spy is set; read later, it would be the mock, which would call itself.
      const { getCosts } = costs;
      vi.spyOn(costs, 'getCosts').mockImplementation(() =>
        fails ? Promise.reject(new Error('unreadable')) : getCosts(),
      );
    },
  });
  const { container } = await open('cost');
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  fails = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect
    .poll(() => textsOf('[data-chart-card="cost"] h2'))
    .toEqual(['British Pound', 'Euro']);
  // 9 refunded and 1 not make 10, all from lab results.
  expect(textOf('[data-cost-currency="GBP"]')).toBe(
    '£10 2 costs By area Lab results £9 refunded £10 Refunded or not Refunded £9 Not refunded £1',
  );
  // A single cost is told in a sentence.
  expect(textOf('[data-cost-currency="EUR"]')).toContain('One cost, not refunded');
  expect(textOf('[data-cost-undated]')).toBe('One cost has no date, so no range holds it.');
  expect(find('[data-cost-apart]')).not.toBeNull();
  await expectAccessible(container);
});
