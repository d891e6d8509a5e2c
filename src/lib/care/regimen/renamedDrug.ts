/** A drug that was left out of the clinician summary stays out when its name is corrected. */
import { sameDrug } from '#lib/data/rules/drugKey.ts';

/** True for a drug that is left out. */
type Decisions = Readonly<Record<string, boolean>>;

/** One that was let in isn't carried along: the new name may be another drug. */
export const keepLeftOut = (decisions: Decisions, before: string, now: string): Decisions => {
  const decided = (drug: string) =>
    Object.entries(decisions).filter(([name]) => sameDrug(name, drug));
  const wasLeftOut = decided(before).some(([, isLeftOut]) => isLeftOut);
  return wasLeftOut && decided(now).length === 0 ? { ...decisions, [now.trim()]: true } : decisions;
};
