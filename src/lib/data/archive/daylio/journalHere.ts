/** What an import must know of the journal, to add only what is missing. */
import { rowIdentity } from '../rows/rowIdentity.ts';
import { tagGroups } from '../sections/vocabulary.ts';
import type { DatabaseDriver } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

/**
 * These names go into the SQL as they are, so they must stay fixed literals.
 */
const TABLES = [
  'entry',
  'gender_dimension',
  'milestone',
  'photo',
  'tag',
  'voice_recording',
] as const;
type ImportedTable = (typeof TABLES)[number];

export interface JournalHere {
  readonly tagGroups: ArchiveJournal['tagGroups'];
  has(table: ImportedTable, id: string): boolean;
  /** What the person has deleted doesn't come back with another import. */
  wasDeleted(table: ImportedTable, id: string): boolean;
}

/**
 * Everything is read in one scope, so that rows, deletions and tag groups fit together. The
 * answers then come from memory: what is written later doesn't change them.
 */
export const readJournalHere = (db: DatabaseDriver): Promise<JournalHere> =>
  db.readSnapshot(async (scope) => {
    const names = async (sql: string) => {
      const rows = await scope.query<{ name: string }>(sql);
      return new Set(rows.map(({ name }) => name));
    };
    // One query for all tables, with names such as "tag x1": the table in front keeps equal ids of
    // different tables apart. `has` must build its key in the same way.
    const here = await names(
      TABLES.map(
        (table) => `SELECT '${table} ' || ${rowIdentity(table)} AS name FROM ${table}`,
      ).join(' UNION ALL '),
    );
    const deleted = await names("SELECT tbl || ' ' || row_key AS name FROM deletion");
    return {
      tagGroups: await tagGroups.read(scope),
      has: (table, id) => here.has(`${table} ${id}`),
      wasDeleted: (table, id) => deleted.has(`${table} ${id}`),
    };
  });
