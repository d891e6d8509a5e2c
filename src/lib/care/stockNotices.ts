/** What is said about medication that is running out. */
import type { CountedStock, StockProjection } from '#lib/data/care/stock/stockProjection.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';
import { careMessages } from './careMessages.ts';

/** More doses can be logged than were counted, but nobody has less than nothing left. */
export const describeStockAmount = (count: number, unit: string): string =>
  careMessages.stockLeft(formatNumber(Math.max(0, count), { maximumFractionDigits: 2 }), unit);

interface StockItem {
  readonly entry: Pick<CountedStock, 'drug' | 'leadTimeDays'>;
  readonly projection: Pick<StockProjection, 'remaining' | 'runOutEpochDay'>;
}

/** `date`: when to act, as the person reads it. */
export const composeStockNotice = (
  { entry, projection }: StockItem,
  date: string,
  today: EpochDay,
) => {
  const { drug, leadTimeDays } = entry;
  const { remaining, runOutEpochDay } = projection;
  // Whoever has stopped logging probably still takes the drug.
  if (remaining <= 0 || (runOutEpochDay ?? today) < today) {
    return { title: careMessages.stockLow, body: careMessages.stockGone(drug) };
  }
  return leadTimeDays === null
    ? { title: careMessages.stockLow, body: careMessages.stockRunsOut(drug, date) }
    : { title: careMessages.timeToReorder, body: careMessages.orderBy(drug, date) };
};
