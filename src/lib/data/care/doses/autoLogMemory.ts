/**
 * What the automatic log remembers from one run to the next. It stands in rows beside the
 * preferences and belongs to this device: a merge weighs schedules by when the person changed them,
 * never by when a journal was open.
 */
import { currentTimeZone, type EpochDay } from '../../rules/epochDay.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { doseClock, type Settled } from './settleDoses.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { DoseEvent } from './doseEvent.ts';
import type { DosePause } from './doseSchedule.ts';

const SETTLED_KEY = 'autoLog';
const NOTE_PREFIX = 'autoLog:';

/**
 * A deletion can be taken back, so it decides nothing by itself. It leaves a note in a row of its
 * own, which is taken back with it, and which the next run heeds.
 */
interface DeletionNote {
  /** A schedule wrote it, and may write it again. */
  readonly dose?: DoseEvent;
  /** It stood there as the schedule had written it. */
  readonly wasUntouched?: boolean;
  /** It held up to the day before it was deleted. */
  readonly pause?: DosePause;
}

const writeRow = (db: JournalDatabase, key: string, value: Settled | DeletionNote) =>
  writePrefRow(db, key, value);

export interface Memory {
  readonly settled: Settled | undefined;
  readonly notes: readonly DeletionNote[];
}

export const readMemory = async (db: JournalDatabase): Promise<Memory> => {
  const rows = await db.query<{ key: string; value: string }>(
    'SELECT key, value FROM pref WHERE key = ? OR key GLOB ?',
    [SETTLED_KEY, `${NOTE_PREFIX}*`],
  );
  const settled = rows.find(({ key }) => key === SETTLED_KEY);
  const notes = rows.filter((row) => row !== settled);
  return {
    settled: settled && (JSON.parse(settled.value) as Settled),
    notes: notes.map(({ value }) => JSON.parse(value) as DeletionNote),
  };
};

export const writeMemory = async (scope: JournalDatabase, settled: Settled) => {
  await scope.run('DELETE FROM pref WHERE key GLOB ?', [`${NOTE_PREFIX}*`]);
  await writeRow(scope, SETTLED_KEY, settled);
};

/** Whether schedules log doses, but nothing is remembered of this time zone. */
export const isNewHere = async (db: JournalDatabase): Promise<boolean> => {
  const rows = await db.query(
    `SELECT 1 FROM dose_schedule WHERE auto_log_from_epoch_day IS NOT NULL
       AND (SELECT value ->> 'zone' FROM pref WHERE key = ?) IS NOT ? LIMIT 1`,
    [SETTLED_KEY, currentTimeZone()],
  );
  return rows.length > 0;
};

/**
 * Called when an answer to a reminder has been logged. It counts for the reminder's day, though the
 * days since the last run are still told by the clocks of another place.
 */
export const noteAnsweredDose = async (
  scope: JournalDatabase,
  id: string,
  day: EpochDay,
  { timestamp, drug }: Pick<DoseEvent, 'timestamp' | 'drug'>,
  zone = currentTimeZone(),
) => {
  const { settled } = await readMemory(scope);
  if (!settled || settled.zone === zone) return;
  const counted = { timestamp, day, episodeId: null, drug, named: drug };
  await writeRow(scope, SETTLED_KEY, {
    ...settled,
    counted: { ...settled.counted, [id]: counted },
  });
};

/** One that the person had marked as skipped stays away. */
export const noteDeletedDose = async (scope: JournalDatabase, dose: DoseEvent) => {
  if (!dose.autoLogSlot || dose.status === 'skipped') return;
  const untouched = await scope.query(
    'SELECT 1 FROM dose_event WHERE uuid = ? AND updated_at = timestamp',
    [dose.id],
  );
  await writeRow(scope, NOTE_PREFIX + dose.id, { dose, wasUntouched: untouched.length > 0 });
};

export const noteDeletedPause = async (scope: JournalDatabase, pause: DosePause) => {
  const { openDay } = doseClock(nowMs(), currentTimeZone());
  const endEpochDay = Math.min(pause.endEpochDay ?? openDay, openDay - 1);
  if (endEpochDay < pause.startEpochDay) return;
  await writeRow(scope, NOTE_PREFIX + pause.id, { pause: { ...pause, endEpochDay } });
};
