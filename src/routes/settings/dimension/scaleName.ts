/** What is wrong with the name of a scale. */
import { findByName, namesMatch } from '#lib/data/tables/names.ts';
import { texts } from './texts.ts';
import type { Dimension } from '#lib/data/entries/dimensions.ts';

/** Capitals don't make another name, unless they are all that is corrected in the scale's own. */
export const findNameProblem = (
  name: string,
  scales: readonly Dimension[],
  ownKey?: string,
): string | undefined => {
  const own = scales.find(({ key }) => key === ownKey);
  if (own && namesMatch(own.name, name)) return undefined;
  const taken = findByName(
    scales,
    name,
    (scale) => scale.name,
    (scale) => scale === own,
  );
  return taken && texts.nameTaken(taken.name);
};
