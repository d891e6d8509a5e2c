/**
 * Works out after which dose blood was drawn. Only doses in the log count. While the last dose that was due isn't
 * logged, the timing stays open; it is settled when the dose is.
 */
import { startOfDayTimestamp, todayEpochDay } from '../../rules/epochDay.ts';
import { inTransaction, type JournalDatabase } from '../../tables/areaTable.ts';
import { sqlFlag } from '../../tables/sqlRows.ts';
import { autoLogTimestamp } from '../doses/doseAutoLog.ts';
import {
  DOSE_COLUMNS,
  momentShownHere,
  toDoseEvent,
  UNTOUCHED,
  type DoseEvent,
  type DoseRow,
} from '../doses/doseEvent.ts';
import { IS_TAKEN, makeDosesArea } from '../doses/doses.ts';
import { remindedMoment } from '../doses/doseTimes.ts';
import { withOwnClocks } from '../doses/doseZones.ts';
import { makeRegimenArea } from '../doses/regimen.ts';
import { drugAttributionSpans } from '../doses/regimenEpisode.ts';
import {
  canBeTimed,
  hormoneOfAnalyte,
  hormoneOfDrug,
  isOpenTiming,
  LAB_TIMING_COLUMNS,
  labReferenceTimestamp,
  labTimingColumns,
  labTimingOfDose,
  pickDoseForAnalyte,
  type AnalysedDraw,
  type Draw,
  type LabTiming,
  type OpenTiming,
} from './labTiming.ts';
import { findOpenDose, type DoseRecords, type LastDose } from './openDose.ts';

export const readDrawTiming = async (
  db: JournalDatabase,
  draw: AnalysedDraw,
  known?: CareRecords,
): Promise<LabTiming | OpenTiming | null> => {
  if (!hormoneOfAnalyte(draw.analyte)) return null;
  const care = known ?? (await readCare(db));
  const last = await findLastDose(db, draw, care);
  const doses = makeDosesArea(db, makeRegimenArea(db));
  const open = await findOpenDose(doses, care, draw, last, await readGuessedDoses(db, draw, care));
  if (open) return canBeTimed(draw, open.route) ? open : null;
  const timing = labTimingOfDose(draw, last);
  const isGuess = last?.lacksTime && timing && 'hoursSinceDose' in timing;
  return isGuess ? { route: timing.route } : timing;
};

/** Read once for all results that wait. */
interface CareRecords extends DoseRecords {
  /** The names of all drugs in the dose log. */
  readonly drugs: readonly string[];
}

const readCare = async (db: JournalDatabase): Promise<CareRecords> => {
  const regimen = makeRegimenArea(db);
  const doses = makeDosesArea(db, regimen);
  const [episodes, schedules, pauses, drugs] = await Promise.all([
    regimen.getEpisodes(),
    doses.getSchedules(),
    doses.getPauses(),
    doses.getLoggedDrugs(),
  ]);
  return { episodes, schedules, pauses, drugs };
};

/**
 * When a dose was taken, and from when on that is certain. A schedule logs its doses at noon or later,
 * whenever they are taken. As long as the person hasn't changed such a dose, its reminder tells better when it was
 * taken. Without a reminder, it may have been at any time of the day.
 */
const whenTaken = (dose: DoseEvent, isGuessed: boolean, { schedules }: DoseRecords) => {
  const slot = isGuessed ? dose.autoLogSlot : undefined;
  const schedule = slot && schedules.find(({ episodeId }) => episodeId === slot.episodeId);
  if (!slot || !schedule) {
    const timestamp = momentShownHere(dose);
    return { timestamp, certainFrom: timestamp };
  }
  const { epochDay, indexInDay } = slot;
  // Noon by the clocks here, also if the schedule wrote the dose in another time zone.
  const dosesPerDay = Math.max(schedule.dosesPerDay, indexInDay + 1);
  const written = autoLogTimestamp({ ...slot, amount: null }, dosesPerDay);
  const timestamp = remindedMoment(slot, schedules);
  if (timestamp !== undefined) return { timestamp, certainFrom: Math.max(timestamp, written) };
  const endOfDay = startOfDayTimestamp(epochDay + 1) - 1;
  return { timestamp: written, certainFrom: endOfDay, lacksTime: true };
};

/** By how much the clocks of two places can differ. */
const FARTHEST_MS = 26 * 3_600_000;
/** More doses than anybody takes in that time. */
const MOST_DOSES = 30;

/**
 * The latest dose before the draw that is of the analyte's hormone, or has no name and can be of no other drug. The
 * draw's time is by the clocks of that place, where the person may not be any more.
 */
const findLastDose = async (
  db: JournalDatabase,
  draw: AnalysedDraw,
  care: CareRecords,
): Promise<LastDose | null> => {
  const { episodes, drugs: loggedDrugs } = care;
  const hormone = hormoneOfAnalyte(draw.analyte);
  const until = labReferenceTimestamp(draw);
  const drugs = loggedDrugs.filter((drug) => hormoneOfDrug(drug) === hormone);
  const spans = drugAttributionSpans(episodes, 0, draw.epochDay)
    .filter(({ ambiguous }) => !ambiguous)
    .filter(({ drug }) => drug === null || hormoneOfDrug(drug) === hormone)
    .map(({ fromEpochDay, toEpochDay }) => [
      startOfDayTimestamp(fromEpochDay),
      startOfDayTimestamp(toEpochDay + 1),
    ]);
  const rows = await db.query<DoseRow & { readonly guessed: number }>(
    `SELECT ${DOSE_COLUMNS}, ${UNTOUCHED} AS guessed FROM dose_event d
     WHERE timestamp <= ? AND status <> 'skipped' AND ${IS_TAKEN} AND (
       drug IN (SELECT value FROM json_each(?))
       OR coalesce(drug, '') = '' AND EXISTS (
         SELECT 1 FROM json_each(?) span
         WHERE d.timestamp >= span.value ->> 0 AND d.timestamp < span.value ->> 1))
     ORDER BY timestamp DESC, id DESC LIMIT ${MOST_DOSES}`,
    [until + FARTHEST_MS, JSON.stringify(drugs), JSON.stringify(spans)],
  );
  const guessed = new Set(rows.filter((row) => sqlFlag(row.guessed)).map(({ uuid }) => uuid));
  const [latest] = (await withOwnClocks(db, rows.map(toDoseEvent)))
    .map((one) => ({ ...one, ...whenTaken(one, guessed.has(one.id), care) }))
    .filter(({ certainFrom }) => certainFrom <= until)
    .sort((a, b) => b.timestamp - a.timestamp);
  return latest ? pickDoseForAnalyte(draw.analyte, [latest], episodes) : null;
};

/**
 * A schedule logs a morning's pill at noon. Whether it was taken before a draw at ten, only the person can
 * say.
 */
const readGuessedDoses = async (
  db: JournalDatabase,
  draw: Draw,
  care: DoseRecords,
): Promise<Set<string>> => {
  const until = labReferenceTimestamp(draw);
  const rows = await db.query<DoseRow>(
    `SELECT ${DOSE_COLUMNS} FROM dose_event WHERE timestamp BETWEEN ? AND ? AND ${UNTOUCHED}`,
    [until - 2 * FARTHEST_MS, until + FARTHEST_MS],
  );
  const doses = rows.map(toDoseEvent);
  return new Set(
    doses.filter((dose) => whenTaken(dose, true, care).certainFrom > until).map(({ id }) => id),
  );
};

const IS_OPEN = `timing_route IS NOT NULL AND timing_hours IS NULL
  AND timing_day_of_interval IS NULL AND epoch_day > ?`;
/** Hardly anybody logs a dose later than that. Saving the result once more looks for the dose again. */
const MOST_DAYS_OPEN = 90;

/**
 * Gives a timing to the results that wait for a dose, if that dose is logged by now. Answers how many got one.
 * Must run after each change of doses, schedules or regimens; it may run in the same transaction.
 */
export const settleOpenTimings = async (db: JournalDatabase): Promise<number> => {
  const since = [todayEpochDay() - MOST_DAYS_OPEN];
  const waiting = await db.query(`SELECT 1 FROM lab_result WHERE ${IS_OPEN} LIMIT 1`, since);
  if (waiting.length === 0) return 0;
  return inTransaction(db, async (scope) => {
    const rows = await scope.query<{
      id: number;
      epoch_day: number;
      draw_time: string | null;
      analyte: string;
    }>(`SELECT id, epoch_day, draw_time, analyte FROM lab_result WHERE ${IS_OPEN}`, since);
    const care = await readCare(scope);
    let settled = 0;
    for (const { id, epoch_day: epochDay, draw_time: drawTime, analyte } of rows) {
      const timing = await readDrawTiming(scope, { epochDay, drawTime, analyte }, care);
      if (isOpenTiming(timing)) continue;
      // The time of change stays: every device works out the same timing, and a merge goes by what the person did.
      await scope.run(
        `UPDATE lab_result SET ${LAB_TIMING_COLUMNS.map((name) => `${name} = ?`).join(', ')}
         WHERE id = ?`,
        [...labTimingColumns(timing), id],
      );
      settled += 1;
    }
    return settled;
  });
};
