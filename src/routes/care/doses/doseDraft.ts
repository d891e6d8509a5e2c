/** A dose as its form edits it, and what it still needs before it can be saved. */
import { careMessages } from '#lib/care/careMessages.ts';
import type { DoseEvent, DoseSource, DoseStatus } from '#lib/data/care/doses/doseEvent.ts';
import {
  isInjectionRoute,
  isTopicalRoute,
  matchRoute,
  ROUTE_OPTIONS,
} from '#lib/data/care/doses/doseRoutes.ts';
import { scheduleTolerance, type DoseSchedule } from '#lib/data/care/doses/doseSchedule.ts';
import { matchDosesToSlots, openSlotAt } from '#lib/data/care/doses/doseSlots.ts';
import { lastInjectionBefore } from '#lib/data/care/doses/injectionSites.ts';
import {
  resolveDoseDrug,
  resolveDoseEpisode,
  type RegimenEpisode,
} from '#lib/data/care/doses/regimenEpisode.ts';
import type { DoseUpsert } from '#lib/data/care/doses/writeDose.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  epochDayFromIsoDateOrToday,
  epochDayOfTimestamp,
  isoDateOfEpochDay,
  timestampOfDayAndTime,
  wallTimeOfDate,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { isNonNegativeAmount, isPositiveAmount, trimOrNull } from '#lib/data/tables/validation.ts';
import { formatPlainNumber, hasTwoReadings, parseDecimal } from '#lib/kit/format/numbers.ts';
import { timeText } from '#lib/kit/picker/clockTime.ts';
import { texts } from './texts.ts';
import { drugChoicesOn, likelyEpisodeOfDrug, type DoseLog } from './doseLog.ts';

/** Amounts are as typed, the day is "YYYY-MM-DD" and times are "HH:MM". */
export interface DoseDraft {
  readonly id?: string;
  readonly source?: DoseSource;
  /** Exact to the millisecond, which day and time are not, and how the clocks showed it. */
  readonly stored?: { readonly timestamp: number; readonly day: string; readonly time: string };
  /** It was opened for the dose of a day that lies behind. */
  readonly isOfDay?: boolean;
  day: string;
  time: string;
  drug: string;
  dose: string;
  doseUnit: string;
  /** Empty where the regimen names none that is known. */
  route: string;
  /** Where it went: a change of route keeps the choices made for the route before. */
  injectionSite: string;
  vehicle: string;
  applicationSite: string;
  status: DoseStatus;
  /** What was planned, where that is something else; empty stands for the same. */
  scheduledDose: string;
  scheduledRoute: string;
  scheduledTime: string;
}

const dayTextOf = (timestamp: number) => isoDateOfEpochDay(epochDayOfTimestamp(timestamp));
const timeTextOf = (timestamp: number) => {
  const date = new Date(timestamp);
  return timeText({ hour: date.getHours(), minute: date.getMinutes() });
};

const matchEpisode = (
  { episodes, doses, schedules, pauses }: DoseLog,
  schedule: DoseSchedule,
  from: EpochDay,
  to: EpochDay,
) => matchDosesToSlots(episodes, doses, schedule, pauses, from, to, schedules);

/** With the amount that is due then, where doses take several in turn. */
export const fillFromEpisode = (
  log: DoseLog,
  episode: RegimenEpisode,
  now = Date.now(),
): Partial<DoseDraft> => {
  const schedule = log.schedules.find(({ episodeId }) => episodeId === episode.id);
  const at = wallTimeOfDate(new Date(now));
  const reach = schedule ? scheduleTolerance(schedule) + 1 : 0;
  const due =
    schedule &&
    openSlotAt(matchEpisode(log, schedule, at.day - reach, at.day + reach), schedule, at)?.amount;
  const { dose, doseUnit } = due ?? episode;
  const amount = formatPlainNumber(dose);
  const route = matchRoute(episode.route, ROUTE_OPTIONS) ?? (episode.route.trim() ? '' : 'oral');
  return {
    drug: episode.drug,
    dose: amount,
    doseUnit,
    scheduledDose: amount,
    route,
    scheduledRoute: route,
  };
};

export const newDoseDraft = (
  log: DoseLog,
  now: number,
  episode: RegimenEpisode | null = log.likelyEpisode,
): DoseDraft => ({
  day: dayTextOf(now),
  time: timeTextOf(now),
  drug: '',
  dose: '',
  doseUnit: '',
  route: 'oral',
  injectionSite: '',
  vehicle: lastInjectionBefore(log.doses, now)?.vehicle ?? 'oil',
  applicationSite: '',
  status: 'taken',
  scheduledDose: '',
  scheduledRoute: '',
  scheduledTime: timeTextOf(now),
  ...(episode && fillFromEpisode(log, episode, now)),
});

/** For the first dose of a day that nobody has logged, at its time where a reminder tells it. */
export const missedDoseDraft = (
  log: DoseLog,
  day: EpochDay,
  episode?: RegimenEpisode,
): DoseDraft => {
  const schedule = log.schedules.find(({ episodeId }) => episodeId === episode?.id);
  const open =
    schedule && matchEpisode(log, schedule, day, day).rows.find(({ dose }) => dose === null);
  const minute = (schedule?.times && open?.slot.minute) ?? 12 * 60;
  const time = timeText({ hour: Math.floor(minute / 60), minute: minute % 60 });
  return { ...newDoseDraft(log, timestampOfDayAndTime(day, time), episode), isOfDay: true };
};

/** A moment that the person left as it was is the present one, also when the form comes back later. */
export const renewMoment = (
  draft: DoseDraft,
  begun: DoseDraft,
  now: number,
): Partial<DoseDraft> => {
  if (draft.isOfDay || draft.day !== begun.day || draft.time !== begun.time) return {};
  const time = timeTextOf(now);
  const isPlanLeft = draft.scheduledTime === begun.scheduledTime;
  return { day: dayTextOf(now), time, scheduledTime: isPlanLeft ? time : draft.scheduledTime };
};

const momentOf = ({ timestamp }: DoseEvent) => ({
  day: dayTextOf(timestamp),
  time: timeTextOf(timestamp),
});

export const doseDraftOf = (dose: DoseEvent): DoseDraft => ({
  id: dose.id,
  source: dose.source,
  stored: { timestamp: dose.timestamp, ...momentOf(dose) },
  ...momentOf(dose),
  drug: dose.drug ?? '',
  dose: formatPlainNumber(dose.dose),
  doseUnit: dose.doseUnit,
  route: dose.route,
  injectionSite: dose.injectionSite ?? '',
  vehicle: dose.vehicle ?? 'oil',
  applicationSite: dose.applicationSite ?? '',
  status: dose.status,
  scheduledDose: formatPlainNumber(dose.scheduled?.dose ?? dose.dose),
  scheduledRoute: dose.scheduled?.route ?? dose.route,
  scheduledTime: timeTextOf(dose.scheduled?.timestamp ?? dose.timestamp),
});

/**
 * An untouched moment stays as it is: an hour that a clock change repeats has two of each time, and
 * the time zone may change under the open form.
 */
export const momentOfDraft = ({ day, time, stored }: DoseDraft): number =>
  stored?.day === day && stored.time === time
    ? stored.timestamp
    : timestampOfDayAndTime(epochDayFromIsoDateOrToday(day), time);

/** What the regimen of the draft's drug asked for at its moment, or asks for now if there was none yet. */
const proposeAgain = (draft: DoseDraft, log: DoseLog): Partial<DoseDraft> | undefined => {
  const timestamp = momentOfDraft(draft);
  const episode =
    resolveDoseEpisode(log.episodes, { ...draft, timestamp }).episode ??
    log.running.find(({ drug }) => sameDrug(drug, draft.drug));
  return episode && fillFromEpisode(log, episode, timestamp);
};

/** Before a raise it was another dose: an amount that nobody has changed follows the day and time. */
export const moveDraft = (
  draft: DoseDraft,
  log: DoseLog,
  moment: Partial<Pick<DoseDraft, 'day' | 'time'>>,
): Partial<DoseDraft> => {
  const proposed = !draft.id && draft.drug ? proposeAgain(draft, log) : undefined;
  const isUntouched = proposed && structurallyEqual({ ...draft, ...proposed }, draft);
  return { ...moment, ...(isUntouched && proposeAgain({ ...draft, ...moment }, log)) };
};

export const drugChoicesOf = (draft: DoseDraft, log: DoseLog) =>
  drugChoicesOn(log, epochDayOfTimestamp(momentOfDraft(draft)));

export const fillFromChoice = (
  draft: DoseDraft,
  log: DoseLog,
  choice: RegimenEpisode,
): Partial<DoseDraft> => {
  const timestamp = momentOfDraft(draft);
  const episode = likelyEpisodeOfDrug(log, choice, epochDayOfTimestamp(timestamp));
  return { ...fillFromEpisode(log, episode, timestamp), drug: choice.drug };
};

const scheduledAmount = ({ scheduledDose, dose }: DoseDraft) =>
  parseDecimal(scheduledDose.trim() ? scheduledDose : dose);

/** A dose that was skipped went nowhere. */
export const needsInjectionSite = (draft: DoseDraft) =>
  draft.status !== 'skipped' && isInjectionRoute(draft);
export const needsApplicationSite = (draft: DoseDraft) =>
  draft.status !== 'skipped' && isTopicalRoute(draft);

/** The store keeps only the site that belongs to the route. */
export const doseFromDraft = (draft: DoseDraft): DoseUpsert => {
  const { id, source, status, route } = draft;
  const hasSite = status !== 'skipped';
  return {
    id,
    source,
    timestamp: momentOfDraft(draft),
    drug: trimOrNull(draft.drug),
    dose: parseDecimal(draft.dose),
    doseUnit: draft.doseUnit.trim(),
    route,
    injectionSite: hasSite ? trimOrNull(draft.injectionSite) : null,
    vehicle: hasSite ? draft.vehicle : null,
    applicationSite: hasSite ? trimOrNull(draft.applicationSite) : null,
    status,
    scheduled:
      status === 'changed'
        ? {
            dose: scheduledAmount(draft),
            route: draft.scheduledRoute || route,
            timestamp: timestampOfDayAndTime(
              epochDayFromIsoDateOrToday(draft.day),
              draft.scheduledTime,
            ),
          }
        : null,
  };
};

/** A dose that was skipped may be none at all. */
export const isAmountValid = ({ dose, status }: DoseDraft) =>
  (status === 'skipped' ? isNonNegativeAmount : isPositiveAmount)(parseDecimal(dose));

export const isScheduledAmountValid = (draft: DoseDraft) =>
  draft.status !== 'changed' || isNonNegativeAmount(scheduledAmount(draft));

const missingAmount = (draft: DoseDraft) => {
  const isChanged = draft.status === 'changed';
  const typed = isChanged ? [draft.dose, draft.scheduledDose] : [draft.dose];
  if (typed.some(hasTwoReadings)) return careMessages.twoReadings;
  if (parseDecimal(draft.dose) < 0 || (isChanged && scheduledAmount(draft) < 0)) {
    return careMessages.doseAmountNegative;
  }
  if (!isAmountValid(draft) && draft.status !== 'skipped') return texts.enterPositiveAmount;
  const isComplete = isAmountValid(draft) && isScheduledAmountValid(draft);
  return isComplete ? '' : careMessages.enterDoseAmount;
};

/** Only a new dose can be given another drug. */
export const offersDrugs = (draft: DoseDraft, log: DoseLog) =>
  !draft.id && drugChoicesOf(draft, log).length > 1;
export const lacksDrug = (draft: DoseDraft, log: DoseLog) => offersDrugs(draft, log) && !draft.drug;

export const missingFromDose = (draft: DoseDraft, log: DoseLog): string[] => {
  // The drug brings its amount along.
  const waitsForDrug = lacksDrug(draft, log) && !draft.dose;
  return [
    waitsForDrug ? '' : missingAmount(draft),
    lacksDrug(draft, log) ? texts.chooseDrug : '',
    draft.route ? '' : texts.chooseRoute,
    needsInjectionSite(draft) && !draft.injectionSite ? texts.chooseInjectionSite : '',
    needsApplicationSite(draft) && !draft.applicationSite ? texts.chooseApplicationSite : '',
  ].filter(Boolean);
};

export const drugOfDraft = (draft: DoseDraft, { episodes }: DoseLog): string | null =>
  resolveDoseDrug(episodes, { drug: draft.drug.trim(), timestamp: momentOfDraft(draft) }).drug;

/** Which doses of the same day may be this very one: a schedule may have logged it already. */
export const findLikelyDoubles = (
  draft: DoseDraft,
  log: DoseLog,
  dosesOfDay: readonly DoseEvent[],
): DoseEvent[] => {
  const drug = drugOfDraft(draft, log);
  return dosesOfDay.filter((dose) => {
    const other = resolveDoseDrug(log.episodes, dose).drug;
    return dose.id !== draft.id && (drug === null || other === null || sameDrug(drug, other));
  });
};
