/*
 * Pins down how typed numbers are read and how numbers, dates and spans are worded in English and
 * Polish. Apart from the first test, each one gets its functions from `speaking`, which sets the
 * locale, loads the modules afresh and merges their exports into one object. The locale and the
 * time zone are global stubs, taken away again after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { epochDayOfYmd, timestampOfDayAndTime } from '#lib/data/rules/epochDay.ts';
import { parseDecimal } from './numbers.ts';

const day = (year: number, month: number, date: number) => epochDayOfYmd(year, month, date)!;

/** The modules as the build of that language has them. */
const speaking = async (locale: 'en' | 'pl') => {
  // The order matters: the locale is set and the module cache emptied before the imports run.
  // `spans.ts` copies its counting functions out of `kitMessages` as it loads, so without the
  // reset a second call would get the first language's functions back.
  vi.stubGlobal('LOCALE', locale);
  vi.resetModules();
  return {
    ...(await import('./days.ts')),
    ...(await import('./numbers.ts')),
    ...(await import('./spans.ts')),
    ...(await import('#lib/kit/texts/kitMessages.ts')).kitMessages,
  };
};

afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

test('a typed number may have a point or a comma, and nothing else', () => {
  const typed: [number | string | null, number][] = [
    ['12,5', 12.5],
    ['12.5', 12.5],
    [' -0.5 ', -0.5],
    [',5', 0.5],
    ['5.', 5],
    ['+3', 3],
    ['9007199254740991', Number.MAX_SAFE_INTEGER],
    [7, 7],
  ];
  // The input goes along as the message, so a failing row names itself.
  for (const [text, value] of typed) expect(parseDecimal(text), `${text}`).toBe(value);

  // The last three fail in different ways. 9007199254740993 matches the pattern but lies above
  // `MAX_SAFE_INTEGER`; `Infinity` is already a number, skips the pattern and is stopped by the
  // same limit; `null` becomes an empty text, which the pattern refuses.
  const refused = ['1,2,3', '1e3', '1 000', 'abc', '', '.', '9007199254740993', Infinity, null];
  for (const text of refused) expect(parseDecimal(text), `${text}`).toBeNaN();
});

test('what can be thousands or decimals is never guessed', async () => {
  const read = (locale: 'en' | 'pl', ...typed: string[]) =>
    speaking(locale).then(({ parseDecimal: parse }) => typed.map(parse));
  // In English a comma before exactly three digits may group thousands, so "1,500" gives NaN.
  // "0,125" starts with a zero and "1,50" has two digits after the comma, so both can only be
  // decimals.
  expect(await read('en', '1,500', '-12,345', '1.500', '0,125', '1,50')).toEqual([
    NaN,
    NaN,
    1.5,
    0.125,
    1.5,
  ]);
  // The roles are swapped in Polish: here the point is the doubtful sign.
  expect(await read('pl', '1.500', '1,500', '0.125')).toEqual([NaN, 1.5, 0.125]);
});

test('dates, times and numbers follow the language', async () => {
  const en = await speaking('en');
  expect(en.formatDayShort(day(2026, 3, 5))).toBe('5 Mar 2026');
  expect(en.formatWeekdayAndDay(day(2026, 3, 5))).toEqual({ weekday: 'Thu', day: '5' });
  expect(en.formatMonthYearLong(2026, 0)).toBe('January 2026');
  expect(en.formatClockTime(timestampOfDayAndTime(day(2026, 3, 5), '21:05'))).toBe('21:05');
  expect([en.formatNumber(1234.5), en.formatPlainNumber(1234.5), en.formatFixed(1234, 2)]).toEqual([
    '1,234.5',
    '1234.5',
    '1234.00',
  ]);

  const pl = await speaking('pl');
  expect(pl.formatDayShort(day(2026, 3, 5))).toBe('5 mar 2026');
  // `inflectMay` turns "maj" into "maja" only after a digit and a space, so the month without a
  // day, further down, stays "maj 2026".
  expect(pl.formatDayShort(day(2026, 5, 5))).toBe('5 maja 2026');
  expect(pl.formatDayFull(day(2026, 5, 5))).toBe('5 maja 2026');
  expect(pl.formatDateAndTime(timestampOfDayAndTime(day(2026, 5, 5), '20:00'))).toBe(
    '5 maja 2026, 20:00',
  );
  expect(pl.formatMonthYearShort(day(2026, 5, 5))).toBe('maj 2026');
  // Made from the full date "5 października 2026" with the leading day cut off, which keeps the
  // inflected month.
  expect(pl.formatMonthYearInSentence(day(2026, 10, 5))).toBe('października 2026');
  expect(pl.formatWeekdayAndDay(day(2026, 3, 5))).toEqual({ weekday: 'czw', day: '5' });
  expect(pl.formatMonthName(2026, 0)).toBe('styczeń');
  expect(pl.formatFixed(1234, 2)).toBe('1234,00');
});

test('the year shows where the days need it', async () => {
  const { formatDayLong, formatDayRange } = await speaking('en');
  const newYear = day(2026, 1, 1);
  // The calendar year counts, not the distance: 364 days apart within 2026 needs no year, while
  // the single day back to 31 December 2025 does.
  expect(formatDayLong(newYear, day(2026, 12, 31))).not.toContain('2026');
  expect(formatDayLong(newYear - 1, newYear)).toContain('2025');
  expect(formatDayRange(newYear, newYear + 2)).toEqual({ from: '1 Jan', to: '3 Jan' });
  // Both ends get the year as soon as the range crosses into another one.
  expect(formatDayRange(newYear - 4, newYear)).toEqual({ from: '28 Dec 2025', to: '1 Jan 2026' });
});

test('a moment is shown in the zone that the device is in now', async () => {
  const { formatClockTime, formatClockTimeOn } = await speaking('en');
  vi.useFakeTimers({ toFake: ['Date'] });
  vi.stubEnv('TZ', 'Europe/Warsaw');
  // Timestamp 0 is midnight UTC on 1 January 1970, which is 1:00 in Warsaw and 9:00 in Tokyo. It
  // falls on epoch day 0 in both.
  expect(formatClockTime(0)).toBe('1:00');
  // Written on another day than it tells of, an entry has no time.
  expect([-1, 0, 1].map((day) => formatClockTimeOn(day, 0))).toEqual([
    undefined,
    '1:00',
    undefined,
  ]);
  // The modules aren't loaded again here. The zone signature in the cache key has to change, or
  // the formatter made for Warsaw would answer.
  vi.stubEnv('TZ', 'Asia/Tokyo');
  expect(formatClockTime(0)).toBe('9:00');
  vi.useRealTimers();
});

test('a past day is told as somebody remembers it', async () => {
  const today = day(2026, 3, 1);
  // The values sit on the borders between units. 13 is the last to be told in days, and 14 gives
  // floor(14 / 7) = 2 weeks. 27 days back is 2 February, still 3 weeks, but 28 is 1 February and
  // so a whole month.
  const days = [0, 1, 5, 13, 14, 22, 27, 28, 59, 330, 365, 2 * 365, 22 * 366];
  const en = await speaking('en');
  expect(days.map((ago) => en.formatLongAgo(today - ago, today))).toEqual([
    ...['today', 'yesterday', '5 days ago', '13 days ago', '2 weeks ago', '3 weeks ago'],
    ...['3 weeks ago', '1 month ago', '2 months ago', '10 months ago'],
    ...['1 year ago', '2 years ago', '22 years ago'],
  ]);
  const pl = await speaking('pl');
  expect(days.map((ago) => pl.formatLongAgo(today - ago, today))).toEqual([
    ...['dzisiaj', 'wczoraj', '5 dni temu', '13 dni temu', '2 tygodnie temu'],
    ...['3 tygodnie temu', '3 tygodnie temu', '1 miesiąc temu', '2 miesiące temu'],
    ...['10 miesięcy temu', '1 rok temu', '2 lata temu', '22 lata temu'],
  ]);
});

test('the days next to today have names of their own', async () => {
  const today = day(2026, 3, 1);
  // 400 days on is 5 April 2027, which is 1 year, 1 month and 4 days; the third unit is dropped.
  const days = [-40, -2, -1, 0, 1, 2, 400];
  const en = await speaking('en');
  expect(days.map((away) => en.formatRelativeDay(today + away, today))).toEqual([
    ...['1 month ago', '2 days ago', 'yesterday', 'today', 'tomorrow', 'in 2 days'],
    'in 1 year 1 month',
  ]);
  const pl = await speaking('pl');
  expect(days.slice(1, -1).map((away) => pl.formatRelativeDay(today + away, today))).toEqual([
    ...['2 dni temu', 'wczoraj', 'dzisiaj', 'jutro', 'za 2 dni'],
  ]);
});

test('a span is told in its one or two largest units', async () => {
  const { formatDaysApart, formatSpanParts, countDays, countYears, countMonths, countPhotos } =
    await speaking('en');
  const from = day(2026, 1, 1);
  expect(formatDaysApart(from, from)).toBe('Same day');
  // The later day comes first here, so the order of the arguments doesn't matter. The 14 days left
  // over are not told.
  expect(formatDaysApart(day(2026, 3, 15), from)).toBe('2 months apart');
  expect(formatDaysApart(from, from + 2)).toBe('2 days apart');
  // Days are left out beside a year, even with no months between them.
  expect(formatSpanParts({ years: 1, months: 0, days: 20 })).toBe('1 year');
  expect(formatSpanParts({ years: 0, months: 0, days: 0 })).toBe('0 days');
  expect([countDays(1200), countYears(1), countMonths(2), countPhotos(1)]).toEqual([
    '1200 days',
    '1 year',
    '2 months',
    '1 photo',
  ]);

  const pl = await speaking('pl');
  // Polish has one form for 1, another for numbers ending in 2 to 4 except 12 to 14, and a third
  // for the other whole numbers. Hence 22 goes with 2, but 12 with 5; a fraction such as 1.5 has
  // its own rule.
  expect([1, 2, 5].map(pl.countDays)).toEqual(['1 dzień', '2 dni', '5 dni']);
  expect([1, 3, 12].map(pl.countMonths)).toEqual(['1 miesiąc', '3 miesiące', '12 miesięcy']);
  expect([1, 22, 25].map(pl.countYears)).toEqual(['1 rok', '22 lata', '25 lat']);
  expect([1, 22, 5, 1.5].map(pl.countPhotos)).toEqual([
    '1 zdjęcie',
    '22 zdjęcia',
    '5 zdjęć',
    '1.5 zdjęcia',
  ]);
});
