/**
 * Two devices were each told something of a regimen that the other one didn't hear. Neither log is right
 * then: it is written anew from the first such word on, as by one device that had heard each of them.
 */
import { ROUTE_OPTIONS } from '../../care/doses/doseRoutes.ts';
import {
  scheduleTolerance,
  type DosePause,
  type DoseSchedule,
} from '../../care/doses/doseSchedule.ts';
import {
  settleDoses,
  type DoseClock,
  type OwedDose,
  type Regimen,
  type Settled,
} from '../../care/doses/settleDoses.ts';
import { recurrenceOf, type RegimenWord } from '../../care/doses/regimenWords.ts';
import { rangeContainsDay } from '../../rules/dayRanges.ts';
import { readBeginning, readEnd } from './heardWords.ts';
import type { DoseRows } from './doseLog.ts';
import type { DoseEvent } from '../../care/doses/doseEvent.ts';
import type { RegimenEpisode } from '../../care/doses/regimenEpisode.ts';
import type { EpochDay } from '../../rules/epochDay.ts';

type ScheduleRow = DoseRows['doseSchedules'][number];
type EpisodeRow = DoseRows['regimenEpisodes'][number];

/** What held after the last of these words. */
const regimenAfter = (words: readonly RegimenWord[]): Regimen => {
  const last = new Map(words.map((word) => [`${word.kind}:${word.id}`, word]));
  const saidOf = <Row>(kind: RegimenWord['kind']) =>
    [...last.values()].flatMap((word) =>
      word.kind === kind && word.said ? [word.said as Row] : [],
    );
  return {
    episodes: saidOf<EpisodeRow & RegimenEpisode>('episode')
      .filter(({ hidden }) => !hidden)
      .toSorted((a, b) => a.startEpochDay - b.startEpochDay),
    schedules: saidOf<ScheduleRow>('schedule')
      .filter(({ autoLogFromEpochDay }) => autoLogFromEpochDay != null)
      .map((row) => ({ ...row, recurrence: recurrenceOf(row) }) as DoseSchedule),
    pauses: saidOf<DosePause>('pause'),
  };
};

/** Days that a word has taken out of its regimen: what wasn't logged by then never is. */
const takesOut = ({ kind, episodeId, said }: RegimenWord, dose: OwedDose) => {
  if (!said || kind === 'schedule' || dose.episodeId !== episodeId) return false;
  return rangeContainsDay(said as DosePause | RegimenEpisode, dose.epochDay) === (kind === 'pause');
};

const DAY_MS = 24 * 60 * 60 * 1000;
/** For clocks that show another day, and doses past midnight. */
const MARGIN_DAYS = 3;

export interface Replay {
  readonly due: readonly OwedDose[];
  readonly settled: Settled;
  /** For each regimen the first day that was logged anew. */
  readonly from: Readonly<Record<string, EpochDay>>;
}

export const replayDoses = (
  /** All that either device has heard, in order. */
  words: readonly RegimenWord[],
  /** For each regimen that is logged anew, the first word that one of them didn't hear. */
  news: ReadonlyMap<string, RegimenWord>,
  /** Of both devices, since an instant: without those that are logged anew. */
  doses: (from: Replay['from'], earliest: number) => readonly DoseEvent[],
  clock: DoseClock,
): Replay => {
  const firstAt = Math.min(...[...news.values()].map(({ at }) => at));
  const first = words.findIndex(({ at }) => at >= firstAt);
  const scheduleBefore = (id: string) =>
    words.findLast(
      (word) => word.kind === 'schedule' && word.id === id && word.at < news.get(id)!.at,
    )?.said as ScheduleRow | undefined;
  const begins = [...news].map(([id, { day }]) => {
    const schedule = scheduleBefore(id);
    const late = schedule ? scheduleTolerance({ recurrence: recurrenceOf(schedule) }) : 0;
    return { id, from: day - late, reach: day - 3 * late };
  });
  const from = Object.fromEntries(begins.map((one) => [one.id, one.from]));
  const firstDay = Math.min(...begins.map(({ reach }) => reach));
  const logged = doses(from, (firstDay - MARGIN_DAYS) * DAY_MS);
  const due: OwedDose[] = [];
  let settled: Settled = { zone: clock.zone, openDay: 0, from, owed: [], counted: {} };

  const settle = (heard: number, by: DoseClock) => {
    const regimen = regimenAfter(words.slice(0, heard));
    const schedules = regimen.schedules.filter(({ episodeId }) => episodeId in from);
    const until = words[heard]?.at ?? Infinity;
    const soFar = logged.filter(({ timestamp }) => timestamp <= until);
    const step = settleDoses(settled, { ...regimen, schedules }, soFar, [], by, ROUTE_OPTIONS);
    settled = step.settled;
    return step;
  };

  for (const [index, word] of words.entries()) {
    const { kind, episodeId: id, said } = word;
    // A clock may have been set wrong.
    const day = Math.min(word.day, clock.openDay);
    const step = index >= first ? settle(index, { ...clock, openDay: day, today: day }) : undefined;
    due.push(...(step?.due.filter((dose) => !takesOut(word, dose)) ?? []));
    if (!(id in from) || kind === 'pause') continue;
    const before = words.slice(0, index).findLast((one) => one.kind === kind && one.id === id);
    if (kind === 'schedule') {
      const beginning = readBeginning(word, before);
      // What could still come late is left to the person.
      const isOff = (said as ScheduleRow).autoLogFromEpochDay == null;
      settled = {
        ...settled,
        from: { ...settled.from, [id]: Math.max(from[id], beginning ?? settled.from[id]) },
        owed: settled.owed.filter(({ episodeId }) => !isOff || episodeId !== id),
      };
      continue;
    }
    const { isNew, leftDay } = readEnd(word, before);
    if (!isNew) continue;
    // An end that is taken back gives its day back.
    const next =
      leftDay === null
        ? Math.min(settled.from[id], Math.max(day, from[id]))
        : Math.max(settled.from[id], leftDay + 1);
    const dayBefore = step?.ahead.filter(
      (dose) => leftDay !== null && dose.episodeId === id && dose.epochDay < leftDay,
    );
    settled = {
      ...settled,
      from: { ...settled.from, [id]: next },
      owed: [...settled.owed, ...(dayBefore ?? [])],
    };
  }
  due.push(...settle(words.length, clock).due);
  return { due, settled, from };
};
