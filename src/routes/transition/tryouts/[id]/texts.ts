import type { TryoutKind } from '#lib/data/transition/tryouts.ts';

const en = {
  editTryout: 'Edit tryout',
  what: 'What',
  when: 'When',
  kind: 'Kind',
  addLabelToSave: 'Add a label to save this tryout.',
  placeholders: {
    name: 'e.g. Robin',
    pronouns: 'e.g. she/her, they/them',
    style: 'e.g. shorter hair',
    makeup: 'e.g. mascara',
  } satisfies Record<TryoutKind, string>,
  sayMore: 'Say more (optional)',
  ended: 'Ended',
  endHint: 'Leave blank if there is no end date.',
  savedButNotOpen: 'Your tryout is saved, but its details could not open.',
  openSaved: 'Open saved tryout',

  howFelt: "How it's felt",
  addNote: 'Add a note (optional)',
  saveFeeling: 'Save feeling',
  nothingLogged: 'Nothing logged yet.',
  deleteFeeling: 'Delete this feeling',
  deleteFeelingQuestion: 'Delete this feeling and its note?',

  comparePreceding: 'Compare with the preceding period',
  throughToday: 'This tryout through today, against the same number of days before it.',
  noEarlierEntries: 'No earlier journal entries to compare with.',
  noPrecedingEntries: 'No journal entries in the preceding period.',

  entriesInRange: 'Entries in this range',
  noEntries: 'No entries logged in this range yet.',

  adoptQuestion: (name: string) => `End this tryout and add "${name}" as a milestone?`,
  triedFor: (days: string) => `Tried for ${days}`,
  mostFrequent: (felt: string) => `Most frequent feeling: ${felt}`,
  useAsName: (name: string) => `Use "${name}" as your name in the app`,
  adoptOnly: 'Adopt without milestone',
};

const pl: typeof en = {
  editTryout: 'Edytuj próbę',
  what: 'Co',
  when: 'Kiedy',
  kind: 'Rodzaj',
  addLabelToSave: 'Żeby zapisać próbę, nadaj jej nazwę.',
  placeholders: {
    name: 'np. Sasza',
    pronouns: 'np. ona/jej, oni/ich',
    style: 'np. krótsze włosy',
    makeup: 'np. tusz do rzęs',
  },
  sayMore: 'Napisz coś więcej (opcjonalnie)',
  ended: 'Koniec',
  endHint: 'Zostaw puste, jeśli nie ma daty końcowej.',
  savedButNotOpen: 'Próba jest zapisana, ale nie udało się otworzyć jej szczegółów.',
  openSaved: 'Otwórz zapisaną próbę',

  howFelt: 'Jak się z tym czujesz',
  addNote: 'Dodaj notatkę (opcjonalnie)',
  saveFeeling: 'Zapisz odczucie',
  nothingLogged: 'Jeszcze nic nie zapisano.',
  deleteFeeling: 'Usuń to odczucie',
  deleteFeelingQuestion: 'Usunąć to odczucie razem z notatką?',

  comparePreceding: 'Porównaj z poprzednim okresem',
  throughToday: 'Ta próba do dzisiaj i tyle samo dni przed nią.',
  noEarlierEntries: 'W dzienniku nie ma wcześniejszych wpisów, z którymi można porównać.',
  noPrecedingEntries: 'W dzienniku nie ma wpisów z poprzedniego okresu.',

  entriesInRange: 'Wpisy z tego okresu',
  noEntries: 'Nie ma jeszcze wpisów z tego okresu.',

  adoptQuestion: (name) => `Zakończyć tę próbę i dodać „${name}” jako kamień milowy?`,
  triedFor: (days) => `Czas trwania próby: ${days}`,
  mostFrequent: (felt) => `Najczęstsze odczucie: ${felt}`,
  useAsName: (name) => `Używaj w aplikacji imienia „${name}”`,
  adoptOnly: 'Przyjmij bez kamienia milowego',
};

export const texts = LOCALE === 'pl' ? pl : en;
