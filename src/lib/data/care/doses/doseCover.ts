/**
 * Which dose belongs to which time. The log, the screens, the stock and blood tests all go by this rule: of all
 * doses and times that may belong together, the nearest do. So a missing dose leaves its own time open, and the
 * other doses stay where they are.
 */
import type { EpochDay, WallTime } from '../../rules/epochDay.ts';
import { wallTimeOf, type DoseEvent } from './doseEvent.ts';
import { DAY_ENDS_AT_HOUR, type DoseSlot } from './doseSchedule.ts';

const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * Over midnight, a dose may be late or early by so much. Somebody may take the pill that is due at nine in the
 * evening at eight each morning: then it is today's, and they must not be asked for another one all day.
 */
const OVER_MIDNIGHT = {
  usual: { late: 8 * HOUR, early: 6 * HOUR },
  /** On a day on which no dose is due, a dose can only belong to a day beside it, at whatever hour it is taken. */
  fromDayOff: { late: 2 * DAY, early: 12 * HOUR },
};

type DueTime = Pick<DoseSlot, 'epochDay' | 'minute' | 'isOnlyOfDay'>;

export const minutesLate = ({ epochDay, minute }: DueTime, at: WallTime) =>
  (at.day - epochDay) * DAY + at.hour * HOUR + at.minute - minute;

/** How far a dose is from its time. Early counts twice, since people are more often late than early. */
export const doseDistance = (slot: DueTime, at: WallTime): number => {
  const late = minutesLate(slot, at);
  return Math.max(late, -2 * late);
};

/** Whether a dose may belong to a time. `tolerance`: by how many days the dose may be early or late. */
export const mayBelong = (
  slot: DueTime,
  at: WallTime,
  tolerance: number,
  how: keyof typeof OVER_MIDNIGHT = 'usual',
): boolean => {
  const isNear = (day: EpochDay) => Math.abs(day - slot.epochDay) <= tolerance;
  // Until four in the morning, a dose counts for the day before. It can't be an early one of the evening
  // that comes.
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
  /**
   * First comes the time for which the dose was logged, then a time of the same amount on the nearest day,
   * then all others.
   */
  rank: number;
}

export interface CoverRule<Slot, Dose> {
  /** The times that a dose may belong to lie around this day, at most `reach` days away. */
  dayOf(dose: Dose): EpochDay;
  readonly reach: number;
  /** How far a dose is from a time; undefined where they can't belong together. */
  distance(slot: Slot, dose: Dose): number | undefined;
}

/** The distance of a dose that was logged for this very time. */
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
  const choicesOf = (dose: Dose): Choice<Slot>[] => {
    const choices: Choice<Slot>[] = [];
    const day = dayOf(dose);
    for (let near = day - reach; near <= day + reach; near += 1) {
      for (const slot of slotsOn.get(near) ?? []) {
        const away = distance(slot, dose);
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

  // Each dose asks its slots in turn, and a slot keeps the nearest dose that has asked. The result is the
  // same as if all pairs had been sorted, which would take long for years of doses.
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

  return {
    doseOf: (slot: Slot): Dose | null => held.get(slot)?.dose ?? null,
    slotOf: (dose: Dose): Slot | null => slotOf.get(dose) ?? null,
  };
};

/**
 * The doses of the last day with any before a regimen's first day, if that day isn't more than `tolerance`
 * days before.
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
