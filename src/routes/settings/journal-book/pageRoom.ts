/**
 * How much of a page an entry takes. An entry that fits on a page stays in one piece. A longer one
 * begins where the last one ends: kept in one piece, it would begin on a new page and leave the rest of
 * the last one empty (seen in Chromium 150).
 */
import type { JournalBookEntry } from '#lib/data/insight/journalBook.ts';

/** The height of a Letter page in mm, which is lower than A4, without margins and the lines around a note. */
const PAGE = 225;
const LINE = 6.2;
/** The greatest height of a photo, with its margins. */
const PHOTO = 176;
const CHARACTERS_IN_LINE = 75;

export const fitsOnPage = ({ note, photos }: Pick<JournalBookEntry, 'note' | 'photos'>) => {
  const lines = note
    .split('\n')
    .reduce((sum, line) => sum + Math.max(1, Math.ceil(line.length / CHARACTERS_IN_LINE)), 0);
  return lines * LINE + photos.length * PHOTO <= PAGE;
};
