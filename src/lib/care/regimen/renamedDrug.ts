/** A drug that was left out of the clinician summary stays out when its name is corrected. */
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

/** True for a drug that is left out. */
type Decisions = Readonly<Record<string, boolean>>;
type NamedDrug = Pick<RegimenEpisode, 'drug' | 'drugClass'>;

/** `others` are the regimens beside the renamed one. */
export const keepLeftOut = (
  decisions: Decisions,
  before: NamedDrug,
  now: NamedDrug,
  others: readonly NamedDrug[],
): Decisions => {
  const decided = (drug: string) =>
    Object.entries(decisions).filter(([name]) => sameDrug(name, drug));
  const answers = decided(before.drug);
  if (answers.length > 0) {
    // Only the choice to leave a drug out follows the new name, which may be another drug.
    const wasLeftOut = answers.some(([, isLeftOut]) => isLeftOut);
    const carries = wasLeftOut && decided(now.drug).length === 0;
    return carries ? { ...decisions, [now.drug.trim()]: true } : decisions;
  }
  // The regimen stays out by its class. But logged doses have no class, and those with the old name would show.
  const isLeftByClass = [before, now].every(({ drugClass }) => drugClass === 'other');
  const isGone = ![now, ...others].some(({ drug }) => sameDrug(drug, before.drug));
  return isLeftByClass && isGone ? { ...decisions, [before.drug.trim()]: true } : decisions;
};
