/** Finds the results in the text of a photographed lab slip, a line each. */
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  isValidEpochDay,
  monthsBefore,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { foldText } from '#lib/data/rules/foldText.ts';

export interface ParsedSlipRow {
  readonly analyte: string;
  /** Null where the analyte is known, but the text beside it isn't a number. */
  readonly value: number | null;
  /** As it stands on the slip: a level too low to be measured is "<0,05". */
  readonly printedValue: string;
  readonly unit: string;
  /** "YYYY-MM-DD", or empty. */
  readonly date: string;
  /** The name or the unit isn't known, or the number may be misread. */
  readonly isDoubtful: boolean;
  /** Nothing on the slip tells whether it writes the day or the month first. */
  readonly isDateUnclear: boolean;
}

/** As laboratories print them, in English and Polish. */
const ANALYTE_ALIASES: Readonly<Record<string, readonly string[]>> = {
  estradiol: ['estradiol', 'e2', 'oestradiol', 'estradiolum', 'estradiol e2'],
  testosterone: ['testosterone', 'testosteron', 'testost.'],
  prolactin: ['prolactin', 'prolaktyna', 'prl'],
};

/**
 * Around a name, laboratories also print what was tested, and a code for it: "Estradiol (ICD-9: K99)". The
 * letter O of a code is read as a zero.
 */
const CODE = /,? *[([]?icd-?9:? *[a-z0]\d\d[)\]]?$/i;
const BESIDE_NAME =
  /^(?:(?:serum|plasma|total) )+|(?:,? (?:level|total|calkowity)| \(e2\)|,? *[([]?\b[a-z0]\d\d\b[)\]]?)+$/g;

const findKnownAnalyte = (name: string) => {
  const plain = foldText(name).replace(BESIDE_NAME, '');
  return Object.keys(ANALYTE_ALIASES).find((analyte) => ANALYTE_ALIASES[analyte].includes(plain));
};

/**
 * A name, a number and its unit. Between number and unit there may be a mark for a low or high level; behind the
 * unit stands the laboratory's usual range. The second half of "05/2024" isn't a unit.
 */
const RESULT_LINE = new RegExp(
  [
    /^(?<name>.+?):? +(?<value>(?:[<>≤≥]=? *)?-?\d[\d.,]*)/,
    /(?: *[([]?(?:HH?|LL?|N|W|[*↑↓]+)[)\]]?(?= |$))?/,
    / *(?<unit>(?!\/\d)[A-Za-z%/][\w%/.-]*)?(?: .*)?$/,
  ]
    .map(({ source }) => source)
    .join(''),
);

/** Where the level itself wasn't read, the laboratory's usual range would pass for it. */
const RANGE = /(?<=[ ([])-?\d[\d.,]* *[-–—] *\d[\d.,]*/g;

/** Personal numbers are written as a name and a number, too, and must not end up among the results. */
const PERSONAL_NAME =
  /\b(?:pesel|nip|regon|dow[oó]d|paszport|passport|nhs|ssn|mrn|id|tel|telefon|phone|mobile|fax|faks|ul|nr|numer|no|number|kod|code|wiek|age)\b/i;
const isPersonal = (name: string, value: string) =>
  PERSONAL_NAME.test(name) || !/\p{L}/u.test(name) || /\d{7}/.test(`${name} ${value}`);

/**
 * Words beside the date of the draw. A slip also has dates of the order and of its print. "Pobrano z portalu" says
 * when the slip was downloaded, and "last dose taken" isn't about the draw either.
 */
const DRAW_WORDS = /pobran(?!\w* ze? )|collect|drawn|(?<!dose )taken|sample date/;
/**
 * A second colon belongs to another date: "Miejsce pobrania: Lipowa Data wydania: 09.03.2024". A date that can't be
 * read, such as "5-Mar-24", matches by its first number, so that no other date is taken for the draw's.
 */
const DATE_BESIDE = /[^\d:]*:?[^\d:]*(?:\d+(?::\d+)+(?!\d)\D*)?\d+(?![\d:])(?:[-/.]\d+[-/.]\d+)?/;
const DRAW_DATES = new RegExp(`(?:${DRAW_WORDS.source})${DATE_BESIDE.source}`, 'gi');

const YEAR_FIRST = /\b(?<year>\d{4})[-/.](?<month>\d{2})[-/.](?<day>\d{2})\b/;
const DAY_FIRST = /\b(?<day>\d{2})[-/.](?<month>\d{2})[-/.](?<year>\d{4})\b/;
const MONTH_FIRST = /\b(?<month>\d{2})\/(?<day>\d{2})\/(?<year>\d{4})\b/;

/** "05 Mar 2024" on British slips, "Mar 5, 2024" on American ones. */
const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ');
const MONTH = `(${MONTHS.join('|')})[a-z]*`;
const NAMED_MONTH = new RegExp(`\\b(\\d{1,2})[ -]${MONTH}[ -](\\d{4})\\b`, 'gi');
const NAMED_MONTH_FIRST = new RegExp(`\\b${MONTH}\\.? (\\d{1,2}),? ?(\\d{4})\\b`, 'gi');

const withPlainDates = (line: string) =>
  line
    .replace(NAMED_MONTH_FIRST, '$2 $1 $3')
    .replace(NAMED_MONTH, (_, day: string, month: string, year: string) => {
      const number = String(MONTHS.indexOf(month.toLowerCase()) + 1);
      return [year, number.padStart(2, '0'), day.padStart(2, '0')].join('-');
    });

const withoutDate = (line: string) =>
  line.replace(YEAR_FIRST, '').replace(DAY_FIRST, '').replace(/ +/g, ' ').trim();

/** A misread year would be saved as it is, and no backup with such a day can be restored. */
const isPossibleDay = (date: string) => {
  const day = epochDayFromIsoDate(date);
  return isValidEpochDay(day) && isoDateOfEpochDay(day) === date;
};

const readDate = (line: string, pattern: RegExp): string | undefined => {
  const { year, month, day } = pattern.exec(line)?.groups ?? {};
  const date = `${year}-${month}-${day}`;
  return isPossibleDay(date) ? date : undefined;
};

/** A slip may also show the date of birth, and reading a picture may separate that date from its words. */
const isLongAgo = (date: string) => epochDayFromIsoDate(date)! < monthsBefore(todayEpochDay(), 120);

/** A date with only one reading, even the date of birth, tells in which order the slip writes all dates. */
const makeDateFinder = (words: readonly string[]) => {
  const has = (pattern: RegExp, other: RegExp) =>
    words.some((word) => readDate(word, pattern) && !readDate(word, other));
  const [writesDayFirst, writesMonthFirst] = [
    has(DAY_FIRST, MONTH_FIRST),
    has(MONTH_FIRST, DAY_FIRST),
  ];
  const isAmerican = writesMonthFirst && !writesDayFirst;

  return (line: string) => {
    const sure = readDate(line, YEAR_FIRST);
    const [dayFirst, monthFirst] = [readDate(line, DAY_FIRST), readDate(line, MONTH_FIRST)];
    const date = sure ?? (isAmerican ? monthFirst : dayFirst) ?? dayFirst ?? monthFirst;
    const isUnclear = !sure && writesDayFirst === writesMonthFirst && dayFirst !== monthFirst;
    return date === undefined || isLongAgo(date) ? undefined : { date, isUnclear };
  };
};

/** 1,070 is a little more than one, or a thousand: only the person can tell. */
const MAYBE_THOUSANDS = /^[1-9]\d{0,2}[.,]\d{3}$/;

/** The most digits that a level has without decimals. In units with 0, levels are so small that they have decimals. */
const WHOLE_DIGITS: Readonly<Record<string, number>> = {
  'nmol/l': 0,
  'ng/ml': 0,
  'ug/l': 0,
  'pg/ml': 3,
};

/** Reading a picture may lose commas: "7,1 nmol/l (8,6 - 29,0)" becomes 71, often with 86 - 290. */
const mayLackComma = (number: string, unit: string, line: string) =>
  !/[.,]/.test(number) &&
  (number.length > (WHOLE_DIGITS[unit.toLowerCase()] ?? Infinity) || /\d[.,]\d/.test(line));

/**
 * The units of the known hormones. "µIU/ml" may be read as "HIU/ml", and would get a trend of its own, or as "mIU/ml",
 * which is a thousand times more.
 */
const USUAL_UNIT = /^(?:pg\/ml|[nu]g\/[dm]?l|[pn]mol\/l|mi?u\/l|ui?u\/ml)$/i;

/** The lines of a table and the edge of the paper are read as bars or quotation marks. */
const NO_WRITING = /^[^\p{L}\p{N}]+|\|/gu;

/** Undefined for what is no result: levels have no sign. */
export const parseSlipNumber = (text: string): number | undefined => {
  const value = /^\d+(?:[.,]\d+)?$/.test(text) ? Number(text.replace(',', '.')) : Infinity;
  return value <= Number.MAX_SAFE_INTEGER ? value : undefined;
};

export const parseSlipText = (text: string): ParsedSlipRow[] => {
  const lines = text
    .split('\n')
    .map((line) => withPlainDates(line.replace(NO_WRITING, ' ').trim().replace(/\s+/g, ' ')))
    .filter(Boolean);
  const words = lines.join(' ').split(' ');
  const findDate = makeDateFinder(words);
  const ofDraw = lines.flatMap((line) => line.match(DRAW_DATES) ?? []);
  // Where the date of the draw can't be read, no other date of the slip takes its place.
  const dates = (ofDraw.length > 0 ? ofDraw : words).flatMap((part) => findDate(part) ?? []);
  // If there are several dates, only the person can tell which one is right.
  const isSure = new Set(dates.map(({ date }) => date)).size === 1;
  const slipDate = isSure ? dates[0] : { date: '', isUnclear: false };

  return lines.flatMap((line): ParsedSlipRow[] => {
    const printed = withoutDate(line);
    const result = RESULT_LINE.exec(printed.replace(RANGE, ''))?.groups;
    const { name: named = '', value = '', unit: read = '' } = result ?? {};
    const name = named.replace(CODE, '');
    // The capital I of "mIU/l" is read as a small l, and its small l as an I, a one, or a bar, which is gone by now.
    const unit = read
      .replace(/li?u\//i, 'IU/')
      .replace(/(?<=u\/)[i1]?$/i, 'l')
      // The µ of "µIU/ml" is read as a p.
      .replace(/^pu?(?=iu\/ml$)/i, 'u');
    if (!value || isPersonal(name, value)) return [];
    const known = findKnownAnalyte(name);
    const number = value.replace(/^[<>≤≥]=? */, '');
    const level = parseSlipNumber(number) ?? null;
    if (level === null && !known) return [];
    // If the slip has a date of the draw, a date in the result's line belongs to an earlier result.
    const { date, isUnclear } = (ofDraw.length === 0 && findDate(line)) || slipDate;
    return [
      {
        analyte: known ?? name.toLowerCase(),
        value: level,
        printedValue: value,
        unit,
        date,
        isDoubtful:
          !known ||
          !USUAL_UNIT.test(unit) ||
          level === null ||
          number !== value ||
          MAYBE_THOUSANDS.test(number) ||
          mayLackComma(number, unit, printed),
        isDateUnclear: isUnclear,
      },
    ];
  });
};
