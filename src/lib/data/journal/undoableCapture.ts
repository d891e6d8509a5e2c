/**
 * Runs a delete so that it can be taken back: while it runs, temporary triggers write down the SQL
 * that undoes each changed row, and files that it frees are held back.
 */
import { requestOrphanSweepRetry } from '../photos/sweepStamps.ts';
import { removeEmptiedMeanwhile } from '../photos/emptiedEntries.ts';
import { holdBackFiles, unclaimedFileNames } from '../photos/fileClaims.ts';
import { countSentBackups } from '../archive/sentBackups.ts';
import { noteOutlived } from '../archive/merge/outlived.ts';
import { changeRegimens } from '../care/doses/automaticDoses.ts';
import { LAB_TIMING_COLUMNS } from '../care/labs/labTiming.ts';
import { ChangedSinceError, type JournalUndo } from './classifiedJournal.ts';
import type { Deletion } from '../archive/sections/deletions.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { DatabaseDriver, TransactionScope } from '../sqlite/driver.ts';

interface CapturedChange {
  readonly kind: 'd' | 'u' | 'i';
  readonly tbl: string;
  readonly rid: number;
  readonly inverse: string;
}

/** What an updated column held after the delete; if it holds something else, there is no way back. */
interface Guard {
  readonly tbl: string;
  readonly rid: number;
  readonly col: string;
  readonly val: string;
}

interface Captured {
  readonly changes: readonly CapturedChange[];
  readonly guards: readonly Guard[];
  /** How many backups had been made before the delete. */
  readonly sentBefore: number;
}

export const captureDelete = async <Areas>(
  db: DatabaseDriver,
  files: PhotoStore,
  makeAreas: (db: DatabaseDriver, files: PhotoStore) => Areas,
  body: (areas: Areas) => Promise<unknown>,
): Promise<JournalUndo> => {
  const freed: string[] = [];
  const sentBefore = countSentBackups();
  const deferring: PhotoStore = {
    ...files,
    remove: async (name) => void freed.push(name),
  };

  // The temporary tables hold journal text in the clear: they must never reach a file.
  await db.exec('PRAGMA temp_store = MEMORY');
  const { changes, guards } = await db.transaction(async (scope) => {
    const tables = await readTables(scope);
    await scope.exec(captureSql(tables));
    await body(makeAreas(asDriver(scope), deferring));
    const changes = await scope.query<CapturedChange>(
      'SELECT kind, tbl, rid, inverse FROM undo_log ORDER BY seq',
    );
    const guards = await scope.query<Guard>(
      'SELECT tbl, rid, col, val FROM undo_guard ORDER BY seq',
    );
    await scope.exec(releaseSql(tables));
    return { changes, guards };
  });

  if (freed.length > 0) requestOrphanSweepRetry();
  const captured = {
    changes: withoutPassing(changes),
    guards: neededGuards(guards, changes),
    sentBefore,
  };
  return makeHandle(db, files, captured, freed);
};

const makeHandle = (
  db: DatabaseDriver,
  files: PhotoStore,
  captured: Captured,
  freed: readonly string[],
): JournalUndo => {
  /** Dropped at the end, since it holds the text of deleted rows. */
  let open: Captured | undefined = captured;
  const release = holdBackFiles(freed);
  const close = () => {
    open = undefined;
    release();
  };
  const removeFreed = async () => {
    const unclaimed = await unclaimedFileNames(db, freed).catch(() => []);
    for (const name of unclaimed) {
      await files
        .remove(name)
        .catch((error) => console.warn('Could not remove a deleted file', error));
    }
  };

  /** Removes entries that have lost their last content. After a lock, the next deletion does it. */
  const removeEmptied = async (onEntriesGone?: () => void) => {
    if (await removeEmptiedMeanwhile(db).catch(() => false)) onEntriesGone?.();
  };

  return {
    tables: [...new Set(captured.changes.map(({ tbl }) => tbl))],

    async undo({ inPart = false } = {}, onEntriesGone) {
      if (!open || open.changes.length === 0) return;
      await putBack(db, open, inPart);
      close();
      if (inPart) await removeFreed();
      // Entries that other deletions have emptied may have waited for this undo.
      await removeEmptied(onEntriesGone);
    },

    async finish(onEntriesGone) {
      if (!open) return;
      close();
      await removeFreed();
      await removeEmptied(onEntriesGone);
    },
  };
};

const putBack = (
  db: DatabaseDriver,
  { changes, guards, sentBefore }: Captured,
  inPart: boolean,
) => {
  // Since then, doses may have been logged for the days of a pause that comes back, or left out for a regimen.
  const isOfRegimens = changes.some(({ tbl }) => ['dose_pause', 'regimen_episode'].includes(tbl));
  const write = async (scope: TransactionScope) => {
    // Another device may have heard of the deletion. Then what comes back is dated after it, and what the undo
    // itself deletes leaves a deletion.
    const isKnownElsewhere = countSentBackups() > sentBefore;
    const deletions = isKnownElsewhere ? await readOwnDeletions(scope, changes) : [];
    const mark = isKnownElsewhere ? undefined : await markDeletions(scope);
    await scope.exec('PRAGMA defer_foreign_keys = ON');
    await scope.exec(
      changes
        .map(({ inverse }) => inverse)
        .toReversed()
        .join(';\n'),
    );
    // Rows that the delete itself had added, such as automatic doses, go without leaving a deletion.
    if (mark !== undefined) await scope.run('DELETE FROM deletion WHERE id >= ?', [mark]);
    if (inPart) await leaveOutOwnerless(scope, changes);
    if (!isKnownElsewhere) return;
    await noteOutlived(scope, deletions);
    for (const { tbl, rid, col, val } of guards) {
      if (col !== 'updated_at') continue;
      await scope.run(
        `UPDATE ${quoteName(tbl)} SET updated_at = max(updated_at, ?) WHERE rowid = ?`,
        [Number(val) + 1, rid],
      );
    }
  };
  return db.transaction(async (scope) => {
    // Before the doses are brought in line, which may change the same rows.
    for (const guard of guards) await assertUnchanged(scope, guard, inPart);
    await (isOfRegimens ? changeRegimens(scope, write) : write(scope));
  });
};

/** More deletions than a single delete can have removed from the end of the table. */
const FAR = 1_000_000;

/** Gives an id above all deletions that the undo puts back, and below all that it causes. */
const markDeletions = async (scope: TransactionScope): Promise<number> => {
  const { lastInsertRowid } = await scope.run(
    `INSERT INTO deletion (id, tbl, row_key, deleted_at)
     SELECT coalesce(max(id), 0) + ${FAR}, '', '', 0 FROM deletion`,
  );
  return lastInsertRowid;
};

/** The deletions that the undoable delete has left. */
const readOwnDeletions = (scope: TransactionScope, changes: readonly CapturedChange[]) => {
  const noted = changes.filter(({ tbl }) => tbl === 'deletion').map(({ rid }) => rid);
  return scope.query<Deletion>(
    `SELECT tbl AS "table", row_key AS id, deleted_at AS "deletedAt" FROM deletion
     WHERE id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(noted)],
  );
};

const assertUnchanged = async (
  scope: TransactionScope,
  { tbl, rid, col, val }: Guard,
  mayBeGone: boolean,
) => {
  const [row] = await scope.query<{ same: number }>(
    `SELECT ${quoteName(col)} IS ${val} AS same FROM ${quoteName(tbl)} WHERE rowid = ?`,
    [rid],
  );
  if (row ? row.same : mayBeGone) return;
  throw new ChangedSinceError(
    `${tbl}.${col} has changed since the deletion, so it is not put back`,
  );
};

/**
 * Where the record that a row belongs to is gone for good, the row is deleted again, with its own parts. A
 * mere link to such a record is emptied.
 */
const leaveOutOwnerless = async (scope: TransactionScope, changes: readonly CapturedChange[]) => {
  for (const table of new Set(changes.map(({ tbl }) => tbl))) {
    const lost = await scope.query<{ rid: number; col: string; owned: number }>(
      `SELECT broken.rowid AS rid, link."from" AS col, link.on_delete = 'CASCADE' AS owned
       FROM pragma_foreign_key_check(?) broken
       JOIN pragma_foreign_key_list(?) link ON link.id = broken.fkid`,
      [table, table],
    );
    for (const { rid, col, owned } of lost) {
      const change = owned
        ? `DELETE FROM ${quoteName(table)}`
        : `UPDATE ${quoteName(table)} SET ${quoteName(col)} = NULL`;
      await scope.run(`${change} WHERE rowid = ?`, [rid]);
    }
  }
};

const rowOf = ({ tbl, rid }: Pick<CapturedChange, 'tbl' | 'rid'>) => `${tbl}\n${rid}`;

/** Leaves out rows that came and went during the delete: another row may have their row id by now. */
const withoutPassing = (changes: readonly CapturedChange[]) => {
  const ofRows = Map.groupBy(changes, rowOf);
  return changes.filter((change) => {
    const ofRow = ofRows.get(rowOf(change))!;
    return ofRow[0].kind !== 'i' || ofRow.at(-1)!.kind !== 'd';
  });
};

const neededGuards = (guards: readonly Guard[], changes: readonly CapturedChange[]) => {
  const deleted = new Set(changes.filter(({ kind }) => kind === 'd').map(rowOf));
  const last = new Map<string, Guard>();
  for (const guard of guards) {
    if (!deleted.has(rowOf(guard))) last.set(`${rowOf(guard)}\n${guard.col}`, guard);
  }
  return [...last.values()];
};

/** The capture runs in one transaction: each transaction that the body asks for joins that one. */
const asDriver = (scope: TransactionScope): DatabaseDriver => {
  const joined = {
    exec: scope.exec,
    query: scope.query,
    run: scope.run,
    getUserVersion: scope.getUserVersion,
    setUserVersion: scope.setUserVersion,
    deferUntilCommit: scope.deferUntilCommit,
    transaction: (body: (scope: TransactionScope) => Promise<unknown>) =>
      body(joined as unknown as TransactionScope),
    readSnapshot: (reader: (scope: TransactionScope) => Promise<unknown>) =>
      reader(joined as unknown as TransactionScope),
    close: async () => {
      throw new Error('an undoable delete cannot close the connection');
    },
  };
  return joined as unknown as DatabaseDriver;
};

interface CapturedTable {
  readonly name: string;
  readonly columns: readonly string[];
  /** The columns that tell a row, where none of them is the row id itself. */
  readonly keys: readonly string[];
  /** Columns that are emptied when the row they name is deleted. */
  readonly emptied: ReadonlyMap<string, { readonly table: string; readonly column: string }>;
}

const readTables = async (scope: TransactionScope): Promise<CapturedTable[]> => {
  const rows = await scope.query<{
    tbl: string;
    col: string;
    pk: number;
    type: string;
    is_virtual: number;
  }>(`
    SELECT m.name AS tbl, c.name AS col, c.pk, upper(c.type) AS type,
           m.sql LIKE 'CREATE VIRTUAL TABLE%' AS is_virtual
    FROM sqlite_master m JOIN pragma_table_info(m.name) c
    WHERE m.type = 'table' AND m.name NOT LIKE 'sqlite\\_%' ESCAPE '\\'
    ORDER BY m.name, c.cid`);

  const links = await scope.query<{ tbl: string; col: string; named: string; named_col: string }>(`
    SELECT m.name AS tbl, f."from" AS col, f."table" AS named, f."to" AS named_col
    FROM sqlite_master m JOIN pragma_foreign_key_list(m.name) f
    WHERE m.type = 'table' AND f.on_delete = 'SET NULL'`);

  const virtual = new Set(rows.filter((row) => row.is_virtual).map(({ tbl }) => tbl));
  const shadows = ['data', 'idx', 'content', 'docsize', 'config'];
  const leftOut = new Set(
    [...virtual].flatMap((name) => [name, ...shadows.map((shadow) => `${name}_${shadow}`)]),
  );
  return [...Map.groupBy(rows, ({ tbl }) => tbl)]
    .filter(([name]) => !leftOut.has(name))
    .map(([name, columns]) => {
      const keys = columns.filter(({ pk }) => pk > 0);
      const ownsRowId = keys.length === 1 && keys[0].type === 'INTEGER';
      return {
        name,
        columns: columns.map(({ col }) => col),
        keys: ownsRowId ? [] : keys.map(({ col }) => col),
        emptied: new Map(
          links
            .filter(({ tbl }) => tbl === name)
            .map((link) => [link.col, { table: link.named, column: link.named_col }]),
        ),
      };
    });
};

const quoteName = (name: string) => `"${name.replaceAll('"', '""')}"`;
const quoteText = (text: string) => `'${text.replaceAll("'", "''")}'`;

const captureSql = (tables: readonly CapturedTable[]) => `
  CREATE TEMP TABLE undo_log (
    seq INTEGER PRIMARY KEY, kind TEXT NOT NULL, tbl TEXT NOT NULL, rid INTEGER NOT NULL,
    inverse TEXT NOT NULL
  );
  CREATE TEMP TABLE undo_guard (
    seq INTEGER PRIMARY KEY, tbl TEXT NOT NULL, rid INTEGER NOT NULL, col TEXT NOT NULL,
    val TEXT NOT NULL
  );
  ${tables.map(triggersOf).join('\n')}`;

const releaseSql = (tables: readonly CapturedTable[]) => `
  ${tables.map((_, n) => ['d', 'u', 'i'].map((kind) => `DROP TRIGGER undo_${kind}_${n};`).join('')).join('\n')}
  DROP TABLE undo_log;
  DROP TABLE undo_guard;`;

const joinSql = (pieces: readonly string[], separator: string) =>
  pieces.join(` || ${quoteText(separator)} || `);

/** Another row may have taken the row id meanwhile, if nothing refers to it: then the row gets a new one. */
const freeRowId = (table: string) => {
  const ifFree = `(SELECT :id WHERE NOT EXISTS (SELECT 1 FROM ${table} WHERE rowid = :id))`;
  return `replace(${quoteText(ifFree)}, ':id', OLD.rowid)`;
};

/** A record that the row links to may have been deleted since: then the row comes back without the link. */
const oldValue = ({ emptied }: CapturedTable, column: string) => {
  const value = `quote(OLD.${quoteName(column)})`;
  const named = emptied.get(column);
  if (!named) return value;
  const [table, key] = [named.table, named.column].map(quoteName);
  return `${quoteText(`(SELECT ${key} FROM ${table} WHERE ${key} = `)} || ${value} || ')'`;
};

/** A schedule may have logged the deleted dose once more: that dose takes the values of the deleted one. */
const replacingSql = ({ name, columns }: CapturedTable) => {
  if (name !== 'dose_event') return '';
  const assignments = columns
    .filter((column) => column !== 'id')
    .map((column) => `${quoteName(column)} = excluded.${quoteName(column)}`);
  return ` ON CONFLICT DO UPDATE SET ${assignments.join(', ')}`;
};

/** Deleting a dose times blood tests anew. An undo brings back all columns of their timing together. */
const isTiming = (column: string) => LAB_TIMING_COLUMNS.includes(column);

const triggersOf = (captured: CapturedTable, n: number) => {
  const { name, columns, keys } = captured;
  const table = quoteName(name);
  const tableText = quoteText(name);
  const ownRowId = keys.length === 0;
  const restored = [...(ownRowId ? [] : ['rowid']), ...columns.map(quoteName)];
  const oldValues = [
    ...(ownRowId ? [] : [freeRowId(table)]),
    ...columns.map((column) => oldValue(captured, column)),
  ];
  const insertHead = quoteText(`INSERT INTO ${table} (${restored.join(', ')}) VALUES (`);
  const insertTail = quoteText(`)${replacingSql(captured)}`);
  const thisRow = ownRowId
    ? `'rowid = ' || NEW.rowid`
    : joinSql(
        keys.map((key) => `${quoteText(`${quoteName(key)} IS `)} || quote(NEW.${quoteName(key)})`),
        ' AND ',
      );
  const changed = (column: string) =>
    (isTiming(column) ? LAB_TIMING_COLUMNS : [column])
      .map(quoteName)
      .map((part) => `OLD.${part} IS NOT NEW.${part}`)
      .join(' OR ');
  const assignments = columns
    .map(
      (column) =>
        `CASE WHEN ${changed(column)} THEN ${quoteText(`,${quoteName(column)} = `)} || quote(OLD.${quoteName(column)}) ELSE '' END`,
    )
    .join(' || ');
  const anyChanged = columns.map(changed).join(' OR ');
  const guards = columns
    .filter((column) => !isTiming(column))
    .map(
      (column) => `
      INSERT INTO undo_guard (tbl, rid, col, val)
        SELECT ${tableText}, NEW.rowid, ${quoteText(column)}, quote(NEW.${quoteName(column)})
        WHERE ${changed(column)};`,
    )
    .join('');

  return `
    CREATE TEMP TRIGGER undo_d_${n} BEFORE DELETE ON main.${table} BEGIN
      INSERT INTO undo_log (kind, tbl, rid, inverse)
        VALUES ('d', ${tableText}, OLD.rowid,
          ${insertHead} || ${joinSql(oldValues, ',')} || ${insertTail});
    END;
    CREATE TEMP TRIGGER undo_u_${n} BEFORE UPDATE ON main.${table} BEGIN
      INSERT INTO undo_log (kind, tbl, rid, inverse)
        SELECT 'u', ${tableText}, OLD.rowid,
          ${quoteText(`UPDATE ${table} SET `)} || substr(${assignments}, 2)
          || ' WHERE ' || ${thisRow}
        WHERE ${anyChanged};${guards}
    END;
    CREATE TEMP TRIGGER undo_i_${n} AFTER INSERT ON main.${table} BEGIN
      INSERT INTO undo_log (kind, tbl, rid, inverse)
        VALUES ('i', ${tableText}, NEW.rowid,
          ${quoteText(`DELETE FROM ${table} WHERE `)} || ${thisRow});
    END;`;
};
