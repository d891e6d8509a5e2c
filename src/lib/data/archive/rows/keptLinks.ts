/**
 * Links to records that were deleted on one device and are there again. The deletion took them away
 * without a word of the person's: they come back from the device that still has them.
 */
import { nameOf } from './lives.ts';
import { identityOf, type AnyRow, type Collection, type RecordTable } from './recordTable.ts';
import { rowIdentity } from './rowIdentity.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

interface LinkKind {
  readonly table: string;
  /** Where what it leads to can stand. */
  readonly targets: readonly string[];
  /** The SQL that gives the identity of what a record's link leads to, or all of them as a list. */
  readonly select: string;
  targetsOf(row: AnyRow): readonly (string | null | undefined)[];
  /** Adds the link from ?1 to ?2 where the record has room for it. */
  readonly add: string;
}

const TAGS: LinkKind = {
  table: 'entry',
  targets: ['tag'],
  select: `json((
    SELECT json_group_array(COALESCE(t.key, t.uuid)) FROM entry_tag l JOIN tag t ON t.id = l.tag_id
    WHERE l.entry_id = entry.id))`,
  targetsOf: ({ tags }) => (tags ?? []) as readonly string[],
  add: `
    INSERT OR IGNORE INTO entry_tag (entry_id, tag_id)
    SELECT e.id, t.id FROM entry e, tag t WHERE e.uuid = ?1 AND COALESCE(t.key, t.uuid) = ?2`,
};

/** Where a document's target stands, by its kind. */
const DOCUMENT_TARGETS = {
  milestone: ['milestone'],
  procedure: ['procedure'],
  episode: ['regimen_episode'],
  goal: ['roadmap_goal', 'roadmap_institution'],
};

const DOCUMENTS = Object.entries(DOCUMENT_TARGETS).map(([kind, targets]): LinkKind => ({
  table: 'document',
  targets,
  select: `CASE target_kind WHEN '${kind}' THEN target_id END`,
  targetsOf: ({ targetKind, targetId }) => (targetKind === kind ? [targetId as string] : []),
  add: `
      UPDATE document SET target_kind = '${kind}', target_id = ?2
      WHERE uuid = ?1 AND target_id IS NULL`,
}));

/** Those that are a field of their record. */
const linkFields = ({ table, fields, owner }: RecordTable): LinkKind[] =>
  Object.entries(fields).flatMap(([field, { leadsTo, select, columns = [] }]) =>
    leadsTo === undefined || (field === owner?.field && !owner.isOptional)
      ? []
      : columns.map(({ name, placeholder }) => ({
          table,
          targets: [leadsTo],
          select: select!,
          targetsOf: (row: AnyRow) => [row[field] as string | null | undefined],
          add: `
            UPDATE ${table} SET ${name} = ${placeholder!.replace('?', '?2')}
            WHERE ${rowIdentity(table)} = ?1 AND ${name} IS NULL`,
        })),
  );

interface BackAgain {
  /** By table and identity: what is there although this device, or the other one, has deleted it. */
  readonly here: ReadonlySet<string>;
  readonly there: ReadonlySet<string>;
}

/** Before the other device's records are written. What it gives runs after that. */
export const keepLinks = async (
  db: TransactionScope,
  collections: readonly Collection[],
  back: BackAgain,
) => {
  const kinds = [TAGS, ...DOCUMENTS, ...collections.flatMap(({ table }) => linkFields(table))];
  const leadsTo = ({ targets }: LinkKind, names: ReadonlySet<string>, id: string) =>
    names.size > 0 && targets.some((table) => names.has(nameOf({ table, id })));
  const before = back.there.size > 0 ? await readLinks(db, kinds) : undefined;

  return async (isDeleted: (name: string) => boolean) => {
    const now = await readLinks(db, kinds);
    for (const kind of kinds) {
      const { table, rows } = collections.find((one) => one.table.table === kind.table)!;
      const { records, linksOf } = now.get(kind)!;
      const missing: [from: string, to: string][] = [];
      const want = (from: string, to: string) => {
        if (!linksOf(records.get(from)).includes(to)) missing.push([from, to]);
      };
      const earlier = before?.get(kind);
      for (const record of earlier?.records.values() ?? []) {
        for (const to of earlier!.linksOf(record)) {
          if (leadsTo(kind, back.there, to)) want(record[0], to);
        }
      }
      for (const row of rows) {
        const from = identityOf(table, row);
        const changed = records.get(from)?.[1];
        if (changed === undefined) continue;
        /** The record says the same here, or has more to say since this device deleted the other one. */
        const isMissed = (to: string) => row.updatedAt === changed || leadsTo(kind, back.here, to);
        for (const to of kind.targetsOf(row)) if (to && isMissed(to)) want(from, to);
      }
      for (const [from, to] of missing) {
        const isThere = !kind.targets.some((table) => isDeleted(nameOf({ table, id: to })));
        if (isThere) await db.run(kind.add, [from, to]);
      }
    }
  };
};

type Held = readonly [id: string, changedAt: number, ...links: (string | string[] | null)[]];

/** The engine gives each table as one text: thousands of rows take far longer. */
const readLinks = async (db: TransactionScope, kinds: readonly LinkKind[]) => {
  const read = async ([table, ofTable]: [string, readonly LinkKind[]]) => {
    const columns = [rowIdentity(table), 'updated_at', ...ofTable.map(({ select }) => select)];
    const [{ held }] = await db.query<{ held: string }>(
      `SELECT json_group_array(json_array(${columns.join(', ')})) AS held FROM ${table}`,
    );
    const records = new Map((JSON.parse(held) as Held[]).map((record) => [record[0], record]));
    return ofTable.map((kind, index) => {
      const linksOf = (record?: Held): readonly string[] => {
        const links = record?.[index + 2] as string | string[] | null | undefined;
        return typeof links === 'string' ? [links] : (links ?? []);
      };
      return [kind, { records, linksOf }] as const;
    });
  };
  const tables = await Promise.all([...Map.groupBy(kinds, ({ table }) => table)].map(read));
  return new Map(tables.flat());
};

/** Documents name what they belong to without the engine's knowledge. */
export const unlinkDeletedFromDocuments = (db: TransactionScope) =>
  db.run(
    `UPDATE document SET target_kind = NULL, target_id = NULL
     WHERE EXISTS (
       SELECT 1 FROM deletion WHERE row_key = target_id
         AND tbl IN (${Object.values(DOCUMENT_TARGETS)
           .flat()
           .map((table) => `'${table}'`)
           .join(', ')})
     )`,
  );
