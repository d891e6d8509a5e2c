/** How often a drug is taken, as people write it in either language. */
import {
  isDailySchedule,
  isValidDosesPerDay,
  type DoseSchedule,
  type ScheduleRecurrence,
} from '#lib/data/care/doses/doseSchedule.ts';
import { foldText } from '#lib/data/rules/foldText.ts';

/** On Polish prescriptions, "2x1" is one tablet twice a day. */
const DAY =
  /\b(daily|(every|a|per|each) day|(every|each) (morning|evening|night)|codziennie|dziennie|(co|na) (dzien|dobe)|(co|kazdego|kazdej) (rano|ranka|wieczor[au]?|nocy?)|^(morning and (evening|night)|rano i wieczorem)(?= *$)|^\d ?x ?1(?= *(tab|$)))\b/;
const HOURS = /\b(?:every|co) (\d+) ?(?:h|hours|godzin\w*)\b/;
const WEEK = /\b(weekly|(every|a|per|each) week|(co|na|w) tydzien|tygodniowo|w tygodniu)\b/;
const OTHER = /\b(?:every other|(?:every|co) (?:second|drug[ia])) (\w+)/;
/** "Every other Friday" comes every two weeks, too. */
const OF_WEEK = /^(week|tydz|\w+day|poniedz|wtor|srod|czwart|piat|sobot|niedz)/;
const COUNTED = /\b(?:every|co) (\w+) ?(day|week|dni|tygodni)/;
const NUMBERS: Readonly<Record<string, number>> = { twice: 2, two: 2, dwa: 2, three: 3, trzy: 3 };
/** "Twice a week" doesn't tell on which days. */
const SEVERAL = /\b(twice|two times|dwa razy|[2-9] ?(x|times|razy|patch|plast))/;

const DAY_HOURS = 24;

const readHours = (folded: string) => Number(HOURS.exec(folded)?.[1] ?? Number.NaN);

/**
 * The days from one dose to the next: 1 for an empty text; undefined for a text that can't be read, since a guess
 * would remind on wrong days.
 */
export const readDaysBetween = (text: string): number | undefined => {
  const folded = foldText(text).trim();
  if (!folded) return 1;
  const hours = readHours(folded);
  if (hours > DAY_HOURS) return hours % DAY_HOURS === 0 ? hours / DAY_HOURS : undefined;
  if (hours >= 1) return 1;
  const [, other] = OTHER.exec(folded) ?? [];
  if (other) return OF_WEEK.test(other) ? 14 : 2;
  const [, number, unit] = COUNTED.exec(folded) ?? [];
  const count = NUMBERS[number] ?? Number(number);
  if (count >= 1) return /week|tyg/.test(unit) ? 7 * count : count;
  if (DAY.test(folded)) return 1;
  return WEEK.test(folded) && !SEVERAL.test(folded) ? 7 : undefined;
};

const MORNING_AND_EVENING = /\b(morning|rano|ranka)\b.* (evening|night|wieczor|noc)/;
const TIMES = /\b(?:(twice)|(\w+) ?(?:x(?: ?1)?|times|razy))\b/;

/** How many doses a dose day has. */
export const readDosesPerDay = (text: string): number => {
  const folded = foldText(text);
  const perDay = DAY_HOURS / readHours(folded);
  if (Number.isInteger(perDay)) return perDay;
  if (DAY.test(folded) && MORNING_AND_EVENING.test(folded)) return 2;
  const [, twice, count] = TIMES.exec(folded) ?? [];
  const times = NUMBERS[twice ?? count] ?? Number(count);
  return DAY.test(folded) && isValidDosesPerDay(times) ? times : 1;
};

/** In place of the days between doses, which differ then. */
const SEVERAL_A_WEEK = 0;

const periodOf = (recurrence: ScheduleRecurrence): number => {
  if (isDailySchedule({ recurrence })) return 1;
  if (recurrence.kind === 'everyNDays') return recurrence.everyNDays;
  return recurrence.weekdays.length === 1 ? 7 : SEVERAL_A_WEEK;
};
const readPeriod = (text: string) =>
  readDaysBetween(text) ?? (WEEK.test(foldText(text)) ? SEVERAL_A_WEEK : undefined);

/**
 * Whether a text was changed to another rhythm than the schedule's. One that can't be read is only another wording:
 * "every Monday" goes on with the days of "weekly".
 */
export const tellsOtherRhythm = (
  text: string,
  before: string,
  { recurrence, dosesPerDay }: Pick<DoseSchedule, 'recurrence' | 'dosesPerDay'>,
): boolean => {
  if (text.trim() === '' || readPeriod(text) === undefined) return false;
  const isNew = (read: (text: string) => number | undefined, scheduled: number) =>
    ![scheduled, read(before)].includes(read(text));
  // "2 tablets a day" may say how often they are taken. "3 times a day, 2 mg" does say it.
  const isCountNamed =
    readDosesPerDay(text) === 1 && text.match(/\d+/g)?.includes(String(dosesPerDay)) === true;
  return (
    isNew(readPeriod, periodOf(recurrence)) ||
    (isNew(readDosesPerDay, dosesPerDay) && !isCountNamed)
  );
};
