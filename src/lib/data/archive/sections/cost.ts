/** The fields of what a record cost, as all kinds of records have them. */
import { isCostAmount, isCurrencyCode } from '../../rules/cost.ts';
import { column, flag, maybe } from '../rows/fields.ts';
import { orNull } from '../rows/valueKinds.ts';

export const costFields = {
  costAmount: maybe(column('cost_amount', orNull(isCostAmount))),
  costCurrency: maybe(column('cost_currency', orNull(isCurrencyCode))),
  costRefunded: flag('cost_refunded'),
};

interface ArchivedCost {
  readonly costAmount?: number | null;
  readonly costCurrency?: string | null;
}

/** An amount says nothing without its currency. */
export const hasWholeCost = ({ costAmount, costCurrency }: ArchivedCost) =>
  (costAmount == null) === (costCurrency == null);
