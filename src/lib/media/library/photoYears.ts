import { dateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import type { LibraryPhoto } from '#lib/data/photos/photoLibrary.ts';

export interface PhotoYearMarker {
  readonly year: number;
  /** Of the year's first photo. */
  readonly id: string;
}

/** Where each year begins in a list by days; none where all photos are of one year. */
export const markPhotoYears = (
  photos: readonly Pick<LibraryPhoto, 'id' | 'epochDay'>[],
): PhotoYearMarker[] => {
  const markers: PhotoYearMarker[] = [];
  for (const { id, epochDay } of photos) {
    const year = dateOfEpochDay(epochDay).getFullYear();
    if (year !== markers.at(-1)?.year) markers.push({ year, id });
  }
  return markers.length < 2 ? [] : markers;
};
