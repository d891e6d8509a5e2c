/** Which words tell of a good or a bad moment, and when an entry holds nothing at all. */

export const GOOD_DAY_TAG_KEYS = ['g-euphoria', 'g-soc-eu', 'g-body-eu'] as const;

export const BAD_MOMENT_TAG_KEYS = [
  'g-soc-dys',
  'g-body-dys',
  'g-transphobia',
  'g-misgendered',
  'dt-physical',
  'dt-biochemical',
  'dt-social',
  'dt-societal',
  'dt-sexual',
  'dt-presentational',
  'dt-existential',
] as const;

export const BAD_MOMENT_MOOD_MAX = 1;
export const GOOD_DAY_MOOD_AVERAGE = 3;

export interface EntryContentSummary {
  readonly mood: number | null;
  readonly note: string;
  readonly dimCount: number;
  readonly tagCount: number;
  readonly photoCount: number;
  readonly recordingCount: number;
  readonly videoCount: number;
  readonly bodyRegionCount: number;
}

/** A star alone is nothing to keep. */
export const isEmptyEntry = ({ mood, note, ...counts }: EntryContentSummary): boolean =>
  mood === null && note.trim() === '' && Object.values(counts).every((count) => count === 0);
