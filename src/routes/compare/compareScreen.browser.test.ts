import axe from 'axe-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { buildCompareHref } from '#lib/stats/compareOffer.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import CompareScreen from './+page.svelte';
import { describeRange } from './periodChoice.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const daysAgo = (start: number, end: number) => ({ start: today - start, end: today - end });

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const textOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ').trim();
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const period = (side: 'a' | 'b') => textOf(`[data-list-row="period-${side}"]`);
const headline = () => textOf('[data-compare-headline] .visually-hidden');
const scale = (key: string) => textOf(`[data-paired-row="${key}"]`);
const write = (ago: number, mood: number, femininity?: number, tags: string[] = []) =>
  journal.entries.upsertEntry({
    epochDay: today - ago,
    mood,
    tags,
    ...(femininity !== undefined && { dims: { femininity } }),
  });
const open = async (address = '/compare') => {
  route.url = new URL(address, 'https://app.example');
  return render(CompareScreen);
};

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  visited.length = 0;
  await openJournal();
});

test('the last thirty days are set beside those before, and follow what is written', async () => {
  await write(3, 4, 70, ['dt-social']);
  await write(40, 3, 20);
  const { container } = await open();
  await expect.poll(headline).toBe('Femininity, 20 to 70');
  expect(period('a')).toBe(`Period A: The last 30 days ${describeRange(daysAgo(29, 0))}`);
  expect(period('b')).toBe(`Period B: The period before ${describeRange(daysAgo(59, 30))}`);
  expect(textOf('[data-compare-change]')).toBe('+50');
  expect(scale('mood')).toBe('Mood +1.0 A: 4.0 · B: 3.0');
  expect(scale('masculinity')).toBe('Masculinity Period A, Period B: no entries on this scale');
  expect(textOf('[data-compared-tag] .visually-hidden')).toBe('A: 1 · B: 0');
  expect(textOf('[data-mood-strip="a"] [data-strip-share="4"]')).toBe('100% 1d');
  const { violations } = await axe.run(container, {
    rules: { 'color-contrast': { enabled: false } },
  });
  expect(violations.map(({ id, nodes }) => [id, nodes.map(({ html }) => html)])).toEqual([]);

  await write(2, 4, 90);
  await expect.poll(headline).toBe('Femininity, 20 to 80');
});

test('a link sets both periods, and the change runs from the earlier one', async () => {
  await write(100, 5);
  await write(80, 2);
  await open(buildCompareHref(daysAgo(109, 90), daysAgo(89, 70)));
  await expect.poll(headline).toBe('Mood, 5.0 to 2.0');
  expect(period('a')).toBe(`Period A: ${describeRange(daysAgo(109, 90))}`);
  expect(visited).toEqual(['/compare']);
  route.url = new URL('https://app.example/compare');
  await expect.poll(() => period('b')).toBe(`Period B: ${describeRange(daysAgo(89, 70))}`);

  // Another span replaces what was set.
  const from = isoDateOfEpochDay(today - 4);
  route.url = new URL(`https://app.example/compare?from=${from}&to=${from}`);
  await expect.poll(() => period('a')).toBe(`Period A: ${describeRange(daysAgo(4, 4))}`);
  expect(period('b')).toBe(`Period B: The period before ${describeRange(daysAgo(5, 5))}`);
});

test('a span that isn’t one, or that lies ahead, is no span', async () => {
  const [yesterday, tomorrow] = [today - 1, today + 1].map(isoDateOfEpochDay);
  await open(`/compare?from=${yesterday}&to=${tomorrow}`);
  await expect.poll(() => period('a')).toContain('The last 30 days');
  route.url = new URL(`https://app.example/compare?from=abc&to=${yesterday}`);
  await expect.poll(() => period('a')).toContain('The last 30 days');
});

test('an empty period is named, and nothing is said to have changed', async () => {
  await write(40, 3, 20);
  await open();
  await expect.poll(headline).toBe('Entries logged, 1 to 0');
  expect(textOf('[data-empty-period]')).toBe('Period A: no entries in this period');
  expect(scale('femininity')).toBe('Femininity Period A: no entries on this scale');
  expect(find('[data-compare-change], [data-scale-change]')).toBeNull();
  expect(find('[data-paired-row="femininity"] [data-paired-span]')).toBeNull();
  await expect.element(page.getByText('No tags in this range.')).toBeVisible();
});

test('a period is picked from the usual ones, the eras and the calendar', async () => {
  await write(300, 5);
  await write(3, 3);
  const era = { name: 'Before I told anyone', startEpochDay: null, endEpochDay: today - 200 };
  const id = await journal.eras.upsertEra(era);
  await open();
  await press('[data-list-row="period-b"]');
  await expect.poll(() => find('[data-list-row="preceding"]')?.ariaCurrent).toBe('true');
  await press(`[data-list-row="${id}"]`);
  await expect.poll(headline).toBe('Mood, 5.0 to 3.0');
  expect(period('b')).toBe(`Period B: ${era.name} ${describeRange(daysAgo(300, 200))}`);
  await expect.poll(() => find('[data-sheet]')).toBeNull();

  await journal.eras.deleteEra(id);
  await expect.poll(() => period('b')).toContain('The period before');

  await press('[data-list-row="period-a"]');
  await press('[name="compare-end"]');
  await press('[data-date-picker-clear]');
  const isDoneOff = () => find('[data-period-done]')!.matches(':disabled');
  await expect.poll(isDoneOff).toBe(true);
  await expect.poll(() => find('[data-date-picker-clear]')).toBeNull();
  await press('[name="compare-end"]');
  await press(`[data-day="${today}"]`);
  await expect.poll(isDoneOff).toBe(false);
  await press('[data-period-done]');
  await expect.poll(() => period('a')).toBe(`Period A: ${describeRange(daysAgo(29, 0))}`);
});

test('figures of other days are never shown as the last result', async () => {
  await openJournal({
    hold: async ({ entries }) => {
      await entries.upsertEntry({ epochDay: today - 3, mood: 4 });
    },
    watch: ({ stats }) => {
      const { recap } = stats;
      vi.spyOn(stats, 'recap').mockImplementation((from, to) =>
        to === today - 365 ? Promise.reject(new Error('unreadable')) : recap(from, to),
      );
    },
  });
  await open();
  await expect.poll(headline).toBe('Entries logged, 0 to 1');
  await press('[data-list-row="period-b"]');
  await press('[data-list-row="year"]');
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect(find('[data-compare-headline]')).toBeNull();
});
