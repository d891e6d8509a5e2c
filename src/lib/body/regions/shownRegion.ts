/** A body region as its figure shows it. */
import { BODY_REGION_MAX, BODY_REGION_MIN, type BodyRegion } from '#lib/data/body/bodyRegions.ts';
import { levelInRange } from '#lib/data/rules/scaleLevels.ts';
import { regionStyle } from '../regionStyle.ts';
import { describeRegion } from './regionTexts.ts';
import type { BodyRegionSummary } from '#lib/data/insight/bodyRegionStats.ts';
import type { BrandRole } from '#lib/theme/brandRoles.ts';

export interface ShownRegion {
  readonly id: string;
  readonly name: string;
  readonly label: string;
  /** How strong the feeling was, from 1 to 4, whichever side it was on; 0 without a reading. */
  readonly level: number;
  readonly isMixed: boolean;
  /** Its colours. */
  readonly style: string;
}

const range = { min: BODY_REGION_MIN, max: BODY_REGION_MAX };

/** Until the readings are known, a region says only its name. */
export const showRegion = (
  { id, name }: Pick<BodyRegion, 'id' | 'name'>,
  readings: readonly BodyRegionSummary[] | undefined,
  role?: BrandRole | null,
): ShownRegion => {
  const summary = readings?.find(({ region }) => region === id);
  const level = levelInRange(summary?.value, range);
  const coloursOf = (step: number) => ({
    '--region-fill': role!.heat[step].fill,
    '--region-ink': role!.heat[step].ink,
  });
  return {
    id,
    name,
    label: readings ? describeRegion(name, summary) : name,
    level,
    isMixed: summary?.mixed ?? false,
    style: regionStyle(role ? level : null, coloursOf),
  };
};
