/** Lab results. When one is saved, its place in the rhythm of the doses is worked out and kept. */
import { normalizeUnit } from '../../health/labUnits.ts';
import { startOfDayTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import {
  lastDayOnOrBefore,
  makeUuidTable,
  price,
  type JournalDatabase,
} from '../../tables/areaTable.ts';
import { isNonNegativeAmount } from '../../tables/validation.ts';
import { readAwaitedDoses, type DoseReader } from './awaitedDoses.ts';
import {
  hormoneOfAnalyte,
  LAB_TIMING_COLUMNS,
  labReferenceTimestamp,
  labTimingColumns,
  labTimingOfDose,
  labTimingOfRow,
  pickDoseForAnalyte,
  type LabTiming,
} from './labTiming.ts';
import { drugAttributionSpans } from '../doses/regimenEpisode.ts';
import { NO_COST, type Cost } from '../../rules/cost.ts';
import type { RegimenArea } from '../doses/regimen.ts';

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
  readonly timing: LabTiming | null;
  readonly cost: Cost;
}

type LabResultUpsert = Pick<LabResult, 'epochDay' | 'analyte' | 'value'> &
  Partial<Omit<LabResult, 'timing' | 'cost'>> & { readonly cost?: Partial<Cost> | null };

const DEFAULT_ANALYTES = ['testosterone', 'estradiol', 'prolactin'];

export const makeLabsArea = (
  db: JournalDatabase,
  regimen: Pick<RegimenArea, 'getEpisodes'>,
  doses: DoseReader,
) => {
  const table = makeUuidTable<Omit<LabResult, 'id'>>(db, {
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
    guard({ value }) {
      if (isNonNegativeAmount(value)) return;
      throw new RangeError(
        'lab value must be finite, not negative and at most Number.MAX_SAFE_INTEGER',
      );
    },
  });

  const readUsedAnalytes = async () => {
    const rows = await db.query<{ analyte: string }>('SELECT DISTINCT analyte FROM lab_result');
    return rows.map(({ analyte }) => analyte).sort((a, b) => a.localeCompare(b));
  };

  const getResults = (analyte: string): Promise<LabResult[]> =>
    table.read('WHERE analyte = ? ORDER BY epoch_day, id', [analyte]);

  const getResultById = async (id: string): Promise<LabResult | null> =>
    (await table.read('WHERE uuid = ?', [id]))[0] ?? null;

  /** The latest dose before the draw that was of the analyte's hormone, or can only have been. */
  const findDose = async (draw: Pick<LabResult, 'epochDay' | 'drawTime' | 'analyte'>) => {
    const hormone = hormoneOfAnalyte(draw.analyte);
    if (!hormone) return null;
    const until = labReferenceTimestamp(draw);
    const [names, episodes] = await Promise.all([
      db.query<{ drug: string }>(
        `SELECT DISTINCT drug FROM dose_event
         WHERE timestamp <= ? AND status <> 'skipped' AND drug <> ''`,
        [until],
      ),
      regimen.getEpisodes(),
    ]);
    const drugs = names
      .map(({ drug }) => drug)
      .filter((drug) => hormoneOfAnalyte(drug) === hormone);
    const spans = drugAttributionSpans(episodes, 0, draw.epochDay)
      .filter(({ ambiguous }) => !ambiguous)
      .filter(({ drug }) => drug === null || hormoneOfAnalyte(drug) === hormone)
      .map(({ fromEpochDay, toEpochDay }) => [
        startOfDayTimestamp(fromEpochDay),
        startOfDayTimestamp(toEpochDay + 1),
      ]);
    const latest = await db.query<{ timestamp: number; route: string; drug: string | null }>(
      `SELECT timestamp, route, drug FROM dose_event d
       WHERE timestamp <= ? AND status <> 'skipped' AND (
         drug IN (SELECT value FROM json_each(?))
         OR coalesce(drug, '') = '' AND EXISTS (
           SELECT 1 FROM json_each(?) span
           WHERE d.timestamp >= span.value ->> 0 AND d.timestamp < span.value ->> 1))
       ORDER BY timestamp DESC, id DESC LIMIT 1`,
      [until, JSON.stringify(drugs), JSON.stringify(spans)],
    );
    const awaited = (await readAwaitedDoses(doses, episodes, draw.epochDay)).filter(
      ({ timestamp }) => timestamp <= until,
    );
    const newestFirst = [...latest, ...awaited].sort((a, b) => b.timestamp - a.timestamp);
    return pickDoseForAnalyte(draw.analyte, newestFirst, episodes);
  };

  return {
    getResults,
    getResultById,
    getUsedAnalytes: readUsedAnalytes,

    async getAnalytes(): Promise<string[]> {
      return [...new Set([...DEFAULT_ANALYTES, ...(await readUsedAnalytes())])];
    },

    async getMostRecentAnalyte(): Promise<string | null> {
      const [row] = await table.read('ORDER BY updated_at DESC, id DESC LIMIT 1');
      return row?.analyte ?? null;
    },

    getResultsInRange: (from: EpochDay, to: EpochDay): Promise<LabResult[]> =>
      table.read('WHERE epoch_day BETWEEN ? AND ? ORDER BY epoch_day, analyte, id', [from, to]),

    getResultsOnDay: (day: EpochDay): Promise<LabResult[]> =>
      table.read('WHERE epoch_day = ? ORDER BY id', [day]),

    getLatestResult: async (): Promise<LabResult | null> =>
      (await table.read('ORDER BY epoch_day DESC, updated_at DESC, id DESC LIMIT 1'))[0] ?? null,

    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'lab_result', day),

    async getSeries(analyte: string): Promise<{ unit: string; results: LabResult[] }[]> {
      const byUnit = Map.groupBy(await getResults(analyte), ({ unit }) => normalizeUnit(unit));
      return [...byUnit].map(([unit, results]) => ({ unit, results }));
    },

    async upsertResult(given: LabResultUpsert): Promise<string> {
      const { unit = '', note = '', provider = '' } = given;
      const result = { ...given, unit, note, provider, drawTime: given.drawTime || null };
      const stored = given.id === undefined ? null : await getResultById(given.id);
      if (given.id !== undefined && !stored) throw new Error(`unknown lab result: ${given.id}`);
      const isSameDraw =
        stored?.epochDay === result.epochDay &&
        stored.drawTime === result.drawTime &&
        stored.analyte === result.analyte;
      // Doses that are logged or corrected later don't change what a stored result says.
      const timing = isSameDraw ? stored.timing : labTimingOfDose(result, await findDose(result));
      return table.upsert({ ...result, timing, cost: { ...NO_COST, ...given.cost } });
    },

    deleteResult: table.delete,
  };
};
