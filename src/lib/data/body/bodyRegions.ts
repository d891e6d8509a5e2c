/** The body regions that an entry can rate. */
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, rowKeyOrUuid, sqlFlag } from '../tables/sqlRows.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface BodyRegion {
  readonly id: string;
  /** Empty for built-in regions. */
  readonly name: string;
  readonly builtIn: boolean;
  readonly hidden: boolean;
}

export const BODY_REGION_MIN = 0;
export const BODY_REGION_MAX = 100;
/** Nothing said; never stored. Below it a value leans towards dysphoria, above it towards euphoria. */
export const BODY_REGION_NEUTRAL = 50;
/** How far from the lowest or highest value a clear feeling begins, counted from the middle. */
const REGION_SPREAD = 50;
export const BAD_REGION_MAX = BODY_REGION_NEUTRAL - REGION_SPREAD / 2;
export const GOOD_REGION_MIN = BODY_REGION_NEUTRAL + REGION_SPREAD / 2;

export const makeBodyRegionsArea = (db: JournalDatabase) => ({
  async getBodyRegions(): Promise<BodyRegion[]> {
    const rows = await db.query<{
      uuid: string | null;
      key: string | null;
      name: string;
      hidden: number;
    }>('SELECT uuid, key, name, hidden FROM body_region ORDER BY id');
    return rows.map((row) => ({
      id: rowKeyOrUuid(row, 'body region'),
      name: row.name,
      builtIn: row.key !== null,
      hidden: sqlFlag(row.hidden),
    }));
  },

  async addCustomRegion(name: string): Promise<BodyRegion> {
    const id = randomUuid();
    await db.run('INSERT INTO body_region (uuid, name, updated_at) VALUES (?, ?, ?)', [
      id,
      name,
      nowMs(),
    ]);
    return { id, name, builtIn: false, hidden: false };
  },

  async setRegionHidden(id: string, hidden: boolean) {
    const result = await db.run(
      `UPDATE body_region SET hidden = ?, ${STAMP} WHERE key = ? OR uuid = ?`,
      [hidden ? 1 : 0, nowMs(), id, id],
    );
    assertChanged(result, `body region: ${id}`);
  },

  async renameCustomRegion(id: string, name: string) {
    const result = await db.run(
      `UPDATE body_region SET name = ?, ${STAMP} WHERE uuid = ? AND key IS NULL`,
      [name, nowMs(), id],
    );
    assertChanged(result, `custom body region: ${id}`);
  },
});
