/** Gives the keys in the figures of a period the names that the person knows. */
import type { Recap } from '#lib/data/insight/recap.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';

export const labelTags = <Row extends { readonly id: string }>(rows: readonly Row[]) =>
  rows.map((row) => ({ ...row, label: displayVocabulary.tag(row.id)?.label ?? row.id }));

export const labelTopTags = ({ topTags }: Pick<Recap, 'topTags'>) => labelTags(topTags);

export const labelBiggestChange = ({
  biggestDimensionChange: biggest,
}: Pick<Recap, 'biggestDimensionChange'>) => {
  if (!biggest) return null;
  const { key, from, to, change } = biggest;
  return { name: displayVocabulary.metricDimension(key)?.name ?? key, from, to, change };
};
