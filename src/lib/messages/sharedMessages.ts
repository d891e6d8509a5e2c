/** Texts that several parts of the app show. A text that only one screen shows stays with it. */

const en = {
  appName: 'tavelind',
  /** Shown in its place while the app is disguised. */
  decoyName: 'Notes',

  back: 'Back',
  cancel: 'Cancel',
  close: 'Close',
  continue: 'Continue',
  delete: 'Delete',
  done: 'Done',
  save: 'Save',
  saved: 'Saved.',
  couldNotSave: "Couldn't save that.",
  skip: 'Skip',
  tryAgain: 'Try again',
  undo: 'Undo',

  today: 'Today',
  yesterday: 'Yesterday',

  navigation: 'Main',
  navJournal: 'Journal',
  navStatistics: 'Look back',
  navTransition: 'Transition',
  settings: 'Settings',
  quickAdd: 'Quick add',
  anotherDay: 'Another day',
  logDose: 'Log a dose',
  startWear: 'Start wear timer',
  stopWear: 'Stop wear timer',

  discardQuestion: 'Discard unsaved changes?',
  keepEditing: 'Keep editing',
  discard: 'Discard',

  reminders: 'Reminders',
  dailyCheckIn: 'Daily check-in',
  checkInQuestion: 'How are you today?',
  doseTaken: 'Taken',
  doseDone: 'Done',
  doseSkip: 'Skip',
  doseNoted: 'Noted. It goes into your journal the next time you open it.',
  howIsToday: 'How is today?',

  exportSaved: 'File saved.',
  exportCancelled: 'Export cancelled.',
  fileShared: 'Shared.',
  fileDownloaded: 'Saved. Check your downloads.',
  nothingShared: "That didn't work. Nothing was shared.",
  exportCleanupPending:
    'An unfinished export could not be removed. Check the destination before trying again.',
  exportFailed: "Couldn't finish the export. Check the destination before trying again.",

  lockAfterOption: {
    immediately: 'Immediately',
    'one-minute': 'After 1 minute away',
    'five-minutes': 'After 5 minutes away',
    restart: 'Only when the app restarts',
  },
  lockAfterSummary: {
    immediately: 'locks as soon as you leave',
    'one-minute': 'locks after 1 minute away',
    'five-minutes': 'locks after 5 minutes away',
    restart: 'locks only when the app restarts',
  },
  lockAfterGateNote: {
    immediately: 'Your journal locks as soon as you leave the app.',
    'one-minute': 'Your journal locks after a minute away from the app.',
    'five-minutes': 'Your journal locks after 5 minutes away from the app.',
  },
};

/**
 * Texts that are equal in English may differ here, so do not merge their keys: done and doseDone
 * are both "Done", but "Gotowe" and "Zrobione" in Polish. appName is the same in both languages,
 * which the language test allows because it compares only texts with three words in a row. The
 * three lockAfter tables share their keys, except that lockAfterGateNote has no restart entry in
 * either language. Code that looks a note up by the setting has to deal with restart first.
 */
const pl: typeof en = {
  appName: 'tavelind',
  decoyName: 'Notatki',

  back: 'Wstecz',
  cancel: 'Anuluj',
  close: 'Zamknij',
  continue: 'Dalej',
  delete: 'Usuń',
  done: 'Gotowe',
  save: 'Zapisz',
  saved: 'Zapisano.',
  couldNotSave: 'Nie udało się tego zapisać.',
  skip: 'Pomiń',
  tryAgain: 'Spróbuj ponownie',
  undo: 'Cofnij',

  today: 'Dzisiaj',
  yesterday: 'Wczoraj',

  navigation: 'Nawigacja główna',
  navJournal: 'Dziennik',
  navStatistics: 'Statystyki',
  navTransition: 'Tranzycja',
  settings: 'Ustawienia',
  quickAdd: 'Dodaj',
  anotherDay: 'Inny dzień',
  logDose: 'Zapisz dawkę',
  startWear: 'Włącz licznik noszenia',
  stopWear: 'Zatrzymaj licznik noszenia',

  discardQuestion: 'Odrzucić niezapisane zmiany?',
  keepEditing: 'Wróć do edycji',
  discard: 'Odrzuć',

  reminders: 'Przypomnienia',
  dailyCheckIn: 'Codzienny check-in',
  checkInQuestion: 'Jak się dzisiaj masz?',
  doseTaken: 'Przyjęta',
  doseDone: 'Zrobione',
  doseSkip: 'Pomiń',
  doseNoted: 'Zapisano. Trafi do dziennika, gdy znowu go otworzysz.',
  howIsToday: 'Jak się czujesz?',

  exportSaved: 'Zapisano plik.',
  exportCancelled: 'Anulowano eksport.',
  fileShared: 'Udostępniono.',
  fileDownloaded: 'Zapisano. Sprawdź pobrane pliki.',
  nothingShared: 'Nie udało się. Nic nie udostępniono.',
  exportCleanupPending:
    'Nie udało się usunąć niedokończonego eksportu. Zanim spróbujesz ponownie, sprawdź miejsce zapisu.',
  exportFailed:
    'Nie udało się dokończyć eksportu. Zanim spróbujesz ponownie, sprawdź miejsce zapisu.',

  lockAfterOption: {
    immediately: 'Od razu',
    'one-minute': 'Minutę po wyjściu',
    'five-minutes': '5 minut po wyjściu',
    restart: 'Dopiero po ponownym uruchomieniu',
  },
  lockAfterSummary: {
    immediately: 'blokuje się od razu po wyjściu',
    'one-minute': 'blokuje się minutę po wyjściu',
    'five-minutes': 'blokuje się 5 minut po wyjściu',
    restart: 'blokuje się dopiero po ponownym uruchomieniu',
  },
  lockAfterGateNote: {
    immediately: 'Dziennik blokuje się od razu po wyjściu z aplikacji.',
    'one-minute': 'Dziennik blokuje się minutę po wyjściu z aplikacji.',
    'five-minutes': 'Dziennik blokuje się 5 minut po wyjściu z aplikacji.',
  },
};

/**
 * deliveryMessages copies exportCancelled, fileShared and fileDownloaded out of this object when
 * it loads, so those names cannot change here alone. Since the choice of language is made before
 * that copy, the copied texts are in the same language as the rest. The object itself is not
 * frozen; treat it as read-only, because every importer gets the same one.
 */
export const sharedMessages = LOCALE === 'pl' ? pl : en;

/**
 * A plain string beside the object, for code that needs the name alone. The language test skips
 * exports that are not objects, but it still reads this text through sharedMessages.
 */
export const msgAppName = sharedMessages.appName;
/**
 * Follows the language, unlike the app name: "Notatki" when LOCALE is 'pl', otherwise "Notes".
 * Nothing here knows whether the app is disguised, so the caller has to choose between this name
 * and msgAppName.
 */
export const msgDecoyName = sharedMessages.decoyName;
