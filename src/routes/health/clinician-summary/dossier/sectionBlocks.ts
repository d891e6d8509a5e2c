/** Every section of a summary but the personal details, as the blocks it is drawn from. */
import {
  cycleBlocks,
  finishedAreaBlocks,
  labBlocks,
  noticedChangeBlocks,
  prepListBlocks,
  procedureBlocks,
  sideEffectBlocks,
} from './healthBlocks.ts';
import { exposureBlocks, regimenBlocks } from './medicationBlocks.ts';
import type { ClinicianSummarySections } from '#lib/data/insight/clinicianSummary.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Block } from './blocks.ts';

export type SectionKey = Exclude<keyof ClinicianSummarySections, 'demographics'>;
export type SectionValue<Key extends SectionKey> = NonNullable<ClinicianSummarySections[Key]>;

type Describers = {
  readonly [Key in SectionKey]: (value: SectionValue<Key>, today: EpochDay) => Block[];
};

const describers: Describers = {
  regimen: regimenBlocks,
  exposure: exposureBlocks,
  labs: labBlocks,
  sideEffects: sideEffectBlocks,
  personalEffects: noticedChangeBlocks,
  cycleEvents: cycleBlocks,
  appointmentPrep: prepListBlocks,
  procedures: procedureBlocks,
  finishedAreas: finishedAreaBlocks,
};

export const describeSection = <Key extends SectionKey>(
  key: Key,
  value: SectionValue<Key>,
  today: EpochDay,
): Block[] => describers[key](value, today);
