/** Deleted entries stay for 30 days, whole; then they go with everything that hangs off them. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { foldText } from '../rules/foldText.ts';
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import { watchForWrites } from '../sqlite/writeActivity.ts';
import { findExpiredTrash } from './trashAge.ts';
import { ENTRY_PARTS } from '../photos/emptiedEntries.ts';
import { collectEntryFiles, removeEntryFiles, type EntryFiles } from './entryMedia.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { DatabaseDriver, TransactionScope } from '../sqlite/driver.ts';

export const indexNewNote = (scope: TransactionScope, entryId: number, note: string) =>
  scope.run('INSERT INTO entry_fts (rowid, folded_text) VALUES (?, ?)', [entryId, foldText(note)]);

export const indexEntryNote = async (scope: TransactionScope, entryId: number, note: string) => {
  await scope.run('DELETE FROM entry_fts WHERE rowid = ?', [entryId]);
  await indexNewNote(scope, entryId, note);
};

const deleteEntryRows = async (scope: TransactionScope, entryIds: readonly number[]) => {
  const list = JSON.stringify(entryIds);
  for (const table of ENTRY_PARTS) {
    await scope.run(`DELETE FROM ${table} WHERE entry_id IN (SELECT value FROM json_each(?))`, [
      list,
    ]);
  }
  await scope.run('DELETE FROM entry WHERE id IN (SELECT value FROM json_each(?))', [list]);
};

/** Deletes the entries that `select` names inside the transaction, and gives their files. */
const purge = (
  db: JournalDatabase,
  select: (scope: TransactionScope) => Promise<{ id: number }[]>,
) =>
  inTransaction(db, async (scope) => {
    const ids = (await select(scope)).map(({ id }) => id);
    const files = await collectEntryFiles(scope, ids);
    await deleteEntryRows(scope, ids);
    return { ids, files };
  });

/** Parts of an entry that have a date of their own. */
const DATED_PARTS = ['photo', 'voice_recording', 'video_note', 'margin_note']
  .map((table) => `SELECT '${table}' AS tbl, uuid, entry_id, updated_at FROM ${table}`)
  .join(' UNION ALL ');

const LAST_ADDED = `(SELECT entry_id, max(updated_at) AS added_at
  FROM (${DATED_PARTS}) GROUP BY entry_id)`;

/** Runs after a merge: what one device has added to an entry since the other one trashed it keeps the entry. */
export const keepAddedTo = async (scope: TransactionScope) => {
  const kept = await scope.query<{ id: number; note: string | null }>(
    `UPDATE entry SET trashed_at = NULL, updated_at = added_at FROM ${LAST_ADDED}
     WHERE id = entry_id AND trashed_at IS NOT NULL AND added_at > updated_at RETURNING id, note`,
  );
  for (const { id, note } of kept) await indexEntryNote(scope, id, note ?? '');
};

export const makeTrashMethods = (db: JournalDatabase, files: PhotoStore) => ({
  async deleteEntry(id: number) {
    await inTransaction(db, async (scope) => {
      const now = nowMs();
      const { changes } = await scope.run(
        `UPDATE entry SET trashed_at = ?, ${STAMP} WHERE id = ? AND trashed_at IS NULL`,
        [now, now, id],
      );
      if (changes === 0) return;
      // What is in it was added before, also if a clock that was ahead has dated that.
      await scope.run(
        `UPDATE entry SET updated_at = max(updated_at, added_at) FROM ${LAST_ADDED}
         WHERE id = ? AND id = entry_id`,
        [id],
      );
      await scope.run('DELETE FROM entry_fts WHERE rowid = ?', [id]);
    });
  },

  restoreEntry: (id: number): Promise<'restored' | 'not-found'> =>
    inTransaction(db, async (scope) => {
      const [entry] = await scope.query<{ note: string | null; trashed_at: number | null }>(
        'SELECT note, trashed_at FROM entry WHERE id = ?',
        [id],
      );
      if (!entry) return 'not-found';
      if (entry.trashed_at === null) return 'restored';
      await scope.run(`UPDATE entry SET trashed_at = NULL, ${STAMP} WHERE id = ?`, [nowMs(), id]);
      await indexEntryNote(scope, id, entry.note ?? '');
      return 'restored';
    }),

  async purgeEntry(id: number) {
    const gone = await purge(db, (scope) =>
      scope.query('SELECT id FROM entry WHERE id = ? AND trashed_at IS NOT NULL', [id]),
    );
    await removeEntryFiles(db, files, gone.files);
  },
});

interface Decision {
  readonly tbl: string;
  readonly rowKey: string;
  readonly moment: number;
}

/**
 * The person decided about an entry when they trashed it, not on the day of the purge: what another
 * device has changed since then outlives it, unless that change has arrived here before.
 */
const readDecisions = (scope: TransactionScope, entries: readonly { readonly id: number }[]) =>
  scope.query<Decision>(
    `WITH gone AS (
       SELECT 'entry' AS tbl, uuid, id AS entry_id, updated_at AS moment FROM entry
       UNION ALL ${DATED_PARTS}
     )
     SELECT tbl, uuid AS "rowKey", max(moment) OVER (PARTITION BY entry_id) AS moment
     FROM gone WHERE entry_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(entries.map(({ id }) => id))],
  );

const dateDeletions = async (scope: TransactionScope, decisions: readonly Decision[]) => {
  for (const { tbl, rowKey, moment } of decisions) {
    await scope.run('UPDATE deletion SET deleted_at = ? WHERE tbl = ? AND row_key = ?', [
      moment,
      tbl,
      rowKey,
    ]);
  }
};

/** Gives way to whatever the person writes meanwhile; the next open tries again. */
export const purgeExpiredTrash = async (db: DatabaseDriver, files: PhotoStore): Promise<number> => {
  const writes = watchForWrites();
  try {
    if (writes.sawWrite()) return 0;
    const expired = await findExpiredTrash(db);
    if (expired.length === 0 || writes.sawWrite()) return 0;
    const selectExpired = (from: JournalDatabase) =>
      from.query<{ id: number }>(
        `SELECT id FROM entry
         WHERE trashed_at IS NOT NULL AND id IN (SELECT value FROM json_each(?))`,
        [JSON.stringify(expired)],
      );
    const gone: { ids: number[]; files: EntryFiles } = await db.transaction(async (scope) => {
      const decisions = await readDecisions(scope, await selectExpired(scope));
      const purged = await purge(scope, selectExpired);
      await dateDeletions(scope, decisions);
      return purged;
    });
    await removeEntryFiles(db, files, gone.files);
    return gone.ids.length;
  } finally {
    writes.stop();
  }
};
