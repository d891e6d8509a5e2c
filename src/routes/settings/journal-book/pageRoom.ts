/**
 * How much of a page an entry takes. One that fits stays in one piece; a longer one begins where the
 * last one ends, since a browser would leave the rest of that page empty.
 */
import type { JournalBookEntry } from '#lib/data/insight/journalBook.ts';

/** In mm, of the lower one of A4 and Letter, without what surrounds the note. */
const PAGE = 225;
const LINE = 6.2;
/** As high as one can be, with its margins. */
const PHOTO = 176;
const CHARACTERS_IN_LINE = 75;

export const fitsOnPage = ({ note, photos }: Pick<JournalBookEntry, 'note' | 'photos'>) => {
  const lines = note
    .split('\n')
    .reduce((sum, line) => sum + Math.max(1, Math.ceil(line.length / CHARACTERS_IN_LINE)), 0);
  return lines * LINE + photos.length * PHOTO <= PAGE;
};
