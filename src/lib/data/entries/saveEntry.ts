/** Saves an entry with everything on it: all checks first, then the files, then all rows at once. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { BODY_REGION_NEUTRAL } from '../body/bodyRegions.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import { mayRecordDebrief, recordDebriefEntry } from '../health/debriefs.ts';
import { letPhotosFollow } from '../photos/mediaRows.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import {
  checkRemovals,
  removeEntryFiles,
  storeEntryMedia,
  type EntryMediaChanges,
} from './entryMedia.ts';
import { prepareSideRecords, type EntrySideRecords } from './entrySideRecords.ts';
import { indexEntryNote, indexNewNote } from './trash.ts';
import { resolveDimensionIds, resolveTagIds } from './vocabularyIds.ts';
import type { DosesArea } from '../care/doses/doses.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { SqlValue, TransactionScope } from '../sqlite/driver.ts';

/** A field that is left out keeps what is stored. */
export interface EntryUpsert extends EntryMediaChanges, EntrySideRecords {
  /**
   * Decides the path: without it a new entry is inserted, with it the stored one is updated.
   */
  readonly id?: number;
  /** New entries only: chosen beforehand, it tells later whether the save got through. */
  readonly uuid?: string;
  readonly epochDay?: EpochDay;
  readonly timestamp?: number;
  /**
   * Null is refused on both paths; left out, it keeps the stored mood on an update but fails for a
   * new entry.
   */
  readonly mood?: number | null;
  readonly note?: string;
  /** Merged into the stored values; null removes a value. */
  readonly dims?: Readonly<Record<string, number | null>>;
  /** Replaces the whole set. */
  readonly tags?: readonly string[];
  /** Replaces the whole set; neutral values are left out. */
  readonly bodyRegions?: Readonly<Record<string, number>>;
  readonly presentationId?: string | null;
  /** New entries only. */
  readonly starred?: boolean;
  /** New entries only: the appointment that this entry looks back on. */
  readonly debriefForAppointment?: string;
}

export interface EntrySaveTools {
  readonly db: JournalDatabase;
  readonly files: PhotoStore;
  makeDoses(db: JournalDatabase): Pick<DosesArea, 'upsertDose'>;
}

/**
 * `== null` catches undefined as well as null, while a mood of 0 passes.
 */
const requireMood = (mood: number | null | undefined) => {
  if (mood == null) throw new Error('an entry needs a mood');
  return mood;
};

/**
 * Compares with the built-in key where a region has one and its uuid otherwise. It gets every
 * region named in the input, so an unknown one fails even when its value is neutral.
 */
const assertKnownRegions = async (db: JournalDatabase, ids: readonly string[]) => {
  if (ids.length === 0) return;
  const rows = await db.query<{ id: string }>('SELECT COALESCE(key, uuid) AS id FROM body_region');
  const known = new Set(rows.map(({ id }) => id));
  const unknown = ids.find((id) => !known.has(id));
  if (unknown !== undefined) throw new Error(`unknown body region: ${unknown}`);
};

const assertKnownPresentation = async (db: JournalDatabase, id: string | null | undefined) => {
  if (id == null) return;
  const found = await db.query('SELECT 1 FROM presentation WHERE uuid = ?', [id]);
  if (found.length === 0) throw new Error(`unknown presentation: ${id}`);
};

/** The values of an entry, checked; what it gives back writes them. */
const prepareContent = async (
  db: JournalDatabase,
  { id: storedId, dims = {}, tags, bodyRegions, presentationId }: EntryUpsert,
) => {
  // Pairs of dimension id and value. The nulls are split off below, because they become deletions
  // instead of rows.
  const scales = await resolveDimensionIds(db, dims);
  const dimensionValues = scales.filter(([, value]) => value !== null);
  const clearedDimensions = scales.filter(([, value]) => value === null).map(([id]) => id);
  // Stays undefined when no tags were given, which later steps tell apart from an empty list:
  // undefined leaves the stored tags alone, [] clears them.
  const tagIds = tags && (await resolveTagIds(db, tags));
  if (bodyRegions) await assertKnownRegions(db, Object.keys(bodyRegions));
  await assertKnownPresentation(db, presentationId);

  const regionValues = Object.entries(bodyRegions ?? {}).filter(
    ([, value]) => value !== BODY_REGION_NEUTRAL,
  );
  // A new entry can't have old tags or regions yet, so the deletions below are skipped for it.
  const isStored = storedId !== undefined;

  // As few statements as can be: each one of a save is a message to the database's worker.
  return async (scope: TransactionScope, entryId: number) => {
    // Each pair is one JSON array: [[3, 2], [5, 0]] writes value 2 for dimension 3 and 0 for
    // dimension 5. `WHERE true` is needed because SQLite would otherwise read the ON of ON
    // CONFLICT as a join condition.
    if (dimensionValues.length > 0) {
      await scope.run(
        `INSERT INTO entry_dimension_value (entry_id, dimension_id, value)
         SELECT ?, value ->> 0, value ->> 1 FROM json_each(?) WHERE true
         ON CONFLICT (entry_id, dimension_id) DO UPDATE SET value = excluded.value`,
        [entryId, JSON.stringify(dimensionValues)],
      );
    }
    if (clearedDimensions.length > 0) {
      await scope.run(
        `DELETE FROM entry_dimension_value
         WHERE entry_id = ? AND dimension_id IN (SELECT value FROM json_each(?))`,
        [entryId, JSON.stringify(clearedDimensions)],
      );
    }
    // Must run before the insert below: the old set goes first, then the new one is written. With
    // an empty list only this deletion runs.
    if (tagIds && isStored) {
      await scope.run('DELETE FROM entry_tag WHERE entry_id = ?', [entryId]);
    }
    if (tagIds && tagIds.length > 0) {
      await scope.run(
        'INSERT INTO entry_tag (entry_id, tag_id) SELECT ?, value FROM json_each(?)',
        [entryId, JSON.stringify(tagIds)],
      );
    }
    // Tests the input and not `regionValues`: if all given regions are neutral, the old rows still
    // have to go although nothing is inserted.
    if (bodyRegions && isStored) {
      await scope.run('DELETE FROM entry_body_region WHERE entry_id = ?', [entryId]);
    }
    if (regionValues.length > 0) {
      await scope.run(
        `INSERT INTO entry_body_region (entry_id, region, value)
         SELECT ?, value ->> 0, value ->> 1 FROM json_each(?)`,
        [entryId, JSON.stringify(regionValues)],
      );
    }
  };
};

interface StoredEntry {
  readonly epoch_day: number;
  readonly timestamp: number;
  readonly mood: number | null;
  readonly note: string | null;
  readonly presentation_uuid: string | null;
}

/**
 * Works on the database as well as on a transaction's scope; a trashed entry counts as unknown, so
 * it can't be edited.
 */
const readStored = async (db: JournalDatabase, id: number) => {
  const [entry] = await db.query<StoredEntry>(
    `SELECT epoch_day, timestamp, mood, note, presentation_uuid FROM entry
     WHERE id = ? AND trashed_at IS NULL`,
    [id],
  );
  if (!entry) throw new Error(`unknown entry: ${id}`);
  return entry;
};

/**
 * Compares by position, so `before` must list the fields in the same order as `values` in
 * updateEntry. A null note equals an empty one, since the update writes '' for it.
 */
const isStoredAs = (stored: StoredEntry, values: readonly SqlValue[]) => {
  const { epoch_day, timestamp, mood, note, presentation_uuid } = stored;
  const before = [epoch_day, timestamp, mood, note ?? '', presentation_uuid];
  return before.every((value, index) => value === values[index]);
};

/**
 * An empty `dims` changes nothing, but an empty `tags` or `bodyRegions` replaces the set and
 * therefore counts, even if the set was empty before.
 */
const changesContents = ({ dims = {}, tags, bodyRegions }: EntryUpsert) =>
  Object.keys(dims).length > 0 || tags !== undefined || bodyRegions !== undefined;

/**
 * Everything that can refuse the input runs before the transaction; the prepare steps give back
 * functions that only write, and these are called inside it.
 */
const updateEntry = async (tools: EntrySaveTools, id: number, input: EntryUpsert) => {
  const { db, files } = tools;
  // This first read lets an unknown entry or a missing mood fail before any file is stored. Its
  // values aren't written.
  const before = await readStored(db, id);
  requireMood(input.mood === undefined ? before.mood : input.mood);
  const removedFiles = await checkRemovals(db, input, id);
  const writeContent = await prepareContent(db, input);
  const writeSideRecords = await prepareSideRecords(db, files, tools.makeDoses, input);
  // Comes after the checks, so input that they refuse stores no media.
  const writeMedia = await storeEntryMedia(files, input);

  await inTransaction(db, async (scope) => {
    // Read again: what this save leaves out may have been saved by another one just now.
    const stored = await readStored(scope, id);
    // The defaults apply only to undefined. A `presentationId` of null is kept as null and clears
    // the stored one.
    const {
      epochDay = stored.epoch_day,
      timestamp = stored.timestamp,
      mood = stored.mood,
      note = stored.note ?? '',
      presentationId = stored.presentation_uuid,
    } = input;
    if (epochDay !== stored.epoch_day) await letPhotosFollow(scope, 'entry', id, epochDay);
    // The mood is checked again because it may come from the second read, not from the one checked
    // above.
    const values = [epochDay, timestamp, requireMood(mood), note, presentationId];
    // A photo or a dose that is added to the entry doesn't date its words anew: in a merge they would win
    // over newer words of another device.
    const isChanged = changesContents(input) || !isStoredAs(stored, values);
    // With the stamp there is one more placeholder, between the five values and the id, so the
    // time is added to the parameters under the same condition. Without it `updated_at` stays as
    // it was.
    await scope.run(
      `UPDATE entry SET epoch_day = ?, timestamp = ?, mood = ?, note = ?, presentation_uuid = ?
         ${isChanged ? `, ${STAMP}` : ''} WHERE id = ?`,
      [...values, ...(isChanged ? [nowMs()] : []), id],
    );
    await indexEntryNote(scope, id, note);
    await writeContent(scope, id);
    await writeMedia(scope, id);
    // Gets the day that was just settled, which is the stored one if the input has none.
    await writeSideRecords(scope, epochDay);
  });
  // Waits until the transaction is through: if it fails, the rows remain and their files must
  // still be there.
  await removeEntryFiles(db, files, removedFiles);
  return id;
};

const insertEntry = async (tools: EntrySaveTools, input: EntryUpsert) => {
  const { db, files } = tools;
  const { epochDay, debriefForAppointment } = input;
  // Only the day and the mood are required; the timestamp falls back to now and the note to an
  // empty text.
  if (epochDay === undefined) throw new Error('a new entry needs an epochDay');
  const mood = requireMood(input.mood);
  // Null stands for the entry's id, as there is no stored entry yet.
  await checkRemovals(db, input, null);
  const writeContent = await prepareContent(db, input);
  const writeSideRecords = await prepareSideRecords(db, files, tools.makeDoses, input);
  const writeMedia = await storeEntryMedia(files, input);

  return inTransaction(db, async (scope) => {
    const timestamp = input.timestamp ?? nowMs();
    const note = input.note ?? '';
    // The row has to be written first, because the note's index, the contents and the media all
    // need its id.
    const { lastInsertRowid: id } = await scope.run(
      `INSERT INTO entry (uuid, epoch_day, timestamp, mood, note, presentation_uuid, starred,
         updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        input.uuid ?? randomUuid(),
        epochDay,
        timestamp,
        mood,
        note,
        input.presentationId ?? null,
        input.starred ? 1 : 0,
        nowMs(),
      ],
    );
    // A new row has nothing in the index yet, so the deletion that indexEntryNote does first isn't
    // needed.
    await indexNewNote(scope, id, note);
    await writeContent(scope, id);
    await writeMedia(scope, id);
    await writeSideRecords(scope, epochDay);
    // Asked inside the transaction, after the side records are written. If the answer is no, the
    // entry is still saved, just without the link to the appointment.
    if (
      debriefForAppointment !== undefined &&
      (await mayRecordDebrief(scope, debriefForAppointment, epochDay))
    ) {
      await recordDebriefEntry(scope, id, debriefForAppointment);
    }
    return id;
  });
};

export const saveEntry = (tools: EntrySaveTools, input: EntryUpsert): Promise<number> =>
  input.id === undefined ? insertEntry(tools, input) : updateEntry(tools, input.id, input);
