/**
 * Records of which there can be only one, such as the dose that a schedule expected on a day. Two
 * devices may have made one each: these are the same record, and get the same id on both.
 */
import { nameOf, namedBy } from './lives.ts';
import { readRecords } from './readRecords.ts';
import { identityOf, listsOf, type AnyRow, type RecordTable } from './recordTable.ts';
import { loadChanges, loadDeletions } from './rowFates.ts';
import { JOINED_BEFORE, JOINED_TABLES } from '../sections/deletions.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import type { PreferenceKey } from '../../prefs/preferenceTables.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ApplyContext, ArchivedRow } from './archiveSection.ts';

export interface Uniqueness {
  /** Says what a record is the only one of; undefined where there can be more. */
  of(row: AnyRow): string | undefined;
  /** Texts of which all are kept, each with what stands between them. */
  readonly texts?: Readonly<Record<string, string>>;
}

/** Gives the incoming rows, each under the id that its record now has here. */
export const joinTwins = async (
  { db, mode, joined }: ApplyContext,
  table: RecordTable,
  rows: readonly AnyRow[],
  { of, texts = {} }: Uniqueness,
): Promise<readonly AnyRow[]> => {
  const idOf = (row: AnyRow) => identityOf(table, row);
  const hasTexts = Object.keys(texts).length > 0;
  const noteJoined = (ids: readonly string[], id: string) => {
    for (const other of ids) {
      if (other !== id) joined.set(nameOf({ table: table.table, id: other }), id);
    }
  };
  // Older journals may hold more than one.
  const incoming = [...Map.groupBy(rows, (row) => of(row) ?? row).values()].map((twins) => {
    if (twins.length === 1) return twins[0];
    const told = joinTexts(twins.toSorted(latestFirst(texts)), texts);
    noteJoined(twins.map(idOf), idOf(told));
    return { ...told, ...listsIn(table, twins) };
  });
  if (mode === 'replace' || incoming.every((row) => of(row) === undefined)) return incoming;

  const incomingIds = new Set(incoming.map(idOf));
  const changesHere = await loadChanges(db, table.table);
  const readHere = async (ids: readonly string[]) =>
    ids.length === 0 ? [] : (await readRecords(db, table, ids)).map(({ row }) => row);
  // What the other device tells apart is no twin.
  const onlyHere = [...changesHere.keys()].filter((id) => !incomingIds.has(id));
  const twinsHere = Map.groupBy(await readHere(onlyHere), of);
  twinsHere.delete(undefined);
  /** At the same instant the texts may have been joined with others' there. */
  const isInQuestion = (row: AnyRow) =>
    twinsHere.has(of(row)) ||
    (hasTexts && of(row) !== undefined && changesHere.get(idOf(row)) === row.updatedAt);
  const inQuestion = incoming.filter(isInQuestion).map(idOf);
  const sameHere = new Map(
    (await readHere(inQuestion.filter((id) => changesHere.has(id)))).map((row) => [idOf(row), row]),
  );
  const deletedAt = await loadDeletions(db, table.table);

  const result: AnyRow[] = [];
  for (const row of incoming) {
    const id = idOf(row);
    const twins = twinsHere.get(of(row)) ?? [];
    const own = sameHere.get(id);
    const ahead = own && (row.updatedAt ?? 0) - own.updatedAt!;
    // It may have become something else here.
    if (!isInQuestion(row) || (own && ahead! <= 0 && of(own) !== of(row))) {
      result.push(row);
      continue;
    }
    const isDeleted = !own && (deletedAt.get(id) ?? -1) >= (row.updatedAt ?? 0);
    const all = [
      ...twins,
      ...(own && ahead! <= 0 ? [own] : []),
      ...(isDeleted || (own && ahead! < 0) ? [] : [row]),
    ].sort(latestFirst(texts));
    const [latest] = all;
    const stored = [...twins.map(idOf), ...(own ? [id] : [])];
    await keepOne(db, table, stored, latest);
    noteJoined([...stored, id], idOf(latest));

    const told = joinTexts(all, texts);
    if (told !== latest || latest === row) result.push({ ...told, ...listsIn(table, [row]) });
    else result.push({ ...row, id: latest.id, updatedAt: undefined });
  }
  return result;
};

const listsIn = (table: RecordTable, rows: readonly AnyRow[]) =>
  Object.fromEntries(
    listsOf(table).map(({ name }) => [name, rows.flatMap((row) => row[name] ?? [])]),
  );

interface Dated extends ArchivedRow {
  readonly id?: unknown;
}

/** At the same instant both devices must choose the same id. */
export const wins = (one: Dated, other: Dated) => {
  const [a, b] = [one.updatedAt ?? 0, other.updatedAt ?? 0];
  return a === b ? String(one.id) < String(other.id) : a > b;
};

const latestFirst = (texts: NonNullable<Uniqueness['texts']>) => (one: AnyRow, other: AnyRow) => {
  if (one.id !== other.id || one.updatedAt !== other.updatedAt) return wins(one, other) ? -1 : 1;
  // Both devices must begin with the same words.
  const wordsOf = (row: AnyRow) => JSON.stringify(Object.keys(texts).map((field) => row[field]));
  return wordsOf(one) < wordsOf(other) ? -1 : 1;
};

/** The latest row, with what only the others say behind its own words. */
const joinTexts = (
  [latest, ...others]: readonly AnyRow[],
  texts: NonNullable<Uniqueness['texts']>,
): AnyRow => {
  const changes = Object.entries(texts).flatMap(([field, between]) => {
    const wordsOf = (row: AnyRow) => ((row[field] ?? '') as string).split(between).filter(Boolean);
    const own = new Set(wordsOf(latest));
    const missing = new Set(others.flatMap(wordsOf).filter((words) => !own.has(words)));
    const told = [latest[field], ...missing].filter(Boolean).join(between);
    return missing.size > 0 ? [[field, told]] : [];
  });
  if (changes.length === 0) return latest;
  // The least that makes it later than both: every device comes to the same.
  return { ...latest, ...Object.fromEntries(changes), updatedAt: (latest.updatedAt ?? 0) + 1 };
};

/** Of the rows here one stays, under the id of the latest, and takes over what belongs to the others. */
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
    [latestId, latest.updatedAt! - 1, kept],
  );
};

const ANCHOR: PreferenceKey = 'journeyAnchorMilestoneId';

/** Another device may have the other one still: whoever deletes the record has deleted both. */
const rememberJoined = async (db: TransactionScope, joined: ApplyContext['joined']) => {
  const entered = [...joined].filter(([name]) => JOINED_TABLES.includes(namedBy(name).table));
  if (entered.length === 0) return;
  const before = (await readPrefRow<Record<string, string>>(db, JOINED_BEFORE)) ?? {};
  const known = new Map(Object.entries(before));
  for (const [name, id] of entered) {
    const kept = nameOf({ table: namedBy(name).table, id });
    for (const [other, to] of known) if (to === name) known.set(other, kept);
    known.set(name, kept).delete(kept);
  }
  await writePrefRow(db, JOINED_BEFORE, Object.fromEntries(known));
};

/** What names a record by its id follows it. */
export const followJoined = async (db: TransactionScope, joined: ApplyContext['joined']) => {
  await rememberJoined(db, joined);
  for (const [name, to] of joined) {
    const { table, id } = namedBy(name);
    if (table === 'milestone') {
      await db.run(
        "UPDATE document SET target_id = ? WHERE target_kind = 'milestone' AND target_id = ?",
        [to, id],
      );
      // Today counts from it.
      if ((await readPrefRow(db, ANCHOR)) === id) await writePrefRow(db, ANCHOR, to);
    } else if (table === 'era') {
      await db.run('UPDATE OR IGNORE era_mute SET era_uuid = ? WHERE era_uuid = ?', [to, id]);
      await db.run('DELETE FROM era_mute WHERE era_uuid = ?', [id]);
    }
  }
};

/** Of parts that a record can have only one of, the one that was set last stays. */
export const keepLatestPart = async (db: TransactionScope, { table, owner }: RecordTable) => {
  const column = owner!.column!;
  const outdated = await db.query<{ uuid: string; updated_at: number }>(
    `SELECT uuid, updated_at FROM ${table} one WHERE EXISTS (
       SELECT 1 FROM ${table} other WHERE other.${column} = one.${column}
         AND (other.updated_at > one.updated_at
           OR (other.updated_at = one.updated_at AND other.uuid < one.uuid)))`,
  );
  for (const { uuid, updated_at: changedAt } of outdated) {
    await db.run(`DELETE FROM ${table} WHERE uuid = ?`, [uuid]);
    // Dated later, it could meet the deletion of the one that stays here, and neither would be left.
    await db.run('UPDATE deletion SET deleted_at = ? WHERE tbl = ? AND row_key = ?', [
      changedAt,
      table,
      uuid,
    ]);
  }
};
