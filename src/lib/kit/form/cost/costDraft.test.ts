import { afterEach, expect, test, vi } from 'vitest';
import { NO_COST, type Cost } from '#lib/data/rules/cost.ts';
import { costDraftFromCost, costFromDraft, isCostAmountValid } from './costDraft.ts';

afterEach(() => vi.unstubAllGlobals());

const draft = (amount: string, refunded = false) => ({ amount, currency: 'PLN', refunded });

test('a typed amount is read the same way in both languages', () => {
  const read: [string, number][] = [
    ['1,23', 1.23],
    ['1,234', 1234],
    ['1.234,50', 1234.5],
    ['1,234.50', 1234.5],
    ['250,-', 250],
    ['1000000000', 1e9],
  ];
  for (const [text, amount] of read) {
    expect(costFromDraft(draft(text)), text).toEqual({ ...draft(text), amount });
  }
  const refused = ['1.234.56', '12,345.678', '.5', '-5', '1000000000.01', 'ten'];
  expect(refused.filter((text) => isCostAmountValid(draft(text)))).toEqual([]);
});

test('without an amount there is no currency, but there may be a refund', () => {
  expect([isCostAmountValid(draft('  ')), costFromDraft(draft('  '))]).toEqual([true, NO_COST]);
  expect(costFromDraft(draft('', true))).toEqual({ ...NO_COST, refunded: true });
  expect(costDraftFromCost({ ...NO_COST, refunded: true }, 'EUR', 'en-GB')).toEqual({
    amount: '',
    currency: 'EUR',
    refunded: true,
  });
});

test.each([
  ['en', 'en-GB', '1234.5', 'PLN 1,234.50 · Refunded'],
  ['pl', 'pl-PL', '1234,5', '1234,50 zł · Zwrócono'],
])('a stored cost opens and reads in %s, and stays what it was', async (...expected) => {
  const [locale, tag, typed, line] = expected;
  const cost: Cost = { amount: 1234.5, currency: 'PLN', refunded: true };
  const opened = costDraftFromCost(cost, 'EUR', tag);
  expect([opened.amount, costFromDraft(opened)]).toEqual([typed, cost]);

  vi.stubGlobal('LOCALE', locale);
  vi.resetModules();
  const { describeCost } = await import('./costDraft.ts');
  expect(describeCost(cost)?.replaceAll(/\s/g, ' ')).toBe(line);
  expect(describeCost(NO_COST)).toBeUndefined();
});
