/** One collection of a backup's journal: what its rows look like, and how they leave and come back. */
import type { SnapshotScope, TransactionScope } from '../../sqlite/driver.ts';
import type { RecordTable } from './recordTable.ts';
import type { Kind } from './valueKinds.ts';

export interface ArchivedRow {
  /** When the person last changed it. Older backups don't always say. */
  readonly updatedAt?: number;
}

export interface ApplyContext {
  readonly db: TransactionScope;
  /** The backup takes the emptied journal's place, or adds what is newer to this device's journal. */
  readonly mode: 'replace' | 'merge';
  /** All collections of the backup, checked. */
  readonly journal: Readonly<Record<string, readonly object[]>>;
  /** Those of all collections, records before their parts. */
  readonly tables: readonly RecordTable[];
  /** The ids of records that were deleted on this device, and are there again with the merge. */
  readonly revived: ReadonlySet<string>;
  readonly now: number;
  /** The date of rows that bear none; now, if it is left out. */
  readonly undatedAt?: number;
}

export interface ArchiveSection<Row = ArchivedRow> {
  /** Collections that must be written before this one. */
  readonly after: readonly string[];
  /** The collection's own table, and then those of the lists in its rows. */
  readonly tables: readonly RecordTable[];
  /** Empties its tables before a backup takes their place. */
  readonly discard: readonly string[];
  readonly accepts: Kind<Row>;
  /** No two rows of a collection share it. */
  identityOf(row: Row): string;
  read(db: SnapshotScope): Promise<Row[]>;
  apply(context: ApplyContext, rows: readonly Row[]): Promise<unknown>;
}
