/** What the dose log says about a dose, beside its drug and its amount. */
import { attributionLabel } from '#lib/care/doseTexts.ts';
import type { DoseEvent } from '#lib/data/care/doses/doseEvent.ts';
import { routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import { showsDoseAttribution } from '#lib/data/care/doses/regimenEpisode.ts';
import { epochDayOfTimestamp, spansYears, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatClockTime, formatEpochDay } from '#lib/kit/format/days.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';
import {
  applicationSiteLabel,
  injectionSiteLabel,
  vehicleLabel,
} from '#lib/messages/vocabularyNames.ts';
import { texts } from './texts.ts';
import type { LoggedDose } from './doseLog.ts';

/** 5 Mar, 20:00, with the year where it isn't this one. */
export const formatMoment = (timestamp: number, today: EpochDay): string => {
  const day = epochDayOfTimestamp(timestamp);
  const year = spansYears(day, today) ? ({ year: 'numeric' } as const) : {};
  const date = formatEpochDay(day, { day: 'numeric', month: 'short', ...year });
  return `${date}, ${formatClockTime(timestamp)}`;
};

export const originLine = ({ source, status }: DoseEvent): string | false => {
  if (source !== 'schedule') return false;
  return status === 'skipped' ? texts.skippedFromSchedule : texts.fromSchedule;
};

const placeLine = ({ timestamp, route, injectionSite, applicationSite, vehicle }: DoseEvent) =>
  [
    formatClockTime(timestamp),
    routeLabel(route),
    injectionSite && injectionSiteLabel(injectionSite),
    applicationSite && applicationSiteLabel(applicationSite),
    vehicle && vehicleLabel(vehicle),
  ]
    .filter(Boolean)
    .join(' · ');

const scheduledLine = ({ dose: { scheduled }, scheduledUnit }: LoggedDose) => {
  if (!scheduled) return false;
  const amount = `${formatNumber(scheduled.dose)} ${scheduledUnit}`.trim();
  const time = formatClockTime(scheduled.timestamp);
  return texts.scheduled([amount, routeLabel(scheduled.route), time].join(' · '));
};

export const doseLines = (logged: LoggedDose): (string | false)[] => [
  placeLine(logged.dose),
  originLine(logged.dose),
  showsDoseAttribution(logged.counted, logged.drug) && attributionLabel(logged.counted),
  scheduledLine(logged),
];
