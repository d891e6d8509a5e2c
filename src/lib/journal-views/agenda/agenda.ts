/** What comes up in the next weeks, and the last scheduled dose that nobody logged. */
import { isDailySchedule } from '#lib/data/care/doses/doseSchedule.ts';
import { lastMissedSlot, type DoseComparison } from '#lib/data/care/doses/doseSlots.ts';
import type { AppointmentDayRecord } from '#lib/data/health/appointments.ts';
import type { DayAheadKind, DayAheadMark } from '#lib/data/insight/dayAhead.ts';
import type { Journal } from '#lib/data/journal.ts';
import { isKindHidden } from '#lib/data/rules/areaVisibility.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { visitTime, visitTitle } from '#lib/health/visits.ts';
import { agendaMarkLook } from './agendaMarks.ts';

const AGENDA_DAYS = 30;
const PASSED_DOSE_DAYS = 7;
const AGENDA_SHOWN = 3;

export interface AgendaInputs {
  readonly today: EpochDay;
  readonly marks: readonly DayAheadMark[];
  readonly doses: DoseComparison;
  readonly appointmentsToday: readonly AppointmentDayRecord[];
}

interface TodaysVisit {
  readonly title: string;
  readonly time: string | null;
  readonly place: string | null;
  /** How many others there are today. */
  readonly more: number;
}

export interface AgendaItem {
  readonly kind: DayAheadKind;
  readonly epochDay: EpochDay;
  readonly href: string;
  readonly visit?: TodaysVisit;
}

export interface Agenda {
  readonly shown: readonly AgendaItem[];
  readonly folded: readonly AgendaItem[];
  readonly passedDoseDay?: EpochDay;
}

export const readAgendaInputs = async (
  { dayAhead, doses, appointments, areaStates }: Journal,
  today: EpochDay,
): Promise<AgendaInputs> => {
  const [marks, comparison, appointmentsToday, states] = await Promise.all([
    dayAhead.getDayAhead(today, today + AGENDA_DAYS - 1, today),
    doses.getComparison({ fromEpochDay: today - PASSED_DOSE_DAYS, toEpochDay: today - 1 }),
    appointments.getDayRecords(today),
    areaStates.getAreaStates(),
  ]);
  const followed = isKindHidden('doses', states) ? ({ reason: 'noEpisode' } as const) : comparison;
  return { today, marks, doses: followed, appointmentsToday };
};

/** Undefined when there is nothing to tell. */
export const buildAgenda = (inputs: AgendaInputs): Agenda | undefined => {
  const items = inputs.marks.map((mark) => toItem(mark, inputs));
  const passedDoseDay = findPassedDoseDay(inputs);
  if (items.length === 0 && passedDoseDay === undefined) return undefined;
  return { shown: items.slice(0, AGENDA_SHOWN), folded: items.slice(AGENDA_SHOWN), passedDoseDay };
};

const toItem = (
  { kind, epochDay }: DayAheadMark,
  { today, appointmentsToday }: AgendaInputs,
): AgendaItem => {
  const item = { kind, epochDay, href: agendaMarkLook(kind).route };
  const [visit, ...others] = appointmentsToday.filter(({ event }) => event === 'visit');
  if (kind !== 'appointment' || epochDay !== today || !visit) return item;
  return {
    ...item,
    // Of several visits the person picks one from the list.
    href: others.length > 0 ? item.href : `${item.href}/${encodeURIComponent(visit.appointmentId)}`,
    visit: {
      title: visitTitle(visit.kind, visit.procedureName),
      time: visitTime(visit.time),
      place: visit.place,
      more: others.length,
    },
  };
};

/**
 * Somebody who takes a dose every day sees in the log what is missing. A schedule that logs by itself
 * writes it some days later: nobody is to think that they missed a dose.
 */
const findPassedDoseDay = ({ today, doses }: AgendaInputs) => {
  if (doses.reason !== null || isDailySchedule(doses.schedule)) return undefined;
  const day = lastMissedSlot(doses.comparison, today)?.slot.epochDay;
  const logsFrom = doses.schedule.autoLogFromEpochDay ?? Infinity;
  return day !== undefined && day < logsFrom ? day : undefined;
};
