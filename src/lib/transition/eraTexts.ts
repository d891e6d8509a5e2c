/** The sheet of an era, in words. */
const en = {
  newEra: 'New era',
  editEra: 'Edit era',
  saveEra: 'Save era',
  deleteEra: 'Delete era',
  // The name goes in as it is, between the quotation marks of the language, so the caller passes
  // it without any.
  deleteQuestion: (name: string) => `Delete "${name}"?`,
  entriesStay: 'Its entries stay.',
  namePlaceholder: 'e.g. First year, After I moved',

  starts: 'Starts',
  ends: 'Ends',
  aDate: 'A date',
  noStart: 'No start',
  stillRunning: 'Still running',

  resurfacing: 'Resurfacing',
  resurfacingHint: 'Allow On this day, Wrapped and photo suggestions to show this era.',

  // Both ends arrive as finished text. No date is formatted here, so the caller writes them in the
  // same language as the sentence.
  covers: (start: string, end: string) => `Covers entries from ${start} to ${end}.`,
  // Here and in the two messages below, `other` is the name of the era that stands in the way, not
  // of the one being edited.
  openStart: (other: string) =>
    `"${other}" already has no start date. Only one era can reach back before the journal.`,
  openEnd: (other: string) => `"${other}" already has no end date. Only one era can stay open.`,
  overlap: (other: string) =>
    `These dates overlap with "${other}". A day can belong to only one era.`,
};

/**
 * `typeof en` demands the same keys and gives the arrow functions their parameter types, so a text
 * added to one language only fails the type check.
 */
const pl: typeof en = {
  newEra: 'Nowa era',
  editEra: 'Edytuj erę',
  saveEra: 'Zapisz erę',
  deleteEra: 'Usuń erę',
  // Polish opens a quotation low and closes it high, unlike the straight quotes of the English
  // text.
  deleteQuestion: (name) => `Usunąć „${name}”?`,
  entriesStay: 'Jej wpisy zostaną.',
  namePlaceholder: 'np. Pierwszy rok, Po przeprowadzce',

  starts: 'Początek',
  ends: 'Koniec',
  aDate: 'Data',
  noStart: 'Bez początku',
  stillRunning: 'Wciąż trwa',

  resurfacing: 'Przypominanie tej ery',
  resurfacingHint: 'Wspomnienia, Wrapped i propozycje zdjęć mogą pokazywać tę erę.',

  // The dates follow "od" and "do", so they have to be in a form that reads well after both.
  covers: (start, end) => `Obejmuje wpisy od ${start} do ${end}.`,
  // "Era" stands before the name so that the name itself needs no Polish case ending; "z erą" does
  // the same in `overlap`.
  openStart: (other) =>
    `Era „${other}” także nie ma daty początkowej. Tylko jedna era może sięgać przed początek dziennika.`,
  openEnd: (other) =>
    `Era „${other}” także nie ma daty końcowej. Tylko jedna era może pozostać otwarta.`,
  overlap: (other) =>
    `Te daty pokrywają się z erą „${other}”. Dzień może należeć tylko do jednej ery.`,
};

/**
 * Any locale other than 'pl' gets English. The choice is made once, when the module loads.
 */
export const eraTexts = LOCALE === 'pl' ? pl : en;
