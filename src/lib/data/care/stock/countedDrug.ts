/**
 * Which drug a count is of. The regimen may have "Estradiol" with its ester apart, or no brand, and so
 * have its doses, while the person counts what stands on the pack: "Estradiol valerate", or "Estrofem".
 */
import { isBrandOf } from '../../rules/classifyDrug.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { foldText } from '../../rules/foldText.ts';
import type { RegimenEpisode } from '../doses/regimenEpisode.ts';
import type { CountedStock } from './stockProjection.ts';

/** Its own name, unless only another one can be meant. */
const drugMeantBy = (name: string, regimens: readonly RegimenEpisode[]): string => {
  if (regimens.some(({ drug }) => sameDrug(drug, name))) return name;
  const names = (part: string) => foldText(name).includes(foldText(part.trim()));
  const [first, ...others] = regimens.filter(
    ({ drug, ester }) => isBrandOf(name, drug) || (ester && names(drug) && names(ester)),
  );
  return first && others.every(({ drug }) => sameDrug(drug, first.drug)) ? first.drug : name;
};

/** Of several counts that mean one drug, the latest is in use, unless another has the drug's very name. */
export const drugsOfCounts = (
  counts: readonly CountedStock[],
  regimens: readonly RegimenEpisode[],
): string[] => {
  const meant = counts.map(({ drug }) => drugMeantBy(drug, regimens));
  return counts.map(({ drug, recordedEpochDay }, place) => {
    const isInUse = counts.every(
      (other, at) =>
        !sameDrug(meant[at], meant[place]) ||
        (!sameDrug(other.drug, meant[place]) && other.recordedEpochDay <= recordedEpochDay),
    );
    return isInUse ? meant[place] : drug;
  });
};
