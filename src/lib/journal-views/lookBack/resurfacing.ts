/** Which old days the app may bring back by itself, and on which it looks back today. */
import type { Journal } from '#lib/data/journal.ts';
import { rangeOverlaps } from '#lib/data/rules/dayRanges.ts';
import { monthsBefore, type DayRange, type EpochDay } from '#lib/data/rules/epochDay.ts';

/**
 * Code that brings old days back asks these rules first, and reads nothing of a day or span that they
 * refuse: the person has muted an era that reaches into it.
 */
export const readResurfacingRules = async ({
  eras,
  eraMutes,
}: Pick<Journal, 'eras' | 'eraMutes'>) => {
  const [all, mutedIds] = await Promise.all([eras.getEras(), eraMutes.getMutedEraUuids()]);
  const muted = all.filter(({ id }) => mutedIds.has(id));
  const mayResurface = ({ start, end }: DayRange) =>
    !muted.some((era) => rangeOverlaps(era, start, end));

  return {
    mayResurface,
    allowedDays: <Day extends { readonly epochDay: EpochDay }>(days: readonly Day[]): Day[] =>
      days.filter(({ epochDay }) => mayResurface({ start: epochDay, end: epochDay })),
  };
};

const LOOK_BACK_STEPS = [
  { key: 'year', months: 12 },
  { key: 'sixMonths', months: 6 },
  { key: 'month', months: 1 },
] as const;

export interface LookBackDay {
  readonly key: `year-${number}` | (typeof LOOK_BACK_STEPS)[number]['key'];
  readonly epochDay: EpochDay;
  /** How many years ago, from two on. */
  readonly years?: number;
}

/** This date two years ago, and in each year before that, as far as the journal reaches. */
const earlierYears = (today: EpochDay, firstDay: EpochDay): LookBackDay[] => {
  const days: LookBackDay[] = [];
  for (let years = 2; ; years += 1) {
    const epochDay = monthsBefore(today, 12 * years);
    if (epochDay < firstDay) return days;
    days.push({ key: `year-${years}`, epochDay, years });
  }
};

/** The oldest first. */
export const listLookBackDays = (today: EpochDay, firstDay?: EpochDay): LookBackDay[] => [
  ...(firstDay === undefined ? [] : earlierYears(today, firstDay).reverse()),
  ...LOOK_BACK_STEPS.map(({ key, months }) => ({ key, epochDay: monthsBefore(today, months) })),
];

/** What is brought back is a good day, or one on which a letter was written or opened. */
export const isLookBackDayKept = (isGoodDay: boolean, letters: readonly unknown[]) =>
  isGoodDay || letters.length > 0;
