/** A merge brings nothing back that was deleted here. Tells how many records of the backup that are. */
import { ARCHIVE_SECTION_NAMES, sectionOf, type ArchiveJournal } from './archiveSections.ts';
import { nameOf } from './rows/lives.ts';
import { readAllDeleted } from './rows/outlived.ts';
import { identityOf, ownerNamedIn, type AnyRow } from './rows/recordTable.ts';
import { loadRowIds } from './rows/writeRecords.ts';
import type { TransactionScope } from '../sqlite/driver.ts';

/** Lists that the app keeps by itself, or that hold no records: whoever unticks a step deletes none. */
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
  /** One that only held photos has gone with them, and nobody has deleted it. */
  const isEmptied = (row: AnyRow) => !entriesHere.has(row.uuid as string);
  let count = 0;
  for (const name of ARCHIVE_SECTION_NAMES) {
    const [table] = sectionOf(name).tables;
    if (!table || NO_RECORDS.includes(name)) continue;
    for (const row of journal[name] as unknown as readonly AnyRow[]) {
      const isGone = deleted.has(nameOf({ table: table.table, id: identityOf(table, row) }));
      if (!isGone && !(name === 'entries' && isEmptied(row))) continue;
      // It was in the trash already, or went with the record that it is a part of.
      const owner = table.owner?.field && ownerNamedIn(table.owner, row);
      const wentAlong = owner && deleted.has(nameOf({ table: table.owner!.table, id: owner }));
      if (row.trashedAt == null && !wentAlong) count += 1;
    }
  }
  return count;
};
