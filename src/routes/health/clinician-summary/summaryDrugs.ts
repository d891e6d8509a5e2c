/** Which drugs a clinician gets to see. What isn't for HRT stays out until the person lets it in. */
import { classifyDrug } from '#lib/data/rules/classifyDrug.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

/** True for a drug that is left out, under its name as it was then. */
export type DrugDecisions = Readonly<Record<string, boolean>>;

type NamedEpisode = Pick<RegimenEpisode, 'drug' | 'drugClass'>;

/** Each drug once, in its first spelling. */
export const regimenDrugNames = (episodes: readonly Pick<NamedEpisode, 'drug'>[]): string[] => {
  const names: string[] = [];
  for (const { drug } of episodes) {
    if (!names.some((name) => sameDrug(name, drug))) names.push(drug);
  }
  return names.sort((a, b) => a.localeCompare(b));
};

/** Names that are left in the dose log only, since their regimen was renamed, hidden or deleted. */
export const listFormerDrugs = (
  loggedDrugs: readonly string[],
  episodes: readonly NamedEpisode[],
  hidden: readonly NamedEpisode[],
): NamedEpisode[] =>
  loggedDrugs
    .filter((name) => !episodes.some(({ drug }) => sameDrug(drug, name)))
    .map((name) => {
      const known = hidden.find(({ drug }) => sameDrug(drug, name));
      return { drug: name, drugClass: known?.drugClass ?? classifyDrug(name) };
    });

/**
 * Doses outlive the regimen they belonged to, and still name their drug: what was left out stays out
 * after its regimen was hidden or renamed.
 */
export const excludedClinicianDrugs = (
  episodes: readonly NamedEpisode[],
  decisions: DrugDecisions,
  hidden: readonly NamedEpisode[] = [],
): ReadonlySet<string> => {
  const isExcluded = (name: string) => {
    const decided = Object.entries(decisions).filter(([drug]) => sameDrug(drug, name));
    if (decided.length > 0) return decided.some(([, excluded]) => excluded);
    const shown = episodes.filter(({ drug }) => sameDrug(drug, name));
    const known = shown.length > 0 ? shown : hidden.filter(({ drug }) => sameDrug(drug, name));
    return !known.some(({ drugClass }) => drugClass === 'hrt');
  };
  const decidedDrugs = Object.keys(decisions).map((drug) => ({ drug }));
  return new Set(regimenDrugNames([...episodes, ...hidden, ...decidedDrugs]).filter(isExcluded));
};

/** One drug has one answer, however it was spelled. */
export const withClinicianDrugIncluded = (
  decisions: DrugDecisions,
  drug: string,
  included: boolean,
): DrugDecisions => {
  const others = Object.entries(decisions).map(([name, excluded]) => [
    name,
    sameDrug(name, drug) ? !included : excluded,
  ]);
  return { ...Object.fromEntries(others), [drug]: !included };
};

const asWords = (text: string) => {
  const words = text.toLocaleLowerCase().split(/[^\p{L}\p{N}]+/u);
  return ` ${words.filter(Boolean).join(' ')} `;
};

/** None where the drug's name says it already. */
export const regimenEsterNote = (drug: string, ester: string | null): string | null => {
  const note = ester?.trim();
  return !note || asWords(drug).includes(asWords(note)) ? null : note;
};
