/**
 * Works out after which dose a blood was drawn. Only doses in the log count; while it doesn't tell of
 * the last one that was due, the timing stays open, and is settled when it does.
 */
import { startOfDayTimestamp } from '../../rules/epochDay.ts';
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
import { routeToLog } from '../doses/doseRoutes.ts';
import { IS_TAKEN, makeDosesArea } from '../doses/doses.ts';
import { dueTimesOn, remindedMoment, withReminderDays } from '../doses/doseTimes.ts';
import { withOwnClocks } from '../doses/doseZones.ts';
import { makeRegimenArea } from '../doses/regimen.ts';
import { drugAttributionSpans, type RegimenEpisode } from '../doses/regimenEpisode.ts';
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
  type Draw,
  type LabTiming,
  type OpenTiming,
} from './labTiming.ts';
import { findOpenDose, type DoseRecords, type LastDose } from './openDose.ts';

type AnalysedDraw = Draw & { readonly analyte: string };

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
  /** All that a logged dose names. */
  readonly drugs: readonly string[];
  /** For each analyte the last dose before the draws of a span, which may lie years back. */
  readonly lastDoses: Map<
    string,
    { readonly from: number; readonly to: number; readonly dose: LastDose | null }
  >;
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
  return {
    episodes,
    schedules: await withReminderDays(db, schedules),
    pauses,
    drugs,
    lastDoses: new Map(),
  };
};

/**
 * When a dose was taken, and from when on that is certain. A schedule logs its doses at noon or later,
 * whenever they are taken: as long as the person has left one alone, the reminder tells better when that
 * was. Without one, and before it was changed, it may have been at any time of the day.
 */
const whenTaken = (dose: DoseEvent, isGuessed: boolean, { schedules }: DoseRecords) => {
  const slot = isGuessed ? dose.autoLogSlot : undefined;
  const schedule = slot && schedules.find(({ episodeId }) => episodeId === slot.episodeId);
  if (!slot || !schedule) {
    const timestamp = momentShownHere(dose);
    return { timestamp, certainFrom: timestamp };
  }
  const { epochDay, indexInDay } = slot;
  // Wherever it was written: the schedule means the clocks of the person.
  const dosesPerDay = Math.max(schedule.dosesPerDay, indexInDay + 1);
  const written = autoLogTimestamp({ ...slot, amount: null }, dosesPerDay);
  const timestamp = dueTimesOn(schedule, epochDay) && remindedMoment(slot, schedules);
  if (timestamp !== undefined) return { timestamp, certainFrom: Math.max(timestamp, written) };
  const endOfDay = startOfDayTimestamp(epochDay + 1) - 1;
  return { timestamp: written, certainFrom: endOfDay, lacksTime: true };
};

/**
 * On the day of a change from gel to injections, the old schedule may have logged an evening's gel that nobody
 * took. Until the next injection, all results would be timed by it.
 */
const isOfChangeover = ({ autoLogSlot: slot }: DoseEvent, episodes: readonly RegimenEpisode[]) => {
  const old = episodes.find(({ id }) => id === slot?.episodeId);
  if (!old || old.endEpochDay !== slot?.epochDay) return false;
  return episodes.some(
    ({ drug, route, startEpochDay }) =>
      startEpochDay === old.endEpochDay &&
      hormoneOfDrug(drug) === hormoneOfDrug(old.drug) &&
      routeToLog(route) !== routeToLog(old.route),
  );
};

/** By how much the clocks of two places can differ. */
const FARTHEST_MS = 26 * 3_600_000;
/** More than anybody takes in that time. */
const MOST_DOSES = 30;

/**
 * The latest dose before the draw that was of the analyte's hormone, or can only have been. The time of a
 * draw is that of the clocks there: results often come when the person has travelled on.
 */
const findLastDose = async (
  db: JournalDatabase,
  draw: AnalysedDraw,
  care: CareRecords,
): Promise<LastDose | null> => {
  const { episodes, drugs: loggedDrugs, lastDoses } = care;
  const hormone = hormoneOfAnalyte(draw.analyte);
  const until = labReferenceTimestamp(draw);
  // The later draws come first, and nothing lies between their last dose and them.
  const later = lastDoses.get(draw.analyte);
  if (later && later.from <= until && until <= later.to) return later.dose;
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
    .filter((one) => !guessed.has(one.id) || !isOfChangeover(one, episodes))
    .sort((a, b) => b.timestamp - a.timestamp);
  const dose = latest ? pickDoseForAnalyte(draw.analyte, [latest], episodes) : null;
  lastDoses.set(draw.analyte, { from: latest?.certainFrom ?? -Infinity, to: until, dose });
  return dose;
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

const IS_OPEN =
  'timing_route IS NOT NULL AND timing_hours IS NULL AND timing_day_of_interval IS NULL';

/**
 * Gives the results that wait for a dose their timing, if the log tells it by now, and how many got
 * one. Belongs after whatever changes the doses, or which of them are due; it may run in the same
 * transaction.
 */
export const settleOpenTimings = async (db: JournalDatabase): Promise<number> => {
  const waiting = await db.query(`SELECT 1 FROM lab_result WHERE ${IS_OPEN} LIMIT 1`);
  if (waiting.length === 0) return 0;
  return inTransaction(db, async (scope) => {
    const rows = await scope.query<{
      id: number;
      epoch_day: number;
      draw_time: string | null;
      analyte: string;
    }>(`SELECT id, epoch_day, draw_time, analyte FROM lab_result WHERE ${IS_OPEN}
       ORDER BY epoch_day DESC, draw_time DESC`);
    const care = await readCare(scope);
    let settled = 0;
    for (const { id, epoch_day: epochDay, draw_time: drawTime, analyte } of rows) {
      const timing = await readDrawTiming(scope, { epochDay, drawTime, analyte }, care);
      if (isOpenTiming(timing)) continue;
      // Every device reckons it from the same doses: for a merge, the person's last change counts.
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
