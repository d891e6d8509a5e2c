/**
 * What two devices have logged by themselves, compared. Each went by what it knew: a new dose, an end
 * or a pause comes to the other one with a merge, which may be weeks later. So of a regimen's
 * automatic doses those hold that were logged by whoever knew its latest change.
 *
 * Only untouched doses are in question: what the person wrote or changed is never judged here. Both
 * devices come to the same answer, whichever merges first.
 */
import { isUntouched, placeOf, readDoseLog, toDoseEvent } from './doseLog.ts';
import { joinWords, leftDayOf, newsOf, withLastName } from './heardWords.ts';
import { findReplaced, findSurplus } from './replacedDoses.ts';
import { replayDoses, type Replay } from './replayDoses.ts';
import type { RegimenWord } from '../../care/doses/regimenWords.ts';
import type { DoseClock } from '../../care/doses/settleDoses.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { AutomaticDose, DoseLog, DoseRows, LoggedDose } from './doseLog.ts';

interface DoseVerdict {
  /** The ids of automatic doses that don't hold. */
  readonly goneHere: ReadonlySet<string>;
  readonly goneThere: ReadonlySet<string>;
  /** For regimens that were changed there: the first day that nobody has decided by the change. */
  readonly undecidedFrom: Readonly<Record<string, EpochDay>>;
  /** For regimens that the person has ended, the last day, whose doses they log themselves. */
  readonly leftDays: Readonly<Record<string, EpochDay>>;
  /** Of regimens that were changed on both. */
  readonly replay?: Replay;
}

export const compareDoseLogs = (
  rowsHere: DoseRows,
  rowsThere: DoseRows,
  clock: DoseClock,
): DoseVerdict => {
  const here = readDoseLog(rowsHere, clock);
  const there = readDoseLog(rowsThere, clock);
  const goneHere = new Set<string>();
  const goneThere = new Set<string>();
  const undecidedFrom: Record<string, EpochDay> = {};
  const drop = (from: Set<string>, doses: readonly LoggedDose[]) =>
    doses.forEach(({ id }) => from.add(id));

  const leftDays: Record<string, EpochDay> = {};
  const changedOnBoth = new Map<string, RegimenWord>();
  for (const id of new Set([...here.schedules.keys(), ...there.schedules.keys()])) {
    const leftDay = leftDayOf(joinWords(here.wordsOn(id), there.wordsOn(id)));
    if (leftDay !== null) leftDays[id] = leftDay;
    const newsHere = newsOf(here.wordsOn(id), there.wordsOn(id));
    const newsThere = newsOf(there.wordsOn(id), here.wordsOn(id));
    if (newsHere.length > 0 && newsThere.length > 0) {
      changedOnBoth.set(id, joinWords(newsHere, newsThere)[0]);
      continue;
    }
    const lead = newsHere.length - newsThere.length;
    if (lead > 0) drop(goneThere, findOutdated(here, there, id, newsHere));
    if (lead < 0) {
      drop(goneHere, findOutdated(there, here, id, newsThere));
      const openThere = there.openDay - there.toleranceOf(id);
      // What was due before the change, and may still come late, is owed as it was. Of a new schedule
      // nothing is owed here yet: it may have begun before the day on which it was entered.
      undecidedFrom[id] = here.schedules.has(id)
        ? Math.max(there.dayOfLastChange(id), openThere)
        : openThere;
    }
    for (const { ours, theirs } of findContradictions(here, there, id)) {
      const holds = lead === 0 ? choosePlanned(here, ours, theirs) : lead > 0 ? ours : theirs;
      if (holds === ours) drop(goneThere, [theirs]);
      else drop(goneHere, [ours]);
    }
  }
  const replay = changedOnBoth.size > 0 ? logAnew(here, there, changedOnBoth, clock) : undefined;
  for (const [id, from] of Object.entries(replay?.from ?? {})) {
    const isLoggedAnew = ({ autoLogEpochDay }: AutomaticDose) => autoLogEpochDay >= from;
    drop(goneHere, (here.untouched.get(id) ?? []).filter(isLoggedAnew));
    drop(goneThere, (there.untouched.get(id) ?? []).filter(isLoggedAnew));
  }
  const replaced = [
    findReplaced(here, goneHere, there, clock),
    findReplaced(there, goneThere, here, clock),
  ];
  drop(goneHere, replaced[0]);
  drop(goneThere, replaced[1]);
  const goneFromBoth = new Set([...goneHere].filter((id) => goneThere.has(id)));
  const surplus = findSurplus(here, there, goneFromBoth, clock);
  drop(goneHere, surplus);
  drop(goneThere, surplus);
  return { goneHere, goneThere, undecidedFrom, leftDays, replay };
};

const logAnew = (
  here: DoseLog,
  there: DoseLog,
  news: ReadonlyMap<string, RegimenWord>,
  clock: DoseClock,
) => {
  const ids = new Set([...here.episodes.keys(), ...there.episodes.keys()]);
  const words = [...ids].flatMap((id) =>
    withLastName(joinWords(here.wordsOn(id), there.wordsOn(id))),
  );
  const dosesFrom = (from: Replay['from'], earliest: number) => {
    const isLoggedAnew = (dose: LoggedDose) =>
      isUntouched(dose) && dose.autoLogEpochDay >= from[dose.autoLogEpisodeId];
    const keptIn = (log: DoseLog, other: DoseLog) =>
      log.doses.filter(
        (dose) =>
          dose.timestamp >= earliest &&
          !isLoggedAnew(dose) &&
          (other.deletedAt.get(dose.id) ?? -1) < (dose.updatedAt ?? 0),
      );
    const kept = [...keptIn(here, there), ...keptIn(there, here)].toSorted(
      (a, b) => (a.updatedAt ?? 0) - (b.updatedAt ?? 0),
    );
    return [...new Map(kept.map((dose) => [dose.id, dose])).values()].map(toDoseEvent);
  };
  return replayDoses(joinWords(words, []), news, dosesFrom, clock);
};

const contentOf = ({ dose, doseUnit, route, drug }: LoggedDose) =>
  JSON.stringify([dose, doseUnit, route, drug ?? null]);

/** What `other` has logged where who knew better had found no dose due. */
const findOutdated = (
  knowing: DoseLog,
  other: DoseLog,
  episodeId: string,
  news: readonly RegimenWord[],
): AutomaticDose[] => {
  const known = knowing.untouched.get(episodeId) ?? [];
  const places = new Set(known.map(placeOf));
  // Before both the news and its first dose, it may not have logged this regimen at all: then that it
  // has no dose says nothing.
  const loggedFrom = Math.min(
    ...known.map(({ autoLogEpochDay }) => autoLogEpochDay),
    ...news.map(({ day }) => day),
  );
  const changedOn = knowing.dayOfLastChange(episodeId);
  const undecidedFrom = knowing.openDay - knowing.toleranceOf(episodeId);
  return (other.untouched.get(episodeId) ?? []).filter((dose) => {
    const { autoLogEpochDay: day } = dose;
    if (places.has(placeOf(dose))) return false;
    if (day >= changedOn) return true;
    return day >= loggedFrom && (day < undecidedFrom || !knowing.plannedAt(dose));
  });
};

/** Doses that both have logged for one place, each another one. */
const findContradictions = (here: DoseLog, there: DoseLog, episodeId: string) => {
  const own = new Map((here.untouched.get(episodeId) ?? []).map((dose) => [placeOf(dose), dose]));
  return (there.untouched.get(episodeId) ?? []).flatMap((theirs) => {
    const ours = own.get(placeOf(theirs));
    return ours && contentOf(ours) !== contentOf(theirs) ? [{ ours, theirs }] : [];
  });
};

/** The one that the schedule asks for; else both devices must only choose the same. */
const choosePlanned = (log: DoseLog, one: AutomaticDose, other: AutomaticDose) => {
  const planned = log.plannedAt(one);
  const isPlanned = ({ dose, doseUnit }: AutomaticDose) =>
    planned?.dose === dose && planned.doseUnit === doseUnit;
  const isFirst =
    isPlanned(one) === isPlanned(other) ? contentOf(one) > contentOf(other) : isPlanned(one);
  return isFirst ? one : other;
};
