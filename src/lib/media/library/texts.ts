import { mediaSourceName } from '#lib/kit/media/photo/mediaNames.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import type { LibraryPhoto } from '#lib/data/photos/photoLibrary.ts';

const en = {
  show: 'Show',
  photoSourceAndDate: (source: string, date: string) => `${source}, ${date}`,
  playVideoNote: (date: string) => `Play the video note from ${date}`,
};

const pl: typeof en = {
  show: 'Pokaż',
  photoSourceAndDate: (source, date) => `${source}, ${date}`,
  playVideoNote: (date) => `Odtwórz notatkę wideo z dnia ${date}`,
};

export const libraryTexts = LOCALE === 'pl' ? pl : en;

/** What a photo is called where it is only seen, or only heard. */
export const describePhoto = ({ source, epochDay }: Pick<LibraryPhoto, 'source' | 'epochDay'>) =>
  libraryTexts.photoSourceAndDate(mediaSourceName(source), formatDayFull(epochDay));
