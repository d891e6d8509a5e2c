/** How the mood or a scale differs on entries with a tag, as bars. */
import type { BarRow } from '#lib/charts/barShares.ts';
import type { TagInsight } from '#lib/data/insight/tagStats.ts';
import { formatScaleValue, formatSigned, roundScaleValue } from './scaleFigures.ts';
import { statsMessages } from './texts.ts';

type LabelledInsight = TagInsight & { readonly label: string };

/** `key` is the metric that was averaged. */
export const buildTagInsightBars = (
  insights: readonly LabelledInsight[],
  key: string,
): BarRow[] => {
  const format = (value: number) => formatScaleValue(key, value);
  return insights.map(({ id, label, count, withAvg, withoutAvg }) => {
    const difference = withAvg - withoutAvg;
    return {
      key: id,
      name: label,
      note: statsMessages.withAndWithoutTag(count, format(withAvg), format(withoutAvg)),
      value: formatSigned(difference, format),
      amount: roundScaleValue(key, Math.abs(difference)),
      isLess: difference < 0,
    };
  });
};
