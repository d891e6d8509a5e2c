import { expect, test } from 'vitest';
import { batchesToReach, hiddenAfterBatches, nextBatchCount, shownInBatches } from './batches.ts';

test.each([
  [0, 100, [30, 70, 30]],
  [2.7, 100, [60, 40, 30]],
  [3, 75, [75, 0, 0]],
  [1, 45, [30, 15, 15]],
  [1, -5, [0, 0, 0]],
])('%d batches of %i items', (batches, total, expected) => {
  const counts = [shownInBatches, hiddenAfterBatches, nextBatchCount];
  expect(counts.map((count) => count(batches, total))).toEqual(expected);
});

test('an item is reached by the batch that it stands in', () => {
  expect([-5, 0, 29, 30, 65].map(batchesToReach)).toEqual([1, 1, 1, 2, 3]);
});
