/** Says in a line what the summary covers. */
import { formatDayFull } from '#lib/kit/format/days.ts';
import { texts } from './texts.ts';
import type { ClinicianSummarySectionKey } from '#lib/data/health/clinicianSummarySections.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

export const describeRange = ({ start, end }: DayRange): string =>
  texts.range(formatDayFull(start), formatDayFull(end));

/** Without drugs in the regimen there is nothing to say about them. */
export const describeContents = (
  sections: readonly ClinicianSummarySectionKey[],
  drugs: readonly string[],
  excludedDrugs: ReadonlySet<string>,
): string => {
  const kept = drugs.filter((drug) => !excludedDrugs.has(drug));
  return [describeSections(sections), drugs.length > 0 && describeDrugs(kept, drugs.length)]
    .filter(Boolean)
    .join('. ');
};

/** For the paper: where drugs are left out, the others must not pass for all that somebody takes. */
export const describeDrugChoice = (
  drugs: readonly string[],
  excludedDrugs: ReadonlySet<string>,
): string => {
  const kept = drugs.filter((drug) => !excludedDrugs.has(drug));
  return kept.length < drugs.length ? `${texts.drugsIncluded}: ${kept.join(', ') || '—'}` : '';
};

const describeSections = (keys: readonly ClinicianSummarySectionKey[]) => {
  const titles = keys.map((key) => texts.sectionTitles[key]);
  if (titles.length === 0) return texts.noSections;
  return titles.length === Object.keys(texts.sectionTitles).length
    ? texts.allSections
    : texts.someSections(titles.join(', '));
};

const describeDrugs = (kept: readonly string[], count: number) => {
  if (kept.length === 0) return texts.noDrugs;
  return kept.length === count ? texts.allDrugs : texts.someDrugs(kept.join(', '));
};
