/** What only the gates say; what the settings say too stands in `accessMessages`. */

const en = {
  // The key that opened the journal is lost
  tiedToDevice: 'This journal was tied to this device',
  // Used when a recovery key can still help; its counterpart below is for when none can. Both are
  // functions because the app's name stands inside the sentence, so the caller has to pass it in.
  // The two must stay distinct: whoever reads the wrong one either gives up a journal that could
  // be opened or looks for a key that won't help.
  tiedRecoverable: (appName: string) =>
    `This journal opened without a passphrase, and this browser or device has lost what opened it. ${appName} cannot recover that, but your recovery key can still open this journal.`,
  // The final wording, with no way out offered. It speaks of "this copy" on purpose: a backup
  // saved elsewhere isn't affected by what this browser or device has lost, and
  // `restoreFromBackup` below names that way.
  tiedForGood: (appName: string) =>
    `This journal opened without a passphrase, and this browser or device has lost what opened it. Nobody can recover that, ${appName} included, so this copy cannot be opened again.`,
  needsRecovery: 'This journal needs recovery',
  accessMissingRecoverable:
    'The information needed to unlock this journal is missing or unreadable. Use your recovery key to open it, then choose a new access mode.',
  accessMissingForGood:
    'The information needed to unlock this journal is missing or unreadable. Without a usable recovery key, this copy cannot be opened.',
  noRecoveryKeyHere: 'No usable recovery key is available on this device.',

  restoreFromBackup: 'Restore from a saved backup',
  startOverHere: 'Start over on this device',
  deletingIsFinal: 'Deleting every entry, photo and setting on this device cannot be undone.',
  deleteLocalData: 'Delete local data',

  // After the recovery key has opened the journal
  chooseNewMode: 'Choose how your journal opens',
  recoveryKeyWorked:
    'Your recovery key opened the journal and keeps working. You can replace or remove it in Settings.',
  attemptUnfinished: 'That attempt did not finish. Enter your recovery key again.',
  modeChanged: 'Changed. Your journal opens that way from now on.',

  // Proving the current protection
  currentPin: 'Your current PIN.',
  currentPassphrase: 'Current passphrase',
  confirmWithBiometric:
    'Confirm with your fingerprint or face before changing access to this journal.',
  orScreenLock: 'Without either, your screen lock is enough.',
  noCurrentSecret:
    'This journal has no current secret. Anyone with this unlocked browser can create lasting access or replace its protection. A new secret does not confirm who owns the journal.',
  noPinOrPassphrase:
    'This journal has no PIN or passphrase. This change needs a fresh biometric check or your recovery key.',
  useFingerprint: 'Use fingerprint or face',
  confirmAndContinue: 'Confirm and continue',
  tryAgainOrCancel: 'That did not work. Try again or cancel.',
  changeUnconfirmed:
    'Could not confirm the access change. Keep both ways of opening the journal until you can check which one works.',

  // A journal from a newer release
  journalIsNewer: 'Your journal is newer than this version',
  updateToOpen: 'Your journal is unchanged. Update the app to open it.',
  checkForUpdate: 'Check for an update',
  lookingForUpdate: 'Looking…',
  nothingNewer: 'No newer version is available yet. Try again later.',
  updateCheckFailed:
    'Couldn’t check for an update. Check the connection and try again. Your journal is unchanged.',
  newerWaiting: 'A newer version is ready. Close the app and open it again to use it.',
};

/**
 * The type is taken from the English texts, so a key that is missing or misspelt here fails the
 * type check instead of showing up as an empty place on screen. Texts that take a parameter must
 * stay functions too. Since `en` isn't declared `as const`, its values count as plain strings and
 * the translations may differ freely. A new text therefore has to be added to both objects.
 */
const pl: typeof en = {
  tiedToDevice: 'Ten dziennik był powiązany z tym urządzeniem',
  // The parameter needs no type of its own, as it follows from `typeof en`. The name comes after
  // the noun "Aplikacja", which carries the grammar of the sentence. Polish would otherwise
  // inflect the name and make the verb agree with it, which can't be done for a name that is only
  // inserted.
  tiedRecoverable: (appName) =>
    `Ten dziennik otwierał się bez hasła, a w tej przeglądarce lub na tym urządzeniu przepadło to, co go otwierało. Aplikacja ${appName} tego nie odzyska, ale twój klucz odzyskiwania nadal otworzy ten dziennik.`,
  // Here too the noun "aplikacja" stands before the name, so that the name keeps its basic form.
  // The sentence has to remain as final as the English one, without a hint at a recovery key.
  tiedForGood: (appName) =>
    `Ten dziennik otwierał się bez hasła, a w tej przeglądarce lub na tym urządzeniu przepadło to, co go otwierało. Nikt tego nie odzyska, aplikacja ${appName} też nie, więc dziennika nie da się już otworzyć.`,
  needsRecovery: 'Ten dziennik trzeba odzyskać',
  accessMissingRecoverable:
    'Brakuje danych potrzebnych do odblokowania tego dziennika albo nie da się ich odczytać. Otwórz go kluczem odzyskiwania, a potem wybierz nowy sposób otwierania.',
  accessMissingForGood:
    'Brakuje danych potrzebnych do odblokowania tego dziennika albo nie da się ich odczytać. Nie da się go otworzyć bez działającego klucza odzyskiwania.',
  noRecoveryKeyHere: 'Na tym urządzeniu nie ma działającego klucza odzyskiwania.',

  restoreFromBackup: 'Przywróć z kopii zapasowej',
  startOverHere: 'Zacznij od nowa na tym urządzeniu',
  deletingIsFinal:
    'Usunięcia wszystkich wpisów, zdjęć i ustawień z tego urządzenia nie da się cofnąć.',
  deleteLocalData: 'Usuń dane z urządzenia',

  chooseNewMode: 'Wybierz, jak ma się otwierać dziennik',
  recoveryKeyWorked:
    'Klucz odzyskiwania otworzył dziennik i działa dalej. Możesz go wymienić lub usunąć w Ustawieniach.',
  attemptUnfinished: 'Nie udało się dokończyć. Wpisz klucz odzyskiwania jeszcze raz.',
  modeChanged: 'Zmieniono. Od teraz dziennik otwiera się w ten sposób.',

  currentPin: 'Wpisz obecny PIN.',
  currentPassphrase: 'Obecne hasło',
  confirmWithBiometric:
    'Potwierdź odciskiem palca lub twarzą, zanim zmienisz dostęp do tego dziennika.',
  orScreenLock: 'Bez nich wystarczy blokada ekranu.',
  noCurrentSecret:
    'Dziennik otwiera się teraz bez hasła i bez PIN-u. Kto korzysta z tej odblokowanej przeglądarki, może zapewnić sobie trwały dostęp albo zmienić zabezpieczenie. Nowe hasło lub nowy PIN nie potwierdza, do kogo należy dziennik.',
  noPinOrPassphrase:
    'Ten dziennik nie ma PIN-u ani hasła. Ta zmiana wymaga potwierdzenia odciskiem palca lub twarzą albo klucza odzyskiwania.',
  useFingerprint: 'Użyj odcisku palca lub twarzy',
  confirmAndContinue: 'Potwierdź i przejdź dalej',
  tryAgainOrCancel: 'Nie udało się. Spróbuj ponownie albo anuluj.',
  changeUnconfirmed:
    'Nie udało się potwierdzić zmiany dostępu. Zachowaj oba sposoby otwierania dziennika, dopóki nie sprawdzisz, który działa.',

  journalIsNewer: 'Dziennik jest nowszy niż ta wersja',
  updateToOpen: 'W dzienniku nic się nie zmieniło. Zaktualizuj aplikację, żeby go otworzyć.',
  checkForUpdate: 'Sprawdź aktualizację',
  lookingForUpdate: 'Sprawdzanie…',
  nothingNewer: 'Nie ma jeszcze nowszej wersji. Spróbuj ponownie później.',
  updateCheckFailed:
    'Nie udało się sprawdzić aktualizacji. Sprawdź połączenie i spróbuj ponownie. W dzienniku nic się nie zmieniło.',
  newerWaiting:
    'Nowsza wersja jest gotowa. Zamknij aplikację i otwórz ją ponownie, żeby z niej skorzystać.',
};

/**
 * Chosen once, when the module is first evaluated: 'pl' gives the Polish texts and any other value
 * the English ones, so there is no missing language to handle. The choice doesn't react to a later
 * change of the language preference; that takes a new load of the page. Callers import this object
 * and never pick a language themselves, which also lets the tests compare what is on screen with
 * the same texts in either language.
 */
export const texts = LOCALE === 'pl' ? pl : en;
