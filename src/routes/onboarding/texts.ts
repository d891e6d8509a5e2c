/**
 * These are the setup's texts in English and Polish, of which one set is chosen when the module
 * loads. The keys under questions are the names of the steps, because wording.ts looks a question
 * up by the current step. The keys under lines leave out welcome, lock and done, which wording.ts
 * deals with before it looks there. Renaming a step therefore means renaming its keys in both
 * languages. Texts that contain a name or a number are functions, so that each language can place
 * it where its grammar wants it.
 */
const en = {
  // The numbers are shown as given: progress(2, 9) reads "Step 2 of 9", so a caller that counts
  // from 0 has to add 1 first.
  progress: (step: number, total: number) => `Step ${step} of ${total}`,

  questions: {
    welcome: 'Welcome!',
    restore: 'Where is your backup?',
    name: 'What should the app call you?',
    flag: 'Which flag?',
    scales: 'Which gender scales do you want to use?',
    features: 'Which parts of the app do you want to use?',
    lock: 'When should your journal lock?',
    permissions: 'Allow access now?',
    disguise: 'Disguise the app as Notes?',
    done: 'You’re all set',
  },
  // Used only for a name that isn't blank: wording.ts trims it first, and a name of nothing but
  // spaces gets the plain question for done.
  doneNamed: (name: string) => `You’re all set, ${name}`,
  backupReady: 'Your backup is ready',
  lockOff: 'Lock off',

  lines: {
    restore: 'A journal only comes back from a backup file you exported.',
    name: "The app greets you with it. It's also saved in your backups.",
    flag: 'Sets the app colours.',
    scales: 'They appear when you write an entry.',
    features: 'The everyday ones are already on. You can turn the rest on later in Settings.',
    permissions: "You don't need any of these to write. You can allow them later in Settings.",
    disguise: 'Useful if someone unwanted might see your screen.',
  },
  lockOffLine: 'Your journal opens without a lock. You can change that later in Settings.',
  backupReadyLine: 'Your journal goes in when you tap below.',
  backupsBeginAnew: 'Backups run by themselves here only once you turn them on in Settings.',

  /** As a dictionary would: the word in syllables, its sound, its kind and its meaning. */
  syllables: 'ta·ve·lind',
  sound: '/ˈtɑːvəlɪnd/',
  wordClass: 'noun',
  meaning: 'a journal that keeps things to itself',

  // The name comes from the caller, and this sentence says openly that the app is about gender. A
  // place that may be seen under the disguise needs disguisedPitch instead.
  pitch: (appName: string) =>
    `${appName} helps you understand your gender by giving time and context to your feelings.`,
  /** Says nothing of what the app is for. */
  disguisedPitch: (appName: string) => `${appName} gives your feelings time and context.`,
  erased: 'Everything on this device was deleted.',
  bringJournal:
    'Have you written in the browser? That journal is still there. Make a backup in the browser, then bring it here.',
  language: 'Language',
  yourName: 'Your name',

  setUp: 'Set up the app',
  haveBackup: 'I already have a backup',
  checkBackup: 'Check this backup',
  setUpAsNew: 'Set up as new instead',
  startAgain: 'Start again',
  straightToApp: 'Straight to the app',
  goToToday: 'Go to Today',
  putBack: 'Put my journal back',
  puttingBack: 'Putting your journal back…',

  chooseFirst: 'Pick how your journal opens to continue.',
  couldNotSave: 'Could not save setup. Try again.',
};
/**
 * Typed by the English set, so a missing key or a function with other parameters fails the type
 * check. The English texts are therefore the place to add a key first, and the parameters below
 * take their types from there.
 */
const pl: typeof en = {
  progress: (step, total) => `Krok ${step} z ${total}`,

  questions: {
    welcome: 'Witaj!',
    restore: 'Gdzie jest twoja kopia zapasowa?',
    name: 'Jak aplikacja ma się do ciebie zwracać?',
    flag: 'Która flaga?',
    scales: 'Których skal genderowych chcesz używać?',
    features: 'Z których części aplikacji chcesz korzystać?',
    lock: 'Kiedy dziennik ma się zablokować?',
    permissions: 'Zezwolić na dostęp już teraz?',
    disguise: 'Włączyć kamuflaż „Notatki”?',
    done: 'Wszystko gotowe',
  },
  // The name is inserted exactly as it was given, after the comma, without a Polish case ending.
  doneNamed: (name) => `Wszystko gotowe, ${name}`,
  backupReady: 'Kopia zapasowa jest gotowa',
  lockOff: 'Blokada wyłączona',

  lines: {
    restore: 'Dziennik może wrócić tylko z wyeksportowanego pliku kopii zapasowej.',
    name: 'Tak aplikacja będzie cię witać. Imię trafia też do kopii zapasowych.',
    flag: 'Od niej zależą kolory aplikacji.',
    scales: 'Pojawiają się przy pisaniu wpisu.',
    features: 'Te na co dzień są już włączone. Resztę możesz włączyć później w Ustawieniach.',
    permissions:
      'Do pisania nic z tego nie jest potrzebne. Możesz zezwolić na to później w Ustawieniach.',
    disguise: 'Przydaje się, gdy twój ekran może zobaczyć ktoś niepowołany.',
  },
  lockOffLine: 'Dziennik otwiera się bez blokady. Możesz to zmienić później w Ustawieniach.',
  backupReadyLine: 'Dziennik wróci po naciśnięciu przycisku poniżej.',
  backupsBeginAnew:
    'Kopie zapasowe będą tu powstawać same dopiero po włączeniu ich w Ustawieniach.',

  syllables: 'ta·ve·lind',
  sound: '/taˈvɛlint/',
  wordClass: 'rzeczownik',
  meaning: 'dziennik, który zachowuje wszystko dla siebie',

  // The noun Aplikacja carries the grammar of the sentence, so the app's name can follow it
  // without being inflected.
  pitch: (appName) =>
    `Aplikacja ${appName} pomaga zrozumieć własne poczucie płci: daje uczuciom czas i kontekst.`,
  // Like its English counterpart, this must not mention gender; a closer match to the pitch above
  // would give the disguise away.
  disguisedPitch: (appName) => `Aplikacja ${appName} daje uczuciom czas i kontekst.`,
  erased: 'Usunięto wszystko z tego urządzenia.',
  bringJournal:
    'Masz już dziennik w przeglądarce? Nadal tam jest. Zrób w przeglądarce kopię zapasową, a potem przenieś ją tutaj.',
  language: 'Język',
  yourName: 'Twoje imię',

  setUp: 'Skonfiguruj aplikację',
  haveBackup: 'Mam już kopię zapasową',
  checkBackup: 'Sprawdź tę kopię',
  setUpAsNew: 'Zacznij jednak od nowa',
  startAgain: 'Zacznij jeszcze raz',
  straightToApp: 'Od razu do aplikacji',
  goToToday: 'Przejdź do ekranu Dzisiaj',
  putBack: 'Przywróć mój dziennik',
  puttingBack: 'Przywracanie dziennika…',

  chooseFirst: 'Wybierz, jak ma się otwierać dziennik, żeby przejść dalej.',
  couldNotSave: 'Nie udało się zapisać konfiguracji. Spróbuj ponownie.',
};

/**
 * The choice is made once, so another language only shows after the module has been loaded anew.
 * Any locale other than pl gets the English texts.
 */
export const texts = LOCALE === 'pl' ? pl : en;
