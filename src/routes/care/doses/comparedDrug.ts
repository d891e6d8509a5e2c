/** Which of the drugs taken now is compared with its schedule. */
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import type { DoseLog } from './doseLog.ts';

/** The first wish for a drug that is taken now holds. */
export const chooseComparedDrug = (
  { drugChoices, likelyEpisode }: Pick<DoseLog, 'drugChoices' | 'likelyEpisode'>,
  wishes: readonly (string | null | undefined)[],
): string | null => {
  const choices = drugChoices.map(({ drug }) => drug);
  const find = (wish: string | null | undefined) =>
    wish ? choices.find((drug) => sameDrug(drug, wish)) : undefined;
  return [...wishes, likelyEpisode?.drug].map(find).find(Boolean) ?? choices[0] ?? null;
};
