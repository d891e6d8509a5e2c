/** What the kinds of pictures are called, beside a picture and as a filter. */
import { screenNames } from '../../texts/screenNames.ts';
import type { LibrarySource } from '#lib/data/photos/photoLibrary.ts';

/**
 * `satisfies` makes the compiler ask for a name for each library source. The filters have no such
 * outside list: their keys here define `PhotoChip`.
 */
const en = {
  sources: {
    entry: 'Entry',
    milestone: 'Milestone',
    hairRemoval: screenNames.hairRemoval,
    tryout: 'Tryout',
    procedure: 'Surgery',
    video: 'Video note',
    progress: 'Progress photo',
  } satisfies Record<LibrarySource, string>,
  filters: {
    everything: 'Everything',
    body: 'Body',
    progress: 'Progress',
    hair: 'Hair',
    tryouts: 'Tryouts',
    surgery: 'Surgery',
    video: 'Video',
    starred: 'Starred',
  },
};

/**
 * The name for hair removal comes from the shared screen names in both tables, so it can't drift
 * from the name of that screen.
 */
const pl: typeof en = {
  sources: {
    entry: 'Wpis',
    milestone: 'Kamień milowy',
    hairRemoval: screenNames.hairRemoval,
    tryout: 'Próba genderowa',
    procedure: 'Operacja',
    video: 'Notatka wideo',
    progress: 'Zdjęcie postępów',
  },
  filters: {
    everything: 'Wszystko',
    body: 'Ciało',
    progress: 'Postępy',
    hair: 'Włosy',
    tryouts: 'Próby genderowe',
    surgery: 'Operacja',
    video: 'Wideo',
    starred: 'Ulubione',
  },
};

const names = LOCALE === 'pl' ? pl : en;

/**
 * A filter is added in the English table first; the Polish one then fails the type check until it
 * has the name, too.
 */
export type PhotoChip = keyof typeof en.filters;

export const mediaSourceName = (kind: LibrarySource) => names.sources[kind];
export const mediaFilterName = (filter: PhotoChip) => names.filters[filter];
