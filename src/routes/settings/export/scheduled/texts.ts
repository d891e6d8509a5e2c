/**
 * Holds the wording for backups to a folder in English and Polish, and exports the one table that
 * fits `LOCALE`. The English table sets the shape, and the Polish one is checked against it, so a
 * text has to be added to both. Fixed wording is a plain string, while wording with a time in it
 * is a function that takes the time as finished text. `phoneKeeper.ts` shows the path: it formats
 * a timestamp with `formatBackupTime`, passes the result in and hands the finished sentence on as
 * news.
 */
const en = {
  scheduledBackups: 'Scheduled backups',
  backupsToFolder: 'Backups to a folder',
  inFolderYouPick: 'encrypted in a folder you pick',
  couldNotRead: 'Could not read the backup settings',
  couldNotReadText: 'Your backups are not affected.',
  couldNotUpdate: 'Could not update backup settings.',

  destination: 'Destination',
  noFolderYet: 'No folder chosen yet',
  chosenFolder: 'Chosen folder',
  destinationHint: 'Choose a folder on this device or with a cloud provider.',
  chooseFolder: 'Choose folder',
  changeFolder: 'Change folder',
  folderSaved: 'Backup folder saved.',
  chooseFolderFirst: 'Choose a backup folder first.',
  accessLost: 'Backup folder access was lost. Allow it again, or choose another folder.',
  allowOnEveryVisit: 'When the browser asks, choose “Allow on every visit” so it stops asking.',
  allowAgain: 'Allow again',

  schedule: 'Schedule',
  weekly: 'Weekly',
  monthly: 'Monthly',
  phoneScheduleHint:
    'Android may delay backups. Force-stop pauses them until you open the app again.',
  browserScheduleHint:
    'Backups run only while the app is open, each time you open it or come back to it.',

  // `when` is put in as it is, with no formatting and no check: '3 May' gives 'Last success: 3
  // May', and an empty string would leave the colon with nothing after it.
  lastSuccess: (when: string) => `Last success: ${when}`,
  // This is the time of the snapshot, not of the saved file. `listNews` shows it whenever there is
  // a `lastSnapshotAt`, even if the backup made from it failed or still waits.
  journalCaptured: (when: string) => `Journal captured: ${when}`,
  runsAfterUnlock: 'The backup runs once you unlock the app.',
  // `listNews` passes the time of the staged snapshot, so the sentence dates the content of the
  // backup, not how long it has been waiting.
  waitsToBeSaved: (when: string) =>
    `The encrypted backup from ${when} is waiting to be saved to the folder.`,
  // The reason is not part of this text. `listNews` adds it as a separate item after this one, and
  // only if a reason is known.
  lastFailure: (when: string) => `Last failure: ${when}`,
  // Unlike `waitsToBeSaved`, the time here is the start of the wait, so it must not be given the
  // time of a later attempt.
  waitsForFolder: (when: string) => `A backup has been waiting for the folder since ${when}.`,
  backUpNow: 'Back up now',
  backingUp: 'Backing up…',
  savingToFolder: 'Saving to the backup folder…',
  backupSaved: 'Encrypted backup saved.',
  backupFailed: 'Encrypted backup failed.',
  lockedBefore:
    'The app locked before the backup was done. Back up again, and stay in the app until it’s done.',
  destinationFull: 'The backup folder is full. Free up some space there or choose another folder.',
  otherPasswordTyped:
    "That isn't the saved backup password, so nothing was backed up. Clear the field to use the saved one, or change the backup password first.",

  passwordSaved: 'Saved',
  passwordNotSet: 'Not set',
  changePassword: 'Change',
  setPassword: 'Set',
  passwordSavedHint: 'Encrypted on this device. Every backup to the folder uses it.',
  passwordNotSetHint: 'Backups to the folder need one.',
  changeBackupPassword: 'Change backup password',
  setBackupPassword: 'Set backup password',
  changePasswordText:
    'Backups from now on use the new password. The ones already in the folder still open with the old one, so keep that too.',
  setPasswordText:
    'Every backup to the folder is locked with this password. Nobody can recover it, so keep it in a password manager.',
  newBackupPassword: 'New backup password',
  savePassword: 'Save password',
  passwordProblems: {
    missing: 'Choose a password first.',
    mismatch: "The two passwords don't match.",
  },
  backupPasswordChanged: 'Backup password changed.',
  backupPasswordSaved: 'Backup password saved.',

  mergeOthers: 'Merge backups from other devices',
  mergeOthersHint:
    'When you open the app, a newer backup that another device saved in this folder is merged into this journal. Both devices need the same backup password.',
  merging: {
    'needs-access': 'The folder needs to be allowed again before anything can be merged.',
    never: 'Nothing merged from the folder yet',
    // The values in `merging` are of two kinds: 'needs-access' and 'never' are plain strings,
    // while the other four are functions that need a time. Code that looks a text up by its key
    // has to tell them apart before it calls anything.
    merged: (when: string) => `Last merged: ${when}`,
    'wrong-password': (when: string) =>
      `Not merged on ${when}: the backup from another device uses a different password.`,
    'no-space': (when: string) =>
      `Not merged on ${when}: not enough free space. Free some, then open the app again.`,
    // Covers a backup that could not be read. A different password and a lack of space have their
    // own keys above, because the person can do something about those.
    failed: (when: string) =>
      `Not merged on ${when}: the backup from another device could not be read.`,
  },
};

/**
 * `typeof en` makes a missing or a misspelt key a type error, also inside `passwordProblems` and
 * `merging`. It also gives `when` its type, which is why the functions below don't state one. The
 * strings in `en` are typed as `string`; with `as const` there, each translation would have to
 * equal the English text.
 */
const pl: typeof en = {
  scheduledBackups: 'Zaplanowane kopie',
  backupsToFolder: 'Kopie w folderze',
  inFolderYouPick: 'zaszyfrowane w wybranym przez ciebie folderze',
  couldNotRead: 'Nie udało się odczytać ustawień kopii',
  couldNotReadText: 'Z kopiami nic się nie stało.',
  couldNotUpdate: 'Nie udało się zmienić ustawień kopii.',

  destination: 'Miejsce zapisu',
  noFolderYet: 'Nie wybrano jeszcze folderu',
  chosenFolder: 'Wybrany folder',
  destinationHint: 'Wybierz folder na tym urządzeniu albo w chmurze.',
  chooseFolder: 'Wybierz folder',
  changeFolder: 'Zmień folder',
  folderSaved: 'Zapisano folder kopii.',
  chooseFolderFirst: 'Najpierw wybierz folder kopii.',
  accessLost:
    'Aplikacja straciła dostęp do folderu kopii. Zezwól na niego jeszcze raz albo wybierz inny folder.',
  allowOnEveryVisit:
    'Gdy przeglądarka zapyta, wybierz „Zezwalaj przy każdej wizycie”, żeby więcej nie pytała.',
  allowAgain: 'Zezwól ponownie',

  schedule: 'Harmonogram',
  weekly: 'Co tydzień',
  monthly: 'Co miesiąc',
  phoneScheduleHint:
    'Android może opóźniać kopie. Wymuszone zatrzymanie wstrzymuje je do następnego otwarcia aplikacji.',
  browserScheduleHint:
    'Kopie powstają tylko przy otwartej aplikacji: za każdym razem, gdy ją otwierasz lub do niej wracasz.',

  // The colon keeps the time outside the grammar of the sentence, so the formatted text fits
  // without being inflected. The same goes for the other Polish texts with a time, which use a
  // colon or brackets.
  lastSuccess: (when) => `Ostatnia udana kopia: ${when}`,
  journalCaptured: (when) => `Stan dziennika: ${when}`,
  runsAfterUnlock: 'Kopia powstanie, gdy odblokujesz aplikację.',
  // Here the time stands in brackets after the noun, where English says 'from'. Word order may
  // differ between the tables, since each function builds its whole sentence.
  waitsToBeSaved: (when) => `Zaszyfrowana kopia (${when}) czeka na zapisanie w folderze.`,
  lastFailure: (when) => `Ostatnie niepowodzenie: ${when}`,
  // The time comes after 'od:' and means the start of the wait, as in English.
  waitsForFolder: (when) => `Kopia czeka na dostęp do folderu od: ${when}.`,
  backUpNow: 'Zrób kopię teraz',
  backingUp: 'Tworzenie kopii…',
  savingToFolder: 'Zapisywanie w folderze kopii…',
  backupSaved: 'Zapisano zaszyfrowaną kopię.',
  backupFailed: 'Nie udało się zrobić zaszyfrowanej kopii.',
  lockedBefore:
    'Blokada aplikacji przerwała tworzenie kopii. Zrób kopię jeszcze raz i nie wychodź z aplikacji, dopóki nie będzie gotowa.',
  destinationFull:
    'W folderze kopii nie ma już miejsca. Zwolnij tam trochę miejsca albo wybierz inny folder.',
  otherPasswordTyped:
    'To nie jest zapisane hasło kopii, więc kopia nie powstała. Wyczyść pole, żeby użyć zapisanego, albo najpierw zmień hasło kopii.',

  passwordSaved: 'Zapisane',
  passwordNotSet: 'Nie ustawiono',
  changePassword: 'Zmień',
  setPassword: 'Ustaw',
  passwordSavedHint: 'Zaszyfrowane na tym urządzeniu. Chroni każdą kopię w folderze.',
  passwordNotSetHint: 'Bez hasła kopie w folderze nie powstaną.',
  changeBackupPassword: 'Zmień hasło kopii',
  setBackupPassword: 'Ustaw hasło kopii',
  changePasswordText:
    'Od teraz kopie będą miały nowe hasło. Te, które już są w folderze, nadal otwiera stare, więc je też zachowaj.',
  setPasswordText:
    'To hasło chroni każdą kopię w folderze. Nikt go nie odzyska, więc trzymaj je w menedżerze haseł.',
  newBackupPassword: 'Nowe hasło kopii',
  savePassword: 'Zapisz hasło',
  passwordProblems: {
    missing: 'Najpierw wymyśl hasło.',
    mismatch: 'Hasła się różnią.',
  },
  backupPasswordChanged: 'Zmieniono hasło kopii.',
  backupPasswordSaved: 'Zapisano hasło kopii.',

  mergeOthers: 'Dołączaj kopie z innych urządzeń',
  mergeOthersHint:
    'Gdy otwierasz aplikację, nowsza kopia zapisana w tym folderze przez inne urządzenie zostaje dołączona do tego dziennika. Oba urządzenia muszą mieć to samo hasło kopii.',
  merging: {
    'needs-access': 'Zanim da się coś dołączyć, trzeba ponownie zezwolić na dostęp do folderu.',
    never: 'Jeszcze nic nie dołączono z folderu',
    // The keys in `merging` are looked up by code and stay English; only the values are
    // translated.
    merged: (when) => `Ostatnio dołączono: ${when}`,
    'wrong-password': (when) => `Nie dołączono (${when}): kopia z innego urządzenia ma inne hasło.`,
    'no-space': (when) =>
      `Nie dołączono (${when}): za mało wolnego miejsca. Zwolnij trochę i otwórz aplikację ponownie.`,
    failed: (when) => `Nie dołączono (${when}): nie udało się odczytać kopii z innego urządzenia.`,
  },
};

/**
 * Chosen once, when the module is loaded. Any value of `LOCALE` other than 'pl' gets English, so a
 * third language needs a branch here as well as a table.
 */
export const texts = LOCALE === 'pl' ? pl : en;
