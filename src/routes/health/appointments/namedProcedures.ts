/** The surgeries that a visit can belong to. None where the person has hidden surgeries. */
import type { Journal } from '#lib/data/journal.ts';
import { referenceData } from '#lib/data/referenceData.svelte.ts';

export const readNamedProcedures = async ({ procedures }: Pick<Journal, 'procedures'>) =>
  referenceData.shows('procedures') ? procedures.getProcedures() : [];
