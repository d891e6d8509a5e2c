/** Where a dose was injected or applied, and how long ago each site was used. */
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { isInjectionRoute } from './doseRoutes.ts';
import type { DoseEvent } from './doseEvent.ts';

const INJECTION_REGIONS = [
  'ventrogluteal',
  'dorsogluteal',
  'thigh',
  'deltoid',
  'abdomen',
  'loveHandle',
] as const;

export const INJECTION_SITES = INJECTION_REGIONS.flatMap((region) =>
  (['left', 'right'] as const).map((side) => ({
    key: `${region}-${side}` as const,
    region,
    side,
  })),
);
export type InjectionSiteKey = (typeof INJECTION_SITES)[number]['key'];

export const APPLICATION_SITES = [
  'abdomen',
  'upperArm',
  'innerArm',
  'thigh',
  'buttock',
  'shoulder',
  'back',
] as const;

export const injectionSiteRecency = (
  doses: readonly DoseEvent[],
  today: EpochDay,
): Record<InjectionSiteKey, number | null> => {
  const lastUse = (key: string) => {
    const times = doses
      .filter((dose) => isInjectionRoute(dose) && dose.injectionSite === key)
      .map(({ timestamp }) => timestamp);
    return times.length > 0 ? today - epochDayOfTimestamp(Math.max(...times)) : null;
  };
  return Object.fromEntries(INJECTION_SITES.map(({ key }) => [key, lastUse(key)])) as Record<
    InjectionSiteKey,
    number | null
  >;
};

/**
 * Leaves out the dose that is being edited, since it can't propose its own site, and doses without a site.
 */
export const lastInjectionBefore = (
  doses: readonly DoseEvent[],
  time: number,
  excludedId?: string,
): DoseEvent | undefined =>
  doses
    .filter((dose) => isInjectionRoute(dose) && dose.injectionSite)
    .filter((dose) => dose.timestamp < time && dose.id !== excludedId)
    .reduce<DoseEvent | undefined>(
      (last, dose) => (last && last.timestamp >= dose.timestamp ? last : dose),
      undefined,
    );
