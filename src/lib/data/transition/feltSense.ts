/** How a tryout felt on a day. */
import { lastDayOnOrBefore, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid } from '../tables/recordIdentity.ts';
import { findRowIdByUuid } from '../tables/sqlRows.ts';
import { assertMood } from '../tables/validation.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface FeltSense {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly mood: number;
  readonly note: string | null;
}

export interface FeltSenseOnDay extends FeltSense {
  readonly owner: { readonly id: string; readonly name: string };
}

interface FeltSenseRow {
  readonly uuid: string;
  readonly epoch_day: number;
  readonly mood: number;
  readonly note: string | null;
  readonly tryout_uuid: string;
  readonly label: string;
}

const toFeltSense = ({ uuid, epoch_day, mood, note }: FeltSenseRow): FeltSense => ({
  id: uuid,
  epochDay: epoch_day,
  mood,
  note,
});

export const makeFeltSenseArea = (db: JournalDatabase) => {
  const read = (tail: string, parameters: readonly (string | number)[] = []) =>
    db.query<FeltSenseRow>(
      `SELECT f.uuid, f.epoch_day, f.mood, f.note, t.uuid AS tryout_uuid, t.label
       FROM felt_sense f JOIN tryout t ON t.id = f.tryout_id ${tail}`,
      parameters,
    );

  return {
    async forTryout(tryoutId: string): Promise<FeltSense[]> {
      const rows = await read('WHERE t.uuid = ? ORDER BY f.epoch_day DESC, f.id DESC', [tryoutId]);
      return rows.map(toFeltSense);
    },

    async byTryout(): Promise<Map<string, FeltSense[]>> {
      const rows = await read('ORDER BY f.epoch_day, f.id');
      const groups = Map.groupBy(rows, (row) => row.tryout_uuid);
      return new Map([...groups].map(([tryout, list]) => [tryout, list.map(toFeltSense)]));
    },

    async onDay(day: EpochDay): Promise<FeltSenseOnDay[]> {
      const rows = await read('WHERE f.epoch_day = ? ORDER BY f.id', [day]);
      return rows.map((row) => ({
        ...toFeltSense(row),
        owner: { id: row.tryout_uuid, name: row.label },
      }));
    },

    async add(
      { tryoutId }: { tryoutId: string },
      { epochDay, mood, note }: { epochDay: EpochDay; mood: number; note?: string | null },
    ) {
      assertMood(mood);
      const tryoutRowId = await findRowIdByUuid(db, 'tryout', tryoutId);
      const id = randomUuid();
      await db.run(
        `INSERT INTO felt_sense (uuid, tryout_id, epoch_day, mood, note, updated_at)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [id, tryoutRowId, epochDay, mood, note ?? null, nowMs()],
      );
      return id;
    },

    async remove(id: string) {
      await db.run('DELETE FROM felt_sense WHERE uuid = ?', [id]);
    },

    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'felt_sense', day),
  };
};
