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

/**
 * Photos that were added to a day make an entry that stands at noon, since nobody has said a time. An entry
 * that the person writes hardly ever stands at a whole minute; noon does, in every time zone.
 */
export const hasOwnTime = ({
  mood,
  note,
  timestamp,
}: Pick<EntryContentSummary, 'mood' | 'note'> & { readonly timestamp: number }) =>
  mood !== null || note !== '' || timestamp % 60_000 !== 0;

/** A star alone is nothing to keep. */
export const isEmptyEntry = ({ mood, note, ...counts }: EntryContentSummary): boolean =>
  mood === null && note.trim() === '' && Object.values(counts).every((count) => count === 0);
