/** Opening the journal, whatever the way. */
const en = {
  openYourJournal: 'Open your journal',
  openMyJournal: 'Open my journal',
  confirmToOpen: 'Confirm it is you to open your journal.',
  confirmToCarryOn: 'Confirm it is you to carry on.',
  decrypting: 'Decrypting…',
  encrypting: 'Encrypting…',
  didNotWork: 'That did not work.',
  didNotOpen:
    'Your journal did not open. If it is open in another tab, close that tab and try again.',
  accessUnreadable:
    'Could not read how your journal opens. Close the app and open it again to check its access settings.',
  accessBusy: 'Another access change is still finishing. Try again.',
  show: 'Show',
  hide: 'Hide',
};

/**
 * Keep the remedies apart when rewording: accessBusy asks only for another try, accessUnreadable
 * for closing and reopening the app, and didNotOpen for closing the other tab first.
 */
const pl: typeof en = {
  openYourJournal: 'Otwórz swój dziennik',
  openMyJournal: 'Otwórz mój dziennik',
  confirmToOpen: 'Potwierdź, że to ty, żeby otworzyć dziennik.',
  confirmToCarryOn: 'Potwierdź, że to ty, żeby przejść dalej.',
  decrypting: 'Odszyfrowywanie…',
  encrypting: 'Szyfrowanie…',
  didNotWork: 'Nie udało się.',
  didNotOpen:
    'Dziennik się nie otworzył. Jeśli jest otwarty w innej karcie, zamknij ją i spróbuj ponownie.',
  accessUnreadable:
    'Nie udało się odczytać, jak otwiera się twój dziennik. Zamknij aplikację i otwórz ją ponownie, żeby sprawdzić ustawienia dostępu.',
  accessBusy: 'Trwa jeszcze inna zmiana dostępu. Spróbuj ponownie.',
  show: 'Pokaż',
  hide: 'Ukryj',
};

/**
 * accessMessages spreads this table first. A key repeated in one of the modules spread after it
 * would silently replace the text here, without a compile error, so names must be unique across
 * the access modules.
 */
export const openingTexts = LOCALE === 'pl' ? pl : en;
