/**
 * As soon as there is a journal, it remembers the step and the answers of the setup: a phone may end the
 * app while the person looks something up.
 */
import { journal } from '#lib/data/journal.ts';
import type { SetupAnswers } from './answers.svelte.ts';
import { setupSteps, type SetupStep } from './steps.ts';

const NAME = 'first setup';

const ANSWERS = [
  'name',
  'scales',
  'areas',
  'genital',
  'sexual',
  'cycle',
  'lockAfter',
  'disguise',
] as const;

export interface KeptSetup {
  readonly step: SetupStep;
  readonly answers: Partial<Pick<SetupAnswers, (typeof ANSWERS)[number]>>;
}

export const keepSetup = ({ step, answers }: { step: SetupStep; answers: SetupAnswers }) => {
  const given = ANSWERS.map((field) => ({ field, value: answers[field] }));
  return journal.unsavedForms.keep(NAME, { changes: [{ field: 'step', value: step }, ...given] });
};

export const readKeptSetup = async (): Promise<KeptSetup | undefined> => {
  const kept = (await journal.unsavedForms.getForms()).get(NAME);
  const { step, ...answers } = Object.fromEntries(
    kept?.changes.map(({ field, value }) => [field, value]) ?? [],
  );
  // Another release may have had other steps.
  return setupSteps().includes(step as SetupStep) ? ({ step, answers } as KeptSetup) : undefined;
};

export const forgetSetup = () => journal.unsavedForms.forget(NAME);
