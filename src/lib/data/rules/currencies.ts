/** Currencies: which ones there are, which one to offer first, and how an amount is shown. */

export const PREFERRED_CURRENCIES = [
  'PLN',
  'EUR',
  'GBP',
  'USD',
  'CHF',
  'CZK',
  'SEK',
  'NOK',
  'DKK',
  'CAD',
  'AUD',
];

const euroRegions =
  'AD AT BE CY DE EE ES FI FR GR HR IE IT LT LU LV MC ME MT NL PT SI SK SM VA XK'.split(' ');

const REGION_CURRENCIES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(euroRegions.map((region) => [region, 'EUR'])),
  PL: 'PLN',
  GB: 'GBP',
  US: 'USD',
  CH: 'CHF',
  LI: 'CHF',
  CZ: 'CZK',
  SE: 'SEK',
  NO: 'NOK',
  DK: 'DKK',
  CA: 'CAD',
  AU: 'AUD',
  NZ: 'NZD',
  HU: 'HUF',
  RO: 'RON',
  BG: 'BGN',
  UA: 'UAH',
  IS: 'ISK',
  RS: 'RSD',
  BA: 'BAM',
  MK: 'MKD',
  AL: 'ALL',
  MD: 'MDL',
  BY: 'BYN',
  RU: 'RUB',
  TR: 'TRY',
  GE: 'GEL',
  IL: 'ILS',
  JP: 'JPY',
  CN: 'CNY',
  HK: 'HKD',
  TW: 'TWD',
  KR: 'KRW',
  SG: 'SGD',
  IN: 'INR',
  TH: 'THB',
  PH: 'PHP',
  ID: 'IDR',
  MY: 'MYR',
  VN: 'VND',
  ZA: 'ZAR',
  NG: 'NGN',
  KE: 'KES',
  EG: 'EGP',
  AE: 'AED',
  SA: 'SAR',
  BR: 'BRL',
  MX: 'MXN',
  AR: 'ARS',
  CL: 'CLP',
  CO: 'COP',
  PE: 'PEN',
  UY: 'UYU',
};

let known: ReadonlySet<string> | undefined;

export const knownCurrencies = (): ReadonlySet<string> =>
  (known ??= new Set(Intl.supportedValuesOf?.('currency') ?? PREFERRED_CURRENCIES));

/** For a picker: the usual ones first, then all others, and the current one in any case. */
export const currencyOptions = (current?: string | null): string[] => {
  const others = [...knownCurrencies()]
    .filter((code) => !PREFERRED_CURRENCIES.includes(code))
    .sort();
  const missing = current && !PREFERRED_CURRENCIES.includes(current) && !others.includes(current);
  return [...PREFERRED_CURRENCIES, ...(missing ? [current] : []), ...others];
};

/** A language without a region stands for its likeliest one: "pl" for Poland. */
const regionOf = (tag: string) => {
  try {
    return new Intl.Locale(tag).maximize().region;
  } catch {
    return undefined;
  }
};

/** The currency of the person's region, as far as their languages tell it. */
export const defaultCurrency = (
  languages: readonly string[] = typeof navigator === 'undefined'
    ? []
    : (navigator.languages ?? [navigator.language]),
): string => {
  const region = languages
    .map(regionOf)
    .find((one) => one && Object.hasOwn(REGION_CURRENCIES, one));
  return region ? REGION_CURRENCIES[region] : 'EUR';
};

export const formatCurrency = (amount: number, currency: string, locale: string): string => {
  try {
    const usual = new Intl.NumberFormat(locale, { style: 'currency', currency });
    const digits = Math.max(2, usual.resolvedOptions().maximumFractionDigits ?? 2);
    return new Intl.NumberFormat(locale, {
      style: 'currency',
      currency,
      maximumFractionDigits: digits,
      ...(Number.isInteger(amount) && { minimumFractionDigits: 0 }),
    }).format(amount);
  } catch {
    return `${amount} ${currency}`;
  }
};
