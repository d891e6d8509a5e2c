/** What stands around the steps: the words about the Polish pack, and the names of categories. */
import { ROADMAP_CATEGORY_TRACKS } from '#lib/data/transition/roadmapCatalogue.ts';
import type { RoadmapCategory } from '#lib/data/transition/roadmap.ts';

/**
 * The keys under `packs` also make up `DescribedPack`, so a country added here can at once be
 * asked for by the four functions below. `categories` has to name each of the app's own tracks and
 * nothing else, or the type check fails.
 */
const en = {
  packs: {
    pl: {
      title: 'Poland',
      intro:
        'No statute in Poland says how a sex marker is changed. The procedure rests on a resolution of the Supreme Court of 4 March 2025: you apply to a district court, and no longer sue your parents. A further question is before the Supreme Court, so the outcome is still open.',
      markerNote: 'The register knows two values, female and male. No procedure creates a third.',
      sourceNote:
        'Sources: a community website on transition, announcements of the Supreme Court, the human-rights ombudsman’s guide and the government portal gov.pl.',
    },
  },
  categories: {
    social: 'Social',
    presentational: 'Presentation',
    medical: 'Medical',
  } satisfies Record<(typeof ROADMAP_CATEGORY_TRACKS)[number], string>,
};

/**
 * Has to follow `en` key by key. What the intro says of the law stands in both languages, so a
 * change in the one belongs in the other too.
 */
const pl: typeof en = {
  packs: {
    pl: {
      title: 'Polska',
      intro:
        'W Polsce żadna ustawa nie mówi, jak zmienić oznaczenie płci. Procedura opiera się na uchwale Sądu Najwyższego z 4 marca 2025: składasz wniosek do sądu rejonowego i nie pozywasz już rodziców. Przed Sądem Najwyższym jest kolejne pytanie, więc wynik nadal jest otwarty.',
      markerNote:
        'Rejestr zna dwa oznaczenia: kobieta i mężczyzna. Żadna procedura nie tworzy trzeciego.',
      sourceNote:
        'Źródła: społecznościowa strona o tranzycji, komunikaty Sądu Najwyższego, poradnik Rzecznika Praw Obywatelskich i portal gov.pl.',
    },
  },
  categories: {
    social: 'Życie społeczne',
    presentational: 'Prezentacja',
    medical: 'Sprawy medyczne',
  },
};

/**
 * English unless the locale is 'pl', settled once at load.
 */
const texts = LOCALE === 'pl' ? pl : en;

/** Only a country's pack is introduced. */
type DescribedPack = keyof typeof texts.packs;

/**
 * The four lookups for a pack need no fallback, as their key type is drawn from the texts
 * themselves.
 */
export const roadmapPackTitle = (key: DescribedPack): string => texts.packs[key].title;
export const roadmapPackIntro = (key: DescribedPack): string => texts.packs[key].intro;
export const roadmapPackMarkerNote = (key: DescribedPack): string => texts.packs[key].markerNote;
export const roadmapPackSourceNote = (key: DescribedPack): string => texts.packs[key].sourceNote;

/** The app names its own categories until the person does. */
export const roadmapCategoryTitle = ({ id, name }: RoadmapCategory): string => {
  // Searching the list gives back a value of the track type, so the lookup below needs no cast.
  // For a category that the person made it is undefined.
  const track = ROADMAP_CATEGORY_TRACKS.find((candidate) => candidate === id);
  // `||` and not `??`, because a category without a name of its own holds an empty string, not
  // null. "social" named "Family" gives "Family", "medical" without a name gives "Medical", and an
  // unknown id without one gives an empty title, which the caller has to be ready for.
  return name || (track ? texts.categories[track] : '');
};
