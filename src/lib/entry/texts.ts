/** What the editor of an entry says. */
const en = {
  entry: 'Entry',
  newEntry: 'New entry',
  starEntry: 'Star entry',
  unstarEntry: 'Unstar entry',
  deleteEntry: 'Delete entry',
  saveEntry: 'Save entry',
  pickMood: 'Pick a mood',
  pickMoodFirst: 'Pick a mood first.',
  couldNotSave: 'Couldn’t save this entry.',
  goToToday: 'Go to Today',
  goToDay: 'Go',
  savedButStuck: 'Your entry is saved, but the next screen couldn’t open.',
  notePlaceholder: 'What happened? How did it feel?',

  /** These stand in the note itself. */
  howDidItGo: 'How did it go?',
  yourQuestions: 'Your questions:',
  sinceLastAppointment: 'Since your last appointment:',

  howWasYesterday: 'How was yesterday?',
  howWasThatDay: 'How was that day?',
  whatMarkedIt: 'What marked it?',
  andYourBody: 'And your body?',
  anythingElse: 'Anything else?',
  // Both numbers are inserted as given, so `at` has to count from 1: stepOf(2, 5) reads "Step 2 of
  // 5", while a zero-based index would begin with "Step 0 of 5".
  stepOf: (at: number, count: number) => `Step ${at} of ${count}`,

  gender: 'Gender',
  change: 'change',
  manage: 'manage',
  moodIsEnough: 'A mood is enough to save an entry.',
  scaleUnticked: 'This scale is unticked. Its saved value stays.',

  deleteThisEntry: 'Delete this entry?',
  deleteConsequences:
    'The entry and its photos, voice and video go to the trash. Restore them in Settings within 30 days. Delete forever removes them now, and that cannot be undone.',
  deleteForever: 'Delete forever',
  couldNotDelete: 'Couldn’t delete this entry.',
  movedToTrash: 'Moved to trash',
  restore: 'Restore',
  restored: 'Entry restored',
  alreadyRemoved: 'This entry was already removed.',
  couldNotRestore: 'Couldn’t restore this entry.',
};

/**
 * `typeof en` makes a missing or misspelt key a compile error here, so a text added above needs
 * its Polish counterpart at once. The type only sees strings and functions, not what they say: the
 * 30 days in `deleteConsequences` are written out in both languages and have to be changed in
 * both.
 */
const pl: typeof en = {
  entry: 'Wpis',
  newEntry: 'Nowy wpis',
  starEntry: 'Dodaj wpis do ulubionych',
  unstarEntry: 'Usuń wpis z ulubionych',
  deleteEntry: 'Usuń wpis',
  saveEntry: 'Zapisz wpis',
  pickMood: 'Wybierz nastrój',
  pickMoodFirst: 'Najpierw wybierz nastrój.',
  couldNotSave: 'Nie udało się zapisać tego wpisu.',
  goToToday: 'Przejdź do ekranu Dzisiaj',
  goToDay: 'Dalej',
  savedButStuck: 'Wpis jest zapisany, ale nie udało się otworzyć następnego ekranu.',
  notePlaceholder: 'Co się wydarzyło? Jak się czujesz?',

  howDidItGo: 'Jak poszło?',
  yourQuestions: 'Twoje pytania:',
  sinceLastAppointment: 'Od ostatniej wizyty:',

  howWasYesterday: 'Jak było wczoraj?',
  howWasThatDay: 'Jak było tego dnia?',
  whatMarkedIt: 'Co miało na to wpływ?',
  andYourBody: 'A twoje ciało?',
  anythingElse: 'Coś jeszcze?',
  // The parameters take their types from the English function. They are matched by position, not
  // by name, so the current step comes first here too: stepOf(2, 5) gives "Krok 2 z 5".
  stepOf: (at, count) => `Krok ${at} z ${count}`,

  gender: 'Gender',
  change: 'zmień',
  manage: 'zarządzaj',
  moodIsEnough: 'Do zapisania wpisu wystarczy zaznaczenie nastroju.',
  scaleUnticked: 'Ta skala jest odznaczona. Zapisana wartość zostaje.',

  deleteThisEntry: 'Usunąć ten wpis?',
  deleteConsequences:
    'Wpis ze zdjęciami, nagraniami i wideo trafi do kosza. Przywrócisz go w Ustawieniach w ciągu 30 dni. Usunięcie na zawsze kasuje je od razu i nie da się tego cofnąć.',
  deleteForever: 'Usuń na zawsze',
  couldNotDelete: 'Nie udało się usunąć tego wpisu.',
  movedToTrash: 'Przeniesiono do kosza',
  restore: 'Przywróć',
  restored: 'Przywrócono wpis',
  alreadyRemoved: 'Ten wpis został już usunięty.',
  couldNotRestore: 'Nie udało się przywrócić tego wpisu.',
};

/**
 * Chosen once, when the module is loaded; a later change of language wouldn't reach texts already
 * imported. Any locale other than 'pl' gets English. LOCALE isn't imported, so it has to be
 * provided from outside before this line runs.
 */
export const entryTexts = LOCALE === 'pl' ? pl : en;
