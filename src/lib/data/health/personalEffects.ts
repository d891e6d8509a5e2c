/** When the person first noticed each effect of hormones, and the effects there are to notice. */
import { lastDayOnOrBefore, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid, STAMP, stampedBy } from '../tables/recordIdentity.ts';
import { assertChanged, sqlFlag } from '../tables/sqlRows.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { EffectDirection } from '../schema/builtIns/effects.ts';

export interface PersonalEffectMarker {
  readonly id: string;
  /** The key of its type. */
  readonly effect: string;
  readonly firstNoticedEpochDay: EpochDay;
}

export interface PersonalEffectType {
  readonly key: string;
  /** Empty for built-in types. */
  readonly name: string;
  readonly builtIn: boolean;
  readonly hidden: boolean;
  /**
   * Null for an effect in no category. Such an effect can only be hidden by its own flag, since
   * there is no category to switch off.
   */
  readonly categoryKey: string | null;
  readonly direction: EffectDirection | null;
}

/**
 * The keys travel as one JSON text, so a list of any length needs a single placeholder. The error
 * names the first unknown key in the caller's order; an empty list passes, and duplicates do no
 * harm.
 */
export const assertEffectTypes = async (db: JournalDatabase, keys: readonly string[]) => {
  const rows = await db.query<{ key: string }>(
    'SELECT key FROM personal_effect_type WHERE key IN (SELECT value FROM json_each(?))',
    [JSON.stringify(keys)],
  );
  const known = new Set(rows.map(({ key }) => key));
  const unknown = keys.find((key) => !known.has(key));
  if (unknown !== undefined) throw new Error(`unknown personal effect type: ${unknown}`);
};

export const makePersonalEffectsArea = (db: JournalDatabase) => {
  // The condition becomes part of the SQL text, so it must be fixed text from this code, with its
  // values given as parameters.
  const readMarkers = async (
    where = '',
    parameters: readonly number[] = [],
  ): Promise<PersonalEffectMarker[]> => {
    const rows = await db.query<{
      uuid: string;
      effect: string;
      first_noticed_epoch_day: number;
    }>(
      `SELECT uuid, effect, first_noticed_epoch_day FROM personal_effect ${where} ORDER BY effect`,
      parameters,
    );
    return rows.map((row) => ({
      id: row.uuid,
      effect: row.effect,
      firstNoticedEpochDay: row.first_noticed_epoch_day,
    }));
  };

  return {
    // Includes the markers of hidden effects, unlike the reading by day below.
    getMarkers: () => readMarkers(),
    /** Without those whose effect or category the person hides. */
    getMarkersFirstNoticedOn: (day: EpochDay) =>
      readMarkers(
        `WHERE first_noticed_epoch_day = ? AND effect NOT IN (
           SELECT t.key FROM personal_effect_type t LEFT JOIN effect_category c ON c.key = t.category_key
           WHERE t.hidden = 1 OR c.enabled = 0)`,
        [day],
      ),
    // The column is named here because this table doesn't call its day epoch_day.
    lastWriteEpochDay: (day: EpochDay) =>
      lastDayOnOrBefore(db, 'personal_effect', day, 'first_noticed_epoch_day'),

    /** There is one day for each effect: a new one replaces it. */
    async upsertMarker({
      effect,
      firstNoticedEpochDay,
    }: Omit<PersonalEffectMarker, 'id'>): Promise<string> {
      // Checked before the write, so that an unknown effect is reported by its key and no marker
      // is stored for it.
      await assertEffectTypes(db, [effect]);
      // The new UUID counts only if the effect has no marker yet. On a conflict the row keeps its
      // old one, as the update doesn't set it, and RETURNING gives the UUID that the row really
      // has. A second day for the same effect thus returns the same id as the first.
      const [row] = await db.query<{ uuid: string }>(
        `INSERT INTO personal_effect (uuid, effect, first_noticed_epoch_day, updated_at)
         VALUES (?, ?, ?, ?)
         ON CONFLICT (effect) DO UPDATE SET ${stampedBy('excluded.updated_at')},
           first_noticed_epoch_day = excluded.first_noticed_epoch_day
         RETURNING uuid`,
        [randomUuid(), effect, firstNoticedEpochDay, nowMs()],
      );
      return row.uuid;
    },

    async clearMarker(effect: string) {
      // An effect without a marker is no error: there is just nothing to delete.
      await db.run('DELETE FROM personal_effect WHERE effect = ?', [effect]);
    },

    async getEffectTypes(): Promise<PersonalEffectType[]> {
      const rows = await db.query<{
        key: string;
        name: string;
        is_built_in: number;
        hidden: number;
        category_key: string | null;
        direction: EffectDirection | null;
      }>(
        `SELECT key, name, is_built_in, hidden, category_key, direction
         FROM personal_effect_type ORDER BY id`,
      );
      return rows.map((row) => ({
        key: row.key,
        name: row.name,
        builtIn: sqlFlag(row.is_built_in),
        hidden: sqlFlag(row.hidden),
        categoryKey: row.category_key,
        direction: row.direction,
      }));
    },

    async addCustomEffectType(
      name: string,
      categoryKey: string | null = null,
    ): Promise<PersonalEffectType> {
      // One UUID serves as both the record's identity and its key, so two effects of the same name
      // stay apart.
      const key = randomUuid();
      await db.run(
        `INSERT INTO personal_effect_type (uuid, key, name, is_built_in, category_key, updated_at)
         VALUES (?, ?, ?, 0, ?, ?)`,
        [key, key, name, categoryKey, nowMs()],
      );
      // Put together without reading the row back. The INSERT doesn't name hidden and direction,
      // so the values given here have to agree with what the table fills in.
      return { key, name, builtIn: false, hidden: false, categoryKey, direction: null };
    },

    async setEffectTypeHidden(key: string, hidden: boolean) {
      const result = await db.run(
        `UPDATE personal_effect_type SET hidden = ?, ${STAMP} WHERE key = ?`,
        [hidden ? 1 : 0, nowMs(), key],
      );
      // Without this, hiding an effect that doesn't exist would look like a success.
      assertChanged(result, `personal effect type: ${key}`);
    },
  };
};
