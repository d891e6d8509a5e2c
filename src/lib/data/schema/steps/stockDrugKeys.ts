/** Gives every stock count its drug's key, and keeps one count for each drug. */
import { drugKey } from '../../rules/drugKey.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

const PREFIX = 'stock:';
/**
 * The first row met for a key is the one to keep; the id decides between equal times.
 */
const NEWEST_FIRST = 'ORDER BY updated_at DESC, id DESC';

/**
 * The unique index comes last, since it cannot be built while two counts share a key. The
 * reminders need the map of kept names, so the counts go before them.
 */
export const fillStockDrugKeys = async (scope: TransactionScope) => {
  const kept = await keepNewestCounts(scope);
  await keepOneReminderEach(scope, kept);
  await scope.exec(
    'CREATE UNIQUE INDEX idx_medication_stock_drug_key ON medication_stock (drug_key)',
  );
};

/** Gives the drug's name as it is stored, by its key. */
const keepNewestCounts = async (scope: TransactionScope) => {
  const counts = await scope.query<{ uuid: string; drug: string }>(
    `SELECT uuid, drug FROM medication_stock ${NEWEST_FIRST}`,
  );
  const kept = new Map<string, string>();
  for (const { uuid, drug } of counts) {
    const key = drugKey(drug);
    if (kept.has(key)) {
      await scope.run('DELETE FROM medication_stock WHERE uuid = ?', [uuid]);
    } else {
      kept.set(key, drug);
      await scope.run('UPDATE medication_stock SET drug_key = ? WHERE uuid = ?', [key, uuid]);
    }
  }
  return kept;
};

/**
 * Suppose A and B share key k, and the count for A is newer: the newest 'stock:A' reminder becomes
 * 'stock:k', while 'stock:B' and further 'stock:A' reminders are deleted.
 */
const keepOneReminderEach = async (scope: TransactionScope, kept: ReadonlyMap<string, string>) => {
  const reminders = await scope.query<{ uuid: string; auto_source: string }>(
    `SELECT uuid, auto_source FROM reminder WHERE auto_source GLOB '${PREFIX}*' ${NEWEST_FIRST}`,
  );
  const reminded = new Set<string>();
  for (const { uuid, auto_source: source } of reminders) {
    const key = drugKey(source.slice(PREFIX.length));
    const drug = kept.get(key);
    // A reminder whose drug has no count is left untouched, with its old source.
    if (drug === undefined) continue;
    // The source still holds the drug's name here, so it is compared with the stored name and not
    // with the key.
    if (source !== PREFIX + drug || reminded.has(key)) {
      await scope.run('DELETE FROM reminder WHERE uuid = ?', [uuid]);
    } else {
      reminded.add(key);
      await scope.run('UPDATE reminder SET auto_source = ? WHERE uuid = ?', [PREFIX + key, uuid]);
    }
  }
};
