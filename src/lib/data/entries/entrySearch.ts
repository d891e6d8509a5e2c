/** Turns what a person looks for into conditions on entries, aliased e. */
import { ftsMatchQuery } from '../rules/foldText.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';
import type { SqlValue } from '../sqlite/driver.ts';

/**
 * Within one list a single match is enough, but the filters given must all hold. A flag set to
 * false asks for nothing: `hasNote: false` doesn't look for entries without a note.
 */
export interface EntrySearchFilters {
  readonly tagIds?: readonly string[];
  readonly moods?: readonly number[];
  readonly startEpochDay?: EpochDay | null;
  readonly endEpochDay?: EpochDay | null;
  readonly hasNote?: boolean;
  readonly hasPhoto?: boolean;
  readonly starred?: boolean;
  readonly presentationIds?: readonly string[];
  readonly bodyRegions?: readonly string[];
  readonly scale?: { readonly key: string; readonly min: number; readonly max: number } | null;
}

/**
 * Takes the whole list as one JSON text, such as `[2,3]`, so the SQL stays the same for lists of
 * different lengths.
 */
export const LISTED = 'IN (SELECT value FROM json_each(?))';

/**
 * One of the tags is enough. A tag goes by its key, or by its uuid if it has none. An empty list
 * matches no entry, so the search leaves the condition out instead.
 */
export const carriesTag = (ids: readonly string[]): SqlFragment => ({
  sql: `EXISTS (SELECT 1 FROM entry_tag l JOIN tag t ON t.id = l.tag_id
    WHERE l.entry_id = e.id AND COALESCE(t.key, t.uuid) ${LISTED})`,
  params: [JSON.stringify(ids)],
});

const filterConditions = (filters: EntrySearchFilters): SqlFragment[] => {
  const conditions: SqlFragment[] = [];
  const add = (sql: string, ...params: SqlValue[]) => void conditions.push({ sql, params });
  const { scale } = filters;

  if (filters.tagIds?.length) conditions.push(carriesTag(filters.tagIds));
  if (filters.moods?.length) add(`e.mood ${LISTED}`, JSON.stringify(filters.moods));
  // Compared with null, not tested for truth, because day 0 is a valid bound.
  if (filters.startEpochDay != null) add('e.epoch_day >= ?', filters.startEpochDay);
  if (filters.endEpochDay != null) add('e.epoch_day <= ?', filters.endEpochDay);
  // SQLite's `trim` takes off only spaces unless told more; this adds tab, line feed and carriage
  // return.
  if (filters.hasNote) add("trim(COALESCE(e.note, ''), ' ' || char(9, 10, 13)) <> ''");
  if (filters.hasPhoto) add('EXISTS (SELECT 1 FROM photo p WHERE p.entry_id = e.id)');
  if (filters.starred) add('e.starred = 1');
  if (filters.presentationIds?.length) {
    add(`e.presentation_uuid ${LISTED}`, JSON.stringify(filters.presentationIds));
  }
  if (filters.bodyRegions?.length) {
    add(
      `EXISTS (SELECT 1 FROM entry_body_region r WHERE r.entry_id = e.id AND r.region ${LISTED})`,
      JSON.stringify(filters.bodyRegions),
    );
  }
  if (scale) {
    // An entry without a value on this scale is left out, even if the range spans the whole scale.
    add(
      `EXISTS (SELECT 1 FROM entry_dimension_value v JOIN gender_dimension d
         ON d.id = v.dimension_id
         WHERE v.entry_id = e.id AND d.key = ? AND v.value BETWEEN ? AND ?)`,
      scale.key,
      scale.min,
      scale.max,
    );
  }
  return conditions;
};

/** None when nothing is looked for. */
export const searchCondition = (
  query: string,
  tagIds: readonly string[],
  filters: EntrySearchFilters,
): SqlFragment | undefined => {
  const match = ftsMatchQuery(query);
  const either: SqlFragment[] = [
    ...(match
      ? [
          {
            sql: 'e.id IN (SELECT rowid FROM entry_fts WHERE entry_fts MATCH ?)',
            params: [match],
          },
        ]
      : []),
    ...(tagIds.length > 0 ? [carriesTag(tagIds)] : []),
  ];
  // A search for punctuation alone finds nothing, whatever the filters say.
  if (query.trim() && either.length === 0) return undefined;
  // The text and the tags widen each other, the filters narrow. The brackets keep the OR together:
  // callers put `AND` in front, and without brackets a tag alone would let in entries from the
  // trash.
  const all = [
    ...(either.length > 0
      ? [
          {
            sql: `(${either.map(({ sql }) => sql).join(' OR ')})`,
            params: either.flatMap(({ params }) => params),
          },
        ]
      : []),
    ...filterConditions(filters),
  ];
  if (all.length === 0) return undefined;
  return {
    sql: all.map(({ sql }) => sql).join(' AND '),
    params: all.flatMap(({ params }) => params),
  };
};
