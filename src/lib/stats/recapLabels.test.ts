/*
 * Checks the words and figures that a recap shows in place of stored keys. The first test opens a
 * journal holding one tag of the person's own, so that labels can come from there as well as from
 * the built-in vocabulary; the second needs no journal, as it passes its label in.
 */
import { expect, test } from 'vitest';
import { openJournal } from '../../../test/openJournal.ts';
import { labelBiggestChange, labelTopTags } from './recapLabels.ts';
import { buildTagInsightBars } from './tagInsightBars.ts';

test('the figures of a period speak the words of the person', async () => {
  let own = '';
  await openJournal({
    hold: async ({ tags }) => {
      own = (await tags.addTag('dysphoria_type', 'Mirrors')).id;
    },
  });
  // One id was just added, one is built in, and one is known to neither, so it comes back as its
  // own label.
  const topTags = [own, 'dt-social', 'long-gone'].map((id) => ({ id, count: 3 }));
  expect(labelTopTags({ topTags }).map(({ label }) => label)).toEqual([
    'Mirrors',
    expect.not.stringContaining('dt-'),
    'long-gone',
  ]);

  const change = { from: 2, to: 7, change: 5 };
  const named = (key: string) =>
    labelBiggestChange({ biggestDimensionChange: { key, ...change } })?.name;
  expect([named('femininity'), named('long-gone')]).toEqual(['Femininity', 'long-gone']);
  expect(labelBiggestChange({ biggestDimensionChange: null })).toBeNull();
});

test('a tag is compared by its difference, written out below its name', () => {
  // 2.14 − 3.5 is −1.36, written as "−1.4", while `amount` keeps only the size.
  const tag = { id: 'dt-social', label: 'Social', count: 4, withAvg: 2.14, withoutAvg: 3.5 };
  expect(buildTagInsightBars([tag], 'mood')).toEqual([
    {
      key: 'dt-social',
      name: 'Social',
      note: '4 entries · avg 2.1 with · 3.5 without',
      value: '−1.4',
      amount: 1.4,
      isLess: true,
    },
  ]);
});
