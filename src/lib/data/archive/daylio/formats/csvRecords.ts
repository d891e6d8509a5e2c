/** Takes the text of a CSV file apart. */
import { assertWithinLimit, IMPORT_LIMITS } from './importLimits.ts';

export class DaylioCsvError extends Error {
  override readonly name = 'DaylioCsvError';

  constructor(problem: string) {
    super(`Daylio CSV ${problem}`);
  }
}

/** Records without any text are left out, such as blank lines. */
export const parseCsv = (text: string): string[][] => {
  assertWithinLimit('characters of a CSV', text.length, IMPORT_LIMITS.csvFileBytes);
  const records: string[][] = [];
  let fields: string[] = [];
  let at = 0;
  // Behind a comma stands another field, even where the text ends.
  while (at < text.length || fields.length > 0) {
    // Either reader gives the position right behind the field: a comma, a line break or the end of
    // the text. What stands there decides whether the record goes on.
    const { value, end } = text[at] === '"' ? readQuoted(text, at) : readPlain(text, at);
    assertWithinLimit('characters of a CSV field', value.length, IMPORT_LIMITS.fieldChars);
    fields.push(value);
    assertWithinLimit('CSV columns', fields.length, IMPORT_LIMITS.csvColumns);
    // For "a," this steps to 2, the end of the text, yet the pending field keeps the loop going:
    // an empty one is read there and the record is ["a", ""].
    at = end + (text.startsWith('\r\n', end) ? 2 : 1);
    if (text[end] === ',') continue;

    // Drops rows of nothing but commas, too; they don't count towards the row limit.
    if (fields.some((field) => field !== '')) records.push(fields);
    assertWithinLimit('CSV rows', records.length, IMPORT_LIMITS.csvRows);
    fields = [];
  }
  return records;
};

const readPlain = (text: string, start: number) => {
  const special = /[",\r\n]/g;
  // With the g flag, exec searches from here on, so the index found counts from the beginning of
  // the text.
  special.lastIndex = start;
  const end = special.exec(text)?.index ?? text.length;
  if (text[end] === '"') throw new DaylioCsvError('has a quote inside an unquoted field');
  return { value: text.slice(start, end), end };
};

const readQuoted = (text: string, start: number) => {
  let end = start + 1;
  for (;;) {
    // A missing quote gives -1 and so 0. In "a""b" the search stops behind the quote at 2, skips
    // its twin at 3, and ends at 6, behind the last one.
    end = text.indexOf('"', end) + 1;
    if (end === 0) throw new DaylioCsvError('has an unclosed quoted field');
    // Two quotes stand for one.
    if (text[end] !== '"') break;
    end += 1;
  }
  if (end < text.length && !',\r\n'.includes(text[end])) {
    throw new DaylioCsvError('has text after a closing quoted field');
  }
  return { value: text.slice(start + 1, end - 1).replaceAll('""', '"'), end };
};
