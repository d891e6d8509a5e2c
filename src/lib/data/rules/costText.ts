/** Reads costs as people type them: "120 zł", "€45", "1.234,56". */
import { isCostAmount } from './cost.ts';
import { knownCurrencies } from './currencies.ts';

/**
 * Keys must be in small letters, as `currencyOfText` lowers the text before it looks here.
 */
const CURRENCY_ALIASES: Readonly<Record<string, string>> = {
  zł: 'PLN',
  zl: 'PLN',
  '€': 'EUR',
  euro: 'EUR',
  '£': 'GBP',
  $: 'USD',
  us$: 'USD',
};

/**
 * One mark with one or two digits behind it is a decimal mark. "1.234" has three, so it falls to
 * the next pattern and reads as 1234.
 */
const PLAIN = /^\d+(?:[.,]\d{1,2})?$/;
/** Groups of three digits behind one mark, and a decimal mark that differs from it. */
const GROUPED = /^(\d{1,3}(?:([\s.,'])\d{3})(?:\2\d{3})*)(?:(?!\2)([.,])(\d{1,2}))?$/;

export const parseAmount = (text: string): number | null => {
  // Takes off the dash that stands for no cents: "45,-" is 45.
  const typed = text.trim().replace(/[.,]-$/, '');
  const read = () => {
    if (PLAIN.test(typed)) return Number(typed.replace(',', '.'));
    const grouped = GROUPED.exec(typed);
    if (!grouped) return null;
    // "1.234,56" gives "1234" and "56"; without decimals a 0 fills in.
    return Number(`${grouped[1].replace(/\D/g, '')}.${grouped[4] ?? 0}`);
  };
  const amount = read();
  return isCostAmount(amount) ? amount : null;
};

export const currencyOfText = (text: string): string | null => {
  const alias = text.toLowerCase();
  // `hasOwn` keeps inherited names such as "constructor" from passing as an alias.
  if (Object.hasOwn(CURRENCY_ALIASES, alias)) return CURRENCY_ALIASES[alias];
  const code = text.toUpperCase();
  return /^[A-Z]{3}$/.test(code) && knownCurrencies().has(code) ? code : null;
};

export const parseCostText = (text: string, defaultCurrency: string) => {
  // The middle part starts at the first digit, so a minus sign lands in front, is no currency, and
  // "-5" gives null.
  const parts = /^(\D*)(\d[\d\s.,'-]*)(\D*)$/.exec(text.trim());
  if (!parts) return null;
  const [before, after] = [parts[1].trim(), parts[3].trim()];
  // A currency on both sides is refused, even if both agree.
  if (before && after) return null;
  const typedCurrency = before || after;
  // The default stands in only where nothing was typed; an unknown currency gives null.
  const currency = typedCurrency ? currencyOfText(typedCurrency) : defaultCurrency;
  const amount = parseAmount(parts[2]);
  return currency === null || amount === null ? null : { amount, currency };
};
