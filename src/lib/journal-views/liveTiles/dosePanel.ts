/** The tile that tells which dose is due, late, logged today or next. */
import { lateDoseText } from '#lib/areas/areaTexts.ts';
import { areaMessages } from '#lib/areas/texts.ts';
import { DOSE_LOOKAHEAD_DAYS } from '#lib/areas/forwardLines.ts';
import { findLateDose, missedDoseHref, type DoseRecords } from '#lib/areas/lateDoses.ts';
import { matchRoute, routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import {
  DAY_ENDS_AT_HOUR,
  dueMinutes,
  eveningOf,
  isDailySchedule,
  scheduleTolerance,
  type DoseSlot,
} from '#lib/data/care/doses/doseSchedule.ts';
import { dosesToTake, findPause, matchDosesToSlots } from '#lib/data/care/doses/doseSlots.ts';
import {
  episodesOnDay,
  isTakenAlike,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import type { Journal } from '#lib/data/journal.ts';
import { wallTimeOfDate, type EpochDay, type WallTime } from '#lib/data/rules/epochDay.ts';
import { formatClockTime, formatDayFull, formatEpochDay } from '#lib/kit/format/days.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';
import type { LiveTile } from './liveTiles.ts';
import { liveTileTexts as texts } from './texts.ts';

/** Doses that far away share the panel with today's. */
const NEAR_DAYS = 30;

/** The doses reach back to those that were due yesterday. */
export interface DoseFacts extends DoseRecords {
  readonly today: EpochDay;
}

/** One regimen in the panel. */
interface Lane {
  readonly episode: RegimenEpisode;
  readonly next?: DoseSlot;
  /** Which dose of today the next one is. One that was taken late may cover a later one. */
  readonly place?: number;
  /** The day of a dose that nobody has logged. Missing where another dose is due today. */
  readonly lateDay?: EpochDay;
  /** When today's dose was logged as taken, once none is open any more. */
  readonly loggedAt?: number;
}

/** All or nothing: without the pauses alone, the panel would ask for a dose that is paused. */
export const readDoseFacts = async (
  { regimen, doses }: Journal,
  today: EpochDay,
): Promise<DoseFacts> => {
  const [episodes, schedules, pauses, logged] = await Promise.all([
    regimen.getEpisodes(),
    doses.getSchedules(),
    doses.getPauses(),
    doses.getDosesForSlots(today - 1, today + DOSE_LOOKAHEAD_DAYS),
  ]);
  return { today, episodes, schedules, pauses, doses: logged };
};

export const buildDosePanel = (facts: DoseFacts): LiveTile | undefined => {
  const [lead, ...others] = listLanes(facts);
  if (!lead) return undefined;
  const { lateDay, next } = lead;
  const { id, drug } = lead.episode;
  // A dose that is taken today wouldn't count for that day. Then the form proposes the nearest one.
  const isTooEarly =
    next && next.epochDay > facts.today + scheduleTolerance(scheduleOf(lead.episode, facts)!);
  const rank = rankOf(lead, facts);
  /**
   * Only drugs with the same status: beside "Next Friday", another drug's name would read as due on Friday,
   * too.
   */
  const otherDrugs = others
    .filter((lane) => rankOf(lane, facts) === rank && lane.lateDay === lateDay)
    .filter(({ episode }) => !isTakenAlike(episode, lead.episode))
    .map(({ episode, place = 1 }) =>
      // The morning's tablet is logged: without the number, the line would invite to take it again.
      place > 1
        ? texts.drugWithDose(episode.drug, place, scheduleOf(episode, facts)!.dosesPerDay)
        : episode.drug,
    );
  const also = otherDrugs.length > 0 && texts.alsoDrugs([...new Set(otherDrugs)].join(', '));
  return {
    key: 'dose-panel',
    tier: rank < facts.today + 1 ? 'today' : 'moment',
    title: texts.doses,
    value: drug,
    note: [describeStatus(lead, facts), also].filter(Boolean).join(' · ') || undefined,
    href: '/care/doses',
    action: {
      icon: 'plus',
      text: texts.log,
      label: texts.log,
      href:
        lateDay === undefined
          ? `/care/doses?add=1${isTooEarly ? '' : `&episode=${id}`}`
          : missedDoseHref(id, lateDay),
      attrs: { 'data-dose-add': '' },
    },
    attrs: { 'data-dose-panel-tile': '', ...(lateDay !== undefined && { 'data-dose-late': '' }) },
  };
};

const scheduleOf = ({ id }: RegimenEpisode, { schedules }: DoseFacts) =>
  schedules.find(({ episodeId }) => episodeId === id);

/** Today's open doses first, then late ones, then what was logged today, then the days to come. */
const rankOf = ({ next, lateDay, loggedAt }: Lane, { today }: DoseFacts) => {
  if (next?.epochDay === today) return today;
  if (lateDay !== undefined) return today + 0.3;
  return loggedAt === undefined ? (next?.epochDay ?? Infinity) : today + 0.6;
};

/**
 * Beside doses on some days, a daily one is told only while the person has to take it and log it themselves, and not
 * before a late injection: the tablets of each day would hide that one.
 */
const listLanes = (facts: DoseFacts): Lane[] => {
  const { today, episodes } = facts;
  const running = episodesOnDay(episodes, today).filter(
    (episode) => scheduleOf(episode, facts)?.stoppedOn !== today,
  );
  if (running.length === 0) return [];
  const scheduled = episodes.filter((episode) => {
    const { startEpochDay: start } = episode;
    const isNear = running.includes(episode) || (start > today && start < today + NEAR_DAYS);
    return isNear && scheduleOf(episode, facts);
  });
  if (scheduled.length === 0) return [{ episode: running[0] }];
  const lanes = scheduled.map((episode) => toLane(episode, facts));
  const isDaily = ({ episode }: Lane) => isDailySchedule(scheduleOf(episode, facts)!);
  const isLeftToPerson = ({ episode, next }: Lane) =>
    next?.epochDay === today && scheduleOf(episode, facts)!.autoLogFromEpochDay === null;
  const isLate = lanes.some(({ lateDay }) => lateDay !== undefined);
  const shown = lanes.every(isDaily)
    ? lanes
    : lanes.filter((lane) => !isDaily(lane) || (!isLate && isLeftToPerson(lane)));
  // A dose that is due leads before one that was logged for the person: beside "logged for you" it would
  // read as logged, too.
  const isSettled = (lane: Lane) => Number(wasLoggedForPerson(lane, facts));
  return shown.toSorted(
    (a, b) =>
      rankOf(a, facts) - rankOf(b, facts) ||
      isSettled(a) - isSettled(b) ||
      // The tablets of each day mustn't hide the day of an injection.
      Number(isDaily(a)) - Number(isDaily(b)) ||
      compareTimes(a, b, today),
  );
};

/** The next dose to take leads, or the last one taken. Without times, a second dose waits for other first ones. */
const compareTimes = (a: Lane, b: Lane, today: EpochDay) => {
  const [one, other] = [a.next, b.next];
  if (one?.epochDay !== today || other?.epochDay !== today) {
    return (b.loggedAt ?? 0) - (a.loggedAt ?? 0);
  }
  return one.minute - other.minute || one.indexInDay - other.indexInDay;
};

const toLane = (episode: RegimenEpisode, facts: DoseFacts): Lane => {
  const { today, episodes, doses, pauses, schedules } = facts;
  const schedule = scheduleOf(episode, facts);
  if (!schedule) return { episode };
  const now = wallTimeOfDate(new Date());
  // Until four, it is still the evening before: whoever has logged its dose isn't asked for the next one yet, unless
  // that one is due in the night.
  const isOfNight = dueMinutes(schedule)[0] < DAY_ENDS_AT_HOUR * 60;
  const day = isOfNight ? today : eveningOf(now);
  const isOfDay = (at: WallTime) => at.day === today || eveningOf(at) === day;
  const last = today + DOSE_LOOKAHEAD_DAYS;
  const { rows } = matchDosesToSlots(episodes, doses, schedule, pauses, day, last, schedules);
  // A skipped dose would read as taken.
  const loggedToday = rows.findLast(
    ({ slot, dose }) =>
      slot.epochDay <= today &&
      dose &&
      dose.status !== 'skipped' &&
      isOfDay(wallTimeOfDate(new Date(dose.timestamp))),
  );
  // Of two doses a day, the first one logged must not hide that the second is due. But if the schedule logs that one,
  // nobody has to be asked for it.
  const isSeenTo =
    loggedToday !== undefined &&
    (loggedToday.slot.epochDay === today
      ? schedule.autoLogFromEpochDay !== null
      : loggedToday === rows.findLast(({ slot }) => slot.epochDay === day));
  const next = dosesToTake(rows, schedule, now).find(
    ({ epochDay }) => epochDay > today || (epochDay === today && !isSeenTo),
  );
  if (next?.epochDay === today) {
    const logged = rows.filter(({ slot, dose }) => slot.epochDay === today && dose);
    return { episode, next, place: Math.max(next.indexInDay, logged.length) + 1 };
  }
  const lateDay = findLateDose(facts, episode, today)?.epochDay;
  return { episode, next, lateDay, loggedAt: loggedToday?.dose?.timestamp };
};

/**
 * Whether yesterday's dose was logged by the schedule, which does so at four in the morning. Once today's dose is
 * logged, the tile tells that instead.
 */
const wasLoggedForPerson = ({ episode, loggedAt }: Lane, { doses }: DoseFacts) => {
  const yesterday = eveningOf(wallTimeOfDate(new Date())) - 1;
  return (
    loggedAt === undefined &&
    doses.some(
      ({ source, status, autoLogSlot: slot }) =>
        source === 'schedule' &&
        status !== 'skipped' &&
        slot?.episodeId === episode.id &&
        slot.epochDay === yesterday,
    )
  );
};

const describeStatus = (lane: Lane, facts: DoseFacts) => {
  const { episode, next, place, lateDay, loggedAt } = lane;
  const { today } = facts;
  if (lateDay !== undefined) return lateDoseText(lateDay, today);
  if (loggedAt !== undefined) return texts.loggedAt(formatClockTime(loggedAt));
  if (wasLoggedForPerson(lane, facts)) return texts.loggedForYou;
  if (!next) {
    const pause = findPause(facts.pauses, episode, today);
    return pause && areaMessages.pausedSince(formatDayFull(pause.startEpochDay));
  }
  if (next.epochDay > today) {
    const weekdayAndDay = { weekday: 'long', day: 'numeric', month: 'long' } as const;
    return texts.nextDose(formatEpochDay(next.epochDay, weekdayAndDay));
  }
  const { dose, doseUnit } = next.amount ?? episode;
  const route = matchRoute(episode.route) ?? episode.route;
  // Some regimens leave the amount open.
  const amount = dose > 0 ? [`${formatNumber(dose)} ${doseUnit}`.trim()] : [];
  const due = [...amount, routeLabel(route)].join(' · ');
  const { dosesPerDay } = scheduleOf(episode, facts)!;
  // Else the tile would look the same after the first of two, and invite to take it again.
  if (place && dosesPerDay > 1) return texts.doseOfDay(place, dosesPerDay, due);
  return texts.doseToday(due);
};
