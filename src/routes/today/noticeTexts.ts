const en = {
  milestoneToday: (name: string) => `${name} is today.`,
  milestoneYearsAgo: (name: string, years: string) => `${name}, ${years} ago today.`,

  openRecoveryKey: 'Open recovery key',

  safariMayClear: 'Safari may clear your journal',
  browserMayClear: 'This browser may clear your journal',
  addToHomeScreen:
    "Safari clears data from sites you haven't opened in a while. Add the journal to your Home Screen (Share, then Add to Home Screen) to stop that, and keep an encrypted backup outside Safari.",
  addToDock:
    "Safari clears data from sites you haven't opened in a while. Add the journal to the Dock (File, then Add to Dock) to stop that, and keep an encrypted backup outside Safari.",
  keepBackupOutside: 'Keep an encrypted backup outside this browser.',
  backUpNow: 'Back it up now',
  lastBackupDaysAgo: (days: number) => `Your last backup was ${days} days ago`,
  onlyOnThisDevice: 'Your journal lives only on this device.',

  wentWrong: 'Something went wrong last time',
  seeReport: 'See the report',
  couldNotOpenReport: "Couldn't open the report. Try again.",

  manageStock: 'Manage stock',
  dismissStock: 'Dismiss stock reminder',

  remindIn24Hours: 'Remind me in 24 hours',
  comesBackIn24Hours: 'The reminder comes back in 24 hours.',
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
  addToHomeScreen:
    'Safari usuwa dane stron, których dawno nie otwierano. Dodaj dziennik do ekranu początkowego (Udostępnij, potem Do ekranu początkowego), żeby temu zapobiec, i trzymaj zaszyfrowaną kopię zapasową poza Safari.',
  addToDock:
    'Safari usuwa dane stron, których dawno nie otwierano. Dodaj dziennik do Docka (Plik, potem Dodaj do Docka), żeby temu zapobiec, i trzymaj zaszyfrowaną kopię zapasową poza Safari.',
  keepBackupOutside: 'Trzymaj zaszyfrowaną kopię zapasową poza przeglądarką.',
  backUpNow: 'Zrób kopię zapasową teraz',
  lastBackupDaysAgo: (days) => `Ostatnia kopia zapasowa: ${days} dni temu`,
  onlyOnThisDevice: 'Twój dziennik istnieje tylko na tym urządzeniu.',

  wentWrong: 'Ostatnim razem coś poszło nie tak',
  seeReport: 'Pokaż zgłoszenie',
  couldNotOpenReport: 'Nie udało się otworzyć zgłoszenia. Spróbuj ponownie.',

  manageStock: 'Zarządzaj zapasem leków',
  dismissStock: 'Ukryj przypomnienie o zapasie leków',

  remindIn24Hours: 'Przypomnij mi za 24 godziny',
  comesBackIn24Hours: 'Przypomnienie wróci za 24 godziny.',
  snoozable: {
    'stock-notice': {
      title: 'Przypomnienie o zapasie leków',
      dontShowAgain: 'Nie pokazuj ponownie',
    },
    'ready-letter': { title: 'Przypomnienie o liście', dontShowAgain: 'Nie pokazuj więcej' },
  },
};

export const texts = LOCALE === 'pl' ? pl : en;
