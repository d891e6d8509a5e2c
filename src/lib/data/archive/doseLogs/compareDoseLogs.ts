/**
 * What two devices have logged by themselves, compared. Each went by what it knew: a new dose, an end
 * or a pause comes to the other one with a merge, which may be weeks later. So of a regimen's
 * automatic doses those hold that were logged by whoever knew its latest change.
 *
 * Only untouched doses are in question: what the person wrote or changed is never judged here. Both
 * devices come to the same answer, whichever merges first.
 */
import { readDoseLog, placeOf } from './doseLog.ts';
import { findReplaced, findSurplus } from './replacedDoses.ts';
import type { DoseClock } from '../../care/doses/settleDoses.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { AutomaticDose, DoseLog, DoseRows, LoggedDose } from './doseLog.ts';

interface DoseVerdict {
  /** The ids of automatic doses that don't hold. */
  readonly goneHere: ReadonlySet<string>;
  readonly goneThere: ReadonlySet<string>;
  /** For regimens that were changed there: the first day that nobody has decided by the change. */
  readonly undecidedFrom: Readonly<Record<string, EpochDay>>;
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

  for (const id of new Set([...here.schedules.keys(), ...there.schedules.keys()])) {
    const lead = compareKnowledge(here, there, id);
    if (lead > 0) drop(goneThere, findOutdated(here, there, id));
    if (lead < 0) {
      drop(goneHere, findOutdated(there, here, id));
      // What was due before the change, and may still come late, is owed as it was.
      const openThere = there.openDay - there.toleranceOf(id);
      undecidedFrom[id] = Math.max(there.dayOfLastChange(id), openThere);
    }
    const changedOn = lead === 0 ? Infinity : (lead > 0 ? here : there).dayOfLastChange(id);
    for (const { ours, theirs, changed } of findContradictions(here, there, id)) {
      const latest = lead === 0 ? choosePlanned(here, ours, theirs) : lead > 0 ? ours : theirs;
      const holds = (ours.autoLogEpochDay < changedOn && changed) || latest;
      if (holds === ours) drop(goneThere, [theirs]);
      else drop(goneHere, [ours]);
    }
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
  return { goneHere, goneThere, undecidedFrom };
};

/** Positive when `one` knows a later change. */
const compareKnowledge = (one: DoseLog, other: DoseLog, episodeId: string) => {
  const changes = other.changesOf(episodeId);
  const leads = one.changesOf(episodeId).map((at, index) => at - changes[index]);
  return leads.find((lead) => lead !== 0) ?? 0;
};

const contentOf = ({ dose, doseUnit, route, drug }: LoggedDose) =>
  JSON.stringify([dose, doseUnit, route, drug ?? null]);

/** What `other` has logged where who knew better had found no dose due. */
const findOutdated = (knowing: DoseLog, other: DoseLog, episodeId: string): AutomaticDose[] => {
  const known = knowing.untouched.get(episodeId) ?? [];
  const places = new Set(known.map(placeOf));
  // Earlier it may not have logged this regimen at all: then that it has no dose says nothing. Who
  // ends a regimen logs its last day themselves, and the schedule goes on with the next one.
  const dayBefore = (knowing.schedules.get(episodeId)?.autoLogFromEpochDay ?? Infinity) - 1;
  const hasEnded = knowing.episodes.get(episodeId)?.endEpochDay === dayBefore;
  const loggedFrom = known.reduce(
    (first, { autoLogEpochDay }) => Math.min(first, autoLogEpochDay),
    hasEnded ? -Infinity : dayBefore,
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

interface Contradiction {
  readonly ours: AutomaticDose;
  readonly theirs: AutomaticDose;
  /** The one that is no longer what both had logged until then: the other device didn't know of it. */
  readonly changed?: AutomaticDose;
}

/** Doses that both have logged for one place, each another one. */
const findContradictions = (here: DoseLog, there: DoseLog, episodeId: string): Contradiction[] => {
  const own = new Map((here.untouched.get(episodeId) ?? []).map((dose) => [placeOf(dose), dose]));
  // Amounts that take turns differ from day to day without a change.
  const takeTurns = [here, there].some(
    ({ schedules }) => (schedules.get(episodeId)?.doseAmounts?.length ?? 0) > 1,
  );
  let before: string | undefined;
  return (there.untouched.get(episodeId) ?? [])
    .toSorted((a, b) => a.autoLogEpochDay - b.autoLogEpochDay)
    .flatMap((theirs) => {
      const ours = own.get(placeOf(theirs));
      if (!ours) return [];
      const isSame = contentOf(ours) === contentOf(theirs);
      if (isSame) before = contentOf(ours);
      if (isSame) return [];
      const changed = [ours, theirs].filter((dose) => contentOf(dose) !== before);
      return { ours, theirs, changed: takeTurns || changed.length > 1 ? undefined : changed[0] };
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
