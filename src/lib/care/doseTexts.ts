/** How doses and regimens read wherever they are listed. */
import type { DoseEvent, DoseStatus } from '#lib/data/care/doses/doseEvent.ts';
import { routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import type { EpisodeResolution } from '#lib/data/care/doses/regimenEpisode.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatMonthYearInSentence } from '#lib/kit/format/days.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { doseStatusLabel, regimenIntervalLabel } from '#lib/messages/vocabularyNames.ts';
import { careMessages } from './careMessages.ts';

const DOSE_STATUSES: readonly DoseStatus[] = ['taken', 'skipped', 'changed'];

export const STATUS_OPTIONS = DOSE_STATUSES.map((value) => ({
  value,
  label: doseStatusLabel(value),
}));

/** Estradiol 2 mg, or only the drug where the amount was left open. */
export const doseAmountTitle = (
  drug: string | null | undefined,
  { dose, doseUnit }: Pick<DoseEvent, 'dose' | 'doseUnit'>,
): string =>
  drug && dose === 0 ? drug : [drug, formatPlainNumber(dose), doseUnit].filter(Boolean).join(' ');

/** Estradiol 2 mg · Oral */
export const doseRowTitle = (
  drug: string | null | undefined,
  dose: Pick<DoseEvent, 'dose' | 'doseUnit' | 'route'>,
  separator = ' · ',
): string => doseAmountTitle(drug, dose) + separator + routeLabel(dose.route);

/** Which regimen a dose counts under. */
export const attributionLabel = ({ episode, ambiguous }: EpisodeResolution): string => {
  if (episode) return careMessages.underDrug(episode.drug);
  return ambiguous
    ? careMessages.drugUnknownSeveralRegimens
    : careMessages.noRegimenEpisodeCoversDate;
};

/** Without an end while the regimen goes on. */
export const regimenPeriodLabel = (start: EpochDay, end: EpochDay | null): string => {
  const from = formatMonthYearInSentence(start);
  return end === null
    ? careMessages.sinceMonth(from)
    : kitMessages.fromTo(from, formatMonthYearInSentence(end));
};

/** An interval that was only shown, not changed, stays as it is stored: readable in any language. */
export const regimenIntervalToStore = (typed: string, stored: string | null): string => {
  const interval = typed.trim();
  return stored !== null && interval === regimenIntervalLabel(stored) ? stored : interval;
};
