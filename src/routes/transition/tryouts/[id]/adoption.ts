/** What the person answers when a tryout is to stay for good. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { FeltSense } from '#lib/data/transition/feltSense.ts';
import type { Mood } from '#lib/theme/moodFaces.ts';

export interface AdoptionChoice {
  readonly createMilestone: boolean;
  readonly milestoneTitle: string;
  readonly milestoneEpochDay: EpochDay;
  /** What was tried becomes the person's name in the app. */
  readonly updateProfileName: boolean;
}

/** Of moods that were felt equally often, the one that was felt last. Newest first. */
export const findMostFrequentMood = (ratings: readonly FeltSense[]): Mood | undefined => {
  const byMood = [...Map.groupBy(ratings, ({ mood }) => mood)];
  const [first] = byMood.toSorted(([, a], [, b]) => b.length - a.length);
  return first?.[0] as Mood | undefined;
};
