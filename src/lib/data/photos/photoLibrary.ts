/** Every photo and video of the journal in one list, whatever record it belongs to. */
import { isKindHidden, type AreaStates } from '../rules/areaVisibility.ts';
import { sqlFlag } from '../tables/sqlRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export type LibrarySource =
  'entry' | 'milestone' | 'hairRemoval' | 'tryout' | 'procedure' | 'video' | 'progress';

export interface LibraryPhoto {
  readonly id: string;
  readonly fileName: string;
  readonly epochDay: EpochDay;
  readonly source: LibrarySource;
  readonly ownerName: string | null;
  readonly ownerId: string;
  readonly starred: boolean;
}

/** What the library shows has a rank among the records of its day. */
const SHOWN = 'FROM media_file WHERE source_rank IS NOT NULL AND visible';

export const makePhotoLibraryArea = (
  db: JournalDatabase,
  areaStates: { getAreaStates(): Promise<AreaStates> },
) => {
  // `condition` goes into the SQL text as it stands, so it has to be a fixed fragment that carries
  // on the WHERE clause, beginning with AND.
  const read = async (condition = ''): Promise<LibraryPhoto[]> => {
    const [states, rows] = await Promise.all([
      areaStates.getAreaStates(),
      db.query<Omit<LibraryPhoto, 'starred'> & { starred: number }>(
        `SELECT id, file_name AS fileName, epoch_day AS epochDay, source, owner_name AS ownerName,
           owner_id AS ownerId, starred
         ${SHOWN} ${condition} ORDER BY epoch_day, source_rank, owner_order, row_id`,
      ),
    ]);
    // Hidden kinds are dropped here, not in the query, and the query's order is kept. The flag
    // arrives as a number and leaves as a boolean.
    return rows
      .filter(({ source }) => !isKindHidden(source, states))
      .map((row) => ({ ...row, starred: sqlFlag(row.starred) }));
  };

  return {
    inJournal: () => read(),
    starred: () => read('AND starred'),
    // Stops at the first shown row and doesn't ask for the area states, so photos of a hidden kind
    // count here although inJournal leaves them out.
    hasAny: async () => (await db.query(`SELECT 1 ${SHOWN} LIMIT 1`)).length > 0,
  };
};
