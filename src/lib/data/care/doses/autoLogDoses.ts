/** Runs the automatic log on the journal. What it decides, and when, stands in `settleDoses.ts`. */
import { inTransaction, isTransactionScope, type JournalDatabase } from '../../tables/areaTable.ts';
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { currentTimeZone, startOfDayTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { nameBasedUuid, nowMs } from '../../tables/recordIdentity.ts';
import {
  hasGoneOn,
  isNewHere,
  isSamePause,
  readMemory,
  writeMemory,
  type Memory,
} from './autoLogMemory.ts';
import { reopenTimingsBefore } from '../labs/reopenTimings.ts';
import { takeBackEarlyDoses } from './clockErrors.ts';
import { autoLogTimestamp } from './doseAutoLog.ts';
import { DOSE_COLUMNS, toDoseEvent, UNTOUCHED, type DoseEvent, type DoseRow } from './doseEvent.ts';
import { ROUTE_OPTIONS, type RouteOption } from './doseRoutes.ts';
import { scheduleTolerance, type DosePause, type DoseSchedule } from './doseSchedule.ts';
import { makeDoseScheduleMethods, readSchedules } from './doseSchedules.ts';
import { withOwnClocks } from './doseZones.ts';
import { RECENT_DAYS } from './leftOutDoses.ts';
import { makeRegimenArea } from './regimen.ts';
import { keepScheduleWord, noteWords } from './regimenWords.ts';
import {
  changeOwed,
  doseClock,
  expectedDoses,
  firstDayToSettle,
  isNextTo,
  isStillExpected,
  settleDoses,
  type DoseClock,
  type OwedDose,
  type Regimen,
  type Settled,
} from './settleDoses.ts';
import { insertDose } from './writeDose.ts';

/** What is about to change. */
export interface CareChange {
  /** Days that the change takes out of a regimen: no dose is logged for them any more. */
  takesOut?(episodeId: string, day: EpochDay): boolean;
  /** One that is about to be added. */
  readonly pause?: Omit<DosePause, 'id'>;
  /** The last day that a regimen has from now on. */
  readonly end?: RegimenEnd;
}

interface RegimenEnd {
  readonly episodeId: string;
  readonly day: EpochDay | null;
}

/**
 * Decides what lies behind and logs the doses that are due; gives how many. Whatever changes a
 * regimen, a schedule or a pause calls it first, in the same transaction.
 */
export const logDueDoses = async (
  db: JournalDatabase,
  { takesOut, pause, end }: CareChange = {},
  { clock = clockNow(), options = ROUTE_OPTIONS }: Circumstances = {},
): Promise<number> => {
  if (isTransactionScope(db)) await noteWords(db, clock.openDay);
  // What was logged ahead of its time goes, though its schedule may log no more.
  const hasWork = await db.query(
    `SELECT 1 FROM dose_schedule WHERE auto_log_from_epoch_day IS NOT NULL
     UNION ALL SELECT 1 FROM dose_event WHERE auto_log_epoch_day > ? AND ${UNTOUCHED} LIMIT 1`,
    [clock.today],
  );
  if (hasWork.length === 0) return 0;
  if (!isTransactionScope(db) && isUpToDate(await readMemory(db), clock)) return 0;
  return inTransaction(db, async (scope) => {
    const takenBack = await takeBackEarlyDoses(scope, clock);
    if (takenBack === null) return 0;
    const { due, ahead, settled, resumed } = await decide(scope, clock, options, pause);
    await writeMemory(scope, settled);
    const left = due.filter(({ episodeId, epochDay }) => !takesOut?.(episodeId, epochDay));
    for (const dose of left) await logOwedDose(scope, dose);
    // Blood drawn since then was timed by the last dose before the pause.
    const since = left.filter((dose) => resumed.includes(dose));
    await reopenTimingsBefore(
      scope,
      since.map((dose) => ({ ...dose, timestamp: autoLogTimestamp(dose, dose.dosesPerDay) })),
    );
    if (end) await leaveLastDay(scope, end, clock, { ahead, settled });
    return takenBack + left.length;
  });
};

/**
 * Who ends a regimen today may have taken all of today's doses, or none: only they know, so they log
 * them. The schedule tells it to their other devices. A last day that was set ahead is a day like any
 * other, and an end that is taken back gives today back.
 */
const leaveLastDay = async (
  scope: JournalDatabase,
  { episodeId, day }: RegimenEnd,
  { openDay, today }: DoseClock,
  { ahead, settled }: Pick<ReturnType<typeof settleDoses>, 'ahead' | 'settled'>,
) => {
  const endsNow = day !== null && day >= openDay && day <= today;
  const logFrom = endsNow ? day + 1 : today;
  // The least later time: a rhythm that the person chose meanwhile on another device is the later word.
  const [changed] = await scope.query<{ at: number }>(
    `UPDATE dose_schedule SET auto_log_from_epoch_day = ?, updated_at = updated_at + 1
     WHERE auto_log_from_epoch_day ${endsNow ? '<' : '>'} ? AND episode_id =
       (SELECT id FROM regimen_episode WHERE uuid = ? AND end_epoch_day IS NOT ?)
     RETURNING updated_at AS at`,
    [logFrom, logFrom, episodeId, day],
  );
  if (!changed) return;
  await keepScheduleWord(scope, episodeId, { at: changed.at, logFrom });
  // At night the day before isn't over either, but all of it belongs to the regimen.
  const dayBefore = ahead.filter(
    (dose) => endsNow && dose.episodeId === episodeId && dose.epochDay < day,
  );
  await writeMemory(scope, {
    ...settled,
    from: { ...settled.from, [episodeId]: logFrom },
    owed: [...settled.owed, ...dayBefore],
  });
};

interface Circumstances {
  readonly clock?: DoseClock;
  readonly options?: readonly RouteOption[];
}

const clockNow = () => doseClock(nowMs(), currentTimeZone());

/** At the start of the app, which knows the day. */
export const autoLogDueDoses = (
  db: JournalDatabase,
  today: EpochDay,
  options: readonly RouteOption[],
): Promise<number> => {
  const now = clockNow();
  const clock = today === now.today ? now : { ...now, today, openDay: today };
  return logDueDoses(db, {}, { clock, options });
};

/**
 * Whether a schedule won't log the doses of a day, since one of the rhythm that it had before is near and
 * may still come late.
 */
export const leavesToPerson = async (
  db: JournalDatabase,
  episodeId: string,
  epochDay: EpochDay,
): Promise<boolean> => {
  const [{ settled }, schedules] = await Promise.all([readMemory(db), readSchedules(db)]);
  const schedule = schedules.find((one) => one.episodeId === episodeId);
  if (!settled || !schedule || schedule.autoLogFromEpochDay === null) return false;
  const expected = { episodeId, epochDay, tolerance: scheduleTolerance(schedule) };
  return settled.owed.some((dose) => isNextTo(dose, expected));
};

/** Another start on the same day finds nothing new. */
const isUpToDate = ({ settled, notes }: Memory, { zone, openDay }: DoseClock) => {
  if (settled?.zone !== zone || notes.length > 0) return false;
  if (!settled.lookedAt || !hasGoneOn(settled)) return false;
  const deleted = settled.owed.filter(({ id }) => id !== undefined);
  const days = [...Object.values(settled.from), ...deleted.map(({ epochDay }) => epochDay)];
  return [settled.openDay, ...days].every((day) => day >= openDay);
};

/** After a merge: another device has changed these regimens, and the days from these on are undecided. */
export const logDueDosesFrom = async (
  scope: JournalDatabase,
  days: Readonly<Record<string, EpochDay>>,
  change?: CareChange,
) => {
  if (Object.keys(days).length === 0) return;
  const { settled = nothingSettled() } = await readMemory(scope);
  await writeMemory(scope, {
    ...settled,
    from: { ...settled.from, ...days },
    ...changeOwed(settled, (doses) =>
      doses.filter(({ episodeId, epochDay }) => !(epochDay >= days[episodeId])),
    ),
  });
  await logDueDoses(scope, change);
};

/** After a merge: these regimens were logged anew from the first word that one of the devices hadn't heard. */
export const takeReplayed = async (
  scope: JournalDatabase,
  { due, settled: replayed }: { readonly due: readonly OwedDose[]; readonly settled: Settled },
) => {
  for (const dose of due) await logOwedDose(scope, dose);
  const { settled = nothingSettled() } = await readMemory(scope);
  const others = changeOwed(settled, (doses) =>
    doses.filter(({ episodeId }) => !(episodeId in replayed.from)),
  );
  await writeMemory(scope, {
    ...settled,
    from: { ...settled.from, ...replayed.from },
    owed: [...others.owed, ...replayed.owed],
    covered: [...others.covered, ...(replayed.covered ?? [])],
  });
};

/** Called before a dose is logged: those so far are told by the clocks that they were taken by. */
export const noticeTimeZone = async (db: JournalDatabase) => {
  if (await isNewHere(db)) await logDueDoses(db);
};

/** Called when a schedule has been written: from now on it may log its doses, anew, or no more. */
export const noteFirstDay = async (
  scope: JournalDatabase,
  { episodeId, autoLogFromEpochDay: day }: Pick<DoseSchedule, 'episodeId' | 'autoLogFromEpochDay'>,
) => {
  const { settled = nothingSettled() } = await readMemory(scope);
  const { [episodeId]: known, ...others } = settled.from;
  const { openDay: shown } = clockNow();
  // A flight west gives back one day at most: beyond that, the clock is behind.
  const isBehind = settled.openDay > shown + 1;
  const openDay = isBehind ? settled.openDay : shown;
  const goesOn = known !== undefined && day !== null && (day === known || day < openDay);
  const staysOff = known === undefined && day === null;
  if (goesOn || staysOff) return;
  await writeMemory(scope, {
    ...settled,
    // While nothing was logged, nobody noticed a journey.
    zone: currentTimeZone(),
    from:
      day === null ? others : { ...others, [episodeId]: isBehind ? Math.max(day, openDay) : day },
    // What could still come late is left to the person.
    ...changeOwed(settled, (doses) => doses.filter((dose) => dose.episodeId !== episodeId)),
  });
};

/**
 * Devices that log the same expected dose write the same record, so that a merge finds one. It counts
 * as last changed when it was due: whatever a person has changed or deleted since is later, even if
 * this device logs the dose after that.
 */
const logOwedDose = async (scope: JournalDatabase, owed: OwedDose) => {
  const { id, wasUntouched, episodeId, epochDay, indexInDay, amount, drug, route } = owed;
  const timestamp = autoLogTimestamp(owed, owed.dosesPerDay);
  await insertDose(
    scope,
    {
      timestamp,
      route,
      ...amount,
      drug,
      source: 'schedule',
      autoLogSlot: { episodeId, epochDay, indexInDay },
    },
    id ?? (await nameBasedUuid(['dose', episodeId, epochDay, indexInDay])),
    id && !wasUntouched ? nowMs() : timestamp,
  );
  // Written again by the schedule alone, it isn't the person's: a pause on another device still undoes it.
  if (wasUntouched) {
    await scope.run("DELETE FROM deletion WHERE tbl = 'dose_event' AND row_key = ?", [id!]);
  }
};

const decide = async (
  db: JournalDatabase,
  clock: DoseClock,
  options: readonly RouteOption[],
  added: Omit<DosePause, 'id'> | undefined,
) => {
  const { getSchedules, getPauses } = makeDoseScheduleMethods(db);
  const [memory, episodes, schedules, pauses] = await Promise.all([
    readMemory(db),
    makeRegimenArea(db).getEpisodes(),
    getSchedules(),
    getPauses(),
  ]);
  const { settled: stored = nothingSettled() } = memory;
  // Whoever deletes a pause may leave the app to look up its last day before they add it once more.
  const remembered = (stored.deletedPauses ?? []).map((pause) => ({ pause }));
  const addedAgain = remembered.filter(({ pause }) => added && isSamePause(added, pause));
  const notes: Memory['notes'] = [...memory.notes, ...addedAgain];
  const regimen = {
    episodes,
    schedules: schedules.filter(({ autoLogFromEpochDay }) => autoLogFromEpochDay !== null),
    pauses: [...pauses, ...notes.flatMap((note) => endEarlier(note, added))],
  };
  const deleted = notes.flatMap(({ dose, wasUntouched }) =>
    dose ? owedAgain(dose, regimen).map((owed) => ({ ...owed, wasUntouched })) : [],
  );
  const known = await withUnknownSchedules(db, stored, regimen);
  const resumed = expectSincePauses(recentPauses(notes, clock), known, regimen, options);
  const before = {
    ...known,
    owed: [...known.owed, ...resumed],
    deletedPauses: recentPauses([...remembered, ...memory.notes], clock),
  };
  const doses = await readDosesSince(db, firstDayToSettle(before, regimen, deleted, clock));
  const settle = (from: Settled, by: DoseClock, again: readonly OwedDose[]) =>
    settleDoses(from, regimen, doses, again, by, options);
  if (before.zone === clock.zone) return { ...settle(before, clock, deleted), resumed };

  // After a journey, the doses so far are read by the clocks that they were taken by.
  const then = doseClock(nowMs(), before.zone);
  const openDay = Math.min(then.openDay, clock.openDay);
  const lived = settle(before, { ...then, openDay }, deleted);
  const here = settle(lived.settled, clock, []);
  return { ...here, due: [...lived.due, ...here.due], resumed };
};

const recentPauses = (notes: Memory['notes'], { openDay }: DoseClock) =>
  notes.flatMap(({ pause }) =>
    pause && pause.endEpochDay! >= openDay - RECENT_DAYS ? [pause] : [],
  );

/** Whoever ends a pause early deletes it and adds it once more with its last day, in either order. */
const endEarlier = (
  { pause, lastDay }: Memory['notes'][number],
  added: Omit<DosePause, 'id'> | undefined,
): DosePause[] => {
  if (!pause) return [];
  const isAddedAgain = added && isSamePause(added, pause);
  const end = (isAddedAgain ? added.endEpochDay : null) ?? lastDay ?? Infinity;
  return [{ ...pause, endEpochDay: Math.min(end, pause.endEpochDay!) }];
};

/** The schedule has been on again since the end of a pause, though nobody said so until now. */
const expectSincePauses = (
  pauses: readonly DosePause[],
  { from, owed }: Settled,
  regimen: Regimen,
  options: readonly RouteOption[],
) => {
  /** It was due before the pause was entered, and may still come late. */
  const isOwed = ({ episodeId, epochDay, indexInDay }: OwedDose) =>
    owed.some(
      (one) =>
        one.episodeId === episodeId && one.epochDay === epochDay && one.indexInDay === indexInDay,
    );
  return regimen.schedules.flatMap((schedule) => {
    const { episodeId, autoLogFromEpochDay: logsFrom } = schedule;
    const own = pauses.filter((pause) => pause.episodeId === episodeId);
    if (own.length === 0) return [];
    const first = Math.max(logsFrom!, Math.min(...own.map((pause) => pause.startEpochDay)));
    return expectedDoses(schedule, regimen, first, from[episodeId] - 1, options).filter(
      (dose) =>
        own.some((pause) => rangeContainsDay(pause, dose.epochDay)) &&
        isStillExpected(dose, regimen) &&
        !isOwed(dose),
    );
  });
};

/** A deleted dose comes back as the same record, with the amount that was planned. */
const owedAgain = (dose: DoseEvent, { episodes, schedules }: Regimen): OwedDose[] => {
  const { id, autoLogSlot: slot, scheduled, doseUnit, route } = dose;
  const schedule = schedules.find(({ episodeId }) => episodeId === slot?.episodeId);
  const episode = episodes.find((one) => one.id === slot?.episodeId);
  if (!slot || !schedule || !episode || slot.epochDay < schedule.autoLogFromEpochDay!) return [];
  return [
    {
      ...slot,
      id,
      amount: { dose: scheduled?.dose ?? dose.dose, doseUnit },
      drug: dose.drug ?? episode.drug,
      route,
      dosesPerDay: Math.max(schedule.dosesPerDay, slot.indexInDay + 1),
      tolerance: scheduleTolerance(schedule),
    },
  ];
};

const nothingSettled = (): Settled => ({
  zone: currentTimeZone(),
  openDay: 0,
  from: {},
  owed: [],
  counted: {},
});

/**
 * Of schedules that came with a backup nothing is remembered. But whoever wrote to that journal last
 * had decided the days before.
 */
const withUnknownSchedules = async (
  db: JournalDatabase,
  settled: Settled,
  { schedules }: Regimen,
): Promise<Settled> => {
  const unknown = schedules.filter(({ episodeId }) => settled.from[episodeId] === undefined);
  if (unknown.length === 0) return settled;
  const [{ last }] = await db.query<{ last: number }>(
    `SELECT max(at) AS last FROM (
       SELECT max(updated_at) AS at FROM dose_event UNION ALL
       SELECT max(updated_at) FROM dose_schedule UNION ALL
       SELECT max(updated_at) FROM dose_pause UNION ALL
       SELECT max(updated_at) FROM regimen_episode UNION ALL
       SELECT max(deleted_at) FROM deletion WHERE tbl IN ('dose_event', 'dose_pause')
     )`,
  );
  const { openDay } = doseClock(Math.min(last, nowMs()), currentTimeZone());
  const from = unknown.map((one) => [one.episodeId, openDay - scheduleTolerance(one)]);
  return { ...settled, from: { ...settled.from, ...Object.fromEntries(from) } };
};

const readDosesSince = async (
  db: JournalDatabase,
  day: EpochDay,
): Promise<readonly DoseEvent[]> => {
  const rows = await db.query<DoseRow>(
    `SELECT ${DOSE_COLUMNS} FROM dose_event WHERE timestamp >= ? OR auto_log_epoch_day >= ?`,
    [startOfDayTimestamp(day), day],
  );
  return withOwnClocks(db, rows.map(toDoseEvent));
};
