/** An appointment while it is being written. Without a day it is a place on a waiting list. */
import type { Appointment } from '#lib/data/health/appointments.ts';
import { epochDayFromIsoDate, isoDateOfEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import {
  blankCostDraft,
  costDraftFromCost,
  costFromDraft,
  type CostDraft,
} from '#lib/kit/form/cost/costDraft.ts';

export interface AppointmentDraft {
  kind: string;
  providerId: string | null;
  place: string;
  note: string;
  cost: CostDraft;
  /** "YYYY-MM-DD", or empty; the same goes for `referred`. */
  date: string;
  /** "HH:MM". Stays while the day is cleared, in case it comes back. */
  time: string;
  referred: string;
}

export const blankAppointment = (): AppointmentDraft => ({
  kind: '',
  providerId: null,
  place: '',
  note: '',
  cost: blankCostDraft(),
  date: '',
  time: '',
  referred: '',
});

const isoDate = (day: EpochDay | null) => (day === null ? '' : isoDateOfEpochDay(day));

export const draftOfAppointment = (appointment: Appointment): AppointmentDraft => ({
  kind: appointment.kind ?? '',
  providerId: appointment.providerId,
  place: appointment.place ?? '',
  note: appointment.note ?? '',
  cost: costDraftFromCost(appointment.cost),
  date: isoDate(appointment.epochDay),
  time: appointment.time ?? '',
  referred: isoDate(appointment.referredEpochDay),
});

/** All but the note, which is saved by itself. */
export const detailsOfDraft = (draft: AppointmentDraft) => ({
  kind: draft.kind.trim() || null,
  providerId: draft.providerId,
  place: draft.place.trim() || null,
  cost: costFromDraft(draft.cost),
  epochDay: epochDayFromIsoDate(draft.date) ?? null,
  time: (draft.date && draft.time) || null,
  referredEpochDay: epochDayFromIsoDate(draft.referred) ?? null,
});

export const noteOfDraft = ({ note }: Pick<AppointmentDraft, 'note'>) => ({
  note: note.trim() || null,
});
