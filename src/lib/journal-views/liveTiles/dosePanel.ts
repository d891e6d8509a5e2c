/** The tile that tells the next dose, or that today's is logged. */
import { DOSE_LOOKAHEAD_DAYS } from '#lib/areas/forwardLines.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import { matchRoute, ROUTE_OPTIONS, routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import {
  isDailySchedule,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from '#lib/data/care/doses/doseSchedule.ts';
import { matchDosesToSlots } from '#lib/data/care/doses/doseSlots.ts';
import { episodesOnDay, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { Journal } from '#lib/data/journal.ts';
import { rangeContainsDay } from '#lib/data/rules/dayRanges.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import { epochDayOfTimestamp, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatClockTime, formatEpochDay } from '#lib/kit/format/days.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';
import type { LiveTile } from './liveTiles.ts';
import { liveTileTexts as texts } from './texts.ts';

/** Doses that far away share the panel with today's. */
const NEAR_DAYS = 30;

export interface DoseFacts {
  readonly today: EpochDay;
  readonly episodes: readonly RegimenEpisode[];
  readonly schedules: readonly DoseSchedule[];
  readonly pauses: readonly DosePause[];
  /** From yesterday's slots on. */
  readonly doses: readonly DoseEvent[];
}

/** One regimen in the panel. */
interface Lane {
  readonly episode: RegimenEpisode;
  readonly next?: DoseSlot;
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
  const { drug } = lead.episode;
  const rank = rankOf(lead, facts);
  /** Beside the day of one dose, another name reads as one more that is due on it. */
  const otherDrugs = others
    .filter((lane) => rankOf(lane, facts) === rank)
    .map(({ episode }) => episode.drug)
    .filter((it) => !sameDrug(it, drug));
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
      href: '/care/doses?add=1',
      attrs: { 'data-dose-add': '' },
    },
    attrs: { 'data-dose-panel-tile': '' },
  };
};

const scheduleOf = ({ id }: RegimenEpisode, { schedules }: DoseFacts) =>
  schedules.find(({ episodeId }) => episodeId === id);

/** Today's open doses first, then what was logged today, then the days to come. */
const rankOf = ({ next, loggedAt }: Lane, { today }: DoseFacts) =>
  loggedAt === undefined ? (next?.epochDay ?? Infinity) : today + 0.5;

/** Whoever has doses on some days only sees those; a daily dose needs no announcement beside them. */
const listLanes = (facts: DoseFacts): Lane[] => {
  const { today, episodes, pauses } = facts;
  const running = episodesOnDay(episodes, today);
  if (running.length === 0) return [];
  const onSomeDays = episodes.filter((episode) => {
    const { startEpochDay: start } = episode;
    const schedule = scheduleOf(episode, facts);
    const isNear = running.includes(episode) || (start > today && start < today + NEAR_DAYS);
    return isNear && schedule && !isDailySchedule(schedule);
  });
  const paused = pauses.filter((pause) => rangeContainsDay(pause, today));
  // A paused one would tell of a later day while another is due.
  const daily =
    running.find(({ id }) => !paused.some(({ episodeId }) => episodeId === id)) ?? running[0];
  const shown = onSomeDays.length > 0 ? onSomeDays : [daily];
  // Beside "logged for you", a dose that is due would read as logged, too: it leads.
  const isSettled = (lane: Lane) => Number(wasLoggedForPerson(lane, facts));
  return shown
    .map((episode) => toLane(episode, facts))
    .toSorted((a, b) => rankOf(a, facts) - rankOf(b, facts) || isSettled(a) - isSettled(b));
};

const toLane = (episode: RegimenEpisode, facts: DoseFacts): Lane => {
  const { today, episodes, doses, pauses, schedules } = facts;
  const schedule = scheduleOf(episode, facts);
  if (!schedule) return { episode };
  const last = today + DOSE_LOOKAHEAD_DAYS;
  const { rows } = matchDosesToSlots(episodes, doses, schedule, pauses, today, last, schedules);
  const next = rows.find(({ dose }) => dose === null)?.slot;
  // Of two doses a day, the first one logged must not hide that the second is due.
  if (next?.epochDay === today) return { episode, next };
  // A skipped one would read as taken.
  const loggedToday = rows.findLast(
    ({ slot, dose }) =>
      slot.epochDay === today &&
      dose &&
      dose.status !== 'skipped' &&
      epochDayOfTimestamp(dose.timestamp) === today,
  );
  return { episode, next, loggedAt: loggedToday?.dose?.timestamp };
};

/** Yesterday's dose; once today's is logged, that one is told. */
const wasLoggedForPerson = ({ episode, loggedAt }: Lane, { today, doses }: DoseFacts) =>
  loggedAt === undefined &&
  doses.some(
    ({ source, status, autoLogSlot: slot }) =>
      source === 'schedule' &&
      status !== 'skipped' &&
      slot?.episodeId === episode.id &&
      slot.epochDay === today - 1,
  );

const describeStatus = (lane: Lane, facts: DoseFacts) => {
  const { episode, next, loggedAt } = lane;
  const { today } = facts;
  if (loggedAt !== undefined) return texts.loggedAt(formatClockTime(loggedAt));
  if (wasLoggedForPerson(lane, facts)) return texts.loggedForYou;
  if (!next) return undefined;
  if (next.epochDay > today) {
    const weekdayAndDay = { weekday: 'long', day: 'numeric', month: 'long' } as const;
    return texts.nextDose(formatEpochDay(next.epochDay, weekdayAndDay));
  }
  const { dose, doseUnit } = next.amount ?? episode;
  const route = matchRoute(episode.route, ROUTE_OPTIONS) ?? episode.route;
  // Some regimens leave the amount open.
  const amount = dose > 0 ? [`${formatNumber(dose)} ${doseUnit}`.trim()] : [];
  return texts.doseToday([...amount, routeLabel(route)].join(' · '));
};
