/** What a record cost: an amount in a currency, or nothing, and whether it was refunded. */

export interface Cost {
  /**
   * Zero is a price like any other; only null means that no amount is known.
   */
  readonly amount: number | null;
  /**
   * Goes with the amount: `assertValidCost` refuses one without the other.
   */
  readonly currency: string | null;
  /**
   * May be true without an amount.
   */
  readonly refunded: boolean;
}

/**
 * The flag is a number here: `costColumns` writes 0 or 1, and `costFromRow` takes whatever isn't 0
 * as true.
 */
export interface CostRow {
  readonly cost_amount: number | null;
  readonly cost_currency: string | null;
  readonly cost_refunded: number;
}

/**
 * Frozen because `normalizeCost` hands out this same object again and again.
 */
export const NO_COST: Cost = Object.freeze({ amount: null, currency: null, refunded: false });
const COST_AMOUNT_MAX = 1_000_000_000;

/** A record is priced when it has an amount or is marked refunded. */
export const PRICED_RECORD_CONDITION = '(cost_amount IS NOT NULL OR cost_refunded <> 0)';

/**
 * Clears what binary fractions leave behind: 0.1 + 0.2 comes out as 0.3.
 */
export const roundMoney = (value: number): number => Math.round(value * 100) / 100;

/**
 * Checks the form only: "pln" fails, while three capitals pass even if no such currency exists.
 */
export const isCurrencyCode = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Z]{3}$/.test(value);

/**
 * The limit itself is allowed. NaN fails both comparisons, and 12.345 fails the last test, as
 * rounding to two decimals changes it.
 */
export const isCostAmount = (value: unknown): value is number =>
  typeof value === 'number' &&
  value >= 0 &&
  value <= COST_AMOUNT_MAX &&
  roundMoney(value) === value;

/**
 * Tidies without judging: an amount may leave here with no currency, and `assertValidCost` then
 * refuses it.
 */
export const normalizeCost = (cost?: Partial<Cost> | null): Cost => {
  const amount = cost?.amount ?? null;
  const refunded = cost?.refunded === true;
  // A currency without an amount is dropped here.
  if (amount === null) return refunded ? { ...NO_COST, refunded } : NO_COST;
  // `||` rather than `??`, so that a blank currency turns into null as well; " pln " becomes
  // "PLN".
  return { amount, currency: cost?.currency?.trim().toUpperCase() || null, refunded };
};

export const assertValidCost = (cost: Cost) => {
  const { amount, currency, refunded } = cost;
  const priced = isCostAmount(amount) && isCurrencyCode(currency);
  const unpriced = amount === null && currency === null;
  if ((!priced && !unpriced) || typeof refunded !== 'boolean') {
    throw new Error(`invalid cost: ${JSON.stringify(cost)}`);
  }
};

/** In the order `cost_amount`, `cost_currency`, `cost_refunded`. */
export const costColumns = ({ amount, currency, refunded }: Cost): (number | string | null)[] => [
  amount,
  currency,
  refunded ? 1 : 0,
];

export const costFromRow = (row: CostRow): Cost => ({
  amount: row.cost_amount,
  currency: row.cost_currency,
  refunded: row.cost_refunded !== 0,
});

/**
 * `refunded` is a sum of money that `total` still includes, not a number of records.
 */
export interface CurrencyTotal {
  readonly currency: string;
  readonly total: number;
  readonly refunded: number;
  readonly count: number;
}

/**
 * EUR 10, EUR 5 refunded and PLN 20 give EUR with total 15, refunded 5, count 2, then PLN with 20,
 * 0 and 1.
 */
export const costTotalsByCurrency = (costs: readonly Cost[]): CurrencyTotal[] => {
  // A refund without an amount has nothing to add and isn't counted either. The `!` below relies
  // on this filter.
  const priced = costs.filter(({ amount, currency }) => amount !== null && currency !== null);
  const sum = (list: readonly Cost[]) =>
    roundMoney(list.reduce((total, { amount }) => total + (amount ?? 0), 0));
  return [...Map.groupBy(priced, ({ currency }) => currency!)]
    .map(([currency, list]) => ({
      currency,
      total: sum(list),
      refunded: sum(list.filter(({ refunded }) => refunded)),
      count: list.length,
    }))
    .sort((a, b) => (a.currency < b.currency ? -1 : 1));
};
