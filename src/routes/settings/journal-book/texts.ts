/*
 * Gives the journal book screen its wording in English or Polish. Names that other screens use as
 * well come from their own message modules through one shared object, which both languages spread
 * into their parts. The Polish object is typed by the English one, so a text missing there fails
 * the type check.
 */
import { chartMessages } from '#lib/charts/texts.ts';
import type { JournalBookPart } from '#lib/data/insight/journalBook.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { plural } from '#lib/messages/plural.ts';

/**
 * Spread before the parts that have a text of their own here, so a name given below it would win
 * over the shared one.
 */
const shared = {
  entries: chartMessages.entries,
  photos: screenNames.photos,
  milestones: screenNames.milestones,
  tags: kitMessages.tags,
  sideEffects: kitMessages.yourOwnChanges,
};

/**
 * The parts are checked against JournalBookPart: one added to that type and not named here fails
 * the type check.
 */
const en = {
  noBackup: "A printout can't restore your journal. Use a backup for that.",
  whatGoesIn: 'What goes in',
  parts: {
    ...shared,
    openingPage: 'Opening page',
    dysphoriaEuphoriaTags: 'Dysphoria/euphoria tags',
  } satisfies Record<JournalBookPart, string>,
  countMilestones: (count: number) =>
    `${count} ${plural(count, { one: 'milestone', other: 'milestones' })}`,
  previewPages: 'Preview pages',
  someParts: (parts: string) => `Includes: ${parts}`,
  allParts: 'Includes all parts',
  noParts: 'No parts included',
  journalBook: 'Journal book',
  nothingToPrint: 'Nothing to print for this range.',
  photoNotReady:
    'This photo was not loaded yet. To have it here, print with the button in the app.',
};
const pl: typeof en = {
  noBackup: 'Z wydruku nie przywrócisz dziennika. Do tego służy kopia zapasowa.',
  whatGoesIn: 'Co wchodzi do wydruku',
  parts: {
    ...shared,
    openingPage: 'Otwarcie',
    dysphoriaEuphoriaTags: 'Tagi dysforii i euforii',
  },
  // Polish counts take three forms: 1 kamień milowy, 3 kamienie milowe, 5 kamieni milowych.
  countMilestones: (count) =>
    `${count} ${plural(count, { one: 'kamień milowy', few: 'kamienie milowe', other: 'kamieni milowych' })}`,
  previewPages: 'Podgląd stron',
  someParts: (parts) => `Zawiera: ${parts}`,
  allParts: 'Zawiera wszystkie części',
  noParts: 'Nie zawiera żadnej części',
  journalBook: 'Dziennik do druku',
  nothingToPrint: 'W tym okresie nie ma nic do wydruku.',
  photoNotReady:
    'To zdjęcie jeszcze się nie wczytało. Będzie tutaj, jeśli użyjesz przycisku drukowania w aplikacji.',
};

/**
 * LOCALE is a global, not an import. Whatever isn't 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
