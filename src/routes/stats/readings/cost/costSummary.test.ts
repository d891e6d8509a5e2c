/*
 * Checks how costs are summed up for a span: by currency and area, with undated ones counted
 * apart. `paid` builds a record from the few values that matter.
 */
import { expect, test } from 'vitest';
import { summarizeCosts } from './costSummary.ts';
import type { CostRecord, CostSource } from '#lib/data/care/costs.ts';

/**
 * Both ends belong to it: days 100 and 110 count below, 99 and 111 do not.
 */
const SPAN = { start: 100, end: 110 };
const paid = (
  source: CostSource,
  epochDay: number | null,
  amount: number | null,
  currency: string | null,
  refunded = false,
): CostRecord => ({ source, id: '', epochDay, cost: { amount, currency, refunded } });

test('each currency is added up by itself, the one paid in most often first', () => {
  const { currencies } = summarizeCosts(
    [
      paid('lab', 100, 0.1, 'GBP'),
      paid('appointment', 110, 0.2, 'GBP', true),
      paid('stock', 105, 7, 'GBP'),
      paid('lab', 104, 500, 'PLN', true),
      paid('lab', 104, 0, 'EUR'),
      paid('lab', 99, 1, 'GBP'),
      paid('lab', 111, 1, 'GBP'),
      paid('procedure', 105, null, null, true),
    ],
    SPAN,
  );
  const [pounds, euros, zlotys] = currencies;
  // Euro and zloty have one cost each, so their codes decide the order.
  expect(currencies.map(({ currency }) => currency)).toEqual(['GBP', 'EUR', 'PLN']);
  // 0.1 + 0.2 + 7, less the 0.2 refunded. Unrounded, such sums can be off in the last digits.
  expect(pounds).toMatchObject({ total: 7.3, refunded: 0.2, notRefunded: 7.1, count: 3 });
  expect(pounds.byArea.map(({ source, total }) => [source, total])).toEqual([
    ['appointment', 0.2],
    ['lab', 0.1],
    ['stock', 7],
  ]);
  // An amount of 0 still counts as a cost.
  expect([euros.count, zlotys.notRefunded]).toEqual([1, 0]);
});

test('a cost without a day belongs to no span, and is told apart', () => {
  const records = [
    paid('appointment', null, 5, 'EUR'),
    paid('procedure', null, 9, 'EUR'),
    paid('procedure', null, null, null, true),
    paid('lab', 5, 5, 'EUR'),
  ];
  // The third has no amount and is not counted; the last has a day, but outside the span.
  expect(summarizeCosts(records, SPAN)).toEqual({ currencies: [], undated: 2 });
});
