/** The categories of effects, each of which can be switched off. */
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, sqlFlag } from '../tables/sqlRows.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface EffectCategory {
  readonly key: string;
  readonly name: string;
  readonly enabled: boolean;
}

export const makeEffectCategoriesArea = (db: JournalDatabase) => ({
  async getEffectCategories(): Promise<EffectCategory[]> {
    const rows = await db.query<{ key: string; name: string; enabled: number }>(
      'SELECT key, name, enabled FROM effect_category ORDER BY id',
    );
    // SQLite has no boolean type: the flag comes as a number, and only this field has to be
    // turned.
    return rows.map((row) => ({ ...row, enabled: sqlFlag(row.enabled) }));
  },

  async setCategoryEnabled(key: string, enabled: boolean) {
    // The values follow the order of the placeholders: STAMP stands between the flag and the key,
    // so nowMs() does, too.
    const result = await db.run(`UPDATE effect_category SET enabled = ?, ${STAMP} WHERE key = ?`, [
      enabled ? 1 : 0,
      nowMs(),
      key,
    ]);
    // To SQL an unknown key is no error: the UPDATE just changes no row.
    assertChanged(result, `effect category: ${key}`);
  },
});
