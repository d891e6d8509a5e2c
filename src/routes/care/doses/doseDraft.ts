/** A dose as its form edits it, and what it still needs before it can be saved. */
import { careMessages } from '#lib/care/careMessages.ts';
import {
  wallTimeOf,
  type DoseEvent,
  type DoseSource,
  type DoseStatus,
} from '#lib/data/care/doses/doseEvent.ts';
import { isInjectionRoute, isTopicalRoute, matchRoute } from '#lib/data/care/doses/doseRoutes.ts';
import {
  eveningOf,
  scheduleTolerance,
  type DoseAmount,
  type DoseSchedule,
} from '#lib/data/care/doses/doseSchedule.ts';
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
import { newerFields } from '#lib/kit/record/editorModel.ts';
import { texts } from './texts.ts';
import { drugChoicesOn, likelyEpisodeOfDrug, type DoseLog } from './doseLog.ts';

/** Amounts are as typed, the day is "YYYY-MM-DD" and times are "HH:MM". */
export interface DoseDraft {
  readonly id?: string;
  readonly source?: DoseSource;
  /** Exact to the millisecond, which day and time are not, and how the clocks showed it. */
  readonly stored?: { readonly timestamp: number; readonly day: string; readonly time: string };
  /** The form was opened for the missed dose of an earlier day. */
  readonly isOfDay?: boolean;
  day: string;
  time: string;
  drug: string;
  dose: string;
  doseUnit: string;
  /** Empty where the regimen's route isn't a known one. */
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

const findAmountDue = (
  log: DoseLog,
  episode: RegimenEpisode,
  now: number,
): DoseAmount | undefined => {
  const schedule = log.schedules.find(({ episodeId }) => episodeId === episode.id);
  if (!schedule) return undefined;
  const at = wallTimeOfDate(new Date(now));
  const reach = scheduleTolerance(schedule) + 1;
  const slots = matchEpisode(log, schedule, at.day - reach, at.day + reach);
  return openSlotAt(slots, schedule, at)?.amount ?? undefined;
};

/** What a regimen tells of a dose; without one, nothing is known of it. */
const NOTHING_PROPOSED = {
  drug: '',
  dose: '',
  doseUnit: '',
  route: 'oral',
  scheduledDose: '',
  scheduledRoute: '',
};

/** The amount is the one that is due at that moment, if the schedule has several in turn. */
const fillFromEpisode = (
  log: DoseLog,
  episode: RegimenEpisode,
  now: number,
): typeof NOTHING_PROPOSED => {
  const { dose, doseUnit } = findAmountDue(log, episode, now) ?? episode;
  const amount = formatPlainNumber(dose);
  const route = matchRoute(episode.route) ?? (episode.route.trim() ? '' : 'oral');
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
  injectionSite: '',
  vehicle: lastInjectionBefore(log.doses, now)?.vehicle ?? 'oil',
  applicationSite: '',
  status: 'taken',
  scheduledTime: timeTextOf(now),
  ...(episode ? fillFromEpisode(log, episode, now) : NOTHING_PROPOSED),
});

/** For the first missing dose of a day. Its time is that of the reminder, or noon where there is none. */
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

/**
 * The regimen of the draft's drug at its moment. If there was none, the only regimen of that time. Where several
 * drugs are taken, only the person can say which one it was.
 */
const regimenOfDraft = (draft: DoseDraft, log: DoseLog): RegimenEpisode | undefined => {
  const timestamp = momentOfDraft(draft);
  const find = (drug?: string) =>
    resolveDoseEpisode(log.episodes, { drug, route: draft.route, timestamp }).episode ?? undefined;
  const current = log.running.find(({ drug }) => sameDrug(drug, draft.drug));
  if (log.drugChoices.length > 1) return draft.drug ? (find(draft.drug) ?? current) : undefined;
  return find(draft.drug) ?? find() ?? current;
};

/** The proposed dose follows the day and time until the person changes it: before a raise it was another one. */
export const moveDraft = (
  draft: DoseDraft,
  log: DoseLog,
  moment: Partial<Pick<DoseDraft, 'day' | 'time'>>,
): Partial<DoseDraft> => {
  if (draft.id) return moment;
  const moved = { ...draft, ...moment };
  // The planned time follows the time of the dose, except in the form for a missed dose.
  const isPlanLeft = !draft.isOfDay && draft.scheduledTime === draft.time;
  const times = { ...moment, ...(isPlanLeft && { scheduledTime: moved.time }) };

  const [before, after] = [draft, moved].map((one) => regimenOfDraft(one, log));
  if (!after) return times;
  const begun = before ? fillFromEpisode(log, before, momentOfDraft(draft)) : NOTHING_PROPOSED;
  if (!structurallyEqual({ ...draft, ...begun }, draft)) return times;

  const timestamp = momentOfDraft(moved);
  // If all doses of the day are logged, no amount is known for one more: the regimen's may be that of a whole day.
  if (after === before && !findAmountDue(log, after, timestamp)) return times;
  return { ...times, ...fillFromEpisode(log, after, timestamp) };
};

/** As long as the person hasn't changed the moment, it is the present one, also when the form comes back later. */
export const renewMoment = (
  draft: DoseDraft,
  log: DoseLog,
  begun: DoseDraft,
  now: number,
): Partial<DoseDraft> => {
  if (draft.isOfDay || draft.day !== begun.day || draft.time !== begun.time) return {};
  const renewed = moveDraft(draft, log, { day: dayTextOf(now), time: timeTextOf(now) });
  // Only the fields that differ: all others may be the person's choice, and must count as unsaved.
  return newerFields(draft, draft, { ...draft, ...renewed });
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

/** The day that the dose is for. Until four in the morning, that is the day before. */
export const dayOfDraft = (draft: DoseDraft) =>
  eveningOf(wallTimeOfDate(new Date(momentOfDraft(draft))));

/** Which doses of the same day may be this very one: a schedule may have logged it already. */
export const findLikelyDoubles = (
  draft: DoseDraft,
  log: DoseLog,
  doses: readonly DoseEvent[],
): DoseEvent[] => {
  const drug = drugOfDraft(draft, log);
  const day = dayOfDraft(draft);
  return doses.filter((dose) => {
    if (dose.id === draft.id || eveningOf(wallTimeOf(dose)) !== day) return false;
    const other = resolveDoseDrug(log.episodes, dose).drug;
    return drug === null || other === null || sameDrug(drug, other);
  });
};
