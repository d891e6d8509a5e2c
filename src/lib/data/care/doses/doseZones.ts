/**
 * Where doses were taken. A dose keeps only its moment: after a flight from Warsaw to New York, this
 * morning's pill would stand at two at night, count for the day before, and seem to be due once more.
 * So this device remembers until when its clocks were those of another time zone.
 */
import { clockOfZone, currentTimeZone, type EpochDay } from '../../rules/epochDay.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { readLogState } from './logClock.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { DoseEvent } from './doseEvent.ts';

const KEY = 'doseZones';
const HOUR_MS = 3_600_000;
/** Hours ahead of Greenwich. */
const FARTHEST_EAST = 14;

interface DoseZones {
  /** Of all doses that were logged since the last journey. */
  readonly zone: string;
  /** Doses are told apart by their rows: one that is logged late may be of a time before the journey. */
  readonly earlier: readonly { readonly zone: string; readonly lastRow: number }[];
  /** The zones of doses that got another time later, or came from another device, by their ids. */
  readonly corrected?: Readonly<Record<string, string>>;
}

const writeZones = (db: JournalDatabase, zones: DoseZones) => writePrefRow(db, KEY, zones);

const readZones = (db: JournalDatabase) => readPrefRow<DoseZones>(db, KEY);

/**
 * In SQL, for a query of the doses: by which clocks the person took each; null where nobody knows. A
 * statement unpacks the many corrected ones once, and not for each of the doses.
 */
export const SELECT_ZONE = `(
  SELECT coalesce(
      (WITH corrected AS MATERIALIZED (
        SELECT each.key AS uuid, each.value AS zone
        FROM pref, json_each(pref.value, '$.corrected') each WHERE pref.key = '${KEY}'
      ) SELECT zone FROM corrected WHERE uuid = dose_event.uuid),
      (SELECT value ->> 'zone' FROM json_each(pref.value, '$.earlier')
        WHERE dose_event.id <= value ->> 'lastRow' LIMIT 1),
      pref.value ->> 'zone')
  FROM pref WHERE key = '${KEY}' AND auto_log_episode_uuid IS NULL)`;

/** Older doses keep their days well enough. */
const ADOPTED_MS = 60 * 24 * HOUR_MS;

/** Doses that came with a backup were taken by the clocks that it names. */
export const adoptDoseZones = async (
  scope: JournalDatabase,
  doses: readonly {
    readonly id: string;
    readonly timestamp: number;
    readonly zone?: string | null;
  }[],
) => {
  const recent = nowMs() - ADOPTED_MS;
  const zones = new Map(
    doses.flatMap(({ id, timestamp, zone }) => (zone && timestamp > recent ? [[id, zone]] : [])),
  );
  if (zones.size === 0) return;
  const known = (await readZones(scope)) ?? { zone: currentTimeZone(), earlier: [] };
  await writeZones(scope, known);
  const rows = await scope.query<{ uuid: string; timestamp: number; zone: string | null }>(
    `SELECT uuid, timestamp, ${SELECT_ZONE} AS zone FROM dose_event
     WHERE uuid IN (SELECT value FROM json_each(?))`,
    [JSON.stringify([...zones.keys()])],
  );
  const names = new Set([...zones.values(), ...rows.flatMap(({ zone }) => zone ?? [])]);
  const clocks = new Map([...names].map((name) => [name, clockOfZone(name)]));
  const read = (name: string, timestamp: number) => JSON.stringify(clocks.get(name)!(timestamp));
  // Browsers have several names for one time zone.
  const others = rows.filter(({ uuid, timestamp, zone }) => {
    const own = zones.get(uuid)!;
    return zone !== null && zone !== own && read(zone, timestamp) !== read(own, timestamp);
  });
  if (others.length === 0) return;
  const adopted = others.map(({ uuid }) => [uuid, zones.get(uuid)!] as const);
  const corrected = await withoutOldest(scope, known.corrected ?? {});
  await writeZones(scope, {
    ...known,
    corrected: { ...corrected, ...Object.fromEntries(adopted) },
  });
};

/** Each read of the doses goes through them all: they must not grow from merge to merge. */
const REMEMBERED_MS = 400 * 24 * HOUR_MS;

const withoutOldest = async (db: JournalDatabase, corrected: Readonly<Record<string, string>>) => {
  const recent = await db.query<{ uuid: string }>(
    `SELECT uuid FROM dose_event
     WHERE timestamp > ? AND uuid IN (SELECT key FROM json_each(?))`,
    [nowMs() - REMEMBERED_MS, JSON.stringify(corrected)],
  );
  return Object.fromEntries(recent.map(({ uuid }) => [uuid, corrected[uuid]]));
};

/** Called before a dose is logged: those so far were taken by the clocks that held until now. */
export const noteDoseZone = async (db: JournalDatabase, zone = currentTimeZone()) => {
  const known = await readZones(db);
  if (known?.zone === zone) return;
  const [{ last }] = await db.query<{ last: number | null }>(
    'SELECT max(id) AS last FROM dose_event',
  );
  const over = known ? [{ zone: known.zone, lastRow: last ?? 0 }] : [];
  await writeZones(db, { ...known, zone, earlier: [...(known?.earlier ?? []), ...over] });
};

/** When a reminder was answered, and when it had asked. */
export interface AnswerTimes {
  /** The day of the dose. */
  readonly day: EpochDay;
  /** When the reminder asked for it, as near as that is known. */
  readonly remindedAt: number;
  /** The reminder's own time of day, if it is still known. */
  readonly time?: string;
  readonly postedAt: number;
  readonly answeredAt: number;
}

/**
 * An answer to a reminder may wait until after a journey. It was given where the clocks showed the
 * reminder's time when that was posted; gives that place, and when the dose was taken.
 */
export const answeredElsewhere = async (
  db: JournalDatabase,
  { day, time = '', remindedAt, postedAt, answeredAt }: AnswerTimes,
): Promise<{ readonly zone: string; readonly timestamp: number } | undefined> => {
  const here = currentTimeZone();
  const [log, known] = await Promise.all([readLogState(db), readZones(db)]);
  const rangIn = (zone: string) => {
    const posted = clockOfZone(zone)(postedAt);
    return posted.day === day && posted.hour === Number.parseInt(time);
  };
  const zone =
    [here, log?.zone ?? here, known?.zone ?? here].find(rangIn) ??
    zoneFartherEast(remindedAt, postedAt) ??
    here;
  if (zone === here) return undefined;
  const isOfDay = clockOfZone(zone)(answeredAt).day === day;
  return { zone, timestamp: isOfDay ? answeredAt : postedAt };
};

/**
 * Who was away and is back has left no other trace than reminders that rang before their time. Those
 * that rang too late tell nothing: the phone may have been off.
 */
const zoneFartherEast = (remindedAt: number, postedAt: number) => {
  if (remindedAt - postedAt < HOUR_MS / 2) return undefined;
  const here = -new Date(remindedAt).getTimezoneOffset() / 60;
  const hours = Math.round(here + (remindedAt - postedAt) / HOUR_MS);
  if (hours > FARTHEST_EAST) return undefined;
  // These names count westward.
  return `Etc/GMT${hours > 0 ? '-' : '+'}${Math.abs(hours)}`;
};

/** Called before a dose is changed: another time is one that the clocks of here show. */
export const noteCorrectedDose = async (db: JournalDatabase, id: string, timestamp: number) => {
  const known = await readZones(db);
  if (!known || known.earlier.length === 0) return;
  const isMoved = await db.query('SELECT 1 FROM dose_event WHERE uuid = ? AND timestamp <> ?', [
    id,
    timestamp,
  ]);
  if (isMoved.length === 0) return;
  await writeZones(db, { ...known, corrected: { ...known.corrected, [id]: currentTimeZone() } });
};

/** Adds what the clocks showed to the doses that were taken by others than those of here. */
export const withOwnClocks = async (
  db: JournalDatabase,
  doses: readonly DoseEvent[],
): Promise<readonly DoseEvent[]> => {
  const known = await readZones(db);
  const here = currentTimeZone();
  if (doses.length === 0 || !known) return doses;
  const zones = [known, ...known.earlier].map(({ zone }) => zone);
  if ([...zones, ...Object.values(known.corrected ?? {})].every((zone) => zone === here)) {
    return doses;
  }
  const times = doses.map(({ timestamp }) => timestamp);
  const rows = await db.query<{ uuid: string; id: number }>(
    'SELECT uuid, id FROM dose_event WHERE timestamp BETWEEN ? AND ?',
    [Math.min(...times), Math.max(...times)],
  );
  const rowOf = new Map(rows.map(({ uuid, id }) => [uuid, id]));
  const zoneOf = ({ id }: DoseEvent) =>
    known.corrected?.[id] ??
    (known.earlier.find(({ lastRow }) => rowOf.get(id)! <= lastRow) ?? known).zone;
  return [...Map.groupBy(doses, zoneOf)]
    .flatMap(([zone, ofZone]) => {
      if (zone === here) return ofZone;
      const clock = clockOfZone(zone);
      return ofZone.map((dose) => ({ ...dose, takenAt: clock(dose.timestamp) }));
    })
    .sort((a, b) => a.timestamp - b.timestamp);
};
