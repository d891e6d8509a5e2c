/**
 * Which dose belongs to which time: the one rule that all go by. Of all doses and times that may belong
 * together, the nearest do. So a missing dose leaves its own time open and shifts no other one.
 */
import type { EpochDay, WallTime } from '../../rules/epochDay.ts';
import { wallTimeOf, type DoseEvent } from './doseEvent.ts';
import { DAY_ENDS_AT_HOUR, type DoseSlot } from './doseSchedule.ts';

const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * Over midnight, a dose may be late or early by so much. Whoever takes the pill of nine in the evening
 * each morning at eight has taken that of today: they must not be asked for it all day.
 */
const OVER_MIDNIGHT = {
  usual: { late: 8 * HOUR, early: 6 * HOUR },
  /** A day without doses of its own has no other that could be meant. */
  fromDayOff: { late: 20 * HOUR, early: 12 * HOUR },
  /** It covers nothing else. One that was logged twice must not be taken for the next morning's. */
  leftOver: { late: 16 * HOUR, early: 6 * HOUR },
};

type DueTime = Pick<DoseSlot, 'epochDay' | 'minute' | 'isOnlyOfDay'>;

const minutesLate = ({ epochDay, minute }: DueTime, at: WallTime) =>
  (at.day - epochDay) * DAY + at.hour * HOUR + at.minute - minute;

/** How far a dose is from its time: it is rather late by some hours than early. */
export const doseDistance = (slot: DueTime, at: WallTime): number => {
  const late = minutesLate(slot, at);
  return Math.max(late, -2 * late);
};

/** Whether a dose may belong to a time. `tolerance` is by how many days it may be early or late. */
export const mayBelong = (
  slot: DueTime,
  at: WallTime,
  tolerance: number,
  how: keyof typeof OVER_MIDNIGHT = 'usual',
): boolean => {
  const isNear = (day: EpochDay) => Math.abs(day - slot.epochDay) <= tolerance;
  // Until the night is over, what was due by day can still be taken. One dose more than that isn't
  // the next evening's.
  const isNight = at.hour < DAY_ENDS_AT_HOUR;
  if (isNight && isNear(at.day - 1)) return true;
  if ((!isNight || slot.isOnlyOfDay) && isNear(at.day)) return true;
  const late = minutesLate(slot, at) / DAY;
  const reach = OVER_MIDNIGHT[tolerance === 0 ? how : 'usual'];
  return late < tolerance + reach.late / DAY && -late < tolerance + reach.early / DAY;
};

interface Choice<Slot> {
  readonly slot: Slot;
  readonly distance: number;
  /** Own times go first, then those of the dose's amount on the day that it is the nearest to. */
  rank: number;
}

export interface CoverRule<Slot, Dose> {
  /** The day around which the times of a dose lie, and by how many days they may be away. */
  dayOf(dose: Dose): EpochDay;
  readonly reach: number;
  /**
   * How far they are from each other; undefined where they can't belong together. A dose that is left
   * over may be farther away.
   */
  distance(slot: Slot, dose: Dose, isLeft: boolean): number | undefined;
}

/** As many as a day may have, or some more: what was taken long ago must change nothing today. */
const MOST_MOVED = 12;

/** A dose that is known to be for this very time. */
export const OWN_TIME = -1;

/** A dose covers one slot at most, and a slot is covered once. */
export const coverSlots = <
  Slot extends Pick<DoseSlot, 'epochDay' | 'amount'>,
  Dose extends { readonly dose: number; readonly doseUnit: string },
>(
  slots: readonly Slot[],
  doses: readonly Dose[],
  { dayOf, reach, distance }: CoverRule<Slot, Dose>,
) => {
  const slotsOn = Map.groupBy(slots, ({ epochDay }) => epochDay);

  /** The best first. */
  const choicesOf = (dose: Dose, isLeft = false): Choice<Slot>[] => {
    const choices: Choice<Slot>[] = [];
    const day = dayOf(dose);
    for (let near = day - reach; near <= day + reach; near += 1) {
      for (const slot of slotsOn.get(near) ?? []) {
        const away = distance(slot, dose, isLeft);
        if (away !== undefined) choices.push({ slot, distance: away, rank: 0 });
      }
    }
    choices.sort((a, b) => a.distance - b.distance);
    const nearest = choices[0]?.slot.epochDay;
    for (const choice of choices) {
      const { amount, epochDay } = choice.slot;
      const isAlike = amount?.dose === dose.dose && amount.doseUnit === dose.doseUnit;
      if (choice.distance !== OWN_TIME) choice.rank = isAlike && epochDay === nearest ? 1 : 2;
    }
    return choices.sort((a, b) => a.rank - b.rank);
  };

  // Each dose asks its slots in turn, and a slot keeps the nearest that has asked: what comes out is
  // the same as if all pairs had been sorted, which would take long for years of doses.
  const held = new Map<Slot, { readonly dose: Dose; readonly choice: Choice<Slot> }>();
  const slotOf = new Map<Dose, Slot>();
  const left = new Map<Dose, Choice<Slot>[]>();
  const waiting = [...doses].reverse();
  for (let dose = waiting.pop(); dose; dose = waiting.pop()) {
    const choices = left.get(dose) ?? choicesOf(dose).reverse();
    left.set(dose, choices);
    for (let choice = choices.pop(); choice; choice = choices.pop()) {
      const holder = held.get(choice.slot);
      const isNearer =
        !holder ||
        choice.rank < holder.choice.rank ||
        (choice.rank === holder.choice.rank && choice.distance < holder.choice.distance);
      if (!isNearer) continue;
      held.set(choice.slot, { dose, choice });
      slotOf.set(dose, choice.slot);
      if (holder) {
        slotOf.delete(holder.dose);
        waiting.push(holder.dose);
      }
      break;
    }
  }

  /**
   * Somebody whose hours are others than a schedule's may have taken all that was due, and yet one dose
   * is left, and a time beside it is open. Then those between them move on by one.
   */
  const moveOn = (dose: Dose) => {
    const askedBy = new Map<Slot, Dose>();
    let asking = [dose];
    for (let step = 0; step < MOST_MOVED && asking.length > 0; step += 1) {
      const next: Dose[] = [];
      for (const one of asking) {
        for (const choice of choicesOf(one, true)) {
          const holder = held.get(choice.slot);
          if (askedBy.has(choice.slot)) continue;
          if (holder?.choice.distance === OWN_TIME) continue;
          askedBy.set(choice.slot, one);
          if (holder) next.push(holder.dose);
          else return passOn(choice, askedBy);
        }
      }
      asking = next;
    }
  };
  const passOn = (free: Choice<Slot>, askedBy: ReadonlyMap<Slot, Dose>) => {
    for (let slot: Slot | undefined = free.slot; slot;) {
      const dose: Dose = askedBy.get(slot)!;
      const before: Slot | undefined = slotOf.get(dose);
      held.set(slot, { dose, choice: free });
      slotOf.set(dose, slot);
      slot = before;
    }
  };
  // What came before the first of these times may have covered one that isn't looked at.
  const firstDay = slots.reduce((least, { epochDay }) => Math.min(least, epochDay), Infinity);
  for (const dose of doses) {
    if (!slotOf.has(dose) && dayOf(dose) - reach >= firstDay) moveOn(dose);
  }
  return {
    doseOf: (slot: Slot): Dose | null => held.get(slot)?.dose ?? null,
    slotOf: (dose: Dose): Slot | null => slotOf.get(dose) ?? null,
  };
};

/**
 * The doses of the last day on which some were taken before a regimen's first one, if that wasn't longer
 * ago than doses may be early.
 */
export const lastDosesBefore = <Dose extends DoseEvent>(
  doses: readonly Dose[],
  firstDay: EpochDay,
  tolerance: number,
  isAlike: (dose: Dose) => boolean,
): readonly Dose[] => {
  const dayOf = (dose: Dose) => wallTimeOf(dose).day;
  const near = doses.filter(
    (dose) =>
      dayOf(dose) < firstDay &&
      dayOf(dose) >= firstDay - tolerance &&
      dose.status !== 'skipped' &&
      isAlike(dose),
  );
  const lastDay = Math.max(...near.map(dayOf));
  return near.filter((dose) => dayOf(dose) === lastDay);
};
