/**
 * For tests: a plain account of what somebody takes, day by day, and of what their schedules must have
 * logged for them. It knows which day each dose was meant for, and needs no rule to find out.
 */
import { todayEpochDay, weekdayOfEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import type { DoseEvent } from './doseEvent.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';

export interface Rhythm {
  readonly recurrence: ScheduleRecurrence;
  /** By how many days a dose may be late, or early. */
  readonly late: number;
}

interface Pause {
  readonly id: string;
  readonly from: EpochDay;
  readonly to: EpochDay;
}

export interface Course {
  readonly id: string;
  readonly start: EpochDay;
  drug: string;
  end: EpochDay | null;
  /** The days on which the person ended it: they log those themselves. */
  readonly left: Set<EpochDay>;
  /** What was logged for the days before isn't logged again. */
  logFrom: EpochDay;
  isHidden: boolean;
  /** What could still come late on that day isn't logged any more. */
  hiddenOn: EpochDay;
  rhythm: Rhythm;
  dosesPerDay: number;
  amounts: readonly number[];
  pauses: readonly Pause[];
  /** What the person logged, by the day that they meant. */
  taken: readonly TakenDose[];
  /** What each day asked for when it ended. */
  readonly days: Map<EpochDay, EndedDay>;
}

interface TakenDose {
  readonly id: string;
  readonly day: EpochDay;
  readonly dose: number;
  /** Nearer to the evening's than to the morning's. */
  readonly isLate: boolean;
}

interface EndedDay {
  readonly owed: readonly number[];
  readonly late: number;
  isDecided: boolean;
}

interface Logged {
  readonly course: Course;
  drug: string;
  readonly day: EpochDay;
  readonly dose: number;
}

/** A logged dose stands for an expected one of its amount, or else for the nearest. */
const leftOver = (owed: readonly number[], logged: readonly TakenDose[]): readonly number[] => {
  const left = [...owed];
  const others = logged.filter(({ dose }) => {
    const place = left.indexOf(dose);
    if (place >= 0) left.splice(place, 1);
    return place < 0;
  });
  for (const { isLate } of others) left.splice(isLate ? -1 : 0, 1);
  return left;
};

const isDue = ({ rhythm: { recurrence }, start }: Course, day: EpochDay) =>
  recurrence.kind === 'weekdays'
    ? recurrence.weekdays.includes(weekdayOfEpochDay(day))
    : (day - start) % recurrence.everyNDays === 0;

const amountsOn = (course: Course, day: EpochDay): readonly number[] => {
  if (!isDue(course, day)) return [];
  let before = 0;
  for (let past = course.start; past < day; past += 1) if (isDue(course, past)) before += 1;
  const { amounts, dosesPerDay } = course;
  return Array.from(
    { length: dosesPerDay },
    (_, index) => amounts[(before * dosesPerDay + index) % amounts.length],
  );
};

/** Until four, the evening before isn't over. */
export const openDay = () => todayEpochDay() - (new Date().getHours() < 4 ? 1 : 0);

/** The plain account: which doses the schedules must have logged by now. */
export const makeAccount = () => {
  const courses: Course[] = [];
  let automatic: Logged[] = [];
  let deleted: Logged[] = [];
  let firstOpen = openDay();
  const seenOn = new Set<EpochDay>();

  const isHandedOver = (course: Course, day: EpochDay) =>
    course.end === day &&
    courses
      .slice(courses.indexOf(course) + 1)
      .some((next) => next.start === day && next.drug === course.drug && !next.isHidden);
  const lasts = (course: Course, day: EpochDay) =>
    !course.isHidden &&
    day >= course.start &&
    day <= (course.end ?? day) &&
    !isHandedOver(course, day);
  const runs = (course: Course, day: EpochDay) =>
    lasts(course, day) && !course.pauses.some(({ from, to }) => day >= from && day <= to);
  const owedOn = (course: Course, day: EpochDay) =>
    course.days.get(day)?.owed ?? (runs(course, day) ? amountsOn(course, day) : []);
  const openOn = (course: Course, day: EpochDay) =>
    leftOver(
      owedOn(course, day),
      course.taken.filter((one) => one.day === day),
    );

  const closeDay = (course: Course, day: EpochDay) => {
    const { rhythm, days } = course;
    if (days.has(day)) return;
    days.set(day, { owed: owedOn(course, day), late: rhythm.late, isDecided: false });
  };

  /** Who changes something at night means what comes next, not the evening before. */
  const keepEvening = (course: Course) => {
    if (openDay() < todayEpochDay()) closeDay(course, openDay());
  };

  /** What was left out comes back under the name of now. */
  const bringBack = (course: Course, from: EpochDay, to = Infinity) => {
    for (const one of automatic) {
      if (one.course === course && one.day >= from && one.day <= to) one.drug = course.drug;
    }
  };

  return {
    courses,
    runs,

    /** What can be taken for a day, which may be some days away. */
    canTake(course: Course, day: EpochDay) {
      // Nobody is early at night, or before they have begun.
      const isEarly = day > openDay();
      const isNight = openDay() < todayEpochDay();
      if (isEarly && (isNight || openDay() < course.start)) return [];
      // After midnight, a second one could as well be the next morning's.
      if (isNight && course.taken.some((one) => one.day === day)) return [];
      const { isDecided, late } = course.days.get(day) ?? { isDecided: false, ...course.rhythm };
      const isOver = day > (course.end ?? day);
      return isOver || isDecided || Math.abs(day - openDay()) > late ? [] : openOn(course, day);
    },

    passTime() {
      for (; firstOpen < openDay(); firstOpen += 1) {
        for (const course of courses) closeDay(course, firstOpen);
      }
    },

    /** The app decides at every start and before every change. */
    decide() {
      if (courses.length > 0) seenOn.add(openDay());
      for (const course of courses) {
        for (const [day, state] of course.days) {
          if (state.isDecided || day + state.late >= openDay()) continue;
          if (!course.left.has(day) && day + state.late < course.hiddenOn) {
            const { drug } = course;
            automatic.push(...openOn(course, day).map((dose) => ({ course, drug, day, dose })));
          }
          state.isDecided = true;
        }
      }
      // What is logged again has the name of now.
      automatic.push(...deleted.map((one) => Object.assign(one, { drug: one.course.drug })));
      deleted = [];
    },

    hide(course: Course) {
      keepEvening(course);
      course.isHidden = true;
      course.hiddenOn = todayEpochDay();
    },
    show(course: Course) {
      keepEvening(course);
      course.isHidden = false;
      course.hiddenOn = Infinity;
    },

    pause(course: Course, pause: Pause) {
      keepEvening(course);
      course.pauses = [...course.pauses, pause];
    },
    /** What lies behind was a pause all the same. */
    deletePause(course: Course, pause: Pause) {
      keepEvening(course);
      course.pauses = course.pauses.filter((one) => one !== pause);
      bringBack(course, pause.from, pause.to);
    },

    changePlan(course: Course, plan: Partial<Course>) {
      keepEvening(course);
      Object.assign(course, plan);
    },

    /** What is logged follows. */
    rename(course: Course, drug: string) {
      course.drug = drug;
      for (const one of [...automatic, ...deleted]) if (one.course === course) one.drug = drug;
    },

    end(course: Course, end: EpochDay) {
      keepEvening(course);
      course.end = end;
      if (end >= todayEpochDay()) course.left.add(end);
    },
    resume(course: Course) {
      const today = todayEpochDay();
      keepEvening(course);
      bringBack(course, course.end! + 1);
      course.end = null;
      course.left.delete(today);
    },

    /** After a flight west, a day that ended can begin once more. */
    isSecondTime: () => firstOpen > openDay(),

    /** Whether the app has been here on enough days to notice a clock that went back. */
    isKnown: () => seenOn.size > 4,

    /** Whether a dose may still come late, or counts for today already. */
    isBusy: (course: Course) =>
      course.taken.some(({ day }) => day >= openDay()) ||
      [...course.days.values()].some(({ isDecided, owed }) => !isDecided && owed.length > 0),

    deleteAutomatic(
      course: Course,
      day: EpochDay,
      { drug, dose }: Pick<DoseEvent, 'drug' | 'dose'>,
      isOwedAgain: boolean,
    ) {
      const gone = automatic.find(
        (one) => one.course === course && one.day === day && one.dose === dose && one.drug === drug,
      )!;
      automatic = automatic.filter((one) => one !== gone);
      // Of a day that has begun once more, it may still be taken.
      const goesOn = !course.isHidden && (course.end ?? Infinity) > openDay();
      if (isOwedAgain && goesOn && day < openDay()) deleted.push(gone);
      return () => {
        deleted = deleted.filter((one) => one !== gone);
        // A name that was corrected meanwhile doesn't reach it.
        gone.drug = drug!;
        if (!automatic.includes(gone)) automatic.push(gone);
      };
    },

    /** Nobody has taken what was logged for days that the person took out since. */
    expected: () =>
      automatic
        .filter(
          ({ course: { end, pauses }, day }) =>
            day <= (end ?? day) && !pauses.some(({ from, to }) => day >= from && day <= to),
        )
        .map(({ drug, day, dose }) => `${drug} ${day} ${dose}`)
        .sort(),
  };
};
