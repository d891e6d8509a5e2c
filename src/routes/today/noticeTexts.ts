const en = {
  milestoneToday: (name: string) => `${name} is today.`,
  milestoneYearsAgo: (name: string, years: string) => `${name}, ${years} ago today.`,

  openRecoveryKey: 'Open recovery key',

  safariMayClear: 'Safari may clear your journal',
  browserMayClear: 'This browser may clear your journal',
  moveIntoApp: {
    ios: "It clears sites you haven't opened in a while. An app on your Home Screen is safe, but begins empty: make a backup, add the app (Share, then Add to Home Screen), open it and restore the backup there.",
    mac: "It clears sites you haven't opened in a while. An app in the Dock is safe, but begins empty: make a backup, add the app (File, then Add to Dock), open it and restore the backup there.",
  },
  beginInApp: {
    ios: "It clears sites you haven't opened in a while. Add the app to your Home Screen (Share, then Add to Home Screen) and write there.",
    mac: "It clears sites you haven't opened in a while. Add the app to the Dock (File, then Add to Dock) and write there.",
  },
  keepBackupOutside: 'Keep an encrypted backup outside this browser.',
  mayClearWhenClosed:
    "If it's set to delete cookies and site data when it closes, your journal goes with them. Make an exception for this site in its settings, and keep a backup outside this browser.",
  backUpNow: 'Back it up now',
  chooseFolder: 'Choose folder',
  lastBackupDaysAgo: (days: number) => `Your last backup was ${days} days ago`,
  onlyOnThisDevice: 'Your journal lives only on this device.',

  wentWrong: 'Something went wrong last time',
  seeReport: 'See the report',
  couldNotOpenReport: "Couldn't open the report. Try again.",

  manageStock: 'Manage stock',
  dismissStock: 'Dismiss stock reminder',

  remindIn24Hours: 'Remind me in 24 hours',
  comesBackIn24Hours: 'The reminder comes back in 24 hours.',
  tileTurnedOff: 'Turned off. Turn it back on in Arrange Today.',
  snoozable: {
    'stock-notice': { title: 'Medication stock reminder', dontShowAgain: "Don't show again" },
    'ready-letter': { title: 'Letter reminder', dontShowAgain: "Don't show again" },
  },
};
const pl: typeof en = {
  milestoneToday: (name) => `Dziś: ${name}.`,
  milestoneYearsAgo: (name, years) => `${name}: równo ${years} temu.`,

  openRecoveryKey: 'Otwórz klucz odzyskiwania',

  safariMayClear: 'Safari może usunąć dziennik',
  browserMayClear: 'Ta przeglądarka może usunąć dziennik',
  moveIntoApp: {
    ios: 'Usuwa dane stron, których dawno nie otwierano. Aplikacja na ekranie początkowym jest bezpieczna, ale na początku pusta: zrób kopię zapasową, dodaj aplikację (Udostępnij, potem Do ekranu początkowego), otwórz ją i przywróć w niej kopię.',
    mac: 'Usuwa dane stron, których dawno nie otwierano. Aplikacja w Docku jest bezpieczna, ale na początku pusta: zrób kopię zapasową, dodaj aplikację (Plik, potem Dodaj do Docka), otwórz ją i przywróć w niej kopię.',
  },
  beginInApp: {
    ios: 'Usuwa dane stron, których dawno nie otwierano. Dodaj aplikację do ekranu początkowego (Udostępnij, potem Do ekranu początkowego) i pisz w niej.',
    mac: 'Usuwa dane stron, których dawno nie otwierano. Dodaj aplikację do Docka (Plik, potem Dodaj do Docka) i pisz w niej.',
  },
  keepBackupOutside: 'Trzymaj zaszyfrowaną kopię zapasową poza przeglądarką.',
  mayClearWhenClosed:
    'Jeśli przy zamykaniu usuwa pliki cookie i dane stron, zniknie też dziennik. Dodaj w ustawieniach wyjątek dla tej strony i trzymaj kopię zapasową poza przeglądarką.',
  backUpNow: 'Zrób kopię zapasową teraz',
  chooseFolder: 'Wybierz folder',
  lastBackupDaysAgo: (days) => `Ostatnia kopia zapasowa: ${days} dni temu`,
  onlyOnThisDevice: 'Twój dziennik istnieje tylko na tym urządzeniu.',

  wentWrong: 'Ostatnim razem coś poszło nie tak',
  seeReport: 'Pokaż zgłoszenie',
  couldNotOpenReport: 'Nie udało się otworzyć zgłoszenia. Spróbuj ponownie.',

  manageStock: 'Zarządzaj zapasem leków',
  dismissStock: 'Ukryj przypomnienie o zapasie leków',

  remindIn24Hours: 'Przypomnij mi za 24 godziny',
  comesBackIn24Hours: 'Przypomnienie wróci za 24 godziny.',
  tileTurnedOff: 'Wyłączono. Ustawienie znajdziesz w części „Ułóż ekran Dzisiaj”.',
  snoozable: {
    'stock-notice': {
      title: 'Przypomnienie o zapasie leków',
      dontShowAgain: 'Nie pokazuj ponownie',
    },
    'ready-letter': { title: 'Przypomnienie o liście', dontShowAgain: 'Nie pokazuj więcej' },
  },
};

export const texts = LOCALE === 'pl' ? pl : en;
