/** The filters, as the journal asks for them and as the person sees them in force. */
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { moodLabel } from '#lib/messages/moodLabel.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { texts } from './texts.ts';
import type { EntrySearchFilters } from '#lib/data/entries/entrySearch.ts';
import type { SearchFilters } from '#lib/entry/search/searchState.ts';

/**
 * The two dates are taken out of the rest, so the result carries them only as day numbers. A date
 * that gives no day becomes null, while day 0 stays a day, which a plain truth test would lose.
 */
export const toEntryFilters = ({
  startDate,
  endDate,
  ...filters
}: SearchFilters): EntrySearchFilters => ({
  ...filters,
  startEpochDay: epochDayFromIsoDate(startDate) ?? null,
  endEpochDay: epochDayFromIsoDate(endDate) ?? null,
});

/**
 * Lists need their own test because an empty one is still truthy. A tag that the vocabulary no
 * longer knows counts here, although it gets no chip.
 */
export const hasActiveFilters = (filters: SearchFilters): boolean =>
  Object.values(filters).some((value) => (Array.isArray(value) ? value.length > 0 : value));

export interface FilterChip {
  readonly key: string;
  readonly label: string;
  /** What changes when the person takes it away. */
  readonly without: Partial<SearchFilters>;
}

/** A value that the vocabulary no longer knows has no name to show, yet still filters. */
export const activeFilterChips = (filters: SearchFilters): FilterChip[] => {
  const { startDate, endDate, scale } = filters;
  const chipsOf = <Value extends string | number>(
    name: 'tagIds' | 'moods' | 'presentationIds' | 'bodyRegions',
    labelOf: (value: Value) => string | undefined,
  ) => {
    // The cast ties the values to the type that labelOf takes, so each call below has to name the
    // type its filter really holds.
    const values = filters[name] as readonly Value[];
    return values.flatMap((value): FilterChip[] => {
      const label = labelOf(value);
      // Holds what is left of the same filter: with moods 2 and 4 in force, the chip for 2 carries
      // a list with only 4. The filters passed in stay as they are, and values without a chip
      // remain in the list.
      const without = { [name]: values.filter((other) => other !== value) };
      return label === undefined ? [] : [{ key: `${name}-${value}`, label, without }];
    });
  };
  const dateChip = (name: 'startDate' | 'endDate', date: string, text: (day: string) => string) => {
    const day = epochDayFromIsoDate(date);
    // Compared with undefined because day 0 is a real day. A date that can't be read gets no chip.
    return day === undefined
      ? []
      : [{ key: name, label: text(formatDayShort(day)), without: { [name]: '' } }];
  };
  // The name serves as the filter, as the chip's key and as the key of its text, so the three have
  // to stay the same.
  const flagChip = (name: 'hasNote' | 'hasPhoto' | 'starred') =>
    filters[name] ? [{ key: name, label: texts[name], without: { [name]: false } }] : [];
  // Stays empty without a scale or when its key is no longer known, and either way the chip is
  // left out below.
  const scaleName = scale && displayVocabulary.metricDimension(scale.key)?.name;

  // The chips come in this fixed order, whatever order the filters were set in.
  return [
    ...chipsOf('tagIds', (id: string) => displayVocabulary.tag(id)?.label),
    ...chipsOf('moods', (mood: number) => texts.mood(moodLabel(mood))),
    ...dateChip('startDate', startDate, texts.from),
    ...dateChip('endDate', endDate, texts.to),
    ...flagChip('hasNote'),
    ...flagChip('hasPhoto'),
    ...flagChip('starred'),
    ...chipsOf('presentationIds', (id: string) => {
      // An unknown presentation gives undefined here, which chipsOf takes as a sign to leave the
      // chip out.
      const mode = displayVocabulary.presentation(id);
      return mode && texts.mode(mode.name);
    }),
    ...chipsOf('bodyRegions', (id: string) => {
      const region = displayVocabulary.bodyRegions.find((known) => known.id === id);
      return region && texts.bodyRegion(region.name);
    }),
    ...(scale && scaleName
      ? [
          {
            key: 'scale',
            label: texts.scale(scaleName, scale.min, scale.max),
            without: { scale: null },
          },
        ]
      : []),
  ];
};
