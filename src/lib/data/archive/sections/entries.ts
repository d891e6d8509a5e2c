/** Entries with all that hangs off them. */
import { BODY_REGION_MAX, BODY_REGION_MIN, BODY_REGION_NEUTRAL } from '../../body/bodyRegions.ts';
import { CorruptArchiveError } from '../../rules/archiveErrors.ts';
import { foldText } from '../../rules/foldText.ts';
import { replaceContent } from '../rows/contentRows.ts';
import { column, flag, link, maybe, rowsOf, uuid, uuidLink, type Field } from '../rows/fields.ts';
import { loadDeletions } from '../rows/rowFates.ts';
import { tableSection } from '../rows/tableSection.ts';
import {
  epochDay,
  instant,
  listOf,
  mapOf,
  number,
  optional,
  orNull,
  text,
  timestamp,
  wholeNumber,
} from '../rows/valueKinds.ts';
import { loadRowIds } from '../rows/writeRecords.ts';
import type { SqlRow, TransactionScope } from '../../sqlite/driver.ts';

/**
 * Maps diary entries and margin notes between database rows and archive records through
 * tableSection. Single-column fields carry their own select and write, while dims, tags and
 * bodyRegions only have a query and a gather step for reading. Their rows need the entry's row id,
 * so finish writes them, together with the search text, once the entries are in place. There,
 * findWords turns the words an archive uses for scales and tags back into this database's row ids.
 */
type Numbers = Readonly<Record<string, number>> | undefined;

/**
 * Folds one owner's rows into an object: rows with key 'a', value 2 and key 'b', value 3 become {
 * a: 2, b: 3 }. If a key came twice, the last row would win.
 */
const toNumbers = (rows: readonly SqlRow[]) =>
  Object.fromEntries(rows.map(({ key, value }) => [key, value])) as Numbers;

/**
 * Scales go by their key, since a row id from one database means nothing in another. There are no
 * columns here: finish writes the values.
 */
const dims: Field<Numbers> = {
  accepts: optional(mapOf(number)),
  content: {
    select: `
      SELECT v.entry_id AS owner, d.key, v.value FROM entry_dimension_value v
      JOIN gender_dimension d ON d.id = v.dimension_id ORDER BY d.id`,
    gather: toNumbers,
  },
};

/**
 * A tag goes by its key if it has one and by its uuid otherwise, and finish must find it again by
 * that same word.
 */
const tags: Field<readonly string[] | undefined> = {
  accepts: optional(listOf(text)),
  content: {
    select: `
      SELECT l.entry_id AS owner, COALESCE(t.key, t.uuid) AS id FROM entry_tag l
      JOIN tag t ON t.id = l.tag_id ORDER BY t.id`,
    gather: (rows) => rows.map(({ id }) => id as string),
  },
};

const regionValue = wholeNumber(BODY_REGION_MIN, BODY_REGION_MAX);

/**
 * The neutral value is refused on top of the range check, so a region without a leaning has to be
 * left out of the map.
 */
const bodyRegions: Field<Numbers> = {
  accepts: optional(
    mapOf((value): value is number => regionValue(value) && value !== BODY_REGION_NEUTRAL),
  ),
  content: {
    select: `
      SELECT entry_id AS owner, region AS key, value FROM entry_body_region ORDER BY region`,
    gather: toNumbers,
  },
};

/**
 * Decides what is stored, not what is accepted: a mood of 7 passes the field's check but is
 * written as null, while 3 is kept.
 */
const isMood = wholeNumber(1, 5);

/** Other apps know moods that this one doesn't. */
const mood: Field<number | null> = {
  accepts: orNull(number),
  select: 'mood',
  columns: [{ name: 'mood', write: (value) => (isMood(value) ? value : null) }],
};

/**
 * A NULL note is read as an empty string, so code that takes the note, such as foldText in finish,
 * needs no null check.
 */
export const noteOrNothing: Field<string> = {
  accepts: text,
  select: "COALESCE(note, '')",
  columns: [{ name: 'note', write: (note) => note }],
};

export const photoFields = {
  id: uuid,
  fileName: column('file_path', text),
  starred: flag('starred'),
  epochDayOverride: maybe(column('epoch_day_override', orNull(epochDay))),
};

/**
 * The const type parameter and the 'as const' keep the literal types, which plain strings would
 * lose by widening.
 */
const mediaOfEntry = <const Table extends string>(table: Table) => ({
  table,
  owner: { table: 'entry', column: 'entry_id', isFixed: true },
  orderBy: 'order_index',
  newRows: 'in their place' as const,
});

const mediaFields = { id: uuid, fileName: column('file_path', text) };

/**
 * Dimensions and tags come first because finish looks their words up and throws on one it can't
 * place.
 */
export const entries = tableSection({
  after: ['dimensions', 'tagGroups', 'presentations'],
  table: 'entry',
  identity: ['uuid'],
  orderBy: 'epoch_day, timestamp',
  fields: {
    uuid,
    epochDay: column('epoch_day', epochDay),
    timestamp: column('timestamp', timestamp),
    mood,
    note: noteOrNothing,
    dims,
    tags,
    photos: rowsOf({ ...mediaOfEntry('photo'), fields: photoFields }),
    recordings: maybe(rowsOf({ ...mediaOfEntry('voice_recording'), fields: mediaFields })),
    videos: maybe(rowsOf({ ...mediaOfEntry('video_note'), fields: mediaFields })),
    bodyRegions,
    starred: flag('starred'),
    presentationId: uuidLink('presentation_uuid', 'presentation'),
    trashedAt: maybe(column('trashed_at', orNull(instant))),
  },
  // Far faster than a delete for each row, which the index would otherwise get.
  discardFirst: ["INSERT INTO entry_fts(entry_fts) VALUES ('delete-all')"],

  async finish({ db }, written) {
    const uuids = written.map(({ uuid: id }) => id);
    // The lookups are loaded once for all entries, so no entry needs a query of its own.
    const [ids, scaleOf, tagOf] = await Promise.all([
      loadRowIds(db, 'entry', uuids),
      findWords(db, 'gender_dimension', 'dimension'),
      findWords(db, 'tag', 'tag'),
    ]);
    // Keys each entry's rows by its row id. An entry with nothing to store still gets an empty
    // list, so it isn't missing from the map. The '!' relies on every written uuid having a row by
    // now.
    const contents = <Row>(of: (entry: (typeof written)[number]) => readonly Row[]) =>
      new Map(written.map((entry) => [ids.get(entry.uuid)!, of(entry)]));

    // An entry in the trash gets no row here, so its text isn't indexed. A missing trashedAt
    // counts as not trashed, like null.
    await replaceContent(
      db,
      { table: 'entry_fts', owner: 'rowid', columns: ['folded_text'] },
      contents(({ note, trashedAt }) => (trashedAt == null ? [[foldText(note)]] : [])),
    );
    // With { a: 2, b: 3 } and scale a deleted here, scaleOf gives no id for a, and only b's id
    // with 3 is left.
    await replaceContent(
      db,
      {
        table: 'entry_dimension_value',
        owner: 'entry_id',
        columns: ['dimension_id', 'value'],
      },
      contents(({ dims: values = {} }) =>
        Object.entries(values).flatMap(([key, value]) => scaleOf(key).map((id) => [id, value])),
      ),
    );
    // The Set drops a tag named twice, which would otherwise give two equal rows for one entry.
    await replaceContent(
      db,
      { table: 'entry_tag', owner: 'entry_id', columns: ['tag_id'] },
      contents(({ tags: named = [] }) => [...new Set(named)].flatMap(tagOf).map((id) => [id])),
    );
    await replaceContent(
      db,
      { table: 'entry_body_region', owner: 'entry_id', columns: ['region', 'value'] },
      contents(({ bodyRegions: values = {} }) => Object.entries(values)),
    );
  },
});

/** Finds a word's row id. What was deleted on this device is left out of the entry. */
const findWords = async (db: TransactionScope, table: string, what: string) => {
  const ids = await loadRowIds(db, table);
  const deletions = await loadDeletions(db, table);
  // Returns a list rather than an id or null, so that flatMap drops a deleted word without a
  // further check.
  return (word: string): number[] => {
    const id = ids.get(word);
    // Rows come before deletions: a word that was deleted and exists again is still linked.
    if (id !== undefined) return [id];
    if (deletions.has(word)) return [];
    throw new CorruptArchiveError(`the archive's ${what} reference is not readable`);
  };
};

/**
 * The link takes no null, so a margin note can't stand without its entry, and entries have to come
 * first.
 */
export const marginNotes = tableSection({
  after: ['entries'],
  table: 'margin_note',
  owner: { table: 'entry', field: 'entryId' },
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    entryId: link('entry_id', 'entry', text),
    epochDay: column('epoch_day', epochDay),
    text: column('text', text),
  },
});
