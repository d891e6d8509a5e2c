/**
 * On which day each medication was paid for. The record knows only the day of its count, and counting
 * again would move the price along: so this device remembers the day beside it.
 */
import { writePrefRow } from '../../tables/prefRows.ts';
import type { Cost } from '../../rules/cost.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

const PREFIX = 'stockPaid:';

/** In SQL, for a query of the stock. Another device may have brought another price. */
export const SELECT_PAID_DAY = `coalesce(
  (SELECT value ->> 'epochDay' FROM pref WHERE key = '${PREFIX}' || medication_stock.uuid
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
) => writePrefRow(scope, PREFIX + id, { amount, currency, epochDay });

export const forgetPaidDay = (scope: JournalDatabase, id: string) =>
  scope.run('DELETE FROM pref WHERE key = ?', [PREFIX + id]);
