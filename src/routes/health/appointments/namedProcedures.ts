/** The surgeries that a visit can be a consult for, by name: none for whoever hides them. */
import type { Journal } from '#lib/data/journal.ts';
import { referenceData } from '#lib/data/referenceData.svelte.ts';

export const readNamedProcedures = async ({ procedures }: Pick<Journal, 'procedures'>) =>
  referenceData.shows('procedures') ? procedures.getProcedures() : [];
