/*
 * Runs tables of examples through the shared rules for amounts, costs, currencies, drug names and
 * text folding. Most call the rules directly; the folding test also opens a database in memory,
 * because the same folding exists there as an SQL expression and the two must agree.
 */
import { expect, test } from 'vitest';
import { classifyDrug, hormoneOfBrand } from './classifyDrug.ts';
import { assertValidCost, normalizeCost } from './cost.ts';
import { parseAmount, parseCostText } from './costText.ts';
import { currencyOptions, defaultCurrency, formatCurrency } from './currencies.ts';
import { foldText, ftsMatchQuery, sqlFoldExpression } from './foldText.ts';
import { openMemoryDriver } from '../sqlite/memoryDriver.ts';

// One separator with three digits behind it groups thousands, so `1,234` is 1234 while `12,5` is
// 12.5. Groups of the wrong size give null instead of a guess, and so does 1000000001.
test.each([
  ['12,5', 12.5],
  ['1.234,56', 1234.56],
  ['1\u00a0234,56', 1234.56],
  ['1,234', 1234],
  ["1'234'567.5", 1234567.5],
  ['12,-', 12],
  ['1.234.5', null],
  ['1.234.56', null],
  ['1,234,56', null],
  ['1000000001', null],
])('the amount %s reads as %s', (text, amount) => expect(parseAmount(text)).toBe(amount));

// The second argument counts only where the text names no currency, as in `45`.
test.each([
  ['120 zł', 120, 'PLN'],
  ['€45', 45, 'EUR'],
  ['$12.50', 12.5, 'USD'],
  ['12 usd', 12, 'USD'],
  ['45', 45, 'CHF'],
])('the cost %s reads as %s %s', (text, amount, currency) =>
  expect(parseCostText(text, 'CHF')).toEqual({ amount, currency }),
);

test('a cost is whole or refused', () => {
  expect(parseCostText('12 abc', 'PLN')).toBeNull();
  // A currency without an amount is dropped, so both become null.
  expect(normalizeCost({ currency: 'PLN' })).toEqual({
    amount: null,
    currency: null,
    refunded: false,
  });
  // An eighth has three decimals, which is refused and not rounded.
  expect(() => assertValidCost(normalizeCost({ amount: 0.125, currency: 'PLN' }))).toThrow(
    'invalid cost',
  );
  // An amount without a currency survives normalizing, and only the assertion stops it.
  expect(() => assertValidCost(normalizeCost({ amount: 5 }))).toThrow('invalid cost');
});

test('the currency to begin with follows the person’s region', () => {
  const languages = [
    ['en-US', 'pl-PL'],
    ['pl', 'en-US', 'en'],
    ['eo', 'en-GB'],
    ['de'],
    [],
    ['??'],
  ];
  // The order of the tags decides: `pl` has no region but still yields PLN ahead of `en-US`, while
  // `eo` yields nothing and lets `en-GB` give GBP. An empty list and an unreadable tag end at EUR.
  expect(languages.map((tags) => defaultCurrency(tags))).toEqual([
    ...['USD', 'PLN', 'GBP', 'EUR', 'EUR', 'EUR'],
  ]);
  // A code passed in is found in the options, here behind eleven others.
  expect(currencyOptions('XQZ').indexOf('XQZ')).toBe(11);
  expect([12, 12.5].map((amount) => formatCurrency(amount, 'EUR', 'en'))).toEqual([
    '€12',
    '€12.50',
  ]);
});

test('hormones are known by their names', () => {
  const names = ['Oestrogel', 'Spironolakton', 'Leuprorelin', 'Estradiol valerate', 'Finasteride'];
  expect(names.map(classifyDrug)).toEqual(['hrt', 'hrt', 'hrt', 'hrt', 'other']);
  const brands = ['Systen 50', 'Neofollin', 'Spironol', 'Omnadren 250', 'Androgel', 'Vagifem'];
  expect(brands.map(hormoneOfBrand)).toEqual([
    'estradiol',
    'estradiol',
    null,
    'testosterone',
    'testosterone',
    null,
  ]);
});

test('text folds alike in the code and in the database', async () => {
  const db = await openMemoryDriver();
  for (const text of ['Łódź ŻÓŁĆ', 'Ça DÉJÀ', 'ПРИВІТ Ґ', 'Úna ÍÅØ ŘŮ ΆΩ']) {
    // The expression is built from the folded sample, but the database folds the original text,
    // bound to the placeholder.
    const fold = sqlFoldExpression('?', [foldText(text)]);
    const [row] = await db.query(`SELECT ${fold} AS folded`, [text]);
    expect(row.folded).toBe(foldText(text));
  }
  expect(ftsMatchQuery('Żółw, "kot"')).toBe('"zolw"* AND "kot"*');
  // Letters split into base and accent must fold like the composed ones, or a search would miss
  // them.
  expect(ftsMatchQuery('Sąd'.normalize('NFD'))).toBe('"sad"*');
  expect(ftsMatchQuery('İzmir')).toBe('"i\u0307zmir"*');
  // Without a word there is nothing to match, so no query comes back.
  expect(ftsMatchQuery('?!')).toBeUndefined();
});
