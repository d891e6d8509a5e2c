/** The results of a slip while the person looks them over, before they are saved. */
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import { toCanonicalLabUnit } from '#lib/data/health/labUnits.ts';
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
  /** The journal has it already. */
  readonly isDuplicate: boolean;
}

type Level = Pick<LabResult, 'epochDay' | 'analyte' | 'value' | 'unit'>;

/** The same for one level in two units: a slip may print both. */
const levelKey = ({ epochDay, analyte, value, unit }: Level) => {
  const name = analyteKey(analyte).trim().toLowerCase();
  const canonical = toCanonicalLabUnit(name, value, unit);
  return [epochDay, name, canonical.value.toFixed(6), canonical.unit].join('|');
};

export const toSlipRows = (
  parsed: readonly ParsedSlipRow[],
  stored: readonly Level[],
): SlipRow[] => {
  const known = new Set(stored.map(levelKey));
  return parsed.map(({ value, ...row }) => {
    const epochDay = epochDayFromIsoDate(row.date);
    const isDuplicate = epochDay !== undefined && known.has(levelKey({ ...row, value, epochDay }));
    return {
      ...row,
      analyte: analyteLabel(row.analyte),
      value: formatPlainNumber(value),
      note: '',
      isDuplicate,
      isIncluded: !isDuplicate,
    };
  });
};

export type SlipProblem = 'missingAnalyte' | 'invalidValue' | 'unclearValue' | 'missingDate';

const problemOf = ({ analyte, value, date }: SlipRow): SlipProblem | undefined => {
  if (!analyte.trim()) return 'missingAnalyte';
  if (parseSlipNumber(value.trim()) === undefined) return 'invalidValue';
  if (hasTwoReadings(value)) return 'unclearValue';
  return date ? undefined : 'missingDate';
};

/** Why the rows can't be saved yet: the first of them decides that has a problem. */
export const findSlipProblem = (rows: readonly SlipRow[]): SlipProblem | undefined =>
  rows
    .filter(({ isIncluded }) => isIncluded)
    .map(problemOf)
    .find(Boolean);

/** For a row without a problem. */
export const resultFromSlipRow = ({ analyte, value, unit, date, note }: SlipRow) => ({
  epochDay: epochDayFromIsoDate(date) as EpochDay,
  analyte: analyteKey(analyte).trim().toLowerCase(),
  value: parseSlipNumber(value.trim())!,
  unit,
  note,
});
