/** What a record cost, while it is being typed, and in one line once it is saved. */
import { NO_COST, type Cost } from '#lib/data/rules/cost.ts';
import { parseAmount } from '#lib/data/rules/costText.ts';
import { defaultCurrency, formatCurrency } from '#lib/data/rules/currencies.ts';
import { appLocaleTag } from '#lib/kit/format/localeTag.ts';
import { formatNumberIn } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';

export interface CostDraft {
  /** As typed; empty for no amount. */
  amount: string;
  currency: string;
  refunded: boolean;
}

export const blankCostDraft = (currency = defaultCurrency()): CostDraft => ({
  amount: '',
  currency,
  refunded: false,
});

export const costDraftFromCost = (
  { amount, currency, refunded }: Cost,
  ownCurrency = defaultCurrency(),
  localeTag = appLocaleTag(),
): CostDraft => {
  if (amount === null) return { ...blankCostDraft(ownCurrency), refunded };
  const typed = formatNumberIn(amount, localeTag, { useGrouping: false, maximumFractionDigits: 2 });
  return { amount: typed, currency: currency ?? ownCurrency, refunded };
};

/** To be asked before saving: an amount that can't be read would otherwise be lost. */
export const isCostAmountValid = ({ amount }: CostDraft) =>
  amount.trim() === '' || parseAmount(amount) !== null;

export const costFromDraft = ({ amount, currency, refunded }: CostDraft): Cost => {
  const read = parseAmount(amount);
  if (read === null) return refunded ? { ...NO_COST, refunded } : NO_COST;
  return { amount: read, currency, refunded };
};

/** Undefined when there is nothing to say. */
export const describeCost = ({ amount, currency, refunded }: Cost): string | undefined => {
  const isPriced = amount !== null && currency !== null;
  const parts = [
    isPriced && formatCurrency(amount, currency, appLocaleTag()),
    refunded && kitMessages.refunded,
  ];
  return parts.filter(Boolean).join(' · ') || undefined;
};
