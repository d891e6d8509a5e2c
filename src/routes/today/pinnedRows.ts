/** Which areas stand on Today, and in which order. */
import { AREA_CATALOGUE, isCatalogueAreaHidden, type AreaKey } from '#lib/areas/areaCatalogue.ts';
import type { HubRow } from '#lib/areas/hubGroups.ts';
import { computeHubLine, type HubReading } from '#lib/areas/hubLine.ts';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';

const DEFAULT_PINNED_AREAS: readonly string[] = ['care', 'milestones', 'tryouts'];

/** Until the person arranges them: what they chose at the first start. */
const defaultPinnedRows = (chosen: readonly string[] | null): readonly string[] =>
  AREA_CATALOGUE.map(({ key }) => key).filter((key) =>
    (chosen ?? DEFAULT_PINNED_AREAS).includes(key),
  );

const isAreaKey = (key: string): key is AreaKey => AREA_CATALOGUE.some((area) => area.key === key);

/** With the hidden ones, which keep their place. */
export const listPinnedKeys = ({
  pinnedRows,
  onboardingAreas,
}: Pick<Preferences, 'pinnedRows' | 'onboardingAreas'>): AreaKey[] =>
  [...new Set(pinnedRows ?? defaultPinnedRows(onboardingAreas))].filter(isAreaKey);

/** Without the cycle, if the person has switched it off. */
export const listPinnedRows = (
  keys: readonly AreaKey[],
  { cycleTrackingChoice }: Pick<Preferences, 'cycleTrackingChoice'>,
  context: HubReading,
): HubRow[] =>
  keys
    .filter((key) => key !== 'cycle-events' || cycleTrackingChoice !== false)
    .flatMap((key) => AREA_CATALOGUE.find((area) => area.key === key) ?? [])
    .filter((area) => !isCatalogueAreaHidden(area, context.states))
    .map((spec) => ({ spec, line: computeHubLine(spec, context) }));
