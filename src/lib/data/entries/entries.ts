/** The journal's entries: reading, searching, saving, the trash. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { BAD_REGION_MAX, BODY_REGION_NEUTRAL, GOOD_REGION_MIN } from '../body/bodyRegions.ts';
import { timestampOfDayAndTime, type EpochDay } from '../rules/epochDay.ts';
import { withNewFiles } from '../photos/fileClaims.ts';
import {
  insertPhotoRow,
  storePhotoFiles,
  type EntryMediaRef,
  type NormalizedPhoto,
} from '../photos/mediaRows.ts';
import { nowMs, randomUuid } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { isBadMoment } from './badMoments.ts';
import { carriesTag, searchCondition, type EntrySearchFilters } from './entrySearch.ts';
import {
  assembleEntries,
  readEntryParts,
  toJournalEntry,
  ENTRY_COLUMNS,
  NEWEST_FIRST,
  type EntryRow,
  type JournalEntry,
} from './journalEntry.ts';
import { makeKeptDrafts } from './keptDrafts.ts';
import { saveEntry, type EntrySaveTools, type EntryUpsert } from './saveEntry.ts';
import { indexEntryNote, makeTrashMethods } from './trash.ts';
import { readTrashedAt } from './trashAge.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { SqlParameters } from '../sqlite/driver.ts';

export interface TrashedEntry extends JournalEntry {
  readonly trashedAt: number;
}

/**
 * Belongs after `FROM entry e`. Queries that read the table without that alias have to spell the
 * condition out themselves.
 */
const LIVE = 'e.trashed_at IS NULL';

export const makeEntriesArea = (
  db: JournalDatabase,
  files: PhotoStore,
  makeDoses: EntrySaveTools['makeDoses'],
) => {
  // The tail lands right behind the WHERE condition, so it has to begin with AND or ORDER BY. The
  // parameters bind the tail's placeholders alone, as the fixed part has none.
  const readRows = (tail: string, parameters: SqlParameters = []) =>
    db.query<EntryRow>(`SELECT ${ENTRY_COLUMNS} FROM entry e WHERE ${LIVE} ${tail}`, parameters);
  const read = async (tail: string, parameters: SqlParameters = []): Promise<JournalEntry[]> =>
    assembleEntries(db, await readRows(tail, parameters));

  /** The parts don't wait for the entries: a screen of days costs one way to the database. */
  const readDays = async (days: string, order: string, parameters: SqlParameters) => {
    // `days` stands in both queries and both bind the same parameters, so each placeholder must
    // belong to `days`. One in `order`, such as a LIMIT, would leave the query for the parts with
    // a value too many.
    const [rows, parts] = await Promise.all([
      readRows(`AND ${days} ${order}`, parameters),
      readEntryParts(db, {
        sql: `SELECT e.id FROM entry e WHERE ${LIVE} AND ${days}`,
        params: parameters,
      }),
    ]);
    return rows.map((row) => toJournalEntry(row, parts));
  };

  const latestBadMomentEntryId = async (
    tagIds?: readonly string[],
  ): Promise<number | undefined> => {
    // Latest means the highest row id, not the latest day: an entry added today about last week
    // comes before one added yesterday about yesterday. The region limit is written into the SQL,
    // so `bad.params` are the only values to bind.
    const bad = isBadMoment(tagIds);
    // A body region that felt bad makes no bad moment, but is reason enough to offer comfort.
    const [row] = await db.query<{ id: number }>(
      `SELECT e.id FROM entry e WHERE ${LIVE} AND (${bad.sql} OR EXISTS (
         SELECT 1 FROM entry_body_region r WHERE r.entry_id = e.id AND r.value <= ${BAD_REGION_MAX}))
       ORDER BY e.id DESC LIMIT 1`,
      bad.params,
    );
    return row?.id;
  };

  // An entry in the trash gives undefined, just like an unknown id.
  const getEntry = async (id: number): Promise<JournalEntry | undefined> =>
    (await read('AND e.id = ?', [id]))[0];

  return {
    getEntry,
    latestBadMomentEntryId,

    // Runs from the day's first moment to its last, while the other lists here start with the
    // newest.
    entriesForDay: (day: EpochDay) =>
      readDays('e.epoch_day = ?', 'ORDER BY e.timestamp, e.id', [day]),

    // The limit counts days that have live entries, not entries or calendar days. With entries on
    // days 10, 10, 7 and 3, a count of 2 gives the three entries of days 10 and 7.
    recentDays: (dayCount: number) =>
      readDays(
        `e.epoch_day IN (
           SELECT DISTINCT epoch_day FROM entry WHERE trashed_at IS NULL
           ORDER BY epoch_day DESC LIMIT ?
         )`,
        NEWEST_FIRST,
        [dayCount],
      ),

    // Both ends belong to the range; if `from` lies after `to`, nothing is found.
    entriesBetween: (from: EpochDay, to: EpochDay) =>
      readDays('e.epoch_day BETWEEN ? AND ?', NEWEST_FIRST, [from, to]),

    entriesWithTag(tagId: string, from: EpochDay, to: EpochDay, limit: number) {
      const tagged = carriesTag([tagId]);
      // Values are bound by position: the tag list, the two days, then the limit. The limit cuts
      // entries, so a day at the edge may come back in part.
      return read(`AND ${tagged.sql} AND e.epoch_day BETWEEN ? AND ? ${NEWEST_FIRST} LIMIT ?`, [
        ...tagged.params,
        from,
        to,
        limit,
      ]);
    },

    /**
     * Entries that can comfort after a bad moment: starred ones, those with good tags, and those where the
     * body felt right. An entry about a bad moment itself counts only if it is starred.
     */
    counterevidencePool(tagIds: readonly string[], limit: number) {
      const good = carriesTag(tagIds);
      const bad = isBadMoment();
      // The regions speak for an entry only if at least one is good and none lies below neutral; a
      // good tag can still bring in an entry with mixed regions. The values of `bad` come first
      // because its placeholders do. An empty `tagIds` leaves just the stars and the regions.
      return read(
        `AND (e.starred = 1 OR (NOT ${bad.sql} AND (${good.sql} OR (
           EXISTS (SELECT 1 FROM entry_body_region r
             WHERE r.entry_id = e.id AND r.value >= ${GOOD_REGION_MIN})
           AND NOT EXISTS (SELECT 1 FROM entry_body_region r
             WHERE r.entry_id = e.id AND r.value < ${BODY_REGION_NEUTRAL})
         )))) ${NEWEST_FIRST} LIMIT ?`,
        [...bad.params, ...good.params, limit],
      );
    },

    async latestBadMomentEntry(tagIds?: readonly string[]) {
      const id = await latestBadMomentEntryId(tagIds);
      // The first read finds no more than an id, so the whole entry takes a second one. If it goes
      // to the trash in between, the answer is undefined too.
      return id === undefined ? undefined : getEntry(id);
    },

    async searchEntries(
      query: string,
      tagIds: readonly string[],
      filtersOrLimit: EntrySearchFilters | number = {},
      limit?: number,
    ): Promise<JournalEntry[]> {
      // A number in third place is the limit: then no filters apply and the fourth argument is
      // ignored.
      const onlyLimit = typeof filtersOrLimit === 'number';
      const condition = searchCondition(query, tagIds, onlyLimit ? {} : filtersOrLimit);
      // Without a condition the answer is empty, not the whole journal.
      if (!condition) return [];
      const most = onlyLimit ? filtersOrLimit : limit;
      // Leaving the limit out gives every match, whereas a limit of 0 gives none.
      return read(`AND ${condition.sql} ${NEWEST_FIRST} ${most === undefined ? '' : 'LIMIT ?'}`, [
        ...condition.params,
        ...(most === undefined ? [] : [most]),
      ]);
    },

    async countSearchMatches(
      query: string,
      tagIds: readonly string[],
      filters: EntrySearchFilters = {},
    ): Promise<number> {
      // Built by the same function as the search itself, so the number agrees with what
      // `searchEntries` gives without a limit.
      const condition = searchCondition(query, tagIds, filters);
      if (!condition) return 0;
      const [row] = await db.query<{ count: number }>(
        `SELECT count(*) AS count FROM entry e WHERE ${LIVE} AND ${condition.sql}`,
        condition.params,
      );
      return row.count;
    },

    async trashedEntries(): Promise<TrashedEntry[]> {
      // Has its own query because `read` sees live entries only.
      const rows = await db.query<EntryRow & { trashed_at: number }>(
        `SELECT ${ENTRY_COLUMNS}, e.trashed_at FROM entry e WHERE e.trashed_at IS NOT NULL
         ORDER BY e.trashed_at DESC, e.id DESC`,
      );
      const entries = await assembleEntries(db, rows);
      const trashedAt = await readTrashedAt(db);
      // Entries and rows are paired by position, which holds because `assembleEntries` keeps the
      // order and the number of the rows it is given.
      return entries.map((entry, index) => ({
        ...entry,
        trashedAt: trashedAt(entry.id, rows[index].trashed_at),
      }));
    },

    /** Whether unsaved text was saved after all, or belongs to an entry that is gone for good. */
    async isDraftOver({ id, uuid }: { readonly id?: number; readonly uuid?: string }) {
      // An entry in the trash still has its row, so a draft of it is not over. When an id is
      // given, the uuid plays no part.
      if (id !== undefined) {
        return (await db.query('SELECT 1 FROM entry WHERE id = ?', [id])).length === 0;
      }
      if (uuid === undefined) return false;
      // For a draft without a row id, either trace settles it: a row means the entry was saved, a
      // deletion record that it is gone.
      const saved = await db.query(
        `SELECT 1 FROM entry WHERE uuid = ?
         UNION ALL SELECT 1 FROM deletion WHERE tbl = 'entry' AND row_key = ?`,
        [uuid, uuid],
      );
      return saved.length > 0;
    },

    upsertEntry: (input: EntryUpsert) =>
      withNewFiles(db, files, (store) => saveEntry({ db, files: store, makeDoses }, input)),

    /** Adds to the day's last entry, or to a bare one made for them. */
    async addPhotosToDay(epochDay: EpochDay, photos: readonly NormalizedPhoto[]) {
      // Without this check, an empty list could leave a bare entry that holds nothing.
      if (photos.length === 0) throw new Error('no photos to add');
      return withNewFiles(db, files, async (store) => {
        // Files are written before the transaction opens, one after another, so the transaction
        // has only rows to write.
        const stored: EntryMediaRef[] = [];
        for (const photo of photos) stored.push(await storePhotoFiles(store, photo));

        // Finding the entry, making a bare one and adding the photos succeed or fail together: if
        // a photo's row fails, no bare entry stays behind.
        return inTransaction(db, async (scope) => {
          const [latest] = await scope.query<{ id: number }>(
            `SELECT id FROM entry WHERE epoch_day = ? AND trashed_at IS NULL
             ORDER BY timestamp DESC, id DESC LIMIT 1`,
            [epochDay],
          );
          const insertBare = async () => {
            // Noon, no mood and an empty note are what `hasOwnTime` takes as a sign that nobody
            // has said a time.
            const { lastInsertRowid } = await scope.run(
              `INSERT INTO entry (uuid, epoch_day, timestamp, note, updated_at)
               VALUES (?, ?, ?, '', ?)`,
              [randomUuid(), epochDay, timestampOfDayAndTime(epochDay, '12:00'), nowMs()],
            );
            await indexEntryNote(scope, lastInsertRowid, '');
            return lastInsertRowid;
          };
          const entryId = latest?.id ?? (await insertBare());
          for (const photo of stored) {
            await insertPhotoRow(scope, { entryId, milestoneId: null }, photo);
          }
          return { entryId, photoIds: stored.map(({ id }) => id) };
        });
      });
    },

    ...makeTrashMethods(db, files),
    ...makeKeptDrafts(db),

    /**
     * Dates the entry only a millisecond later: words that another device has written meanwhile must win
     * the next merge.
     */
    async setEntryStarred(id: number, starred: boolean) {
      // SQLite works out both right-hand sides from the old row, so the comparison sees the star
      // as it was. Starring an unstarred entry dated 5000 makes it 5001; doing so again leaves
      // 5001.
      const result = await db.run(
        'UPDATE entry SET starred = ?1, updated_at = updated_at + (starred <> ?1) WHERE id = ?2',
        [starred ? 1 : 0, id],
      );
      // SQLite counts a matched row as changed even if its values stay the same, so setting the
      // same star twice passes and an unknown id fails.
      assertChanged(result, `entry: ${id}`);
    },

    /** Both counts come from an index; counting the live ones would read every note. */
    async countAll(): Promise<number> {
      // With 10 rows, 3 of them in the trash, this gives 7.
      const [row] = await db.query<{ count: number }>(
        `SELECT (SELECT count(*) FROM entry)
           - (SELECT count(*) FROM entry WHERE trashed_at IS NOT NULL) AS count`,
      );
      return row.count;
    },

    async countDistinctDays(): Promise<number> {
      const [row] = await db.query<{ count: number }>(
        `SELECT count(DISTINCT e.epoch_day) AS count FROM entry e WHERE ${LIVE}`,
      );
      return row.count;
    },

    async lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null> {
      // An aggregate without GROUP BY gives one row even when nothing matches, and `max` is then
      // null. Entries dated after `day` don't count.
      const [row] = await db.query<{ day: number | null }>(
        `SELECT max(e.epoch_day) AS day FROM entry e WHERE ${LIVE} AND e.epoch_day <= ?`,
        [day],
      );
      return row.day;
    },
  };
};
