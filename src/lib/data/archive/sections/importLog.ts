/** What was brought in from other apps, and how much each time. */
import { nowMs, randomUuid } from '../../tables/recordIdentity.ts';
import { column, uuid, type Field } from '../rows/fields.ts';
import { tableSection } from '../rows/tableSection.ts';
import { mapOf, number, text, timestamp } from '../rows/valueKinds.ts';
import type { SqlStatements } from '../../sqlite/driver.ts';

/** How many records of each kind were added. */
export type ImportCounts = Readonly<Record<string, number>>;

/**
 * The whole map lives in one column as JSON text, so a new kind of record needs no new column.
 */
const counts: Field<ImportCounts> = {
  accepts: mapOf(number),
  select: 'counts',
  read: (stored) => JSON.parse(stored as string) as ImportCounts,
  columns: [{ name: 'counts', write: (value) => JSON.stringify(value) }],
};

/**
 * The uuid settles the order of imports logged at the same moment.
 */
export const importLog = tableSection({
  table: 'import_log',
  orderBy: 'imported_at, uuid',
  fields: {
    id: uuid,
    source: column('source', text),
    importedAt: column('imported_at', timestamp),
    counts,
  },
});

/**
 * Needs only run, so a caller can pass any object that has it, and may choose the id itself.
 */
export const writeImportLog = async (
  db: Pick<SqlStatements, 'run'>,
  source: string,
  added: ImportCounts,
  id = randomUuid(),
) => {
  // Read once, so that both time columns hold the same moment.
  const now = nowMs();
  await db.run(
    `INSERT INTO import_log (uuid, source, counts, imported_at, updated_at)
     VALUES (?, ?, ?, ?, ?)`,
    [id, source, JSON.stringify(added), now, now],
  );
};
