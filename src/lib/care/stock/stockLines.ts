/** What a row of the stock says: how long it lasts, and how long it may be used. */
import { describeCost } from '#lib/kit/form/cost/costDraft.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { describeStockAmount } from '../stockNotices.ts';
import { stockTexts as texts } from './texts.ts';
import type { MedicationStockEntry, StockItem } from '#lib/data/care/stock/stock.ts';
import type { StockProjection } from '#lib/data/care/stock/stockProjection.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

const LOW_DAYS = 5;

export const describeRunOut = (
  {
    remaining,
    runOutEpochDay,
    endsOn,
  }: Pick<StockProjection, 'remaining' | 'runOutEpochDay' | 'endsOn'>,
  today: EpochDay,
): { text: string; warn: boolean } => {
  if (endsOn !== null) {
    const end = formatDayShort(endsOn);
    return { text: endsOn > today ? texts.enough(end) : texts.regimenEnded(end), warn: false };
  }
  const isLow = runOutEpochDay !== null && runOutEpochDay - today <= LOW_DAYS;
  const warn = remaining <= 0 || isLow;
  if (runOutEpochDay === null) return { text: texts.notEnoughDoses, warn };
  if (remaining <= 0) return { text: texts.alreadyOut, warn };
  const date = formatDayShort(runOutEpochDay);
  return { text: isLow ? texts.runningLow(date) : texts.runsOut(date), warn };
};

type Opened = Pick<MedicationStockEntry, 'openedEpochDay' | 'inUseEndEpochDay' | 'inUseWindowDays'>;

/** The last day on which an opened pack may be used. */
const windowEnd = ({ openedEpochDay, inUseEndEpochDay, inUseWindowDays }: Opened) => {
  if (inUseEndEpochDay !== null) return inUseEndEpochDay;
  return openedEpochDay === null || inUseWindowDays === null
    ? null
    : openedEpochDay + inUseWindowDays;
};

export const describeOpened = (entry: Opened, today: EpochDay): string | null => {
  if (entry.openedEpochDay === null) return null;
  const opened = texts.openedOn(formatDayShort(entry.openedEpochDay));
  const end = windowEnd(entry);
  if (end === null) return opened;
  const date = formatDayShort(end);
  return `${opened} · ${today > end ? texts.pastWindow(date) : texts.windowUntil(date)}`;
};

export const describeExpiry = (
  { expiryEpochDay, pharmacyNote }: Pick<MedicationStockEntry, 'expiryEpochDay' | 'pharmacyNote'>,
  today: EpochDay,
): string | null => {
  const date = expiryEpochDay === null ? '' : formatDayShort(expiryEpochDay);
  const isExpired = expiryEpochDay !== null && expiryEpochDay < today;
  const expiry = date && (isExpired ? texts.expired(date) : texts.expires(date));
  return [expiry, pharmacyNote].filter(Boolean).join(' · ') || null;
};

export const stockLines = ({ entry, projection }: StockItem, today: EpochDay) => [
  describeStockAmount(projection.remaining, entry.unit),
  texts.recordedOn(formatDayShort(entry.recordedEpochDay)),
  describeRunOut(projection, today).text,
  describeOpened(entry, today),
  describeExpiry(entry, today),
  describeCost(entry.cost),
];
