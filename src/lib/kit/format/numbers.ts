/** Numbers as the person reads and types them. */
import { activeLocale } from '#lib/messages/locale.ts';
import { appLocaleTag } from './localeTag.ts';

/** As many decimals as the platform can write: a stored value is shown whole. */
const ALL_DECIMALS = 20;

const formatters = new Map<string, Intl.NumberFormat>();

/** Making a formatter takes far longer than using it. */
const cachedNumberFormatter = (localeTag: string, options: Intl.NumberFormatOptions) => {
  const key = JSON.stringify([localeTag, options]);
  const known = formatters.get(key);
  if (known) return known;
  const made = new Intl.NumberFormat(localeTag, {
    maximumFractionDigits: ALL_DECIMALS,
    ...options,
  });
  formatters.set(key, made);
  return made;
};

export const formatNumberIn = (
  value: number,
  localeTag: string,
  options: Intl.NumberFormatOptions = {},
): string => cachedNumberFormatter(localeTag, options).format(value);

export const formatNumber = (value: number, options?: Intl.NumberFormatOptions): string =>
  formatNumberIn(value, appLocaleTag(), options);

export const formatPlainNumber = (value: number): string =>
  formatNumber(value, { useGrouping: false });

export const formatFixed = (value: number, digits: number): string =>
  formatNumber(value, {
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
    useGrouping: false,
  });

const TYPED_DECIMAL = /^[+-]?(\d+([.,]\d*)?|[.,]\d+)$/;

/** "1,500" in English and "1.500" in Polish. */
const MAYBE_THOUSANDS = {
  en: /^[+-]?[1-9]\d{0,2},\d{3}$/,
  pl: /^[+-]?[1-9]\d{0,2}\.\d{3}$/,
};

/** Only the person knows whether they mean fifteen hundred or one and a half. */
export const hasTwoReadings = (text: string): boolean =>
  MAYBE_THOUSANDS[activeLocale()].test(text.trim());

/**
 * Takes a point or a comma in both languages. NaN for anything that is not a plain number, and for
 * what can be two: a guess could make a dose a thousand times smaller.
 */
export const parseDecimal = (input: number | string | null | undefined): number => {
  const value = typeof input === 'number' ? input : parseTyped(String(input ?? '').trim());
  return Math.abs(value) <= Number.MAX_SAFE_INTEGER ? value : Number.NaN;
};

const parseTyped = (text: string) =>
  TYPED_DECIMAL.test(text) && !hasTwoReadings(text) ? Number(text.replace(',', '.')) : Number.NaN;
