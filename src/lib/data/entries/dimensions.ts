/** The gender scales that an entry can answer, and the sets of them shown together. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { findByName, namesMatch } from '../tables/names.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, rowKeyOrUuid, sqlFlag } from '../tables/sqlRows.ts';

/**
 * Comes from a row by way of `toDimension`, or straight from `addCustomDimension`, which doesn't
 * read back what it stored. A new field has to be filled in both.
 */
export interface Dimension {
  /** An own scale's UUID is its key, too. */
  readonly key: string;
  /** The name and both labels are empty for built-in scales. */
  readonly name: string;
  readonly low: string;
  readonly high: string;
  readonly min: number;
  readonly max: number;
  readonly builtIn: boolean;
  readonly hidden: boolean;
}

export interface DimensionPreset {
  readonly id: string;
  readonly name: string;
  readonly builtIn: boolean;
  /**
   * Keys of scales in the order in which they are shown. Hidden scales stay in the list, as
   * `getPresets` doesn't look at `hidden`.
   */
  readonly dims: readonly string[];
}

interface DimensionRow {
  readonly key: string;
  readonly name: string;
  readonly low_label: string;
  readonly high_label: string;
  readonly min_value: number;
  readonly max_value: number;
  readonly is_built_in: number;
  readonly hidden: number;
}

const toDimension = (row: DimensionRow): Dimension => ({
  key: row.key,
  name: row.name,
  low: row.low_label,
  high: row.high_label,
  min: row.min_value,
  max: row.max_value,
  builtIn: sqlFlag(row.is_built_in),
  hidden: sqlFlag(row.hidden),
});

export const makeDimensionsArea = (db: JournalDatabase) => {
  // Throws unless `name` can be given to a scale. Callers trim it first: a name of spaces alone
  // would pass the blank check.
  const assertFreeName = async (name: string, ownKey?: string) => {
    if (!name) throw new Error('blank scale name');
    const scales = await db.query<{ key: string; name: string }>(
      'SELECT key, name FROM gender_dimension ORDER BY id',
    );
    const own = scales.find(({ key }) => key === ownKey);
    // A rename that keeps the name, by the measure of `namesMatch`, ends here, so the labels can
    // be changed without a look at the other scales. For a new scale `ownKey` is undefined, no row
    // matches it, and the search below always runs.
    if (own && namesMatch(own.name, name)) return;
    const taken = findByName(
      scales,
      name,
      (scale) => scale.name,
      (scale) => scale === own,
    );
    if (taken) throw new Error(`there is already a scale called ${taken.name}`);
  };

  return {
    async getDimensions(): Promise<Dimension[]> {
      const rows = await db.query<DimensionRow>(
        `SELECT key, name, low_label, high_label, min_value, max_value, is_built_in, hidden
         FROM gender_dimension ORDER BY id`,
      );
      return rows.map(toDimension);
    },

    async getPresets(): Promise<DimensionPreset[]> {
      const presets = await db.query<{
        id: number;
        uuid: string | null;
        key: string | null;
        name: string;
      }>('SELECT id, uuid, key, name FROM gender_preset ORDER BY id');
      const scales = await db.query<{ preset_id: number; key: string }>(
        `SELECT p.preset_id, d.key FROM preset_dimension p
         JOIN gender_dimension d ON d.id = p.dimension_id ORDER BY p.order_index, d.id`,
      );
      // Grouping keeps the order of the rows, so each preset's keys stay sorted by `order_index`,
      // and by the scale's id where two positions are equal.
      const byPreset = Map.groupBy(scales, ({ preset_id }) => preset_id);
      // What makes a preset built in is its `key`, which `addPreset` never writes. A preset
      // without scales has no group in the map and gets an empty list.
      return presets.map((row) => ({
        id: rowKeyOrUuid(row, 'preset'),
        name: row.name,
        builtIn: row.key !== null,
        dims: (byPreset.get(row.id) ?? []).map(({ key }) => key),
      }));
    },

    async addCustomDimension(
      scale: Pick<Dimension, 'name' | 'low' | 'high' | 'min' | 'max'>,
    ): Promise<Dimension> {
      const name = scale.name.trim();
      await assertFreeName(name);
      const { low, high, min, max } = scale;
      const key = randomUuid();
      await db.run(
        `INSERT INTO gender_dimension
           (uuid, key, name, low_label, high_label, min_value, max_value, is_built_in, updated_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, 0, ?)`,
        [key, key, name, low, high, min, max, nowMs()],
      );
      return { key, name, low, high, min, max, builtIn: false, hidden: false };
    },

    async addPreset({
      name,
      dims,
    }: {
      name: string;
      dims: readonly string[];
    }): Promise<DimensionPreset> {
      const id = randomUuid();
      // The preset and its scales are stored together or not at all: one unknown key in `dims`
      // undoes the preset's own row, too.
      await inTransaction(db, async (scope) => {
        await scope.run(
          'INSERT INTO gender_preset (uuid, name, is_built_in, updated_at) VALUES (?, ?, 0, ?)',
          [id, name, nowMs()],
        );
        for (const [position, key] of dims.entries()) {
          // The place in `dims` becomes `order_index`: of ['b', 'a'], b gets 0 and a gets 1. A key
          // that matches no scale makes the SELECT empty, which adds no row but is no SQL error,
          // so the count of changes has to be checked after each insert.
          const result = await scope.run(
            `INSERT INTO preset_dimension (preset_id, dimension_id, order_index)
             SELECT p.id, d.id, ? FROM gender_preset p, gender_dimension d
             WHERE p.uuid = ? AND d.key = ?`,
            [position, id, key],
          );
          assertChanged(result, `dimension: ${key}`);
        }
      });
      return { id, name, builtIn: false, dims: [...dims] };
    },

    async setDimensionHidden(key: string, hidden: boolean) {
      // Built-in and own scales can both be hidden. The values follow the placeholders: `STAMP`
      // takes the time, between the flag and the key.
      const result = await db.run(
        `UPDATE gender_dimension SET hidden = ?, ${STAMP} WHERE key = ?`,
        [hidden ? 1 : 0, nowMs(), key],
      );
      assertChanged(result, `dimension: ${key}`);
    },

    async renameCustomDimension(key: string, names: Pick<Dimension, 'name' | 'low' | 'high'>) {
      const name = names.name.trim();
      await assertFreeName(name, key);
      // The condition on `is_built_in` keeps built-in scales without a name of their own. Their
      // keys match no row here and end in the same error as unknown ones.
      const result = await db.run(
        `UPDATE gender_dimension SET name = ?, low_label = ?, high_label = ?, ${STAMP}
         WHERE key = ? AND is_built_in = 0`,
        [name, names.low, names.high, nowMs(), key],
      );
      assertChanged(result, `custom dimension: ${key}`);
    },
  };
};
