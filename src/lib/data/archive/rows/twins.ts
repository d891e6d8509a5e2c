/**
 * Records of which there can be only one, such as the dose that a schedule expected on a day. Where two
 * devices have made one each, the record that was changed last stays, under the same id on both.
 */
import { readRecords } from './readRecords.ts';
import { identityOf, listsOf, type AnyRow, type RecordTable } from './recordTable.ts';
import { loadChanges, loadDeletions } from './rowFates.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ApplyContext, ArchivedRow } from './archiveSection.ts';

/** Gives the incoming rows, each under the id that its record now has here. */
export const joinTwins = async (
  { db, mode }: ApplyContext,
  table: RecordTable,
  rows: readonly AnyRow[],
  /** Says what a record is the only one of; undefined where there can be more. */
  onlyOneOf: (row: AnyRow) => string | undefined,
): Promise<readonly AnyRow[]> => {
  const incoming = [...Map.groupBy(rows, (row) => onlyOneOf(row) ?? row).values()].map((twins) =>
    joinIncoming(table, twins),
  );
  if (mode === 'replace') return incoming;

  const idOf = (row: AnyRow) => identityOf(table, row);
  const incomingIds = new Set(incoming.map(idOf));
  const changedAt = await loadChanges(db, table.table);
  const deletedAt = await loadDeletions(db, table.table);
  // Records that the other device tells apart are no twins.
  const onlyHere = [...changedAt.keys()].filter((id) => !incomingIds.has(id));
  const here = onlyHere.length > 0 ? await readRecords(db, table, onlyHere) : [];
  const twinsOf = Map.groupBy(
    here.map(({ row }) => row),
    onlyOneOf,
  );
  twinsOf.delete(undefined);

  const joined: AnyRow[] = [];
  for (const row of incoming) {
    const id = idOf(row);
    const twins = twinsOf.get(onlyOneOf(row));
    const isKnown = changedAt.has(id);
    const isOutdated = (changedAt.get(id) ?? deletedAt.get(id) ?? -1) >= (row.updatedAt ?? 0);
    if (!twins || (isKnown && isOutdated)) {
      joined.push(row);
      continue;
    }
    const [latest] = [...twins, ...(isOutdated ? [] : [row])].sort(latestFirst);
    await keepOne(db, table, [...twins.map(idOf), ...(isKnown ? [id] : [])], latest);
    joined.push(latest === row ? row : { ...row, id: latest.id, updatedAt: undefined });
  }
  return joined;
};

/** Older journals may hold more than one. */
const joinIncoming = (table: RecordTable, twins: readonly AnyRow[]): AnyRow => {
  if (twins.length === 1) return twins[0];
  const lists = listsOf(table).map(({ name }) => [name, twins.flatMap((row) => row[name] ?? [])]);
  return { ...twins.toSorted(latestFirst)[0], ...Object.fromEntries(lists) };
};

interface Dated extends ArchivedRow {
  readonly id?: unknown;
}

/** At the same instant both devices must choose the same id. */
const wins = (one: Dated, other: Dated) => {
  const [a, b] = [one.updatedAt ?? 0, other.updatedAt ?? 0];
  return a === b ? String(one.id) < String(other.id) : a > b;
};

const latestFirst = (one: Dated, other: Dated) => (wins(one, other) ? -1 : 1);

/** Of the rows here one stays, under the id of the latest, and takes over the lists of the others. */
const keepOne = async (
  db: TransactionScope,
  table: RecordTable,
  ids: readonly string[],
  latest: AnyRow,
) => {
  const latestId = identityOf(table, latest);
  const kept = ids.includes(latestId) ? latestId : ids[0];
  const rowOf = `(SELECT id FROM ${table.table} WHERE uuid = ?)`;
  for (const id of ids) {
    if (id === kept) continue;
    for (const { rows } of listsOf(table)) {
      const column = rows.owner!.column!;
      await db.run(`UPDATE ${rows.table} SET ${column} = ${rowOf} WHERE ${column} = ${rowOf}`, [
        kept,
        id,
      ]);
    }
    await db.run(`DELETE FROM ${table.table} WHERE uuid = ?`, [id]);
    // Nobody has deleted it.
    await db.run('DELETE FROM deletion WHERE tbl = ? AND row_key = ?', [table.table, id]);
  }
  if (kept === latestId) return;
  // Written at the same instant, its words would stay instead of the latest ones.
  await db.run(
    `UPDATE ${table.table} SET uuid = ?, updated_at = min(updated_at, ?) WHERE uuid = ?`,
    [latestId, (latest.updatedAt ?? 0) - 1, kept],
  );
};
