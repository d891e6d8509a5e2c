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
  /** Null where the analyte is known, but what stands beside it is no level. */
  readonly value: number | null;
  /** As it stands on the slip: a level too low to be measured is "<0,05". */
  readonly printedValue: string;
  readonly unit: string;
  /** "YYYY-MM-DD", or empty. */
  readonly date: string;
  /** The name or the unit is none that is known, or the number may be another. */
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
 * A name, a number and its unit, with maybe a mark between them that the level is low or high; what
 * follows is the range that the laboratory calls usual. The rest of "05/2024" is no unit.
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

/** Other things are written as a name and a number, too, and some of them are nobody's business. */
const PERSONAL_NAME =
  /\b(?:pesel|nip|regon|dow[oó]d|paszport|passport|nhs|ssn|mrn|id|tel|telefon|phone|mobile|fax|faks|ul|nr|numer|no|number|kod|code|wiek|age)\b/i;
const isPersonal = (name: string, value: string) =>
  PERSONAL_NAME.test(name) || !/\p{L}/u.test(name) || /\d{7}/.test(`${name} ${value}`);

/**
 * A slip also tells when the test was ordered, and when it was printed itself. "Pobrano z portalu" says when
 * it was downloaded, and "last dose taken" is no draw either.
 */
const DRAW_WORDS = /pobran(?!\w* ze? )|collect|drawn|(?<!dose )taken|sample date/;
/**
 * A second colon belongs to another date: "Miejsce pobrania: Lipowa Data wydania: 09.03.2024". Of one that
 * can't be read, "5-Mar-24", the first number is enough to know of it.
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

/** A slip also says when the person was born, and reading a picture may tear a date from the words beside it. */
const isLongAgo = (date: string) => epochDayFromIsoDate(date)! < monthsBefore(todayEpochDay(), 120);

/** A date that can be read in one way only, be it that of birth, tells how the slip writes them all. */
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

/** How many digits a level has without decimals. In most of these units it is so small that it has some. */
const WHOLE_DIGITS: Readonly<Record<string, number>> = {
  'nmol/l': 0,
  'ng/ml': 0,
  'ug/l': 0,
  'pg/ml': 3,
};

/** Pictures lose commas: "7,1 nmol/l (8,6 - 29,0)" becomes 71, and the range often loses its own, too. */
const mayLackComma = (number: string, unit: string, line: string) =>
  !/[.,]/.test(number) &&
  (number.length > (WHOLE_DIGITS[unit.toLowerCase()] ?? Infinity) || /\d[.,]\d/.test(line));

/** Of the hormones that are known. "µIU/ml" is read as "HIU/ml", and each misreading would get its own trend. */
const USUAL_UNIT = /^(?:pg\/ml|[nu]g\/[dm]?l|[pn]mol\/l|[mu]?i?u\/m?l)$/i;

/** The lines of a table are read as bars, and so is the edge of the paper, or as a quotation mark. */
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
  // Where the day of the draw can't be read, any other of the slip would be wrong.
  const dates = (ofDraw.length > 0 ? ofDraw : words).flatMap((part) => findDate(part) ?? []);
  // Which of several it was, only the person can tell.
  const isSure = new Set(dates.map(({ date }) => date)).size === 1;
  const slipDate = isSure ? dates[0] : { date: '', isUnclear: false };

  return lines.flatMap((line): ParsedSlipRow[] => {
    const printed = withoutDate(line);
    const { name: named = '', value = '', unit = '' } = RESULT_LINE.exec(printed)?.groups ?? {};
    const name = named.replace(CODE, '');
    if (!value || isPersonal(name, value)) return [];
    const known = findKnownAnalyte(name);
    const number = value.replace(/^[<>≤≥]=? */, '');
    const level = parseSlipNumber(number) ?? null;
    if (level === null && !known) return [];
    // Beside the day of the draw, a date in the line is that of an earlier result.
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
