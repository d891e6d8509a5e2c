/*
 * Runs the tiles against a real journal in the browser: first with nothing inside the range, then
 * after entries and lab costs are added. The tiles are rendered once, so the second half also
 * shows that they follow later writes. The order matters, since the empty state must be seen
 * before the data arrives.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { spanQuery } from '#lib/stats/span/spans.ts';
import { formatSpanDay } from '#lib/stats/span/spanTexts.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ReadingTiles from './ReadingTiles.test.svelte';

const today = todayEpochDay();
/**
 * Both ends count, so this is 30 days.
 */
const span = { start: today - 29, end: today };
const days = [span.start, span.end].map((day) => formatSpanDay(day, today)).join(' – ');

/**
 * Line breaks in the layout are folded into single spaces, so the text can be compared as one
 * line.
 */
const tiles = () =>
  Object.fromEntries(
    [...document.querySelectorAll<HTMLElement>('[data-reading]')].map((tile) => [
      tile.dataset.reading,
      tile.innerText.replace(/\s+/g, ' ').trim(),
    ]),
  );

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});

test('each reading has a tile as soon as it has something to say about the days', async () => {
  await openJournal();
  const lab = { analyte: 'estradiol', value: 1, cost: { amount: 40, currency: 'EUR' } };
  // One day before the range starts, so its cost must not bring up a tile.
  await journal.labs.upsertResult({ ...lab, epochDay: today - 30 });
  await render(ReadingTiles, { span });
  // Without this wait, the empty result below would also hold before anything had been read.
  await expect.poll(() => document.querySelector('[data-read-group="shown"]')).not.toBeNull();
  expect(tiles()).toEqual({});

  const dims = { femininity: 100, masculinity: 0 };
  // Three days at 5 with the tag and three at 2 without it give the average of 21 / 6 = 3.5.
  for (const ago of [0, 1, 2]) {
    await journal.entries.upsertEntry({ epochDay: today - ago, mood: 5, tags: ['e-calm'], dims });
  }
  for (const ago of [3, 4, 5]) {
    await journal.entries.upsertEntry({ epochDay: today - ago, mood: 2 });
  }
  // Two equal results count twice, 40 + 40 = 80 euros, while the pounds are only mentioned beside
  // them.
  await journal.labs.upsertResult({ ...lab, epochDay: today });
  await journal.labs.upsertResult({ ...lab, epochDay: today });
  await journal.labs.upsertResult({
    ...lab,
    epochDay: today,
    cost: { amount: 9, currency: 'GBP' },
  });
  await expect.poll(tiles).toEqual({
    'day-by-day': 'Day by day 3.5 Average mood',
    plane: 'Two scales at once',
    tags: 'Tags, and how a scale moved calm Mood: 5.0 with the tag, 2.0 without',
    cost: `What it cost €80 ${days} · Also in GBP`,
  });
  // Femininity at 100 lies at the far right; masculinity at 0 lies at the bottom, where cy is
  // largest because SVG counts downwards.
  const [corner] = document.querySelectorAll('[data-reading="plane"] circle');
  expect([corner.getAttribute('cx'), corner.getAttribute('cy')]).toEqual(['100.0', '100.0']);
  expect(document.querySelector('[data-reading="cost"]')?.getAttribute('href')).toBe(
    `/stats/cost${spanQuery(span)}`,
  );
});
