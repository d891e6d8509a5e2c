/** A new entry is written in steps; those with nothing to offer are left out. */
import type { EntrySectionKey } from './entrySections.ts';

export const ENTRY_STEPS = ['today', 'marks', 'body', 'writing'] as const;
export type EntryStep = (typeof ENTRY_STEPS)[number];

const SECTION_STEPS: Record<EntrySectionKey, EntryStep> = {
  tags: 'marks',
  body: 'body',
  photos: 'writing',
  video: 'writing',
  voice: 'writing',
};

export interface StepContent {
  readonly marks: boolean;
  readonly body: boolean;
}

/** The step that is shown stays, even when its content goes. */
export const entryStepsFor = ({ marks, body }: StepContent, current?: EntryStep): EntryStep[] => {
  const hasContent: Record<EntryStep, boolean> = { today: true, marks, body, writing: true };
  return ENTRY_STEPS.filter((step) => hasContent[step] || step === current);
};

export const firstStepFor = (
  openSection: EntrySectionKey | null | undefined,
  steps: readonly EntryStep[],
): EntryStep => {
  if (!openSection) return steps[0];
  const earliest = ENTRY_STEPS.indexOf(SECTION_STEPS[openSection]);
  return steps.find((step) => ENTRY_STEPS.indexOf(step) >= earliest) ?? steps.at(-1)!;
};
