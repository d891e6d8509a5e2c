/** Says in a line what the book covers, and how much that is. */
import {
  JOURNAL_BOOK_INCLUSION_KEYS,
  journalBookCounts,
  type JournalBook,
  type JournalBookInclusion,
} from '#lib/data/insight/journalBook.ts';
import type { DayRange } from '#lib/data/rules/epochDay.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { countEntries } from '#lib/messages/entryCount.ts';
import { texts } from './texts.ts';

export const describeRange = ({ start, end }: DayRange): string =>
  kitMessages.fromTo(formatDayFull(start), formatDayFull(end));

/**
 * The range always comes first and ends with a full stop, so the parts read as a second sentence.
 */
export const describeScope = (range: DayRange, parts: JournalBookInclusion): string =>
  `${describeRange(range)}. ${describeParts(parts)}`;

const describeParts = (parts: JournalBookInclusion) => {
  // Filtering the fixed list of keys keeps the parts in that order, whatever order they were
  // switched on in.
  const chosen = JOURNAL_BOOK_INCLUSION_KEYS.filter((key) => parts[key]);
  if (chosen.length === 0) return texts.noParts;
  if (chosen.length === JOURNAL_BOOK_INCLUSION_KEYS.length) return texts.allParts;
  return texts.someParts(chosen.map((key) => texts.parts[key]).join(', '));
};

/** Empty where there is nothing to count. */
export const describeCounts = (book: JournalBook): string => {
  const { entries, photos, milestones } = journalBookCounts(book);
  // A count of 0 leaves `false` here, which the filter below drops: 60 entries, 3 photos and no
  // milestones become '60 entries, 3 photos'.
  const counted = [
    entries > 0 && countEntries(entries),
    photos > 0 && kitMessages.countPhotos(photos),
    milestones > 0 && texts.countMilestones(milestones),
  ];
  return counted.filter(Boolean).join(', ');
};

/**
 * Looks at more than `describeCounts` does: a book with just an opening or a side effect can be
 * printed, though its line of counts is empty.
 */
export const hasNothingToPrint = ({ opening, entries, milestones, sideEffects }: JournalBook) =>
  !opening && entries.length + milestones.length + sideEffects.length === 0;
