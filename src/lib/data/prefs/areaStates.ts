/** Which parts of the app the person hid, finished or paused. */
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { IS_HIDDEN } from '../tables/hiddenAreas.ts';
import { nowMs, stampedBy } from '../tables/recordIdentity.ts';
import { sqlFlag } from '../tables/sqlRows.ts';
import { RULED_ELSEWHERE } from '../rules/recordKinds.ts';
import type { AreaState } from '../rules/areaVisibility.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlValue } from '../sqlite/driver.ts';

type StateColumn = 'hidden' | 'finished_epoch_day' | 'suspended_epoch_day';

export const makeAreaStatesArea = (db: JournalDatabase) => {
  /** Only areas that say something keep a row. */
  const write = async (
    areas: readonly string[],
    column: StateColumn,
    value: SqlValue,
    cleared?: StateColumn,
  ) => {
    if (areas.length === 0) return;
    const clear = cleared && value !== null ? `, ${cleared} = NULL` : '';
    await inTransaction(db, async (scope) => {
      const now = nowMs();
      // A new journal hides some areas by itself until they have records. Such an area, once it shows, must
      // not become hidden again by being finished or paused.
      await scope.run(
        `UPDATE area_state SET hidden = 0
         WHERE area IN (SELECT value FROM json_each(?)) AND NOT ${IS_HIDDEN}`,
        [JSON.stringify(areas)],
      );
      for (const area of areas) {
        await scope.run(
          `INSERT INTO area_state (area, ${column}, updated_at) VALUES (?, ?, ?)
           ON CONFLICT (area) DO UPDATE SET ${column} = excluded.${column},
             ${stampedBy('excluded.updated_at')}${clear}`,
          [area, value, now],
        );
      }
      await scope.run(
        `DELETE FROM area_state WHERE area IN (SELECT value FROM json_each(?)) AND hidden = 0
           AND finished_epoch_day IS NULL AND suspended_epoch_day IS NULL`,
        [JSON.stringify(areas)],
      );
    });
  };

  return {
    async getAreaStates(): Promise<Record<string, AreaState>> {
      const rows = await db.query<{
        area: string;
        hidden: number;
        finished_epoch_day: number | null;
        suspended_epoch_day: number | null;
      }>(
        `SELECT area, ${IS_HIDDEN} AS hidden, finished_epoch_day, suspended_epoch_day
         FROM area_state WHERE area <> ? ORDER BY area`,
        [RULED_ELSEWHERE],
      );
      return Object.fromEntries(
        rows.map((row) => [
          row.area,
          {
            hidden: sqlFlag(row.hidden),
            finishedEpochDay: row.finished_epoch_day,
            suspendedEpochDay: row.suspended_epoch_day,
          },
        ]),
      );
    },

    /** For a new journal. Nobody chose to hide these areas: each shows as soon as it has a record. */
    leaveOutAtFirst: (areas: readonly string[]) =>
      inTransaction(db, async (scope) => {
        await scope.run('DELETE FROM area_state');
        await scope.run("DELETE FROM deletion WHERE tbl = 'area_state'");
        await scope.run(
          `INSERT INTO area_state (area, hidden, updated_at)
           SELECT value, 1, 0 FROM json_each(?)`,
          [JSON.stringify(areas)],
        );
      }),

    setAreasHidden: (areas: readonly string[], hidden: boolean) =>
      write(areas, 'hidden', hidden ? 1 : 0),

    setAreasFinished: (areas: readonly string[], day: EpochDay | null) =>
      write(areas, 'finished_epoch_day', day, 'suspended_epoch_day'),

    setAreasSuspended: (areas: readonly string[], day: EpochDay | null) =>
      write(areas, 'suspended_epoch_day', day, 'finished_epoch_day'),
  };
};
