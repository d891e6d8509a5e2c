/**
 * What a wrong clock makes of the automatic log. People move the date for a game, and a phone with an
 * empty battery may start in another year. Ahead, the log decides days that are still to come: its doses
 * go, as if they had never been logged, and are owed anew when their time comes. Behind, all that was
 * logged since seems to be still to come, and must stay.
 */
import {
  currentTimeZone,
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { reopenTimings } from '../labs/reopenTimings.ts';
import {
  forgetNotes,
  hasGoneOn,
  lookedAtOf,
  readMemory,
  withLook,
  writeSettled,
} from './autoLogMemory.ts';
import { autoLogTimestamp } from './doseAutoLog.ts';
import { UNTOUCHED } from './doseEvent.ts';
import { DAY_ENDS_AT_HOUR, scheduleTolerance } from './doseSchedule.ts';
import {
  correctFirstDay,
  correctWordDays,
  noteWords,
  readScheduleWords,
  recurrenceOf,
} from './regimenWords.ts';
import { removeUnnoticed } from './removeUnnoticed.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { RegimenWord, ScheduleRow } from './regimenWords.ts';
import { doseClock, type DoseClock, type OwedDose, type Settled } from './settleDoses.ts';

/**
 * Takes back what a clock that was ahead has decided, and gives how many doses went; null while the clock
 * is behind, since then nothing can be decided.
 */
export const takeBackEarlyDoses = async (
  scope: JournalDatabase,
  clock: DoseClock,
): Promise<number | null> => {
  const { settled, notes } = await readMemory(scope);
  if (await isClockBehind(scope, clock)) {
    if (settled) await writeSettled(scope, withLook(settled));
    return null;
  }
  const { openDay, today } = clock;
  const ahead = await scope.query(
    `SELECT 1 FROM dose_event WHERE auto_log_epoch_day > ? AND ${UNTOUCHED} LIMIT 1`,
    [today],
  );
  if (settled?.lookedAt && hasGoneOn(settled) && ahead.length === 0) {
    await correctFirstDays(scope, clock, settled);
    await writeSettled(scope, withLook(settled));
    return 0;
  }

  await noteWords(scope, openDay);
  const rhythms = rhythmsOf(await readScheduleWords(scope));
  await correctWordDays(scope, clock);
  const logged = await scope.query<LoggedDose>(
    `SELECT uuid AS id, timestamp, dose, dose_unit AS doseUnit, route, drug,
       auto_log_episode_uuid AS autoLogEpisodeId, auto_log_epoch_day AS autoLogEpochDay,
       auto_log_index AS autoLogIndex
     FROM dose_event WHERE auto_log_epoch_day >= ? AND ${UNTOUCHED}`,
    [openDay - farthestOf(rhythms)],
  );
  const early = findEarlyDoses(logged, rhythms);
  await removeUnnoticed(
    scope,
    early.map(({ id }) => id),
  );
  await reopenTimings(scope, early);

  // Whoever saw them may have deleted some: that was no word on the dose that is still to come.
  const deleted = notes.flatMap(({ dose, wasUntouched }) => {
    if (!dose?.autoLogSlot || !wasUntouched) return [];
    const { episodeId, epochDay, indexInDay } = dose.autoLogSlot;
    const place = { autoLogEpisodeId: episodeId, autoLogEpochDay: epochDay };
    return [{ ...dose, ...place, autoLogIndex: indexInDay }];
  });
  const earlyDeleted = findEarlyDoses(deleted, rhythms);
  await forgetNotes(
    scope,
    earlyDeleted.map(({ id }) => id),
  );
  if (!settled) return early.length;

  const isStillOwed = await findStillOwed(scope, openDay);
  const owedAgain = [...early, ...earlyDeleted].map(toOwedDose).filter(isStillOwed);
  const isOwedAgain = ({ episodeId, epochDay, indexInDay }: OwedDose) =>
    owedAgain.some(
      (one) =>
        one.episodeId === episodeId && one.epochDay === epochDay && one.indexInDay === indexInDay,
    );
  const { from, owed, covered } = wasAhead(settled)
    ? backTo(openDay, settled, isStillOwed)
    : settled;
  await writeSettled(
    scope,
    withLook({
      ...settled,
      openDay: Math.min(settled.openDay, openDay),
      from,
      owed: [...owed.filter((dose) => !isOwedAgain(dose)), ...owedAgain],
      covered,
      lookedAt: inOrder(lookedAtOf(settled).filter((at) => at <= nowMs())),
    }),
  );
  return early.length;
};

/**
 * Logging that was switched on by a clock that was ahead begins with the day on which the clock was right
 * again. The days around that one must say so, too: the clock may as well have been behind on it.
 */
const correctFirstDays = async (
  scope: JournalDatabase,
  { openDay, today, read }: DoseClock,
  settled: Settled,
) => {
  const schedules = await scope.query<{ episodeId: string }>(
    `SELECT e.uuid AS "episodeId" FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id
     WHERE auto_log_from_epoch_day > ? AND end_epoch_day IS NULL`,
    // After a flight west, what begins tomorrow may begin a day later.
    [today + 2],
  );
  const firstLook = read(lookedAtOf(settled)[0]).day;
  for (const { episodeId } of schedules) {
    const day = settled.from[episodeId];
    if (firstLook < day && day < openDay) await correctFirstDay(scope, episodeId, day);
  }
};

const wasAhead = (settled: Settled) => lookedAtOf(settled).some((at) => at > nowMs());

/**
 * The schedules ask anew for what is due from today on. Only one whose regimen has ended at night asks no
 * more for the evening before.
 */
const findStillOwed = async (scope: JournalDatabase, openDay: EpochDay) => {
  const ended = await scope.query<{ episodeId: string }>(
    `SELECT e.uuid AS "episodeId" FROM dose_schedule s JOIN regimen_episode e ON e.id = s.episode_id
     WHERE auto_log_from_epoch_day > ? AND end_epoch_day IS NOT NULL`,
    [openDay],
  );
  const ids = new Set(ended.map(({ episodeId }) => episodeId));
  return ({ episodeId, epochDay }: OwedDose) =>
    epochDay < openDay || (epochDay === openDay && ids.has(episodeId));
};

/** From this day on, nothing has been decided. */
const backTo = (
  openDay: EpochDay,
  { from, owed, covered = [] }: Settled,
  isStillOwed: (dose: OwedDose) => boolean,
) => {
  const isOpen = ({ id, epochDay, tolerance }: OwedDose) =>
    id === undefined && epochDay + tolerance >= openDay;
  return {
    from: Object.fromEntries(Object.entries(from).map(([id, day]) => [id, Math.min(day, openDay)])),
    owed: [...owed, ...covered.filter(isOpen)].filter(isStillOwed),
    covered: covered.filter((dose) => !isOpen(dose)),
  };
};

/** An automatic dose, as a backup holds it. */
interface AutomaticDose {
  readonly timestamp: number;
  readonly autoLogEpisodeId: string;
  readonly autoLogEpochDay: EpochDay;
  readonly autoLogIndex: number;
}

interface LoggedDose extends AutomaticDose {
  readonly id: string;
  readonly dose: number;
  readonly doseUnit: string;
  readonly route: string;
  readonly drug: string | null;
}

const toOwedDose = (logged: LoggedDose & Rhythm): OwedDose => ({
  episodeId: logged.autoLogEpisodeId,
  epochDay: logged.autoLogEpochDay,
  indexInDay: logged.autoLogIndex,
  amount: { dose: logged.dose, doseUnit: logged.doseUnit },
  route: logged.route,
  drug: logged.drug ?? '',
  dosesPerDay: logged.dosesPerDay,
  tolerance: logged.tolerance,
});

interface Rhythm {
  readonly dosesPerDay: number;
  /** By how many days a dose may be late. */
  readonly tolerance: number;
}

interface PastRhythm extends Rhythm {
  readonly episodeId: string;
  readonly from: EpochDay;
}

/** What the schedules asked for, as far as anybody remembers. */
export const rhythmsOf = (words: readonly RegimenWord[]): PastRhythm[] =>
  words
    .filter(({ kind }) => kind === 'schedule')
    .map(({ episodeId, day, said }) => {
      const schedule = said as ScheduleRow;
      const tolerance = scheduleTolerance({ recurrence: recurrenceOf(schedule) });
      return { episodeId, from: day, dosesPerDay: schedule.dosesPerDay, tolerance };
    })
    .sort((a, b) => a.from - b.from);

const farthestOf = (rhythms: readonly Rhythm[]) =>
  rhythms.reduce((most, { tolerance }) => Math.max(most, tolerance), 0);

/**
 * Those of the doses that weren't due yet, or could still have come late. After a flight west a day
 * begins once more: what was due by the clocks that it was logged by stays.
 */
export const findEarlyDoses = <Dose extends AutomaticDose>(
  doses: readonly Dose[],
  rhythms: readonly PastRhythm[],
): (Dose & Rhythm)[] => {
  const now = nowMs();
  const { openDay } = doseClock(now, currentTimeZone());
  const farthest = farthestOf(rhythms);
  return doses.flatMap((dose) => {
    const { timestamp, autoLogEpochDay: epochDay, autoLogIndex: indexInDay } = dose;
    if (epochDay + farthest < openDay) return [];
    const rhythm = rhythms.findLast(
      ({ episodeId, from }) => episodeId === dose.autoLogEpisodeId && from <= epochDay,
    );
    const tolerance = rhythm?.tolerance ?? 0;
    if (epochDay + tolerance < openDay) return [];
    const dosesPerDay = Math.max(rhythm?.dosesPerDay ?? 1, indexInDay + 1);
    const over = timestampOfDayAndTime(epochDay + tolerance + 1, `${DAY_ENDS_AT_HOUR}:00`);
    const clocksAway =
      timestamp - autoLogTimestamp({ epochDay, indexInDay, amount: null }, dosesPerDay);
    return over + clocksAway > now ? [{ ...dose, dosesPerDay, tolerance }] : [];
  });
};

// A clock that is behind

/** A clock that was ahead for so many days, day after day, was right. */
const LIVED_DAYS = 4;
/** If the person was here on several of the days right after now, now is long past. */
const NEXT_DAYS = 5;

/**
 * A clock that went back was ahead before, or it is behind now. `days` are those on which the person was
 * here, in that order; once they have been here on as many days since, the clock is right.
 */
const wereLived = (days: readonly EpochDay[], today: EpochDay) => {
  const isLater = (day: EpochDay) => day > today;
  const wentBack = days.findLastIndex(isLater) + 1;
  const later = new Set(days.filter(isLater));
  const next = [...later].filter((day) => day <= today + NEXT_DAYS);
  const before = new Set(days.slice(0, wentBack).filter((day) => !isLater(day)));
  const since = new Set([...days.slice(wentBack), today]);
  const isLong = later.size >= LIVED_DAYS || later.size > before.size;
  return later.size > since.size && (isLong || next.length > 1);
};

/** Without those from when the clock was behind. */
const inOrder = (lookedAt: readonly number[]) =>
  lookedAt.filter((at, place) => lookedAt.slice(0, place).every((earlier) => earlier <= at));

/**
 * Whether the person has said something about doses that this clock takes for still to come.
 * `saidElsewhere` are the days on which they did so on another device.
 */
export const isClockBehind = async (
  db: JournalDatabase,
  { today, read }: DoseClock,
  saidElsewhere: readonly EpochDay[] = [],
): Promise<boolean> => {
  const { settled } = await readMemory(db);
  const lookedAt = settled ? lookedAtOf(settled) : [];
  const now = nowMs();
  // What lies after a clock that has only gone on was said by one that was ahead.
  if (settled && lookedAt.every((at) => at <= now)) return false;
  const doses = await db.query<{ timestamp: number }>(
    `SELECT timestamp FROM dose_event WHERE NOT (${UNTOUCHED})`,
  );
  const words = await db.query<{ day: EpochDay }>(
    "SELECT DISTINCT value ->> 'day' AS day FROM pref WHERE key GLOB 'autoLogWord:*'",
  );
  const dosesOn = doses.map(({ timestamp }) => epochDayOfTimestamp(timestamp));
  const saidOn = [...dosesOn, ...words.map(({ day }) => day), ...saidElsewhere];
  const said = [...new Set(saidOn)].sort((a, b) => a - b);
  const days = settled ? lookedAt.map((at) => read(at).day) : said;
  return said.some((day) => day > today) && wereLived(days, today);
};
