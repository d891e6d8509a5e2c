/** How many days lie from one dose to the next, as people write it in either language. */
import { foldText } from '#lib/data/rules/foldText.ts';

const DAY =
  /\b(daily|(every|a|per|each) day|(every|co) \d+ ?(h|hours|godzin\w*)|codziennie|dziennie|(co|na) dzien)\b/;
const WEEK = /\b(weekly|(every|a|per|each) week|(co|na|w) tydzien|tygodniowo|w tygodniu)\b/;
const OTHER = /\b(every other|(every|co) (second|drug[ia])) /;
const COUNTED = /\b(?:every|co) (\w+) ?(day|week|dni|tygodni)/;
const NUMBERS: Readonly<Record<string, number>> = { two: 2, dwa: 2, three: 3, trzy: 3 };
/** More than once a week tells no day. */
const SEVERAL = /\b(twice|two times|dwa razy|[2-9] ?(x|times|razy))/;

/** One where nothing is written; undefined where it can't be read, since a guess would come on wrong days. */
export const readDaysBetween = (text: string): number | undefined => {
  const folded = foldText(text).trim();
  if (!folded) return 1;
  if (OTHER.test(folded)) return /week|tydz/.test(folded) ? 14 : 2;
  const [, number, unit] = COUNTED.exec(folded) ?? [];
  const count = NUMBERS[number] ?? Number(number);
  if (count >= 1) return /week|tyg/.test(unit) ? 7 * count : count;
  if (DAY.test(folded)) return 1;
  return WEEK.test(folded) && !SEVERAL.test(folded) ? 7 : undefined;
};
