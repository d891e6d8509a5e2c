/**
 * Records of which there can be only one, such as the dose that a schedule expected on a day. Two
 * devices may have made one each: these are the same record, and get the same id on both.
 */
import { readRecords } from './readRecords.ts';
import { identityOf, listsOf, type AnyRow, type RecordTable } from './recordTable.ts';
import { loadChanges, loadDeletions } from './rowFates.ts';
import type { ApplyContext, ArchivedRow } from './archiveSection.ts';

/** Says what a record is the only one of; undefined where there can be more. */
export type OnlyOneOf = (row: AnyRow) => string | undefined;

/** Gives the incoming rows, each under the id that its record now has here. */
export const joinTwins = async (
  { db, mode }: ApplyContext,
  table: RecordTable,
  rows: readonly AnyRow[],
  onlyOneOf: OnlyOneOf,
): Promise<AnyRow[]> => {
  const incoming = [...Map.groupBy(rows, (row) => onlyOneOf(row) ?? row).values()].map((twins) =>
    joinIncoming(table, twins),
  );
  if (mode === 'replace' || incoming.every((row) => onlyOneOf(row) === undefined)) return incoming;

  const idOf = (row: AnyRow) => identityOf(table, row);
  const incomingIds = new Set(incoming.map(idOf));
  const changesHere = await loadChanges(db, table.table);
  // What the other device tells apart is no twin. Of older rows that are too many, the first counts.
  const onlyHere = [...changesHere.keys()].filter((id) => !incomingIds.has(id));
  if (onlyHere.length === 0) return incoming;
  const here = await readRecords(db, table, onlyHere);
  const candidates = new Map(here.toReversed().map(({ row }) => [onlyOneOf(row), row]));
  candidates.delete(undefined);
  const deletedAt = await loadDeletions(db, table.table);

  const joined: AnyRow[] = [];
  for (const row of incoming) {
    const twin = candidates.get(onlyOneOf(row));
    if (!twin) joined.push(row);
    else if (changesHere.has(idOf(row))) continue;
    else if (wins(row, twin) && (deletedAt.get(idOf(row)) ?? -1) < (row.updatedAt ?? 0)) {
      await db.run(`UPDATE ${table.table} SET uuid = ? WHERE uuid = ?`, [idOf(row), idOf(twin)]);
      joined.push(row);
    } else {
      joined.push({ ...row, id: twin.id, updatedAt: undefined });
    }
  }
  return joined;
};

/** Older journals may hold more than one. */
const joinIncoming = (table: RecordTable, twins: readonly AnyRow[]): AnyRow => {
  if (twins.length === 1) return twins[0];
  const latest = twins.reduce((one, other) =>
    (other.updatedAt ?? 0) > (one.updatedAt ?? 0) ? other : one,
  );
  const lists = listsOf(table).map(({ name }) => [name, twins.flatMap((row) => row[name] ?? [])]);
  return { ...latest, ...Object.fromEntries(lists) };
};

interface Dated extends ArchivedRow {
  readonly id?: unknown;
}

/** At the same instant both devices must choose the same id. */
export const wins = (one: Dated, other: Dated) => {
  const [a, b] = [one.updatedAt ?? 0, other.updatedAt ?? 0];
  return a === b ? String(one.id) < String(other.id) : a > b;
};
