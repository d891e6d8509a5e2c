/**
 * Where doses were taken. A dose keeps only its moment: after a flight from Warsaw to New York, this
 * morning's pill would stand at two at night, count for the day before, and seem to be due once more.
 * So this device remembers in which time zone doses were logged.
 */
import { clockOfZone, currentTimeZone, type EpochDay } from '../../rules/epochDay.ts';
import { readPrefRow, writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { readLogState } from './logClock.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { DoseEvent } from './doseEvent.ts';

const KEY = 'doseZones';
const HOUR_MS = 3_600_000;

interface DoseZones {
  /** The time zone of all doses that were logged since the last journey. */
  readonly zone: string;
  /** Each zone goes up to a row, not to a time: a dose of before the journey may be logged after it. */
  readonly earlier: readonly { readonly zone: string; readonly lastRow: number }[];
  /** The zones of doses whose time was corrected later, or that came from another device, by id. */
  readonly corrected?: Readonly<Record<string, string>>;
}

const writeZones = (db: JournalDatabase, zones: DoseZones) => writePrefRow(db, KEY, zones);

const readZones = (db: JournalDatabase) => readPrefRow<DoseZones>(db, KEY);

/** In SQL, for a query of the doses. A statement unpacks the many corrected ones once, and not for each dose. */
const ZONE_OF_DOSE = `(
  SELECT coalesce(
      (WITH corrected AS MATERIALIZED (
        SELECT each.key AS uuid, each.value AS zone
        FROM pref, json_each(pref.value, '$.corrected') each WHERE pref.key = '${KEY}'
      ) SELECT zone FROM corrected WHERE uuid = dose_event.uuid),
      (SELECT value ->> 'zone' FROM json_each(pref.value, '$.earlier')
        WHERE dose_event.id <= value ->> 'lastRow' LIMIT 1),
      pref.value ->> 'zone')
  FROM pref WHERE key = '${KEY}')`;

/** By which clocks the person took each dose; null where nobody knows. */
export const SELECT_ZONE = `iif(auto_log_episode_uuid IS NULL, ${ZONE_OF_DOSE}, NULL)`;

/** Older doses keep their days well enough. */
const ADOPTED_MS = 60 * 24 * HOUR_MS;

/** Keeps the time zones that a backup names for its doses. */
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
  // One time zone may have two names, such as Europe/Kiev and Europe/Kyiv (seen in Chromium 150 and Firefox 140).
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

/** Each read of doses goes through all remembered zones, so older ones are forgotten. */
const REMEMBERED_MS = 400 * 24 * HOUR_MS;

const withoutOldest = async (db: JournalDatabase, corrected: Readonly<Record<string, string>>) => {
  const recent = await db.query<{ uuid: string }>(
    `SELECT uuid FROM dose_event
     WHERE timestamp > ? AND uuid IN (SELECT key FROM json_each(?))`,
    [nowMs() - REMEMBERED_MS, JSON.stringify(corrected)],
  );
  return Object.fromEntries(recent.map(({ uuid }) => [uuid, corrected[uuid]]));
};

/** Called before a dose is logged: all doses so far belong to the zone that held until now. */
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
  /** When the reminder asked for the dose, as near as that is known. */
  readonly remindedAt: number;
  /** The reminder's own time of day, if it is still known. */
  readonly time?: string;
  readonly postedAt: number;
  readonly answeredAt: number;
}

/**
 * An answer to a reminder may wait on the phone until after a journey. It was given in the time zone whose clocks
 * showed the reminder's time when the notification was posted. Gives that zone, and when the dose was taken.
 */
export const answeredElsewhere = async (
  db: JournalDatabase,
  { day, time = '', postedAt, answeredAt }: AnswerTimes,
): Promise<{ readonly zone: string; readonly timestamp: number } | undefined> => {
  const here = currentTimeZone();
  const [log, known] = await Promise.all([readLogState(db), readZones(db)]);
  const rangIn = (zone: string) => {
    const posted = clockOfZone(zone)(postedAt);
    return posted.day === day && posted.hour === Number.parseInt(time);
  };
  const zone = [here, log?.zone ?? here, known?.zone ?? here].find(rangIn) ?? here;
  if (zone === here) return undefined;
  const isOfDay = clockOfZone(zone)(answeredAt).day === day;
  return { zone, timestamp: isOfDay ? answeredAt : postedAt };
};

/** Called before a dose is changed: a new time is meant by the clocks of here. */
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

/** Adds to doses from another time zone what the clocks there showed. */
export const withOwnClocks = async (
  db: JournalDatabase,
  doses: readonly DoseEvent[],
): Promise<readonly DoseEvent[]> => {
  const known = await readZones(db);
  const here = currentTimeZone();
  if (doses.length === 0 || !known) return doses;
  const all = [known, ...known.earlier].map(({ zone }) => zone);
  if ([...all, ...Object.values(known.corrected ?? {})].every((zone) => zone === here)) {
    return doses;
  }
  const times = doses.map(({ timestamp }) => timestamp);
  const rows = await db.query<{ uuid: string; zone: string }>(
    `SELECT uuid, ${ZONE_OF_DOSE} AS zone FROM dose_event WHERE timestamp BETWEEN ? AND ?`,
    [Math.min(...times), Math.max(...times)],
  );
  const zones = new Map(rows.map(({ uuid, zone }) => [uuid, zone]));
  return [...Map.groupBy(doses, ({ id }) => zones.get(id)!)]
    .flatMap(([zone, ofZone]) => {
      if (zone === here) return ofZone;
      const clock = clockOfZone(zone);
      return ofZone.map((dose) => ({ ...dose, takenAt: clock(dose.timestamp) }));
    })
    .sort((a, b) => a.timestamp - b.timestamp);
};
