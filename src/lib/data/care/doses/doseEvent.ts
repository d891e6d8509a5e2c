/** One logged dose, as the journal keeps it. */
import { isInjectionRoute, isTopicalRoute } from './doseRoutes.ts';
import {
  timestampOfDayAndTime,
  twoDigits,
  wallTimeOfDate,
  type EpochDay,
  type WallTime,
} from '../../rules/epochDay.ts';
import type { SqlValue } from '../../sqlite/driver.ts';

export type DoseStatus = 'taken' | 'skipped' | 'changed';
/** Who wrote it: the person, or a schedule that they allowed to. */
export type DoseSource = 'person' | 'schedule';

export interface AutoLogSlot {
  readonly episodeId: string;
  readonly epochDay: EpochDay;
  readonly indexInDay: number;
}

export interface PlannedDose {
  readonly dose: number;
  readonly route: string;
  readonly timestamp: number;
}

export interface DoseEvent {
  readonly id: string;
  readonly timestamp: number;
  readonly route: string;
  readonly dose: number;
  readonly doseUnit: string;
  readonly status: DoseStatus;
  readonly source: DoseSource;
  /** What was planned, when the dose was changed. */
  readonly scheduled: PlannedDose | null;
  /** Null while one episode is enough to tell. */
  readonly drug: string | null;
  readonly autoLogSlot?: AutoLogSlot;
  /** The expected dose whose reminder was answered with this one, where that is known. */
  readonly reminderSlot?: AutoLogSlot;
  /** Injections only. */
  readonly injectionSite?: string | null;
  readonly vehicle?: string | null;
  /** Patches and gels only. */
  readonly applicationSite?: string | null;
  /** As the clocks showed it, where the dose was taken in another time zone. */
  readonly takenAt?: WallTime;
}

/** When a dose was taken, by the clocks of where that was. */
export const wallTimeOf = ({ timestamp, takenAt }: DoseEvent): WallTime =>
  takenAt ?? wallTimeOfDate(new Date(timestamp));

/**
 * The moment at which the clocks here show the time of day at which the dose was taken elsewhere: for comparing
 * it with what is known only by its time of day.
 */
export const momentShownHere = ({ timestamp, takenAt }: DoseEvent): number =>
  takenAt
    ? timestampOfDayAndTime(takenAt.day, `${twoDigits(takenAt.hour)}:${twoDigits(takenAt.minute)}`)
    : timestamp;

export const DOSE_COLUMNS =
  'uuid, timestamp, route, dose, dose_unit, injection_site, vehicle, application_site, status, ' +
  'scheduled_dose, scheduled_route, scheduled_timestamp, drug, source, auto_log_episode_uuid, ' +
  'auto_log_epoch_day, auto_log_index';

/**
 * In SQL: the doses that nobody has changed since a schedule wrote them. A schedule gives a dose its own time as
 * the time of its last change.
 */
export const UNTOUCHED =
  "auto_log_episode_uuid IS NOT NULL AND status = 'taken' AND updated_at = timestamp";

export interface DoseRow {
  readonly uuid: string;
  readonly timestamp: number;
  readonly route: string;
  readonly dose: number;
  readonly dose_unit: string;
  readonly injection_site: string | null;
  readonly vehicle: string | null;
  readonly application_site: string | null;
  readonly status: DoseStatus;
  readonly scheduled_dose: number | null;
  readonly scheduled_route: string | null;
  readonly scheduled_timestamp: number | null;
  readonly drug: string | null;
  readonly source: DoseSource;
  readonly auto_log_episode_uuid: string | null;
  readonly auto_log_epoch_day: number | null;
  readonly auto_log_index: number | null;
}

const scheduledOfRow = (row: DoseRow): PlannedDose | null => {
  const { scheduled_dose: dose, scheduled_route: route, scheduled_timestamp: timestamp } = row;
  return dose === null || route === null || timestamp === null ? null : { dose, route, timestamp };
};

export const toDoseEvent = (row: DoseRow): DoseEvent => ({
  id: row.uuid,
  timestamp: row.timestamp,
  route: row.route,
  dose: row.dose,
  doseUnit: row.dose_unit,
  status: row.status,
  source: row.source,
  scheduled: scheduledOfRow(row),
  drug: row.drug,
  ...(row.auto_log_episode_uuid !== null && {
    autoLogSlot: {
      episodeId: row.auto_log_episode_uuid,
      epochDay: row.auto_log_epoch_day!,
      indexInDay: row.auto_log_index!,
    },
  }),
  ...(isInjectionRoute(row) && { injectionSite: row.injection_site, vehicle: row.vehicle }),
  ...(isTopicalRoute(row) && { applicationSite: row.application_site }),
});

interface DoseSites {
  readonly route: string;
  readonly injectionSite?: string | null;
  readonly vehicle?: string | null;
  readonly applicationSite?: string | null;
}

/** Injection site, vehicle and application site. A dose never keeps a site of another route. */
export const doseSiteColumns = (dose: DoseSites): SqlValue[] => {
  const injected = isInjectionRoute(dose);
  return [
    injected ? (dose.injectionSite ?? null) : null,
    injected ? (dose.vehicle ?? null) : null,
    isTopicalRoute(dose) ? (dose.applicationSite ?? null) : null,
  ];
};
