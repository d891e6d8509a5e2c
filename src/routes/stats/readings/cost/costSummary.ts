/** What the costs of some days add up to. Currencies are never converted into each other. */
import type { CostRecord, CostSource } from '#lib/data/care/costs.ts';
import { costTotalsByCurrency, roundMoney, type CurrencyTotal } from '#lib/data/rules/cost.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

/** In the order in which they are listed. */
const COST_SOURCES = [
  'hairRemoval',
  'appointment',
  'procedure',
  'lab',
  'stock',
] as const satisfies readonly CostSource[];

export interface CurrencyCosts extends CurrencyTotal {
  readonly notRefunded: number;
  readonly byArea: readonly (CurrencyTotal & { readonly source: CostSource })[];
}

export interface CostSummary {
  /** The one with the most costs first. */
  readonly currencies: readonly CurrencyCosts[];
  /** How many costs have no day, and so belong to no span. */
  readonly undated: number;
}

const totalsOf = (records: readonly CostRecord[]) =>
  costTotalsByCurrency(records.map(({ cost }) => cost));

export const summarizeCosts = (
  records: readonly CostRecord[],
  { start, end }: DayRange,
): CostSummary => {
  const priced = records.filter(({ cost }) => cost.amount !== null && cost.currency !== null);
  const inSpan = priced.filter(
    ({ epochDay }) => epochDay !== null && epochDay >= start && epochDay <= end,
  );
  const areasOf = (currency: string) =>
    COST_SOURCES.flatMap((source) => {
      const own = inSpan.filter(
        (record) => record.source === source && record.cost.currency === currency,
      );
      return totalsOf(own).map((total) => ({ ...total, source }));
    });
  return {
    currencies: totalsOf(inSpan)
      .map((total) => ({
        ...total,
        notRefunded: roundMoney(total.total - total.refunded),
        byArea: areasOf(total.currency),
      }))
      .sort((a, b) => b.count - a.count || a.currency.localeCompare(b.currency)),
    undated: priced.filter(({ epochDay }) => epochDay === null).length,
  };
};
