/**
 * Unsaved entries a second time, as sealed as in their slots: browsers write their own storage late,
 * and a forced end takes the last words from it. The same end can bring back a slot that had been
 * emptied, so what was saved or given up is remembered for a while.
 */
import { UNSAVED_ENTRY_PREFIX as PREFIX, writePrefRow } from '../tables/prefRows.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import type { SqlStatements } from '../sqlite/driver.ts';

/** Unsaved work as it was after so many changes. */
export interface DraftState {
  readonly id: string;
  readonly count: number;
}

export interface KeptDraft extends DraftState {
  /** Null for work that is over; what has a higher count has been written since. */
  readonly sealed: string | null;
  /** Of work on an entry that exists: its photos may go meanwhile, but not the entry. */
  readonly entryId?: number;
}

const REMEMBERED_MS = 7 * 24 * 60 * 60 * 1000;

export const endDraft = async (db: Pick<SqlStatements, 'run'>, { id, count }: DraftState) => {
  // Together they are one message to the database's worker.
  await Promise.all([
    writePrefRow(db, PREFIX + id, { count, overSince: nowMs() }),
    db.run("DELETE FROM pref WHERE key GLOB ? AND value ->> 'overSince' < ?", [
      `${PREFIX}*`,
      nowMs() - REMEMBERED_MS,
    ]),
  ]);
};

/** Whatever comes late belongs to a journal that is gone. */
export const endAllDraftsSql = () => `
  UPDATE pref SET value = json_object('count', ${Number.MAX_SAFE_INTEGER}, 'overSince', ${nowMs()})
  WHERE key GLOB '${PREFIX}*'`;

export const makeKeptDrafts = (db: Pick<SqlStatements, 'query' | 'run'>) => ({
  keptDrafts: () =>
    db.query<KeptDraft>(
      `SELECT substr(key, ?) AS id, value ->> 'count' AS count, value ->> 'sealed' AS sealed
       FROM pref WHERE key GLOB ?`,
      [PREFIX.length + 1, `${PREFIX}*`],
    ),

  async keepDraft({ id, count, sealed, entryId }: KeptDraft) {
    await db.run(
      `INSERT INTO pref (key, value) VALUES (?, json_object('count', ?, 'sealed', ?, 'entryId', ?))
       ON CONFLICT (key) DO UPDATE SET value = excluded.value
       WHERE pref.value ->> 'count' < excluded.value ->> 'count'`,
      [PREFIX + id, count, sealed, entryId ?? null],
    );
  },

  endDraft: (state: DraftState) => endDraft(db, state),
});
