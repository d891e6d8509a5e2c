/**
 * Where doses were taken. A dose keeps only its moment: after a flight from Warsaw to New York, this
 * morning's pill would stand at two at night, count for the day before, and seem to be due once more.
 * So this device remembers until when its clocks were those of another time zone.
 */
import { clockOfZone, currentTimeZone } from '../../rules/epochDay.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { DoseEvent } from './doseEvent.ts';

const KEY = 'doseZones';

interface DoseZones {
  /** Of all doses that were logged since the last journey. */
  readonly zone: string;
  /** Doses are told apart by their rows: one that is logged late may be of a time before the journey. */
  readonly earlier: readonly { readonly zone: string; readonly lastRow: number }[];
}

const readZones = async (db: JournalDatabase): Promise<DoseZones | undefined> => {
  const [row] = await db.query<{ value: string }>('SELECT value FROM pref WHERE key = ?', [KEY]);
  return row && (JSON.parse(row.value) as DoseZones);
};

/** Called before a dose is logged: those so far were taken by the clocks that held until now. */
export const noteDoseZone = async (db: JournalDatabase) => {
  const known = await readZones(db);
  const zone = currentTimeZone();
  if (known?.zone === zone) return;
  const [{ last }] = await db.query<{ last: number | null }>(
    'SELECT max(id) AS last FROM dose_event',
  );
  const over = known ? [{ zone: known.zone, lastRow: last ?? 0 }] : [];
  await db.run(
    `INSERT INTO pref (key, value) VALUES (?, ?)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value`,
    [KEY, JSON.stringify({ zone, earlier: [...(known?.earlier ?? []), ...over] })],
  );
};

/** Adds what the clocks showed to the doses that were taken by others than those of here. */
export const withOwnClocks = async (
  db: JournalDatabase,
  doses: readonly DoseEvent[],
): Promise<readonly DoseEvent[]> => {
  const known = await readZones(db);
  const here = currentTimeZone();
  if (
    doses.length === 0 ||
    !known ||
    [known, ...known.earlier].every(({ zone }) => zone === here)
  ) {
    return doses;
  }
  const rows = await db.query<{ uuid: string; id: number }>(
    'SELECT uuid, id FROM dose_event WHERE timestamp >= ?',
    [Math.min(...doses.map(({ timestamp }) => timestamp))],
  );
  const rowOf = new Map(rows.map(({ uuid, id }) => [uuid, id]));
  const zoneOf = ({ id }: DoseEvent) =>
    (known.earlier.find(({ lastRow }) => rowOf.get(id)! <= lastRow) ?? known).zone;
  return [...Map.groupBy(doses, zoneOf)]
    .flatMap(([zone, ofZone]) => {
      if (zone === here) return ofZone;
      const clock = clockOfZone(zone);
      return ofZone.map((dose) => ({ ...dose, takenAt: clock(dose.timestamp) }));
    })
    .sort((a, b) => a.timestamp - b.timestamp);
};
