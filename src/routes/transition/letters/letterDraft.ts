/** A letter as it is written, before it is sealed. */
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  nextAnniversaryEpochDay,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { isLetterSealed } from '#lib/journal-views/letters/letterReading.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { texts } from './texts.ts';
import type { Letter } from '#lib/data/transition/letters.ts';

export interface LetterDraft {
  text: string;
  /** "YYYY-MM-DD", or empty. */
  unlockDate: string;
}

export const newLetterDraft = (): LetterDraft => ({
  text: '',
  unlockDate: isoDateOfEpochDay(todayEpochDay()),
});

/** For a milestone in the past, its next anniversary: else the letter would open at once. */
export const nextDayOfMilestone = (day: EpochDay, today: EpochDay): EpochDay =>
  day > today ? day : nextAnniversaryEpochDay(day, today + 1);

/** Empty once the letter can be sealed. */
export const checkLetterDraft = ({ text, unlockDate }: LetterDraft): string => {
  if (!text.trim()) return texts.textNeeded;
  return epochDayFromIsoDate(unlockDate) === undefined ? texts.dateNeeded : '';
};

export const letterFromDraft = ({ text, unlockDate }: LetterDraft): Omit<Letter, 'id'> => ({
  epochDay: todayEpochDay(),
  text: text.trim(),
  unlockEpochDay: epochDayFromIsoDate(unlockDate)!,
});

export const describeSealing = (draft: LetterDraft): string => {
  const letter = letterFromDraft(draft);
  if (letter.unlockEpochDay === letter.epochDay) return sharedMessages.saved;
  return isLetterSealed(letter, letter.epochDay) ? texts.letterSealed : texts.savedAndReady;
};
