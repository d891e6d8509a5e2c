/** Counts the records of a backup that a merge has left out, since they were deleted here. */
import { ARCHIVE_SECTION_NAMES, sectionOf, type ArchiveJournal } from '../archiveSections.ts';
import { nameOf } from '../sections/deletions.ts';
import { readAllDeleted } from './outlived.ts';
import { identityOf, ownerNamedIn, type AnyRow } from '../rows/recordTable.ts';
import { loadRowIds } from '../rows/writeRecords.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/** Lists that the app keeps by itself, or in which a deleted row was only a tick or a switch. */
const NO_RECORDS: readonly string[] = [
  'areaStates',
  'eraMutes',
  'importLog',
  'reminders',
  'roadmapChecks',
];

export const countLeftDeleted = async (db: TransactionScope, journal: ArchiveJournal) => {
  const deleted = new Set((await readAllDeleted(db)).map(nameOf));
  const entriesHere = await loadRowIds(db, 'entry');
  /** An entry that held only photos has gone with the last of them, without a deletion of its own. */
  const isEmptied = (row: AnyRow) => !entriesHere.has(row.uuid as string);
  let count = 0;
  for (const name of ARCHIVE_SECTION_NAMES) {
    const [table] = sectionOf(name).tables;
    if (!table || NO_RECORDS.includes(name)) continue;
    for (const row of journal[name] as unknown as readonly AnyRow[]) {
      const isGone = deleted.has(nameOf({ table: table.table, id: identityOf(table, row) }));
      if (!isGone && !(name === 'entries' && isEmptied(row))) continue;
      // Neither records from the backup's trash count, nor parts that went with their record.
      const owner = table.owner?.field && ownerNamedIn(table.owner, row);
      const wentAlong = owner && deleted.has(nameOf({ table: table.owner!.table, id: owner }));
      if (row.trashedAt == null && !wentAlong) count += 1;
    }
  }
  return count;
};
