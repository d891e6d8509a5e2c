/**
 * All areas of the journal over one database. A new area takes an import and a row in
 * `makeJournalAreas`; the contract must list its methods.
 */
import { NOTHING_WRITTEN, type JournalCommands } from './classifiedJournal.ts';
import { builtInsFingerprint } from './schema/builtInsFingerprint.ts';
import type { PhotoStore } from './photos/photoStore.ts';
import type { SessionGate } from './sessionGate.ts';
import type { DatabaseDriver } from './sqlite/driver.ts';

export const makeJournalAreas = (_db: DatabaseDriver, _files: PhotoStore) => ({});

/**
 * Derived from the factory, so an area added to the object it returns appears in this type without
 * a second declaration.
 */
export type JournalAreas = ReturnType<typeof makeJournalAreas>;

export interface JournalRegistry {
  readonly areas: JournalAreas;
  readonly commands: JournalCommands<JournalAreas>;
}

export const makeJournalRegistry = (db: DatabaseDriver, files: PhotoStore): JournalRegistry => ({
  areas: makeJournalAreas(db, files),
  commands: {
    // With `unlessCurrent`, the `application_id` stored in the database is compared with the
    // fingerprint of the built-ins, and a match ends the call before the reconciling module is
    // loaded. Without the option, the built-ins are reconciled whatever the database holds.
    async reconcileBuiltIns({ unlessCurrent = false } = {}) {
      const fingerprint = builtInsFingerprint();
      if (unlessCurrent) {
        const [row] = await db.query<{ application_id: number }>('PRAGMA application_id');
        // When the query gives no row, `undefined` differs from the fingerprint, and the
        // reconciling goes ahead.
        if (row?.application_id === fingerprint) return NOTHING_WRITTEN;
      }
      const { reconcileBuiltIns } = await import('./schema/reconcileBuiltIns.ts');
      await reconcileBuiltIns(db, fingerprint);
    },

    async discardEverything() {
      const { discardJournalRows } = await import('./discardJournalRows.ts');
      await db.transaction(discardJournalRows);
    },

    // Hands over the factory and not finished areas, so the capture can build areas over a driver
    // of its choice.
    async undoable(body) {
      const { captureDelete } = await import('./undoableCapture.ts');
      return captureDelete(db, files, makeJournalAreas, body);
    },
  },
});

/** The database of the session, whichever connection it holds at the moment of a call. */
export const makeJournalFacade = (connection: SessionGate<DatabaseDriver>): DatabaseDriver => ({
  // Each call asks the gate for the database anew. Keeping `db` outside the callback would tie
  // later calls to a connection that the session may have replaced.
  exec: (sql) => connection.run((db) => db.exec(sql)),
  query: (sql, parameters) => connection.run((db) => db.query(sql, parameters)),
  run: (sql, parameters) => connection.run((db) => db.run(sql, parameters)),
  getUserVersion: () => connection.run((db) => db.getUserVersion()),
  setUserVersion: (version) => connection.run((db) => db.setUserVersion(version)),
  // The whole body runs inside one `run`, so its statements share a single connection.
  transaction: (body) => connection.run((db) => db.transaction(body)),
  readSnapshot: (reader) => connection.run((db) => db.readSnapshot(reader)),
  async close() {
    throw new Error('the journal session closes its own database');
  },
});
