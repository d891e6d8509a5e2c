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

/** The app deletes a record and its parts with one action; on a slow phone that takes its time. */
const ONE_ACTION_MS = 5000;

/**
 * Whether a part was deleted because its record was. Then it shares the record's fate: where the
 * record stays, or comes back, so does the part.
 */
export const wentWithItsRecord = (partDeletedAt?: number, recordDeletedAt?: number) =>
  partDeletedAt !== undefined &&
  recordDeletedAt !== undefined &&
  Math.abs(partDeletedAt - recordDeletedAt) <= ONE_ACTION_MS;

/**
 * What a table and its deletions say about incoming rows. `record` is what a row is a part of, if
 * that is on this device.
 */
export const loadRowFates = async (
  { db, mode }: ApplyContext,
  table: string,
  recordTable?: string,
) => {
  const [changedAt, deletions, recordDeletions] = await Promise.all([
    loadChanges(db, table),
    loadDeletions(db, table),
    recordTable ? loadDeletions(db, recordTable) : new Map<string, number>(),
  ]);

  return (identity: string, incoming: number | undefined, record?: string) => {
    const deletedAt = deletions.get(identity);
    const isBack = wentWithItsRecord(deletedAt, recordDeletions.get(record ?? ''));
    const known = {
      changedAt: changedAt.get(identity),
      deletedAt: isBack ? undefined : deletedAt,
    };
    return rowFate(mode, known, incoming);
  };
};

/**
 * When each row was last changed, by identity. The engine gives it as one text: thousands of rows take
 * far longer.
 */
export const loadChanges = async (db: Pick<ApplyContext['db'], 'query'>, table: string) => {
  const [{ changes }] = await db.query<{ changes: string }>(
    `SELECT json_group_object(${rowIdentity(table)}, updated_at) AS changes FROM ${table}`,
  );
  return new Map(Object.entries(JSON.parse(changes) as Readonly<Record<string, number>>));
};

export const loadDeletions = async (db: Pick<ApplyContext['db'], 'query'>, table: string) =>
  instantsOf(
    await db.query<{ identity: string; instant: number }>(
      'SELECT row_key AS identity, deleted_at AS instant FROM deletion WHERE tbl = ?',
      [table],
    ),
  );

const instantsOf = (rows: readonly { readonly identity: string; readonly instant: number }[]) =>
  new Map(rows.map(({ identity, instant }) => [identity, instant]));
