/**
 * The encrypted journal file in the browser's private file area, with the copy that is kept while
 * its schema changes. Runs in a worker: only there can the engine reach those files.
 */
import { noteOpenFile, wasClosed, type OpenFile } from './openFiles.ts';
import { poolDirectoryName } from './poolDirectory.ts';
import {
  loadEngine,
  runQuery,
  runStatement,
  type Engine,
  type EngineDatabase,
  type FilePool,
} from './engine.ts';
import { openWithoutLoss } from './folderGuard.ts';
import { correctPoolAnswers } from './poolFileAnswers.ts';
import { takePool } from './poolLock.ts';
import type { SqlParameters } from './driver.ts';

const POOL = 'opfs-sahpool';
const CIPHER_LAYER = `multipleciphers-${POOL}`;
const ROOM_FOR_FILES = 8;

interface Target {
  readonly path: string;
  readonly copyPath: string;
  readonly hexKey: string;
}

const keyDatabase = (database: EngineDatabase, hexKey: string) => {
  database.exec("PRAGMA cipher='chacha20'");
  database.exec(`PRAGMA hexkey='${hexKey}'`);
  // A wrong key shows at the first read.
  database.exec('SELECT count(*) FROM sqlite_master');
  database.exec('PRAGMA foreign_keys = ON');
};

/** The file goes first: a rollback journal without one is harmless, a file without its own is not. */
const remove = (pool: FilePool, path: string) => {
  pool.unlink(path);
  pool.unlink(`${path}-journal`);
};

export const makeJournalFile = () => {
  let engine: Promise<Engine> | undefined;
  let pool: FilePool | undefined;
  let pausedPool: FilePool | undefined;
  let poolFailure: unknown;
  let anyFile: OpenFile | undefined;
  let releasePool: (() => void) | undefined;
  let target: Target | undefined;
  let database: EngineDatabase | undefined;

  const attach = () =>
    (engine ??= loadEngine().catch((error: unknown) => {
      engine = undefined;
      throw error;
    }));

  const makePool = async (sqlite: Engine, path: string) => {
    const installed = await sqlite.installOpfsSAHPoolVfs({
      name: POOL,
      directory: poolDirectoryName(path),
      initialCapacity: ROOM_FOR_FILES,
      clearOnInit: false,
    });
    const { sqlite3mc_vfs_create: createCipherLayer } = sqlite.capi as unknown as {
      sqlite3mc_vfs_create(name: string, makeDefault: number): number;
    };
    const code = createCipherLayer(POOL, 1);
    if (code !== 0) throw new Error(`sqlite3mc_vfs_create failed: rc=${code}`);
    // A first start that was cut short may have made fewer.
    await installed.reserveMinimumCapacity(ROOM_FOR_FILES);
    correctPoolAnswers(sqlite, installed);
    return installed;
  };

  const installPool = async (path: string) => {
    const sqlite = await attach();
    if (pool) return sqlite;
    // A file that opens after another was refused stays with this worker, and the next try here
    // would find only some of them: a new worker finds all.
    if (poolFailure) throw poolFailure;
    const release = await takePool(poolDirectoryName(path));
    try {
      const { opened, file } = await noteOpenFile(() =>
        openWithoutLoss(() => pausedPool?.unpauseVfs() ?? makePool(sqlite, path)),
      );
      pool = opened;
      anyFile = file;
      pausedPool = undefined;
      releasePool = release;
    } catch (error) {
      // Its worker still has some of the files, so the lock goes with the worker, too.
      poolFailure = error;
      throw error;
    }
    return sqlite;
  };

  const aim = async ({ path, hexKey }: { path: string; hexKey: string }) => {
    if (!/^[0-9a-f]{64}$/.test(hexKey)) throw new Error('the journal key has the wrong form');
    await installPool(path);
    const absolute = path.startsWith('/') ? path : `/${path}`;
    target = { path: absolute, copyPath: `${absolute}.pre-migration-backup`, hexKey };
  };

  const aimed = async () => {
    if (!target) throw new Error('no journal file was named');
    const sqlite = await installPool(target.path);
    return { ...target, sqlite, pool: pool! };
  };

  const openKeyed = (sqlite: Engine, path: string, hexKey: string) => {
    const opened = new sqlite.oo1.DB(`file:${path}?vfs=${CIPHER_LAYER}`, 'c');
    try {
      keyDatabase(opened, hexKey);
      return opened;
    } catch (error) {
      opened.close();
      throw error;
    }
  };

  const isOpen = () => {
    if (!database) throw new Error('the journal is not open');
    return database;
  };

  const vacuumInto = (from: EngineDatabase, path: string, hexKey: string) =>
    from.exec({
      sql: 'VACUUM INTO ?',
      bind: [`file:${path}?vfs=${CIPHER_LAYER}&cipher=chacha20&hexkey=${hexKey}`],
    });

  /** Whether the copy opens with the key, holds tables and reads whole. */
  const copyIsWhole = async () => {
    const { sqlite, pool, copyPath, hexKey } = await aimed();
    if (!pool.getFileNames().includes(copyPath)) return false;
    let copy: EngineDatabase | undefined;
    try {
      copy = openKeyed(sqlite, copyPath, hexKey);
      const tables = copy.selectValue("SELECT count(*) FROM sqlite_master WHERE type = 'table'");
      return Number(tables) > 0 && copy.selectValue('PRAGMA quick_check(1)') === 'ok';
    } catch {
      return false;
    } finally {
      copy?.close();
    }
  };

  return {
    async attach() {
      await attach();
    },

    target: aim,

    async open(parameters: { path: string; hexKey: string }) {
      await aim(parameters);
      const { sqlite, path, hexKey } = await aimed();
      database?.close();
      database = undefined;
      database = openKeyed(sqlite, path, hexKey);
    },

    async exec({ sql }: { sql: string }) {
      isOpen().exec(sql);
    },

    async query({ sql, params }: { sql: string; params: SqlParameters }) {
      return runQuery(isOpen(), sql, params);
    },

    async run({ sql, params }: { sql: string; params: SqlParameters }) {
      return runStatement(await attach(), isOpen(), sql, params);
    },

    preMigrationCopyIsUsable: copyIsWhole,

    async copyDatabaseFile() {
      const { pool, copyPath, hexKey } = await aimed();
      remove(pool, copyPath);
      try {
        vacuumInto(isOpen(), copyPath, hexKey);
      } catch (error) {
        // Where the storage is full, half a copy would keep it so.
        remove(pool, copyPath);
        throw error;
      }
    },

    async restorePreMigrationCopy() {
      const { sqlite, pool, path, copyPath, hexKey } = await aimed();
      if (!pool.getFileNames().includes(copyPath)) {
        throw new Error('there is no pre-migration copy to restore');
      }
      // The journal goes only once the copy is known to be whole.
      if (!(await copyIsWhole())) throw new Error('the pre-migration copy cannot be read whole');
      database?.close();
      database = undefined;
      const copy = openKeyed(sqlite, copyPath, hexKey);
      try {
        remove(pool, path);
        vacuumInto(copy, path, hexKey);
      } finally {
        copy.close();
      }
    },

    async cleanupPreMigrationCopy() {
      const { pool, copyPath } = await aimed();
      remove(pool, copyPath);
    },

    async hasLostFiles() {
      return pool !== undefined && anyFile !== undefined && wasClosed(anyFile);
    },

    /** Releases the files, so that another worker can take them. */
    async close() {
      database?.close();
      database = undefined;
      pausedPool = pool?.pauseVfs() ?? pausedPool;
      pool = undefined;
      releasePool?.();
      releasePool = undefined;
    },
  };
};

export type JournalFile = ReturnType<typeof makeJournalFile>;
