import type { JournalEntry } from '#lib/data/entries/journalEntry.ts';

type MoodEntry = Pick<JournalEntry, 'mood' | 'timestamp'>;

export interface LoggedMood {
  readonly mood: number;
  readonly timestamp: number;
}

/** Of entries from the same moment the first one counts. */
export const latestMoodOfDay = (entries: readonly MoodEntry[]): LoggedMood | undefined =>
  entries.reduce<LoggedMood | undefined>(
    (latest, { mood, timestamp }) =>
      mood === null || (latest && latest.timestamp >= timestamp) ? latest : { mood, timestamp },
    undefined,
  );
