/** An appointment in words: what it is called, when it is, and what else is known of it. */
import type {
  Appointment,
  AppointmentStatusUpdate,
  DatedAppointment,
} from '#lib/data/health/appointments.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { elapsedSince } from '#lib/data/tables/dayLists.ts';
import { visitTime, visitTitle } from '#lib/health/visits.ts';
import { describeCost } from '#lib/kit/form/cost/costDraft.ts';
import {
  formatDayFull,
  formatDayShort,
  formatEpochDay,
  formatDayAndMonth,
} from '#lib/kit/format/days.ts';
import { formatRelativeDay, formatSpanParts } from '#lib/kit/format/spans.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { texts } from './texts.ts';

interface Named {
  readonly id: string;
  readonly name: string;
}

/** What an appointment may name. */
export interface NamedRecords {
  readonly procedures: readonly Named[];
  readonly providers: readonly Named[];
}

const nameOf = (records: readonly Named[], id: string | null) =>
  records.find((record) => record.id === id)?.name;

type Titled = Pick<Appointment, 'kind' | 'procedureId'>;

export const appointmentTitle = (
  { kind, procedureId }: Titled,
  procedures: readonly Named[],
): string => visitTitle(kind, nameOf(procedures, procedureId));

/** Nothing where the title already says it. */
const procedureLine = ({ kind, procedureId }: Titled, procedures: readonly Named[]) =>
  kind === null ? undefined : nameOf(procedures, procedureId);

const withTime = (day: string, { time }: DatedAppointment) =>
  time ? `${day}, ${visitTime(time)}` : day;

/** Nothing for a referral that is missing, or still to come. */
const waitingLine = ({ referredEpochDay: referred }: Appointment, today: EpochDay) => {
  const waited = elapsedSince(referred, today);
  if (referred === null || !waited) return undefined;
  return referred === today
    ? texts.waitingSinceToday
    : texts.waitingFor(formatSpanParts(waited), formatDayShort(referred));
};

const isDated = (appointment: Appointment): appointment is DatedAppointment =>
  appointment.epochDay !== null;

/** Under the title on the appointment's own screen. */
export const whenLine = (appointment: Appointment, today: EpochDay): string => {
  if (!isDated(appointment)) return waitingLine(appointment, today) ?? kitMessages.noDateYet;
  const { epochDay } = appointment;
  const day = withTime(formatDayFull(epochDay), appointment);
  return epochDay < today ? day : `${day} · ${formatRelativeDay(epochDay, today)}`;
};

export const describeNextVisit = (
  visit: DatedAppointment,
  { procedures, providers }: NamedRecords,
  today: EpochDay,
) => {
  const day = formatEpochDay(visit.epochDay, { weekday: 'long', day: 'numeric', month: 'long' });
  const where = [
    visit.place,
    nameOf(providers, visit.providerId),
    procedureLine(visit, procedures),
  ];
  return {
    title: appointmentTitle(visit, procedures),
    gap: formatRelativeDay(visit.epochDay, today),
    day: withTime(day, visit),
    where: where.filter(Boolean).join(' · '),
  };
};

export const visitLines = (visit: DatedAppointment, { procedures, providers }: NamedRecords) => [
  withTime(formatDayFull(visit.epochDay), visit),
  visit.place,
  nameOf(providers, visit.providerId),
  procedureLine(visit, procedures),
  describeCost(visit.cost),
];

export const waitLines = (
  wait: Appointment,
  { providers }: NamedRecords,
  latest: AppointmentStatusUpdate | undefined,
  today: EpochDay,
) => [
  waitingLine(wait, today),
  wait.place,
  nameOf(providers, wait.providerId),
  latest && `${formatDayAndMonth(latest.epochDay)}: ${latest.status}`,
  describeCost(wait.cost),
];
