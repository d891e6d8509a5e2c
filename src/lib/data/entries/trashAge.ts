/** Since when each deleted entry is in the trash, and which ones have been there long enough. */
import { todayEpochDay } from '../rules/epochDay.ts';
import { lookAtAge, thereSince, type Seen } from '../rules/leaving.ts';
import { readPrefRow, writePrefRow } from '../tables/prefRows.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

export const TRASH_RETENTION_DAYS = 30;
const TRASH_RETENTION_MS = TRASH_RETENTION_DAYS * 24 * 60 * 60 * 1000;

/** Stored beside the preferences: what this device has seen of the entries in its trash, by their ids. */
const SEEN_KEY = 'trashSeen';
type AllSeen = Readonly<Record<number, Seen>>;

const readSeen = async (db: JournalDatabase) => (await readPrefRow<AllSeen>(db, SEEN_KEY)) ?? {};

/** Gives a function that corrects the time stored with an entry: a wrong clock may have set it. */
export const readTrashedAt = async (db: JournalDatabase) => {
  const seen = await readSeen(db);
  return (id: number, at: number) => thereSince(at, seen[id], nowMs());
};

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
