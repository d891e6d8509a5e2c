/**
 * On which day each medication was paid for. The record knows only the day of its count, and each new count would
 * move the price to another day. So the day is kept among the preferences, and goes into backups.
 */
import { writePrefRow } from '../../tables/prefRows.ts';
import type { Cost } from '../../rules/cost.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

/** Among the preferences, before the id of the count. */
export const PAID_DAY = 'stockPaid:';

/** In SQL, for a query of the stock. The day counts only for the price that it was noted for. */
export const SELECT_PAID_DAY = `coalesce(
  (SELECT value ->> 'epochDay' FROM pref WHERE key = '${PAID_DAY}' || medication_stock.uuid
    AND value ->> 'amount' = cost_amount AND value ->> 'currency' IS cost_currency),
  recorded_epoch_day)`;

export const readPaidDay = async (scope: JournalDatabase, id: string): Promise<EpochDay> => {
  const [row] = await scope.query<{ day: EpochDay }>(
    `SELECT ${SELECT_PAID_DAY} AS day FROM medication_stock WHERE uuid = ?`,
    [id],
  );
  return row.day;
};

export const notePaidDay = (
  scope: JournalDatabase,
  id: string,
  { amount, currency }: Cost,
  epochDay: EpochDay,
) => writePrefRow(scope, PAID_DAY + id, { amount, currency, epochDay });

export const forgetPaidDay = (scope: JournalDatabase, id: string) =>
  scope.run('DELETE FROM pref WHERE key = ?', [PAID_DAY + id]);
