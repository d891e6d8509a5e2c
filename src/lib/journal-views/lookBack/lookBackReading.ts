/** What the journal holds of the days on which the app looks back today. */
import type { JournalEntry } from '#lib/data/entries/journalEntry.ts';
import type { Journal } from '#lib/data/journal.ts';
import { isAreaHidden } from '#lib/data/rules/areaVisibility.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Letter } from '#lib/data/transition/letters.ts';
import { LETTERS_READ_LIMIT, lettersOnDay, type LetterMoment } from '../letters/letterReading.ts';
import {
  isLookBackDayKept,
  listLookBackDays,
  readResurfacingRules,
  type LookBackDay,
} from './resurfacing.ts';

export interface KeptDay extends LookBackDay {
  readonly isGood: boolean;
  readonly letters: readonly LetterMoment<Letter>[];
}

export interface LookBackRow extends KeptDay {
  readonly entries: readonly JournalEntry[];
}

/** The days worth seeing again, the oldest first. */
export const readKeptDays = async (journal: Journal, today: EpochDay): Promise<KeptDay[]> => {
  const [written, rules, bounds, states] = await Promise.all([
    journal.letters.getLetters(LETTERS_READ_LIMIT),
    readResurfacingRules(journal),
    journal.eras.getJournalBounds(),
    journal.areaStates.getAreaStates(),
  ]);
  // A letter that was opened on an allowed day may be of a time that the person has muted.
  const letters = rules.allowedDays(isAreaHidden('letters', states) ? [] : written);
  const firstDay = Math.min(
    bounds?.firstEpochDay ?? today,
    ...letters.map(({ epochDay }) => epochDay),
  );
  const days = await Promise.all(
    rules.allowedDays(listLookBackDays(today, firstDay)).map(async (day) => ({
      ...day,
      isGood: await journal.stats.isGoodDay(day.epochDay),
      letters: lettersOnDay(letters, day.epochDay, today),
    })),
  );
  return days.filter((day) => isLookBackDayKept(day.isGood, day.letters));
};

/** A letter brings itself back, and nothing else of a day that wasn't good. */
export const readLookBackRows = async (
  journal: Journal,
  today: EpochDay,
): Promise<LookBackRow[]> => {
  const days = await readKeptDays(journal, today);
  return Promise.all(
    days.map(async (day) => ({
      ...day,
      entries: day.isGood ? await journal.entries.entriesForDay(day.epochDay) : [],
    })),
  );
};
