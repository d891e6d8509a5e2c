/** What the search has found outside the entries, as rows that lead there. */
import { getAreaEntry, type AreaKey } from '#lib/areas/areaCatalogue.ts';
import { matchSnippet, recordSearchWords } from '#lib/data/rules/foldText.ts';
import { formatMonthYearShort } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import { searchTexts } from './texts.ts';
import type { SearchHit } from '#lib/data/insight/textSearch.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';

export interface ElsewhereHit {
  /**
   * Area and id together, such as `letters-one`, so equal ids in two areas don't clash.
   */
  readonly key: string;
  readonly area: string;
  readonly label: string;
  readonly icon: IconName;
  readonly href: string;
  /**
   * Left out altogether when the hit has no day.
   */
  readonly date?: string;
  readonly excerpt: string;
}

/**
 * How one area's hits are shown; `href` is a function because some paths depend on the hit.
 */
interface Kind {
  readonly label: string;
  readonly icon: IconName;
  readonly href: (hit: SearchHit) => string;
}

const at = (label: string, icon: IconName, path: string): Kind => ({
  label,
  icon,
  // The same screen for each hit, whichever record it was.
  href: () => path,
});
/** The screen of an area, or one of those behind it. */
const inArea = (label: string, area: AreaKey, path = getAreaEntry(area).href): Kind =>
  at(label, getAreaEntry(area).icon, path);
/** The record's own screen; for a part of a record, that of the whole. */
const ofRecord = (label: string, area: AreaKey, idOf = ({ id }: SearchHit) => id): Kind => {
  const { icon, href } = getAreaEntry(area);
  // Encoding keeps an id with a slash or question mark within one path segment. `idOf` picks the
  // hit's own id unless told otherwise.
  return { label, icon, href: (hit) => `${href}/${encodeURIComponent(idOf(hit))}` };
};
/** Its row in a list that may be long. */
const inList = (label: string, icon: IconName, path: string): Kind => ({
  label,
  icon,
  // The id goes into the fragment, so the path stays that of the list: `/care/labs#one`.
  href: ({ id }) => `${path}#${id}`,
});
/**
 * For a part of a record, `context` carries the id of the whole: a `feltSense` hit with context
 * `tryout` leads to `/transition/tryouts/tryout`.
 */
const ownerOf = ({ context }: SearchHit) => context ?? '';

/**
 * Questions share one label but have two homes; `checklistItems` chooses between them for each
 * hit.
 */
const question = inArea(screenNames.appointmentPrepList, 'appointments');
const questionForSurgery = ofRecord(screenNames.appointmentPrepList, 'surgery', ownerOf);

const kinds: Readonly<Record<string, Kind>> = {
  letters: ofRecord(screenNames.timeCapsuleLetters, 'letters'),
  milestones: inArea(screenNames.milestones, 'milestones'),
  procedures: ofRecord(screenNames.surgeryJourney, 'surgery'),
  appointments: ofRecord(screenNames.appointments, 'appointments'),
  checklistItems: {
    ...question,
    // Must follow the spread, which brings an `href` of its own. With a context the row leads to
    // that surgery, without one to the appointments screen.
    href: (hit) => (hit.context ? questionForSurgery : question).href(hit),
  },
  sideEffects: inArea(kitMessages.yourOwnChanges, 'effects'),
  feltSense: ofRecord(searchTexts.feltSense, 'tryouts', ownerOf),
  tryouts: ofRecord(screenNames.tryouts, 'tryouts'),
  presentations: at(kitMessages.modes, 'palette', '/settings'),
  eras: at(screenNames.eras, 'era', '/settings/eras'),
  roadmapGoals: inArea(screenNames.transitionRoadmap, 'roadmap'),
  documents: ofRecord(screenNames.documents, 'documents'),
  labResults: inList(screenNames.labResults, 'flask', '/care/labs'),
  taperSessions: inArea(screenNames.dilation, 'dilation'),
  wearSessions: inArea(screenNames.wearLog, 'wear'),
  voiceBenchmarks: inArea(screenNames.voiceBenchmark, 'voice-benchmark', '/voice?tab=compare'),
  hairRemovalSessions: inArea(screenNames.hairRemoval, 'hair-removal'),
  regimenEpisodes: inList(screenNames.regimen, 'pill', '/care/regimen'),
  medicationStock: inArea(screenNames.medicationStock, 'care'),
  reminders: at(sharedMessages.reminders, 'bell', '/settings/reminders'),
  marginNotes: {
    label: searchTexts.marginNote,
    icon: 'note',
    // A note has no screen, so its context names the entry to open: `7` gives `/entry/7`.
    href: (hit) => `/entry/${ownerOf(hit)}`,
  },
};

/** The text around the words as they were typed, or around the first of them that is found. */
const excerptOf = (value: string, query: string) => {
  // The whole query comes first, so a phrase found as typed wins over its single words. For `ja
  // krak` in a text that has only `Kraków`, the word `krak` supplies the snippet.
  const found = [query, ...recordSearchWords(query)]
    .map((words) => matchSnippet(value, words))
    .find((snippet) => snippet !== undefined);
  // When nothing matches, the full value is shown uncut.
  return found ? found.before + found.match + found.after : value;
};

/**
 * Keeps the order of the hits; `flatMap` lets a hit without a screen vanish by returning an empty
 * list.
 */
export const toElsewhereHits = (hits: readonly SearchHit[], query: string): ElsewhereHit[] =>
  hits.flatMap((hit) => {
    const { area, id, epochDay, value } = hit;
    // `hasOwn` keeps an area named like an inherited member, such as `toString`, from passing as a
    // kind. An unknown area gets no row.
    const kind = Object.hasOwn(kinds, area) ? kinds[area] : undefined;
    // Only the phone has a screen for reminders.
    if (!kind || (area === 'reminders' && !isNative())) return [];
    return {
      key: `${area}-${id}`,
      area,
      label: kind.label,
      icon: kind.icon,
      href: kind.href(hit),
      ...(epochDay !== null && { date: formatMonthYearShort(epochDay) }),
      excerpt: excerptOf(value, query),
    };
  });
