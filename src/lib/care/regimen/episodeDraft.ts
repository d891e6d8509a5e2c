/** A regimen as its sheet edits it, and what it still needs before it can be saved. */
import type { RegimenEpisodeUpsert } from '#lib/data/care/doses/regimen.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { classifyDrug, type DrugClass } from '#lib/data/rules/classifyDrug.ts';
import { isInvertedRange } from '#lib/data/rules/dayRanges.ts';
import {
  epochDayFromIsoDate,
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { formatPlainNumber, parseDecimal } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { regimenIntervalLabel } from '#lib/messages/vocabularyNames.ts';
import { careMessages } from '../careMessages.ts';
import { regimenIntervalToStore } from '../doseTexts.ts';
import { whyNoAmount } from '../typedAmounts.ts';
import { regimenTexts as texts } from './texts.ts';

/** All as typed; days are "YYYY-MM-DD", or empty. */
export interface EpisodeDraft {
  readonly id?: string;
  drug: string;
  drugClass: DrugClass;
  ester: string;
  dose: string;
  doseUnit: string;
  route: string;
  interval: string;
  /** What the interval was before anybody read it in words. */
  readonly storedInterval: string | null;
  startDate: string;
  endDate: string;
  endReason: string | null;
}

export interface RegimenTemplate {
  readonly drug: string;
  readonly ester: string | null;
  readonly route: string;
}

export const newEpisodeDraft = (template?: RegimenTemplate | null): EpisodeDraft => {
  const drug = template?.drug ?? '';
  return {
    drug,
    drugClass: classifyDrug(drug),
    ester: template?.ester ?? '',
    dose: '',
    doseUnit: '',
    route: template?.route ?? '',
    interval: '',
    storedInterval: null,
    startDate: isoDateOfEpochDay(todayEpochDay()),
    endDate: '',
    endReason: null,
  };
};

export const episodeDraftOf = (episode: RegimenEpisode): EpisodeDraft => {
  const { id, drug, drugClass, ester, dose, doseUnit, route, interval } = episode;
  const { startEpochDay, endEpochDay, endReason } = episode;
  return {
    id,
    drug,
    drugClass,
    ester: ester ?? '',
    dose: formatPlainNumber(dose),
    doseUnit,
    route,
    interval: regimenIntervalLabel(interval),
    storedInterval: interval,
    startDate: isoDateOfEpochDay(startEpochDay),
    endDate: endEpochDay === null ? '' : isoDateOfEpochDay(endEpochDay),
    endReason,
  };
};

export const episodeFromDraft = (draft: EpisodeDraft): RegimenEpisodeUpsert => ({
  id: draft.id,
  drug: draft.drug.trim(),
  drugClass: draft.drugClass,
  ester: draft.ester.trim() || null,
  dose: parseDecimal(draft.dose),
  doseUnit: draft.doseUnit.trim(),
  route: draft.route.trim(),
  interval: regimenIntervalToStore(draft.interval, draft.storedInterval),
  startEpochDay: epochDayFromIsoDateOrToday(draft.startDate),
  endEpochDay: epochDayFromIsoDate(draft.endDate) ?? null,
  endReason: draft.endReason,
});

export const endsBeforeStart = (draft: EpisodeDraft) => isInvertedRange(episodeFromDraft(draft));

export const missingFromEpisode = (draft: EpisodeDraft): string[] => {
  const { drug, dose } = episodeFromDraft(draft);
  return [
    endsBeforeStart(draft) && kitMessages.endBeforeStart,
    !drug && texts.enterDrug,
    Number.isNaN(dose) && whyNoAmount(draft.dose, careMessages.enterDoseAmount),
    dose < 0 && careMessages.doseAmountNegative,
  ].filter((line) => line !== false);
};
