/** Finds the results in the text of a photographed lab slip, a line each. */
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  isValidEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { foldText } from '#lib/data/rules/foldText.ts';

export interface ParsedSlipRow {
  readonly analyte: string;
  readonly value: number;
  readonly unit: string;
  /** "YYYY-MM-DD", or empty. */
  readonly date: string;
  /** The name is none that is known, the unit is missing, or the number can be read in two ways. */
  readonly isDoubtful: boolean;
}

/** As laboratories print them, in English and Polish. */
const ANALYTE_ALIASES: Readonly<Record<string, readonly string[]>> = {
  estradiol: ['estradiol', 'e2', 'oestradiol', 'estradiolum', 'estradiol e2'],
  testosterone: ['testosterone', 'testosteron', 'testost.'],
  prolactin: ['prolactin', 'prolaktyna', 'prl'],
};

const findKnownAnalyte = (name: string) =>
  Object.keys(ANALYTE_ALIASES).find((analyte) => ANALYTE_ALIASES[analyte].includes(foldText(name)));

/**
 * A name, a number and its unit; what follows is the range that the laboratory calls usual. The rest
 * of "05/03/2024" is no unit.
 */
const RESULT_LINE =
  /^(?<name>.+?) +(?<value>-?\d+(?:[.,]\d+)?) *(?<unit>(?!\/\d)[A-Za-z%/][\w%/.-]*)?(?: .*)?$/;

const YEAR_FIRST = /\b(?<year>\d{4})[-/.](?<month>\d{2})[-/.](?<day>\d{2})\b/;
const DAY_FIRST = /\b(?<day>\d{2})[-/.](?<month>\d{2})[-/.](?<year>\d{4})\b/;

/** Above the day of the draw, a slip says when the person was born. */
const BIRTH_LINE = /\burodz|\bur\.|\bbirth|\bborn\b|\bdob\b/i;

/** A misread year would be saved as it is, and no backup with such a day can be restored. */
const isPossibleDay = (date: string) => {
  const day = epochDayFromIsoDate(date);
  return isValidEpochDay(day) && isoDateOfEpochDay(day) === date;
};

const findDate = (line: string): string | undefined =>
  [YEAR_FIRST, DAY_FIRST]
    .map((pattern) => pattern.exec(line)?.groups)
    .map((found) => (found ? `${found.year}-${found.month}-${found.day}` : ''))
    .find(isPossibleDay);

/** 1,070 is a little more than one, or a thousand: only the person can tell. */
const MAYBE_THOUSANDS = /^[1-9]\d{0,2}[.,]\d{3}$/;

/** Undefined for what is no result: levels have no sign. */
export const parseSlipNumber = (text: string): number | undefined => {
  const value = /^\d+(?:[.,]\d+)?$/.test(text) ? Number(text.replace(',', '.')) : Infinity;
  return value <= Number.MAX_SAFE_INTEGER ? value : undefined;
};

export const parseSlipText = (text: string): ParsedSlipRow[] => {
  const lines = text.split('\n').map((line) => line.trim().replace(/\s+/g, ' '));
  const ofDraw = lines.filter((line) => !BIRTH_LINE.test(line));
  const slipDate = ofDraw.map(findDate).find(Boolean) ?? '';

  return lines.flatMap((line): ParsedSlipRow[] => {
    const { name = '', value = '', unit = '' } = RESULT_LINE.exec(line)?.groups ?? {};
    const level = parseSlipNumber(value);
    if (level === undefined) return [];
    const known = findKnownAnalyte(name);
    return [
      {
        analyte: known ?? name.toLowerCase(),
        value: level,
        unit,
        date: findDate(line) ?? slipDate,
        isDoubtful: !known || !unit || MAYBE_THOUSANDS.test(value),
      },
    ];
  });
};
