/**
 * Copies of unsaved entries in the journal. Browsers write their own storage late: when the app is killed,
 * the last words are missing there, and a draft that was saved or discarded can be there again (seen in
 * Chromium 150). So the journal also remembers for a week which drafts are over.
 */
import { UNSAVED_ENTRY_PREFIX as PREFIX, writePrefRow } from '../tables/prefRows.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import type { SqlStatements } from '../sqlite/driver.ts';

/** One version of an unsaved entry: `count` grows with each change. */
export interface DraftState {
  readonly id: string;
  readonly count: number;
}

export interface KeptDraft extends DraftState {
  /** Null once the entry was saved or discarded. A version with a higher count was written after that. */
  readonly sealed: string | null;
  /** Of an entry that exists: while it has unsaved words, it stays even without its last photo. */
  readonly entryId?: number;
}

const REMEMBERED_MS = 7 * 24 * 60 * 60 * 1000;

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

  async endDraft({ id, count }: DraftState) {
    // Together they are one message to the database's worker.
    await Promise.all([
      writePrefRow(db, PREFIX + id, { count, overSince: nowMs() }),
      db.run("DELETE FROM pref WHERE key GLOB ? AND value ->> 'overSince' < ?", [
        `${PREFIX}*`,
        nowMs() - REMEMBERED_MS,
      ]),
    ]);
  },
});
