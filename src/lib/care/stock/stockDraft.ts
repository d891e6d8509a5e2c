/** A count of medication, while it is being typed. */
import { drugKey } from '#lib/data/rules/drugKey.ts';
import {
  EPOCH_DAY_HORIZON,
  epochDayFromIsoDate,
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import {
  blankCostDraft,
  costDraftFromCost,
  costFromDraft,
  isCostAmountValid,
  type CostDraft,
} from '#lib/kit/form/cost/costDraft.ts';
import { formatPlainNumber, parseDecimal } from '#lib/kit/format/numbers.ts';
import { whyNoAmount } from '../typedAmounts.ts';
import { stockTexts as texts } from './texts.ts';
import type { MedicationStockEntry } from '#lib/data/care/stock/stock.ts';

export interface StockDraft {
  id?: string;
  drug: string;
  quantity: string;
  unit: string;
  dosesPerUnit: string;
  leadTimeDays: string;
  recordedDate: string;
  openedDate: string;
  /** How long an opened pack may be used: for some days, or until a date. */
  windowMode: 'days' | 'end';
  windowDays: string;
  windowEndDate: string;
  expiryDate: string;
  pharmacyNote: string;
  cost: CostDraft;
  /** The date of the count as the form proposed it. */
  givenDate: string;
  /** When the quantity was typed. */
  countedAt?: number;
}

const todayText = () => isoDateOfEpochDay(todayEpochDay());

export const newStockDraft = (): StockDraft => ({
  givenDate: todayText(),
  drug: '',
  quantity: '',
  unit: '',
  dosesPerUnit: '',
  leadTimeDays: '',
  recordedDate: todayText(),
  openedDate: '',
  windowMode: 'days',
  windowDays: '',
  windowEndDate: '',
  expiryDate: '',
  pharmacyNote: '',
  cost: blankCostDraft(),
});

const numberText = (value: number | null) => (value === null ? '' : formatPlainNumber(value));
const dateText = (day: EpochDay | null) => (day === null ? '' : isoDateOfEpochDay(day));

export const stockDraftOf = (entry: MedicationStockEntry): StockDraft => ({
  id: entry.id,
  givenDate: dateText(entry.recordedEpochDay),
  drug: entry.drug,
  quantity: numberText(entry.quantity),
  unit: entry.unit,
  dosesPerUnit: numberText(entry.dosesPerUnit),
  leadTimeDays: numberText(entry.leadTimeDays),
  recordedDate: dateText(entry.recordedEpochDay),
  openedDate: dateText(entry.openedEpochDay),
  windowMode: entry.inUseEndEpochDay === null ? 'days' : 'end',
  windowDays: numberText(entry.inUseWindowDays),
  windowEndDate: dateText(entry.inUseEndEpochDay),
  expiryDate: dateText(entry.expiryEpochDay),
  pharmacyNote: entry.pharmacyNote ?? '',
  cost: costDraftFromCost(entry.cost),
});

/**
 * Whoever enters a quantity has counted today, even if the number is the same. With the old date, all doses since
 * then would be taken off the new count. A date that the person has chosen stays.
 */
export const enterQuantity = (draft: StockDraft, quantity: string) => {
  draft.quantity = quantity;
  draft.countedAt = Date.now();
  if (draft.recordedDate !== draft.givenDate) return;
  draft.givenDate = todayText();
  draft.recordedDate = draft.givenDate;
};

/** The stock follows the doses of the same name, but the pack may show another one: a brand, or the ester. */
export const drugHint = ({ drug }: StockDraft, taken: readonly string[]) => {
  const typed = drugKey(drug);
  // "Estradiol" is a whole name, though a regimen may have "Estradiol valerate".
  const isBegun = taken
    .map(drugKey)
    .some((name) => name.startsWith(typed) && name[typed.length] !== ' ');
  return taken.length === 0 || isBegun
    ? texts.drugExamples
    : texts.otherDrug([...new Set(taken)].join(', '));
};

export const isMistyped = (text: string) => text.trim() !== '' && Number.isNaN(parseDecimal(text));

/** Anything but digits, such as "4 weeks". */
export const isNoDayCount = (text: string) => !/^\d*$/.test(text.trim());

const hasWindowDays = ({ openedDate, windowMode }: StockDraft) =>
  openedDate !== '' && windowMode === 'days';

/** Why it can't be saved yet; nothing when it can. */
export const missingFromStock = (draft: StockDraft) => {
  const { drug, quantity, unit, dosesPerUnit, cost } = draft;
  return [
    !drug.trim() && texts.enterDrug,
    Number.isNaN(parseDecimal(quantity)) && whyNoAmount(quantity, texts.enterQuantity),
    !unit.trim() && texts.enterUnit,
    isMistyped(dosesPerUnit) && whyNoAmount(dosesPerUnit, texts.enterDosesPerUnit),
    isNoDayCount(draft.leadTimeDays) && texts.enterRestockDays,
    hasWindowDays(draft) && isNoDayCount(draft.windowDays) && texts.enterWindowDays,
    !isCostAmountValid(cost) && texts.enterCost,
  ].filter((line) => line !== false);
};

/** No more days than the calendar can show. */
const daysFrom = (text: string): number | null =>
  text.trim() === '' ? null : Math.min(Number(text), EPOCH_DAY_HORIZON);

export const stockFromDraft = (draft: StockDraft) => {
  const { id, windowMode } = draft;
  const perUnit = parseDecimal(draft.dosesPerUnit);
  const openedEpochDay = epochDayFromIsoDate(draft.openedDate) ?? null;
  /** A pack that isn't open yet has no window. */
  const window = openedEpochDay === null ? null : windowMode;
  return {
    ...(id !== undefined && { id }),
    ...(draft.countedAt !== undefined && { countedAt: draft.countedAt }),
    drug: draft.drug.trim(),
    quantity: parseDecimal(draft.quantity),
    unit: draft.unit.trim(),
    dosesPerUnit: perUnit > 0 ? perUnit : null,
    leadTimeDays: daysFrom(draft.leadTimeDays),
    recordedEpochDay: epochDayFromIsoDateOrToday(draft.recordedDate),
    openedEpochDay,
    inUseWindowDays: window === 'days' ? daysFrom(draft.windowDays) : null,
    inUseEndEpochDay: window === 'end' ? (epochDayFromIsoDate(draft.windowEndDate) ?? null) : null,
    expiryEpochDay: epochDayFromIsoDate(draft.expiryDate) ?? null,
    pharmacyNote: draft.pharmacyNote,
    cost: costFromDraft(draft.cost),
  };
};
