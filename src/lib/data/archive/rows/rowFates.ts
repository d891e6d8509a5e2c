/** Decides for each incoming row whether it is new, replaces this device's row, or is left out. */
import { rowIdentity } from './rowIdentity.ts';
import type { ApplyContext } from './archiveSection.ts';

export type RowFate = 'insert' | 'update' | 'keep';

interface KnownHere {
  /** When this device's row was last changed; none where there is no such row. */
  readonly changedAt?: number;
  /** When the row was deleted on this device. */
  readonly deletedAt?: number;
}

/** The later change wins. At the same instant this device's row stays, and so does a deletion. */
export const rowFate = (
  mode: ApplyContext['mode'],
  { changedAt, deletedAt }: KnownHere,
  incoming: number | undefined,
): RowFate => {
  const isLaterThan = (instant: number) => incoming !== undefined && incoming > instant;
  if (changedAt !== undefined) {
    return mode === 'replace' || isLaterThan(changedAt) ? 'update' : 'keep';
  }
  return mode === 'replace' || deletedAt === undefined || isLaterThan(deletedAt)
    ? 'insert'
    : 'keep';
};

/** What a table and its deletions say about incoming rows. */
export const loadRowFates = async ({ db, mode }: ApplyContext, table: string) => {
  const [changedAt, deletedAt] = await Promise.all([
    loadChanges(db, table),
    loadDeletions(db, table),
  ]);
  return (identity: string, incoming: number | undefined) =>
    rowFate(
      mode,
      { changedAt: changedAt.get(identity), deletedAt: deletedAt.get(identity) },
      incoming,
    );
};

/**
 * When each row was last changed, by identity. The engine gives it as one text: thousands of rows take
 * far longer.
 */
export const loadChanges = async (db: Pick<ApplyContext['db'], 'query'>, table: string) => {
  const [{ changes }] = await db.query<{ changes: string }>(
    `SELECT json_group_array(json_array(${rowIdentity(table)}, updated_at)) AS changes FROM ${table}`,
  );
  return new Map(JSON.parse(changes) as readonly (readonly [string, number])[]);
};

/** When each row was deleted, by identity. */
export const loadDeletions = async (db: Pick<ApplyContext['db'], 'query'>, table: string) => {
  const rows = await db.query<{ identity: string; instant: number }>(
    'SELECT row_key AS identity, deleted_at AS instant FROM deletion WHERE tbl = ?',
    [table],
  );
  return new Map(rows.map(({ identity, instant }) => [identity, instant]));
};
