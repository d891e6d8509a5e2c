/** The results of a slip while the person looks them over, before they are saved. */
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import { toCanonicalLabUnit, unitKey } from '#lib/data/health/labUnits.ts';
import { analyteKey } from '#lib/data/rules/analyteKey.ts';
import { epochDayFromIsoDate, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatPlainNumber, hasTwoReadings } from '#lib/kit/format/numbers.ts';
import { analyteLabel } from '#lib/messages/vocabularyNames.ts';
import { parseSlipNumber, type ParsedSlipRow } from './parseSlipText.ts';

export interface SlipRow {
  /** It will be saved. */
  isIncluded: boolean;
  analyte: string;
  value: string;
  unit: string;
  /** "YYYY-MM-DD", or empty. */
  date: string;
  note: string;
  readonly isDoubtful: boolean;
  readonly isDateUnclear: boolean;
  /** The date came from another row, for which the person chose it. */
  readonly isDateShared?: boolean;
  /** The journal has it already. */
  readonly isDuplicate: boolean;
}

type Level = Pick<LabResult, 'epochDay' | 'analyte' | 'value' | 'unit'>;

/** The same for one level in two units: a slip may print both. */
const levelKey = ({ epochDay, analyte, value, unit }: Level) => {
  const name = analyteKey(analyte);
  const canonical = toCanonicalLabUnit(name, value, unit);
  return [epochDay, name, canonical.value.toFixed(6), unitKey(canonical.unit)].join('|');
};

export const toSlipRows = (
  parsed: readonly ParsedSlipRow[],
  stored: readonly Level[],
): SlipRow[] => {
  const known = new Set(stored.map(levelKey));
  return parsed.map(({ value, printedValue, ...row }) => {
    const epochDay = epochDayFromIsoDate(row.date);
    const isDuplicate =
      epochDay !== undefined && value !== null && known.has(levelKey({ ...row, value, epochDay }));
    return {
      ...row,
      analyte: analyteLabel(row.analyte),
      value: value === null ? printedValue : formatPlainNumber(value),
      // The journal keeps plain numbers only.
      note: value !== null && /^[<>≤≥]/.test(printedValue) ? printedValue : '',
      isDuplicate,
      isIncluded: !isDuplicate && !row.isDoubtful && !row.isDateUnclear,
    };
  });
};

/**
 * Most slips are of one draw. So the date that the person chooses for a row also counts for the rows that had no
 * date, or the same unclear one. If the person corrects the date, these rows follow.
 */
export const chooseSlipDate = (
  rows: readonly SlipRow[],
  index: number,
  date: string,
): SlipRow[] => {
  const chosen = rows[index];
  const goesAlong = (row: SlipRow) =>
    row.date === chosen.date &&
    (!row.date || row.isDateUnclear || (row.isDateShared && !chosen.isDateShared));
  return rows.map((row) => {
    if (row !== chosen && !goesAlong(row)) return row;
    const wasHeldBack = row.isDateUnclear && !row.isDoubtful && !row.isDuplicate;
    return {
      ...row,
      date,
      isDateUnclear: false,
      isDateShared: row !== chosen,
      isIncluded: row.isIncluded || wasHeldBack,
    };
  });
};

export type SlipProblem =
  'noneIncluded' | 'missingAnalyte' | 'invalidValue' | 'unclearValue' | 'missingDate';

const problemOf = ({ analyte, value, date }: SlipRow): SlipProblem | undefined => {
  if (!analyte.trim()) return 'missingAnalyte';
  if (parseSlipNumber(value.trim()) === undefined) return 'invalidValue';
  if (hasTwoReadings(value)) return 'unclearValue';
  return date ? undefined : 'missingDate';
};

/** Why the rows can't be saved yet: the first of them decides that has a problem. */
export const findSlipProblem = (rows: readonly SlipRow[]): SlipProblem | undefined => {
  const included = rows.filter(({ isIncluded }) => isIncluded);
  return included.length > 0 ? included.map(problemOf).find(Boolean) : 'noneIncluded';
};

/** Leaves out the rows that were saved while the form was away. */
export const leaveOutSaved = (rows: readonly SlipRow[], stored: readonly Level[]): SlipRow[] => {
  const known = new Set(stored.map(levelKey));
  return rows.map((row) => {
    const isSaved =
      !row.isDuplicate && !problemOf(row) && known.has(levelKey(resultFromSlipRow(row)));
    return isSaved ? { ...row, isDuplicate: true, isIncluded: false } : row;
  });
};

/** For a row without a problem. */
export const resultFromSlipRow = ({ analyte, value, unit, date, note }: SlipRow) => ({
  epochDay: epochDayFromIsoDate(date) as EpochDay,
  analyte: analyteKey(analyte),
  value: parseSlipNumber(value.trim())!,
  unit,
  note,
});
