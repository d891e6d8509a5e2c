/** An empty section says that nothing was logged. Areas that the person has turned off don't say so. */
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import type { RecordKind } from '#lib/data/rules/recordKinds.ts';
import type { SectionKey } from './sectionBlocks.ts';

const kinds: Readonly<Partial<Record<SectionKey, RecordKind>>> = {
  regimen: 'regimen',
  exposure: 'doses',
  labs: 'labResults',
  sideEffects: 'sideEffects',
  personalEffects: 'personalEffects',
  appointmentPrep: 'checklistItems',
};

export const isSectionFollowed = (key: SectionKey, isCycleTracked: boolean): boolean => {
  if (key === 'cycleEvents') return isCycleTracked;
  const kind = kinds[key];
  return !kind || referenceData.shows(kind);
};
