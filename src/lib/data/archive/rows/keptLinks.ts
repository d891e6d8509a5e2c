/**
 * Links to records that were deleted on one device and are there again. The deletion took them away
 * without a word of the person's: they come back from the device that still has them.
 */
import { nameOf } from './lives.ts';
import { identityOf, type AnyRow, type Collection, type RecordTable } from './recordTable.ts';
import { loadChanges } from './rowFates.ts';
import { rowIdentity } from './rowIdentity.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/**
 * The identities of the record that has it, and of the one that it leads to. They can hold line breaks,
 * but never what stands between them here.
 */
type Link = `${string}\0${string}`;

const endsOf = (link: Link) => link.split('\0') as [from: string, to: string];

interface LinkKind {
  readonly table: string;
  /** Where what it leads to can stand. */
  readonly targets: readonly string[];
  /** Gives `from` and `to` of all that this device has. */
  readonly select: string;
  targetsOf(row: AnyRow): readonly (string | null | undefined)[];
  /** Adds the link from ?1 to ?2 where the record has room for it. */
  readonly add: string;
}

const TAGS: LinkKind = {
  table: 'entry',
  targets: ['tag'],
  select: `
    SELECT e.uuid AS "from", COALESCE(t.key, t.uuid) AS "to"
    FROM entry_tag l JOIN entry e ON e.id = l.entry_id JOIN tag t ON t.id = l.tag_id`,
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
  select: `SELECT uuid AS "from", target_id AS "to" FROM document WHERE target_kind = '${kind}'`,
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
          select: `
            SELECT ${rowIdentity(table)} AS "from", ${select} AS "to" FROM ${table}
            WHERE ${name} IS NOT NULL`,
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
  const kinds = [TAGS, ...DOCUMENTS, ...collections.flatMap(({ table }) => linkFields(table))].map(
    (kind) => ({
      kind,
      ...collections.find(({ table }) => table.table === kind.table)!,
      leadsTo: (names: ReadonlySet<string>, id: string) =>
        kind.targets.some((table) => names.has(nameOf({ table, id }))),
    }),
  );
  const mine = new Map<LinkKind, readonly Link[]>();
  for (const { kind, leadsTo } of back.there.size > 0 ? kinds : []) {
    const links = [...(await readLinks(db, kind))];
    mine.set(
      kind,
      links.filter((link) => leadsTo(back.there, endsOf(link)[1])),
    );
  }

  return async (isDeleted: (name: string) => boolean) => {
    const changes = new Map<string, ReadonlyMap<string, number>>();
    for (const { kind, table, rows, leadsTo } of kinds) {
      const changedAt = changes.get(kind.table) ?? (await loadChanges(db, kind.table));
      changes.set(kind.table, changedAt);
      const wanted = [...(mine.get(kind) ?? [])];
      for (const row of rows) {
        const from = identityOf(table, row);
        const changed = changedAt.get(from);
        if (changed === undefined) continue;
        /** The record says the same here, or has more to say since this device deleted the other one. */
        const isMissed = (to: string) => row.updatedAt === changed || leadsTo(back.here, to);
        for (const to of kind.targetsOf(row)) if (to && isMissed(to)) wanted.push(`${from}\0${to}`);
      }
      if (wanted.length === 0) continue;
      const present = await readLinks(db, kind);
      for (const [from, to] of wanted.filter((one) => !present.has(one)).map(endsOf)) {
        const isThere = !kind.targets.some((target) =>
          isDeleted(nameOf({ table: target, id: to })),
        );
        if (isThere) await db.run(kind.add, [from, to]);
      }
    }
  };
};

/** The engine gives them as one text: thousands of rows take far longer. */
const readLinks = async (db: TransactionScope, { select }: LinkKind) => {
  const [{ links }] = await db.query<{ links: string }>(
    `SELECT json_group_array("from" || char(0) || "to") AS links FROM (${select})`,
  );
  return new Set(JSON.parse(links) as Link[]);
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
