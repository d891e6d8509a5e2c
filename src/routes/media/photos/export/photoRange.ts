/*
 * Finds the span of days that a set of photos covers, and narrows photos to such a span. Both ends
 * belong to the span.
 */
import type { LibraryPhoto } from '#lib/data/photos/photoLibrary.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';

type Dated = Pick<LibraryPhoto, 'epochDay'>;

/** From the oldest photo's day to the newest one's. */
export const getPhotoRange = (photos: readonly Dated[]): DayRange | undefined => {
  if (photos.length === 0) return undefined;
  // The photos may come in any order, so both ends start at the first one and move outwards.
  let [start, end] = [photos[0].epochDay, photos[0].epochDay];
  for (const { epochDay } of photos) {
    if (epochDay < start) start = epochDay;
    if (epochDay > end) end = epochDay;
  }
  return { start, end };
};

export const filterPhotosInRange = <Photo extends Dated>(
  photos: readonly Photo[],
  { start, end }: DayRange,
): Photo[] => photos.filter(({ epochDay }) => epochDay >= start && epochDay <= end);
