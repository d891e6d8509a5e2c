/*
 * Holds the words for cost figures and the helpers that format what goes into them. LOCALE picks
 * the Polish or the English table once, when the module loads, and the source names and refund
 * titles are built from that choice, so they must stand below it. Amounts, currency names and
 * currency lists ask for the locale tag on each call instead. The count phrases lean on the plural
 * helper, and the Polish ones need more forms than the English ones.
 */
import { formatCurrency } from '#lib/data/rules/currencies.ts';
import { appLocaleTag } from '#lib/kit/format/localeTag.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { plural } from '#lib/messages/plural.ts';
import type { CostSource } from '#lib/data/care/costs.ts';

const en = {
  surgery: 'Surgery',
  noCosts: 'No costs in this range.',
  alsoIn: (currencies: string) => `Also in ${currencies}`,
  amountRefunded: (amount: string) => `${amount} refunded`,
  costs: (count: number) => plural(count, { one: 'One cost', other: `${count} costs` }),
  costsNotRefunded: (count: number) =>
    plural(count, { one: 'One cost, not refunded', other: `${count} costs, none refunded` }),
  byArea: 'By area',
  refundedOrNot: 'Refunded or not',
  notRefunded: 'Not refunded',
  neverConverted: 'Each currency has its own total. The app never converts between them.',
  latestPackOnly: 'For medication stock, only the latest price of each drug is counted.',
  undated: (count: number) =>
    plural(count, {
      one: 'One cost has no date, so no range holds it.',
      other: `${count} costs have no date, so no range holds them.`,
    }),
};
/**
 * The type is taken from the English table, so a key that is missing here fails the type check
 * instead of showing up as undefined.
 */
const pl: typeof en = {
  surgery: 'Operacje',
  noCosts: 'Brak kosztów z tego okresu.',
  alsoIn: (currencies) => `Także w ${currencies}`,
  amountRefunded: (amount) => `Zwrócono ${amount}`,
  // Polish plural rules need four forms: 1 takes "one", 3 takes "few", 5 takes "many", and "other"
  // is left for fractions such as 1.5.
  costs: (count) =>
    plural(count, {
      one: 'Jeden koszt',
      few: `${count} koszty`,
      many: `${count} kosztów`,
      other: `${count} kosztu`,
    }),
  // Reading pl inside its own initializer works because the arrow runs only after the table is
  // assigned. A count of 3 gives "3 koszty, bez zwrotu".
  costsNotRefunded: (count) => `${pl.costs(count)}, bez zwrotu`,
  byArea: 'Według obszaru',
  refundedOrNot: 'Zwrócono czy nie',
  notRefunded: 'Nie zwrócono',
  neverConverted: 'Każda waluta ma własną sumę. Aplikacja nigdy ich nie przelicza.',
  latestPackOnly: 'Z zapasu leków liczy się tylko ostatnia cena każdego leku.',
  undated: (count) =>
    plural(count, {
      one: 'Jeden koszt nie ma daty, więc nie należy do żadnego okresu.',
      few: `${count} koszty nie mają daty, więc nie należą do żadnego okresu.`,
      many: `${count} kosztów nie ma daty, więc nie należy do żadnego okresu.`,
      other: `${count} kosztu nie ma daty, więc nie należy do żadnego okresu.`,
    }),
};

export const texts = LOCALE === 'pl' ? pl : en;

/**
 * The Record type demands a name for each CostSource, so a new source won't compile until it is
 * named here.
 */
export const costSourceNames: Readonly<Record<CostSource, string>> = {
  hairRemoval: screenNames.hairRemoval,
  appointment: screenNames.appointments,
  procedure: texts.surgery,
  lab: screenNames.labResults,
  stock: screenNames.medicationStock,
};

export const formatAmount = (amount: number, currency: string): string =>
  formatCurrency(amount, currency, appLocaleTag());

/** Large figures on a narrow card may wrap beside the currency. */
export const formatWrappingAmount = (amount: number, currency: string): string =>
  formatAmount(amount, currency)
    .replace(/^(\D+?)\s/, '$1 ')
    .replace(/\s(\D+)$/, ' $1');

export const currencyName = (currency: string): string => {
  // Intl.DisplayNames throws a RangeError for a code that isn't three letters, so callers must
  // pass a well-formed one.
  const names = new Intl.DisplayNames(appLocaleTag(), { type: 'currency' });
  const name = names.of(currency) ?? currency;
  // Some languages write currency names in lower case, so "euro" becomes "Euro". Only the first
  // letter changes, by the rules of the app's locale.
  return name.charAt(0).toLocaleUpperCase(appLocaleTag()) + name.slice(1);
};

/**
 * The order of the input is kept. In English, EUR and GBP become "EUR and GBP"; one currency
 * stands alone, and an empty list gives an empty string.
 */
export const joinCurrencies = (currencies: readonly string[]): string =>
  new Intl.ListFormat(appLocaleTag(), { type: 'conjunction' }).format(currencies);

/** How many costs a total holds, and whether some of it came back. */
export const describeCostCount = (count: number, refunded: number): string =>
  refunded > 0 ? texts.costs(count) : texts.costsNotRefunded(count);

export const refundTitles = { refunded: kitMessages.refunded, notRefunded: texts.notRefunded };
