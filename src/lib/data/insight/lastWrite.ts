/** When the person last wrote something of each kind, and on which days they wrote at all. */
import { epochDayOfTimestamp, startOfDayTimestamp, type EpochDay } from '../rules/epochDay.ts';
import type { LastWrites } from '../rules/finishableAreas.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

interface DatedArea {
  lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null>;
}

/** One row for each kind of record with a day, and the area that keeps it. */
export const LAST_WRITE_SOURCES = {
  entries: 'entries',
  milestones: 'milestones',
  doseEvents: 'doses',
  labResults: 'labs',
  voiceBenchmarks: 'voiceBenchmarks',
  voicePracticeTakes: 'voicePracticeTakes',
  taperSessions: 'taper',
  sideEffects: 'sideEffects',
  personalEffects: 'personalEffects',
  cycleEvents: 'cycleEvents',
  wearSessions: 'wearSessions',
  feltSenseEntries: 'feltSense',
  progressPhotos: 'progressPhotos',
  hairRemovalSessions: 'hairRemoval',
  appointments: 'appointments',
  procedures: 'procedures',
  tryouts: 'tryouts',
  documents: 'documents',
  letters: 'letters',
  marginNotes: 'marginNotes',
} as const;

export type LastWriteKey = keyof typeof LAST_WRITE_SOURCES;

const WRITING_SPAN_DAYS = 365;

export const makeLastWriteArea = (
  areas: Readonly<Record<(typeof LAST_WRITE_SOURCES)[LastWriteKey], DatedArea>>,
  db: JournalDatabase,
) => ({
  /** Entries and doses, but none that a schedule has logged by itself. */
  async getWritingDays(today: EpochDay): Promise<EpochDay[]> {
    const first = today - WRITING_SPAN_DAYS + 1;
    const rows = await db.query<{ day: number | null; timestamp: number | null }>(
      `SELECT DISTINCT epoch_day AS day, NULL AS timestamp FROM entry
       WHERE epoch_day BETWEEN ? AND ?
       UNION ALL
       SELECT NULL, timestamp FROM dose_event
       WHERE timestamp >= ? AND timestamp < ? AND source <> 'schedule'`,
      [first, today, startOfDayTimestamp(first), startOfDayTimestamp(today + 1)],
    );
    const days = rows.map(({ day, timestamp }) => day ?? epochDayOfTimestamp(timestamp!));
    return [...new Set(days)].sort((a, b) => a - b);
  },

  /** Records of days to come don't count. */
  async getLastWrites(today: EpochDay, keys?: readonly string[]): Promise<LastWrites> {
    const sources = Object.entries(LAST_WRITE_SOURCES).filter(
      ([key]) => keys?.includes(key) ?? true,
    );
    const days = await Promise.all(
      sources.map(async ([key, area]) => [key, await areas[area].lastWriteEpochDay(today)]),
    );
    return Object.fromEntries(days) as LastWrites;
  },
});
