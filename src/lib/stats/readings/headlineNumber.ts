/** A headline that is hardly more than a number counts up to it: "4.2", "£1,250", "120,50 zł". */
import { formatNumber } from '#lib/kit/format/numbers.ts';

/** A currency, a sign or a unit; anything longer is a name that has a digit in it. */
const SHORT_WORD = String.raw`[^\d]{0,4}`;
const LONE_NUMBER = new RegExp(String.raw`^(${SHORT_WORD})(\d(?:[\d.,\s]*\d)?)(${SHORT_WORD})$`);

export interface HeadlineNumber {
  readonly value: number;
  /** Writes another number as the headline writes its own. */
  format(value: number): string;
}

export const readHeadlineNumber = (headline: string | undefined): HeadlineNumber | undefined => {
  const [, before, digits, after] = LONE_NUMBER.exec(headline ?? '') ?? [];
  if (digits === undefined) return undefined;
  // What stands before three digits parts thousands.
  const decimals = /[.,](\d{1,2})$/.exec(digits)?.[1].length ?? 0;
  const value = Number(digits.replace(/\D/g, '')) / 10 ** decimals;
  const style = {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
    useGrouping: /\d\D\d{3}/.test(digits),
  };
  return {
    value,
    format: (step) => (step === value ? headline! : before + formatNumber(step, style) + after),
  };
};
