/** Everything that cost something, from all kinds of records that can have a price. */
import { isAreaHidden } from '../rules/areaVisibility.ts';
import { costFromRow, PRICED_RECORD_CONDITION, type Cost, type CostRow } from '../rules/cost.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import { SELECT_PAID_DAY } from './stock/paidDays.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

const SOURCES = {
  hairRemoval: { table: 'hair_removal_session', day: 'epoch_day', area: 'hairRemovalSessions' },
  appointment: { table: 'appointment', day: 'epoch_day', area: 'appointments' },
  procedure: { table: 'procedure', day: 'surgery_epoch_day', area: 'procedures' },
  lab: { table: 'lab_result', day: 'epoch_day', area: 'labResults' },
  stock: { table: 'medication_stock', day: SELECT_PAID_DAY, area: 'medicationStock' },
} as const;

export type CostSource = keyof typeof SOURCES;

export interface CostRecord {
  readonly source: CostSource;
  readonly id: string;
  /** Null for an appointment that is still waited for. */
  readonly epochDay: EpochDay | null;
  readonly cost: Cost;
}

const pricedRecords = Object.entries(SOURCES)
  .map(
    ([source, { table, day }]) =>
      `SELECT '${source}' AS source, uuid, ${day} AS day, id, cost_amount, cost_currency,
         cost_refunded FROM ${table} WHERE ${PRICED_RECORD_CONDITION}`,
  )
  .join(' UNION ALL ');

export const makeCostsArea = (
  db: JournalDatabase,
  areaStates: Pick<ReturnType<typeof makeAreaStatesArea>, 'getAreaStates'>,
) => ({
  async getCosts(): Promise<CostRecord[]> {
    const [states, rows] = await Promise.all([
      areaStates.getAreaStates(),
      db.query<CostRow & { source: CostSource; uuid: string; day: EpochDay | null }>(
        `SELECT * FROM (${pricedRecords}) ORDER BY day IS NULL, day, source, id`,
      ),
    ]);
    const shown = rows.filter(({ source }) => !isAreaHidden(SOURCES[source].area, states));
    return shown.map((row) => ({
      source: row.source,
      id: row.uuid,
      epochDay: row.day,
      cost: costFromRow(row),
    }));
  },
});
