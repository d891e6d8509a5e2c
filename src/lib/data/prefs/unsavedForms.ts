/**
 * Forms that the person hasn't saved yet, in rows beside the preferences: they lie in the encrypted
 * journal, belong to this device, and no backup takes them along.
 */
import { todayEpochDay } from '../rules/epochDay.ts';
import { lookAtAge, type Seen } from '../rules/leaving.ts';
import { writePrefRow } from '../tables/prefRows.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export interface UnsavedForm {
  /** Of the record; a new one has none. */
  readonly id?: string;
  /** Where in the browser's history its screen stood. */
  readonly place?: number;
  readonly changes: readonly {
    readonly field: string;
    readonly value?: unknown;
    readonly was?: unknown;
  }[];
  /** What the form began with; missing where that can't be kept. */
  readonly start?: Readonly<Record<string, unknown>>;
  /** When that was; older versions kept only the time of the latest change. */
  readonly begunAt?: number;
  readonly keptAt?: number;
}

const PREFIX = 'unsavedForm:';
/** What was left behind may be about a record that has gone since: it goes like a deleted entry. */
const KEPT_MS = 30 * 24 * 60 * 60 * 1000;

export const makeUnsavedFormsArea = (db: JournalDatabase) => ({
  async getForms(): Promise<Map<string, UnsavedForm>> {
    const rows = await db.query<{ key: string; value: string }>(
      'SELECT key, value FROM pref WHERE key GLOB ?',
      [`${PREFIX}*`],
    );
    return new Map(
      rows.map(({ key, value }) => [key.slice(PREFIX.length), JSON.parse(value) as UnsavedForm]),
    );
  },

  keep: (name: string, form: UnsavedForm) =>
    writePrefRow(db, PREFIX + name, { ...form, keptAt: nowMs() }),

  async forget(name: string) {
    await db.run('DELETE FROM pref WHERE key = ?', [PREFIX + name]);
    await forgetOldForms(db);
  },
});

const forgetOldForms = async (db: JournalDatabase) => {
  const kept = await db.query<{ key: string; at: number; seen: string | null }>(
    `SELECT key, value ->> 'keptAt' AS at, value -> 'seen' AS seen FROM pref
     WHERE key GLOB ? AND value ->> 'keptAt' IS NOT NULL`,
    [`${PREFIX}*`],
  );
  const clock = { now: nowMs(), today: todayEpochDay() };
  for (const { key, at, seen: before } of kept) {
    const { isOver, seen } = lookAtAge(at, JSON.parse(before ?? '{}') as Seen, clock, KEPT_MS);
    const now = JSON.stringify(seen);
    if (isOver) await db.run('DELETE FROM pref WHERE key = ?', [key]);
    else if (now !== (before ?? '{}')) {
      await db.run("UPDATE pref SET value = json_set(value, '$.seen', json(?)) WHERE key = ?", [
        now,
        key,
      ]);
    }
  }
};
