/*
 * Checks the three donut helpers and the grouping of cards by metric as plain functions, with no
 * screen drawn. The inputs are chosen to sit on the edges: exactly at the limit of slices, just
 * under a whole per cent, and shorter than the gap between arcs.
 */
import { expect, test } from 'vitest';
import { groupCardsByMetric } from './cardGroups.ts';
import { buildDonutSlices, formatShare, layoutDonutArcs } from './donutSlices.ts';
import type { CorrelationCard } from '#lib/data/insight/correlationCards.ts';

const card = (
  id: string,
  metric: string,
  withAvg: number,
  withoutAvg: number,
): CorrelationCard => ({
  occurrence: { kind: 'tag', id },
  metric,
  count: 3,
  withAvg,
  withoutAvg,
});

test('differences are ranked on their scale, and scales by how much of them was crossed', () => {
  // As parts of their scales the differences are 30/100, 0.8/4, 0.4/4 and 0.2/100, which gives the
  // order femininity, mood, masculinity. Within mood the larger 0.8 becomes 1 and 0.4 becomes
  // -0.5.
  const cards = [
    card('tired', 'mood', 3, 3.4),
    card('calm', 'mood', 4, 3.2),
    card('work', 'femininity', 50, 80),
    card('same', 'masculinity', 40.1, 39.9),
  ];
  const groups = groupCardsByMetric(cards, (key) =>
    key === 'mood' ? { min: 1, max: 5 } : { min: 0, max: 100 },
  );
  const told = groups.flatMap(({ metric, bars }) =>
    bars.map(({ card, share }) => [metric, card.occurrence, +share.toFixed(2)]),
  );
  // The 0.2 of masculinity is the largest in its group and still has to come out as 0, not as a
  // full bar.
  expect(told).toEqual([
    ['femininity', { kind: 'tag', id: 'work' }, -1],
    ['mood', { kind: 'tag', id: 'calm' }, 1],
    ['mood', { kind: 'tag', id: 'tired' }, -0.5],
    ['masculinity', { kind: 'tag', id: 'same' }, 0],
  ]);
});

test('what is beyond the largest four goes together, and nothing makes no slice', () => {
  const slicesOf = (amounts: readonly number[]) =>
    buildDonutSlices(
      amounts.map((amount, index) => ({ key: String(index), name: '', amount })),
      'Everything else',
    );
  // Sorted, this is 9, 7, 5, 3, 2, 1, 1. The last three add up to 4 and stay at the end, though 4
  // is more than 3.
  expect(slicesOf([1, 9, 7, 0, 5, 3, 2, 1]).map(({ amount }) => amount)).toEqual([9, 7, 5, 3, 4]);
  expect(slicesOf([1, 9, 7, 0, 5, 3, 2, 1]).at(-1)).toMatchObject({ key: 'rest', isRest: true });
  // Five parts just fit the limit, so none is folded away.
  expect(slicesOf([5, 4, 3, 2, 1]).some(({ isRest }) => isRest)).toBe(false);
  expect(slicesOf([0, -1])).toEqual([]);
  expect([100, 99.6, 0.4].map(formatShare)).toEqual(['100%', '100%', '<1%']);
});

test('slices have a gap between them, but for a whole ring and the shortest ones', () => {
  const lengths = (...shares: number[]) => layoutDonutArcs(shares, 250).map(({ length }) => length);
  expect(lengths(100)).toEqual([250]);
  // Of 250, 99.6% is 249, less the gap of 2. The other slice is only 1 long and keeps all of it.
  expect(lengths(99.6, 0.4)).toEqual([247, 1]);
  // 1.6% is 4 long: without the gap 2 would be left, so the minimum of 3 holds.
  expect(lengths(50, 48.4, 1.6)).toEqual([123, 119, 3]);
  // Offsets add up whole slices, 125 and not 123, or the gaps would pile up around the ring.
  expect(layoutDonutArcs([50, 50], 250).map(({ offset }) => offset)).toEqual([0, -125]);
});
