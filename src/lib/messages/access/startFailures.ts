/** A journal that did not open, and starting over. */
const en = {
  startFailed: 'Couldn’t open your journal',
  windowCannotKeep: 'This window can’t keep a journal',
  startFailures: {
    'private-window': 'Open the app in a normal browser window instead of a private one.',
    'site-data-blocked':
      'This browser is set to save nothing from this site. Allow cookies and site data for it in the browser’s settings, then load the page again.',
    'below-baseline': (appName: string) =>
      `This journal comes from a development build of ${appName}, and this version can’t open it. Export it from the build that made it, or start over.`,
    engine: 'The journal didn’t start on this device. Nothing in it was changed.',
    'engine-too-old-android':
      'Android System WebView on this device is too old to open the journal. Update it in Google Play or through a system update, then open the app again.',
    'engine-too-old-web':
      'This browser is too old to keep a journal. Update it, then open this page again.',
    'open-elsewhere': 'Your journal is open in another tab. Close that tab, then try again.',
    'storage-full': 'Not enough free space to open the journal. Free some up, then try again.',
    'files-out-of-reach':
      'The browser can’t reach your journal’s files. If this device is full, free some space up. Then close the whole browser and open it again.',
    unreadable: 'The key on this device doesn’t open this journal.',
    unknown: 'If trying again doesn’t help, copy the details into a bug report.',
    'android-plaintext':
      'This phone still has a journal from before Android encryption. Install the conversion build first, then come back to this one.',
  },
  tryOpeningAgain: 'Try opening again',
  restoreOffer:
    'A copy of your journal from before this update is still on this device. Restoring it permanently removes anything saved since that copy was made. If this version cannot open it, try the previous app version.',
  restorePrevious: 'Put the previous journal back',
  restoring: 'Putting it back…',
  restoreFailed: 'That did not work. The copy is still on the device.',
  copyDetails: 'Copy details for a bug report',
  detailsCopied: 'Details copied',
  detailsNotCopied: 'Couldn’t copy them. Select the text below and copy it by hand.',
  startOver: 'Delete everything and start over',
  startOverConsequences:
    'Starting over permanently deletes every entry, photo and setting on this device and returns to initial setup. You can then restore a saved backup using its own password.',
  keepTrying: 'Keep trying',
  deleting: 'Deleting…',
  resetFailed: 'Could not reset the app. Try again, or close and reopen it first.',
};

/**
 * startFailures is a table inside the table, and its keys are reason codes rather than names of
 * texts. The nested keys are checked against English as well, by the type and by the language
 * test. Its values are not all alike: 'below-baseline' is a function that needs the app name, the
 * others are plain strings, so code that looks a reason up by its code must handle both. A reason
 * that is not listed gives undefined; 'unknown' is an ordinary entry and is not used by itself as
 * a fallback. A new reason needs a text in both languages.
 */
const pl: typeof en = {
  startFailed: 'Nie udało się otworzyć dziennika',
  windowCannotKeep: 'To okno nie może przechować dziennika',
  startFailures: {
    'private-window': 'Otwórz aplikację w zwykłym oknie przeglądarki, nie w prywatnym.',
    'site-data-blocked':
      'W ustawieniach przeglądarki zablokowano zapisywanie danych tej strony. Zezwól tam na jej pliki cookie i dane, a potem wczytaj ją ponownie.',
    'below-baseline': (appName) =>
      `Ten dziennik pochodzi z rozwojowej wersji aplikacji ${appName} i ta wersja go nie otworzy. Wyeksportuj go w wersji, w której powstał, albo zacznij od nowa.`,
    engine: 'Dziennik nie uruchomił się na tym urządzeniu. Nic się w nim nie zmieniło.',
    'engine-too-old-android':
      'Android System WebView na tym urządzeniu jest za stary, żeby otworzyć dziennik. Zaktualizuj go w Google Play lub aktualizacją systemu i otwórz aplikację ponownie.',
    'engine-too-old-web':
      'Ta przeglądarka jest za stara, żeby przechować dziennik. Zaktualizuj ją i otwórz tę stronę ponownie.',
    'open-elsewhere': 'Twój dziennik jest otwarty w innej karcie. Zamknij ją i spróbuj ponownie.',
    'storage-full':
      'Za mało wolnego miejsca, żeby otworzyć dziennik. Zwolnij trochę i spróbuj ponownie.',
    'files-out-of-reach':
      'Przeglądarka nie może się dostać do plików dziennika. Jeśli na urządzeniu brakuje miejsca, zwolnij trochę. Potem zamknij całą przeglądarkę i otwórz ją ponownie.',
    unreadable: 'Klucz na tym urządzeniu nie pasuje do tego dziennika.',
    unknown: 'Jeśli ponowna próba nie pomoże, skopiuj szczegóły do zgłoszenia błędu.',
    'android-plaintext':
      'W tym telefonie jest jeszcze dziennik sprzed szyfrowania w Androidzie. Zainstaluj najpierw wersję, która go zaszyfruje, a potem wróć do tej.',
  },
  tryOpeningAgain: 'Spróbuj otworzyć ponownie',
  restoreOffer:
    'Na tym urządzeniu jest jeszcze kopia dziennika sprzed tej aktualizacji. Przywrócenie jej trwale usunie wszystko, co zapisano później. Jeśli ta wersja jej nie otworzy, spróbuj poprzedniej wersji aplikacji.',
  restorePrevious: 'Przywróć poprzedni dziennik',
  restoring: 'Przywracanie…',
  restoreFailed: 'Nie udało się. Kopia jest nadal na urządzeniu.',
  copyDetails: 'Skopiuj szczegóły do zgłoszenia błędu',
  detailsCopied: 'Skopiowano szczegóły',
  detailsNotCopied: 'Nie udało się ich skopiować. Zaznacz tekst poniżej i skopiuj go ręcznie.',
  startOver: 'Usuń wszystko i zacznij od nowa',
  startOverConsequences:
    'Jeśli zaczniesz od nowa, wszystkie wpisy, zdjęcia i ustawienia znikną z tego urządzenia na zawsze, a aplikacja wróci do pierwszej konfiguracji. Potem możesz przywrócić dziennik z kopii zapasowej, podając jej hasło.',
  keepTrying: 'Próbuj dalej',
  deleting: 'Usuwanie…',
  resetFailed:
    'Nie udało się zresetować aplikacji. Spróbuj ponownie albo najpierw zamknij ją i otwórz jeszcze raz.',
};

/**
 * When accessMessages spreads this table, startFailures goes across as one value. A second module
 * with a key of that name would replace the whole set of reasons or be replaced by it, not merged
 * with it. Two texts here warn of permanent loss: restoreOffer says that anything saved since the
 * copy was made is removed, and startOverConsequences that every entry, photo and setting is
 * deleted. No check compares their meaning between the languages, so a change to what either
 * action removes has to be carried into both by hand.
 */
export const startFailureTexts = LOCALE === 'pl' ? pl : en;
