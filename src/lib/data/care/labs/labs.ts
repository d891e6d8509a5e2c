/** Lab results. When one is saved, its place in the rhythm of the doses is worked out and kept. */
import { seriesByUnit } from '../../health/labUnits.ts';
import { analyteKey, analyteName } from '../../rules/analyteKey.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import {
  lastDayOnOrBefore,
  makeUuidTable,
  NOTHING_WRITTEN,
  price,
  type JournalDatabase,
} from '../../tables/areaTable.ts';
import { isNonNegativeAmount } from '../../tables/validation.ts';
import { readDrawTiming, settleOpenTimings } from './drawTiming.ts';
import {
  isOpenTiming,
  LAB_TIMING_COLUMNS,
  labTimingColumns,
  labTimingOfRow,
  type LabTiming,
  type OpenTiming,
} from './labTiming.ts';
import { NO_COST, type Cost } from '../../rules/cost.ts';

/**
 * A result as callers see it. An open timing never shows up in it: read turns that into a null
 * timing with awaitsDose set.
 */
export interface LabResult {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly analyte: string;
  readonly value: number;
  readonly unit: string;
  readonly note: string;
  /** "HH:MM" */
  readonly drawTime: string | null;
  readonly provider: string;
  /**
   * Null has two meanings: the draw can't be timed, or it still waits for a dose. Only awaitsDose
   * tells them apart.
   */
  readonly timing: LabTiming | null;
  /** The last dose that was due isn't logged yet. When it is, the result gets its timing. */
  readonly awaitsDose: boolean;
  readonly cost: Cost;
}

/**
 * What the columns hold. An open timing is stored as a route without a number, so waiting needs no
 * column of its own.
 */
interface StoredResult extends Omit<LabResult, 'id' | 'timing' | 'awaitsDose'> {
  readonly timing: LabTiming | OpenTiming | null;
}

/**
 * Neither timing nor awaitsDose can be given: upsertResult works them out, or keeps what is
 * stored.
 */
type LabResultUpsert = Pick<LabResult, 'epochDay' | 'analyte' | 'value'> &
  Partial<Omit<LabResult, 'timing' | 'awaitsDose' | 'cost'>> & {
    readonly cost?: Partial<Cost> | null;
  };

const DEFAULT_ANALYTES = ['testosterone', 'estradiol', 'prolactin'];

export const makeLabsArea = (db: JournalDatabase) => {
  const table = makeUuidTable<StoredResult>(db, {
    table: 'lab_result',
    columns: {
      epochDay: 'epoch_day',
      analyte: 'analyte',
      value: 'value',
      unit: 'unit',
      note: { names: ['note'], write: (note) => [note], read: ({ note }) => String(note ?? '') },
      drawTime: 'draw_time',
      provider: 'provider',
      timing: { names: LAB_TIMING_COLUMNS, write: labTimingColumns, read: labTimingOfRow },
      cost: price,
    },
    // Refuses NaN, infinite and negative values; zero passes as a value.
    guard({ value }) {
      if (isNonNegativeAmount(value)) return;
      throw new RangeError(
        'lab value must be finite, not negative and at most Number.MAX_SAFE_INTEGER',
      );
    },
  });

  const read = async (...query: Parameters<typeof table.read>): Promise<LabResult[]> =>
    (await table.read(...query)).map(({ timing, ...result }) => {
      const awaitsDose = isOpenTiming(timing);
      return { ...result, timing: awaitsDose ? null : timing, awaitsDose };
    });

  const readStoredNames = async () => {
    const rows = await db.query<{ analyte: string }>('SELECT DISTINCT analyte FROM lab_result');
    return rows.map(({ analyte }) => analyte);
  };

  /** Of several spellings the one with the most capitals: "SHBG" rather than "shbg". */
  const readUsedAnalytes = async () => {
    // The plain sort goes by character codes, where capitals come before small letters. That puts
    // "SHBG" ahead of "shbg", and the first name of each group is the one kept below.
    const names = (await readStoredNames()).map(analyteName).sort();
    const spellings = Map.groupBy(names, analyteKey).values();
    return [...spellings].map(([first]) => first).sort((a, b) => a.localeCompare(b));
  };

  /** Results keep the name under which they were stored. */
  const getResults = async (analyte: string): Promise<LabResult[]> => {
    const key = analyteKey(analyte);
    // Spellings are matched here rather than in SQL, because the key is worked out in code. The
    // query then asks for the exact names as stored. If none match, the list is empty, which
    // SQLite allows, and no row is found.
    const names = (await readStoredNames()).filter((name) => analyteKey(name) === key);
    const places = names.map(() => '?').join(', ');
    return read(`WHERE analyte IN (${places}) ORDER BY epoch_day, id`, names);
  };

  const getResultById = async (id: string): Promise<LabResult | null> =>
    (await read('WHERE uuid = ?', [id]))[0] ?? null;

  return {
    getResults,
    getResultById,
    getUsedAnalytes: readUsedAnalytes,

    async getAnalytes(): Promise<string[]> {
      // A Set keeps the place of the first occurrence, so the defaults lead in their own order and
      // a used one isn't repeated.
      return [...new Set([...DEFAULT_ANALYTES, ...(await readUsedAnalytes())])];
    },

    async getMostRecentAnalyte(): Promise<string | null> {
      // Goes by when a result was saved, not by the day of its draw as getLatestResult does.
      const [row] = await read('ORDER BY updated_at DESC, id DESC LIMIT 1');
      return row ? analyteName(row.analyte) : null;
    },

    getResultsInRange: (from: EpochDay, to: EpochDay): Promise<LabResult[]> =>
      read('WHERE epoch_day BETWEEN ? AND ? ORDER BY epoch_day, analyte, id', [from, to]),

    getResultsOnDay: (day: EpochDay): Promise<LabResult[]> =>
      read('WHERE epoch_day = ? ORDER BY id', [day]),

    getLatestResult: async (): Promise<LabResult | null> =>
      (await read('ORDER BY epoch_day DESC, updated_at DESC, id DESC LIMIT 1'))[0] ?? null,

    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'lab_result', day),

    getSeries: async (analyte: string) => seriesByUnit(await getResults(analyte)),

    async upsertResult(given: LabResultUpsert): Promise<string> {
      const { unit = '', note = '', provider = '' } = given;
      // An emptied time field gives '', which has to become null before the comparison below.
      // Otherwise saving a result without a time again would look like a changed draw. A note,
      // unit or provider that is left out becomes '' even on an update, so callers pass on the
      // stored ones.
      const result = { ...given, unit, note, provider, drawTime: given.drawTime || null };
      const stored = given.id === undefined ? null : await getResultById(given.id);
      if (given.id !== undefined && !stored) throw new Error(`unknown lab result: ${given.id}`);
      // A new result has nothing stored, so the first comparison fails and its timing is read from
      // the doses. A stored null that isn't waiting counts as settled too, and stays null until
      // the day, time or analyte changes.
      const isSettled =
        stored?.epochDay === result.epochDay &&
        stored.drawTime === result.drawTime &&
        analyteKey(stored.analyte) === analyteKey(result.analyte) &&
        !stored.awaitsDose;
      // Doses that are logged or corrected later don't change what a stored result says.
      const timing = isSettled ? stored.timing : await readDrawTiming(db, result);
      // Parts of the cost that aren't given come from NO_COST; a cost of null or undefined spreads
      // to nothing and leaves all of them.
      return table.upsert({ ...result, timing, cost: { ...NO_COST, ...given.cost } });
    },

    deleteResult: table.delete,

    // Callers learn from NOTHING_WRITTEN that no open result got its timing.
    settleOpenTimings: async (): Promise<void | typeof NOTHING_WRITTEN> =>
      (await settleOpenTimings(db)) > 0 ? undefined : NOTHING_WRITTEN,
  };
};
