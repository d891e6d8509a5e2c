/** Since when each deleted entry is in the trash, and whose time there is up. */
import { todayEpochDay } from '../rules/epochDay.ts';
import { lookAtAge, thereSince, type Seen } from '../rules/leaving.ts';
import { readPrefRow, writePrefRow } from '../tables/prefRows.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export const TRASH_RETENTION_DAYS = 30;
const TRASH_RETENTION_MS = TRASH_RETENTION_DAYS * 24 * 60 * 60 * 1000;

/** No preference: what this device has seen of the entries in its trash, by their ids. */
const SEEN_KEY = 'trashSeen';
type AllSeen = Readonly<Record<number, Seen>>;

const readSeen = async (db: JournalDatabase) => (await readPrefRow<AllSeen>(db, SEEN_KEY)) ?? {};

/** Tells it from the time that the entry itself names. */
export const readTrashedAt = async (db: JournalDatabase) => {
  const seen = await readSeen(db);
  return (id: number, at: number) => thereSince(at, seen[id], nowMs());
};

/** One that was restored and is deleted again gets its whole time: what was seen before doesn't count. */
export const beginTrashTime = (db: JournalDatabase, id: number) =>
  db.run('UPDATE pref SET value = json_remove(value, ?) WHERE key = ?', [`$."${id}"`, SEEN_KEY]);

/** Gives the entries' ids. */
export const findExpiredTrash = async (db: JournalDatabase): Promise<number[]> => {
  const trashed = await db.query<{ id: number; at: number }>(
    'SELECT id, trashed_at AS at FROM entry WHERE trashed_at IS NOT NULL ORDER BY id',
  );
  const before = await readSeen(db);
  const clock = { now: nowMs(), today: todayEpochDay() };
  const looks = trashed.map(({ id, at }) => ({
    id,
    ...lookAtAge(at, before[id], clock, TRASH_RETENTION_MS),
  }));
  const seen: AllSeen = Object.fromEntries(
    looks.flatMap((look) => (Object.keys(look.seen).length > 0 ? [[look.id, look.seen]] : [])),
  );
  if (JSON.stringify(seen) !== JSON.stringify(before)) await writePrefRow(db, SEEN_KEY, seen);
  return looks.flatMap(({ id, isOver }) => (isOver ? [id] : []));
};
