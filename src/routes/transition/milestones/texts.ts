/**
 * Holds the wording for milestones, their eras and photos in English and Polish, and exports the
 * one set that fits LOCALE. The English object also gives the Polish one its type, so a key added
 * to one must be added to the other to compile. Entries with a changing part are functions, which
 * lets each language put the name or date where its grammar wants it.
 */
const en = {
  subtitle: 'Past milestones return as anniversaries.',
  addAMilestone: 'Add a milestone',
  addMilestone: 'Add milestone',
  manageEras: 'Manage eras',
  noneYet: 'No milestones yet.',
  createYourOwn: 'Create your own',

  yourMilestone: 'Your milestone',
  editMilestone: 'Edit milestone',
  deleteMilestone: 'Delete milestone',
  deleteQuestion: (name: string) => `Delete “${name}”?`,
  photoGoesToo: 'Its photo is removed too.',
  open: 'Open',
  namePlaceholder: 'e.g. First laser session',
  whatHappened: 'What happened (optional)',
  howItFelt: 'How it felt',
  pastOrFuture: 'Past or future.',
  celebrate: 'Celebrate it',
  celebrateHint: 'Confetti on Today, on the day and each anniversary.',
  anchor: 'Journey anchor',
  anchorHint:
    'Today and Wrapped count the time since this milestone. Turn this off to leave the starting point unset.',

  photo: 'Photo (optional)',
  useMilestoneDate: "Skip to use the milestone's date.",
  removeThisPhoto: 'Remove this photo?',
  goneOnceSaved: "It's gone once you save.",
  remove: 'Remove',

  era: 'Era:',
  toNow: (from: string) => `${from} to now`,
};

const pl: typeof en = {
  subtitle: 'Minione kamienie milowe wracają w rocznice.',
  addAMilestone: 'Dodaj kamień milowy',
  addMilestone: 'Dodaj kamień milowy',
  manageEras: 'Zarządzaj erami',
  noneYet: 'Nie ma jeszcze kamieni milowych.',
  createYourOwn: 'Własny kamień milowy',

  yourMilestone: 'Twój kamień milowy',
  editMilestone: 'Edytuj kamień milowy',
  deleteMilestone: 'Usuń kamień milowy',
  // The parameter takes its type from the English function.
  deleteQuestion: (name) => `Usunąć „${name}”?`,
  photoGoesToo: 'Zdjęcie też zniknie.',
  open: 'Otwórz',
  namePlaceholder: 'np. Pierwszy zabieg laserem',
  whatHappened: 'Co się wydarzyło (opcjonalnie)',
  howItFelt: 'Jakie to było uczucie',
  pastOrFuture: 'Może być miniona lub przyszła.',
  celebrate: 'Świętuj',
  celebrateHint: 'Konfetti na ekranie Dzisiaj: w tym dniu i w każdą rocznicę.',
  anchor: 'Początek drogi',
  anchorHint:
    'Dzisiaj i Wrapped liczą czas od tego kamienia milowego. Wyłącz, jeśli nie chcesz ustalać początku.',

  photo: 'Zdjęcie (opcjonalnie)',
  useMilestoneDate: 'Pomiń, żeby przyjąć datę kamienia milowego.',
  removeThisPhoto: 'Usunąć to zdjęcie?',
  goneOnceSaved: 'Zniknie, gdy zapiszesz zmiany.',
  remove: 'Usuń',

  era: 'Era:',
  // The date goes in as it comes, and “od” calls for the genitive, so a month name must arrive as
  // in “3 maja”, not “3 maj”.
  toNow: (from) => `od ${from} do dziś`,
};

/**
 * Anything other than 'pl' gets English. The choice is made once, when the module loads, and both
 * sets share one type, so callers needn't know which they have.
 */
export const texts = LOCALE === 'pl' ? pl : en;
