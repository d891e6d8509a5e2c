/**
 * What the automatic log remembers from one run to the next. It stands in rows beside the
 * preferences and belongs to this device: a merge weighs schedules by when the person changed them,
 * never by when a journal was open.
 */
import { rangeOverlaps } from '../../rules/dayRanges.ts';
import {
  clockOfZone,
  currentTimeZone,
  epochDayOfTimestamp,
  startOfDayTimestamp,
  type EpochDay,
} from '../../rules/epochDay.ts';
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
  /** The person has entered it once more since, with this last day. */
  readonly lastDay?: EpochDay | null;
}

const writeNote = (db: JournalDatabase, id: string, note: DeletionNote) =>
  writePrefRow(db, NOTE_PREFIX + id, note);

export const writeSettled = (db: JournalDatabase, settled: Settled) =>
  writePrefRow(db, SETTLED_KEY, settled);

/** A single look at the clock may be wrong: those of so many days tell more. */
const REMEMBERED_LOOKS = 30;

/** Older releases didn't remember them. */
export const lookedAtOf = ({ lookedAt, openDay }: Settled) =>
  lookedAt ?? [startOfDayTimestamp(openDay)];

export const withLook = (settled: Settled): Settled => {
  const now = nowMs();
  const today = epochDayOfTimestamp(now);
  const before = lookedAtOf(settled).filter((at) => epochDayOfTimestamp(at) !== today);
  return { ...settled, lookedAt: [...before, now].slice(-REMEMBERED_LOOKS) };
};

/** Whether the clock has only gone on since the log first looked at it. */
export const hasGoneOn = ({ lookedAt = [] }: Settled) =>
  [...lookedAt, nowMs()].every((at, place, all) => place === 0 || at >= all[place - 1]);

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
  await writeSettled(scope, withLook(settled));
};

/** Of doses that are still to come, and which nobody can have deleted yet. */
export const forgetNotes = async (scope: JournalDatabase, ids: readonly string[]) => {
  for (const id of ids) {
    await scope.run('DELETE FROM pref WHERE key = ?', [NOTE_PREFIX + id]);
    await scope.run("DELETE FROM deletion WHERE tbl = 'dose_event' AND row_key = ?", [id]);
  }
};

/** Whether schedules log doses, but the clock shows another time zone than it did, or has gone back. */
export const isNewHere = async (db: JournalDatabase): Promise<boolean> => {
  const logging = await db.query(
    'SELECT 1 FROM dose_schedule WHERE auto_log_from_epoch_day IS NOT NULL LIMIT 1',
  );
  if (logging.length === 0) return false;
  const { settled } = await readMemory(db);
  return settled?.zone !== currentTimeZone() || !hasGoneOn(settled);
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
  const at = clockOfZone(zone)(timestamp);
  const counted = { timestamp, at, day, episodeId: null, drug, named: drug };
  await writeSettled(scope, {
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
  await writeNote(scope, dose.id, { dose, wasUntouched: untouched.length > 0 });
};

/** Whoever adds a pause once more may do so from memory, or correct its first day, too. */
export const isSamePause = (one: Omit<DosePause, 'id'>, other: Omit<DosePause, 'id'>) =>
  one.episodeId === other.episodeId && rangeOverlaps(one, other.startEpochDay, other.endEpochDay);

export const noteDeletedPause = async (
  scope: JournalDatabase,
  pause: DosePause,
  pauses: readonly DosePause[],
) => {
  const { openDay } = doseClock(nowMs(), currentTimeZone());
  const endEpochDay = Math.min(pause.endEpochDay ?? openDay, openDay - 1);
  if (endEpochDay < pause.startEpochDay) return;
  const addedSince = await scope.query<{ id: string }>(
    'SELECT uuid AS id FROM dose_pause WHERE id > (SELECT id FROM dose_pause WHERE uuid = ?)',
    [pause.id],
  );
  const again = pauses.find(
    (one) =>
      addedSince.some(({ id }) => id === one.id) &&
      isSamePause(one, pause) &&
      one.endEpochDay !== null,
  );
  const lastDay = again?.endEpochDay;
  await writeNote(scope, pause.id, { pause: { ...pause, endEpochDay }, lastDay });
};
