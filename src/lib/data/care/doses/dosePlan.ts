/**
 * Which doses a regimen asks for, and which of them its schedule logs by itself. The plan isn't stored: it
 * follows from what the person has said of their regimens, and on which day they said it. Each thing that was
 * said, such as a new dose or a pause, is called a word. The plan is for the automatic log only: which doses are
 * still to be taken, screens ask `doseSlots.ts`.
 *
 * 1. **Whether a day belongs to the regimen** goes by what is known now: its first and last day, its pauses.
 * 2. **What that day asks for** goes by what had been said by then: the rhythm, the amounts, the route.
 * 3. **Whether the schedule logs it** goes by what had been said by then, too: the schedule logs nothing for a
 *    day on which logging was off, or on which the regimen was over.
 */
import { rangeContainsDay, rangeOverlaps, type OpenDayRange } from '../../rules/dayRanges.ts';
import { matchRoute } from './doseRoutes.ts';
import {
  expectedSlots,
  isTooSoonAfter,
  scheduleTolerance,
  type DoseAmount,
  type DosePause,
  type DoseSchedule,
  type DoseSlot,
} from './doseSchedule.ts';
import { isRaiseOf, isTakenAlike, type RegimenEpisode } from './regimenEpisode.ts';
import { recurrenceOf, type RegimenWord, type ScheduleRow } from './regimenWords.ts';
import type { EpochDay } from '../../rules/epochDay.ts';

export interface ExpectedDose extends DoseSlot {
  readonly episodeId: string;
  readonly schedule: DoseSchedule;
  readonly amount: DoseAmount;
  readonly drug: string;
  readonly route: string | null;
  /** By how many days the dose may be early or late. */
  readonly tolerance: number;
  /** The schedule logs this dose by itself, once its time is over. */
  readonly isLogged: boolean;
}

/** All doses of a span of days, regimen by regimen. */
export const expectDoses = (
  words: readonly RegimenWord[],
  from: EpochDay,
  to: EpochDay,
): ExpectedDose[] => {
  const regimens = readRegimens(words);
  const doses = regimens.flatMap((regimen) => expectDosesOf(regimen, regimens, from, to));
  const handedOver = findHandedOverDays(regimens, doses);
  return doses.filter(
    (dose) =>
      handedOver.get(dose.episodeId) !== dose.epochDay &&
      !isTooSoonAfterRaise(dose, regimens, doses),
  );
};

const expectDosesOf = (
  regimen: Regimen,
  regimens: readonly Regimen[],
  from: EpochDay,
  to: EpochDay,
): ExpectedDose[] => {
  const { id: episodeId, now } = regimen;
  const doses: ExpectedDose[] = [];
  for (const { schedule, episode, slots } of askedFor(regimen, from, to)) {
    const tolerance = scheduleTolerance(schedule);
    const route = matchRoute(episode.route);
    for (const slot of slots) {
      const { epochDay: day } = slot;
      const last = doses.at(-1);
      if (!isOwnDay(regimen, day)) continue;
      if (last?.isLogged && isTooSoonAfter(last, { epochDay: day, tolerance })) continue;
      const isLogged =
        route !== null &&
        isLoggedOn(regimen, day, regimens) &&
        !isLeftToPerson(regimen, day) &&
        // A dose that may still come late isn't logged if logging is switched off meanwhile.
        isSwitchedOn(regimen, day + tolerance);
      // For the days before a schedule was entered, only the doses count that it logs all the same, because a
      // raise was entered late.
      if (!isLogged && !saidBy(regimen.schedules, day)) continue;
      doses.push({
        ...slot,
        episodeId,
        schedule,
        amount: slot.amount ?? { dose: episode.dose, doseUnit: episode.doseUnit },
        drug: now.drug,
        route,
        tolerance,
        isLogged,
      });
    }
  }
  return doses;
};

// 1. Whether a day belongs to the regimen

const isOwnDay = (regimen: Regimen, day: EpochDay) =>
  rangeContainsDay(regimen.now, day) && !isPaused(regimen, day) && !isHidden(regimen, day);

const isPaused = ({ pauses }: Regimen, day: EpochDay) =>
  pauses.some((words) => {
    const { said } = words.at(-1)!;
    if (said) return rangeContainsDay(said, day);
    // A deleted pause still was one until its deletion.
    const stood = saidBy(words, day);
    return stood != null && rangeContainsDay(stood, day) && !isReplaced(words, pauses);
  });

/** People end a pause by adding it once more, with its last day, and delete the old one. */
const isReplaced = (words: Regimen['pauses'][number], pauses: Regimen['pauses']) => {
  const old = words.findLast(({ said }) => said)!.said!;
  const lastDay = Math.min(old.endEpochDay ?? Infinity, words.at(-1)!.day - 1);
  return pauses.some(
    ([first]) => first.at > words[0].at && rangeOverlaps(first.said!, old.startEpochDay, lastDay),
  );
};

/** On the day on which somebody hides a regimen, they may still have taken its dose. */
const isHidden = ({ episodes }: Regimen, day: EpochDay) =>
  [day - 1, day].every((one) => saidBy(episodes, one)?.hidden);

/**
 * A dose is raised with a new regimen, which often begins on the old regimen's last day. That day belongs to the
 * new regimen, if it has a dose then.
 */
const findHandedOverDays = (regimens: readonly Regimen[], doses: readonly ExpectedDose[]) => {
  const hasFirstDay = ({ id, now }: Regimen) =>
    doses.some((one) => one.episodeId === id && one.epochDay === now.startEpochDay);
  const isHandedOver = ({ now }: Regimen, place: number) =>
    regimens.some(
      (next, nextPlace) =>
        follows(next.now, now, next.now.startEpochDay) &&
        isTakenAlike(next.now, now) &&
        // Where both have only this one day, the later regimen gets it.
        (now.startEpochDay < next.now.startEpochDay || place < nextPlace) &&
        hasFirstDay(next),
    );
  return new Map(regimens.filter(isHandedOver).map(({ id, now }) => [id, now.endEpochDay]));
};

const follows = (next: OpenDayRange, old: OpenDayRange, day: EpochDay) =>
  old.endEpochDay === day && next.startEpochDay === day;

// 2. What the days ask for

/** From one day on which something was said to the next, all days ask for doses in the same way. */
const askedFor = ({ now, episodes, schedules }: Regimen, from: EpochDay, to: EpochDay) => {
  if (schedules.length === 0) return [];
  const days = [...new Set([...episodes, ...schedules].map(({ day }) => day))];
  days.sort((a, b) => a - b);
  return days.map((day, place) => {
    const schedule = holdingOn(schedules, day);
    const episode = holdingOn(episodes, day);
    // What was said first also holds for the days before.
    const first = Math.max(from, now.startEpochDay, place === 0 ? -Infinity : day);
    const last = Math.min(to, now.endEpochDay ?? Infinity, (days[place + 1] ?? Infinity) - 1);
    // Doses are counted from the first day as it was known then. A correction of it moves only the doses of the
    // days before.
    const { startEpochDay: start } = episode;
    const slots = [
      ...expectedSlots(schedule, now.startEpochDay, first, Math.min(last, start - 1)),
      ...expectedSlots(schedule, start, Math.max(first, start), last),
    ];
    return { schedule, episode, slots };
  });
};

/** A raised dose isn't due right after one that the old regimen's schedule logs. */
const isTooSoonAfterRaise = (
  dose: ExpectedDose,
  regimens: readonly Regimen[],
  doses: readonly ExpectedDose[],
): boolean => {
  // Among years of daily doses, comparing each with all others would take long.
  if (dose.tolerance === 0) return false;
  const regimenOf = ({ episodeId }: ExpectedDose) => regimens.find(({ id }) => id === episodeId)!;
  return doses.some((last) => {
    // A second patch can be put on right away.
    const isSame = last.indexInDay === dose.indexInDay;
    if (!last.isLogged || !isSame || !isTooSoonAfter(last, dose)) return false;
    const [{ now: next }, old] = [regimenOf(dose), regimenOf(last)];
    // A raise may be entered days late. And whoever takes up the old regimen again hasn't taken both doses.
    const ended = saidBy(old.episodes, dose.epochDay + dose.tolerance) ?? old.now;
    const isRaise = isRaiseOf(next, old.now) || isRaiseOf(next, ended);
    return isRaise && !isTooSoonAfterRaise(last, regimens, doses);
  });
};

// 3. Whether the schedule logs them

const isLoggedOn = (regimen: Regimen, day: EpochDay, regimens: readonly Regimen[]) =>
  wasLogging(regimen, day) || hasTakenOver(regimen, day, regimens);

/** Whether the regimen ran and its schedule logged, as far as anybody knew on that day. */
const wasLogging = (regimen: Regimen, day: EpochDay) => {
  const episode = saidBy(regimen.episodes, day);
  const logsFrom = saidBy(regimen.schedules, day)?.autoLogFromEpochDay ?? Infinity;
  return (
    episode !== undefined &&
    !episode.hidden &&
    (episode.endEpochDay ?? day) >= day &&
    logsFrom <= day &&
    !isPaused(regimen, day)
  );
};

/** A raise is often entered some days late. What the old schedule has logged since then was the raised dose. */
const hasTakenOver = (regimen: Regimen, day: EpochDay, regimens: readonly Regimen[]) =>
  regimens.some(
    (other) =>
      other !== regimen &&
      isTakenAlike(other.now, regimen.now) &&
      (!rangeContainsDay(other.now, day) || follows(regimen.now, other.now, day)) &&
      wasLogging(other, day),
  );

/** Whoever ends a regimen today may have taken today's dose or not. Only they know, so it is left to them. */
const isLeftToPerson = ({ episodes }: Regimen, day: EpochDay) => {
  const isEnd = ({ said }: Regimen['episodes'][number]) => said.endEpochDay === day;
  const said = episodes.filter((word) => word.day <= day);
  const ended = said[said.findLastIndex((word) => !isEnd(word)) + 1];
  return ended !== undefined && ended !== said[0] && ended.day === day;
};

const isSwitchedOn = ({ episodes, schedules }: Regimen, day: EpochDay) => {
  const isOn = ({ said }: Word<DoseSchedule>) => said.autoLogFromEpochDay !== null;
  // When a raise is entered late, logging is often switched on only after the schedule was saved.
  const isBefore = day < schedules[0].day;
  const said = isBefore ? schedules : schedules.filter((word) => word.day <= day).slice(-1);
  return said.some(isOn) && !holdingOn(episodes, day).hidden;
};

// What was said

interface Word<Said> extends Pick<RegimenWord, 'at' | 'day'> {
  readonly said: Said;
}

interface Regimen {
  readonly id: string;
  /** As it is known now. */
  readonly now: RegimenEpisode;
  /** All that was said of the regimen, the oldest first. */
  readonly episodes: readonly Word<RegimenEpisode & { readonly hidden?: boolean }>[];
  readonly schedules: readonly Word<DoseSchedule>[];
  /** For each pause all that was said of it; null when it was deleted. */
  readonly pauses: readonly (readonly Word<DosePause | null>[])[];
}

/** What was said last by the end of a day. */
const saidBy = <Said>(words: readonly Word<Said>[], day: EpochDay): Said | undefined =>
  words.findLast((word) => word.day <= day)?.said;

/** Like `saidBy`. But for days before anything was said, the first words hold. */
const holdingOn = <Said>(words: readonly Word<Said>[], day: EpochDay): Said =>
  saidBy(words, Math.max(day, words[0].day))!;

const readRegimens = (words: readonly RegimenWord[]): Regimen[] => {
  const inOrder = words.toSorted((a, b) => a.at - b.at || (a.id < b.id ? -1 : 1));
  return [...Map.groupBy(inOrder, ({ episodeId }) => episodeId)].flatMap(([id, own]) => {
    const of = (kind: RegimenWord['kind']) => own.filter((word) => word.kind === kind);
    const episodes = of('episode') as unknown as Regimen['episodes'];
    const now = episodes.at(-1)?.said;
    if (!now) return [];
    const schedules = of('schedule').map((word) => ({
      ...word,
      said: toSchedule(word.said as ScheduleRow),
    }));
    const pauses = [...Map.groupBy(of('pause'), (word) => word.id).values()].filter(
      ([first]) => first.said !== null,
    ) as Regimen['pauses'];
    return [{ id, now, episodes, schedules, pauses }];
  });
};

const toSchedule = (row: ScheduleRow & Partial<DoseSchedule>): DoseSchedule =>
  ({
    ...row,
    recurrence: recurrenceOf(row),
    autoLogFromEpochDay: row.autoLogFromEpochDay ?? null,
  }) as DoseSchedule;

/** The day on which a regimen was hidden; Infinity while it shows. */
export const hiddenSince = (words: readonly RegimenWord[], episodeId: string): EpochDay => {
  const { episodes = [] } = readRegimens(words).find(({ id }) => id === episodeId) ?? {};
  const shown = episodes.findLastIndex(({ said }) => !said.hidden);
  return episodes[shown + 1]?.day ?? Infinity;
};
