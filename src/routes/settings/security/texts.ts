/**
 * Words the security settings in English and Polish and exports one set, chosen when the module
 * loads.
 */
const en = {
  notFinished: 'Not finished',
  setUp: 'Set up',
  notSetUp: 'Not set up',
  withoutRecoveryKey: 'Without one, only a saved backup helps if your usual unlock stops working.',
  blockScreenshots: 'Block screenshots',
  screenRecordingToo: 'Screen recording and the Recents preview too.',
};

/**
 * Typed after en, so a key missing here fails type checking.
 */
const pl: typeof en = {
  notFinished: 'Niedokończony',
  setUp: 'Gotowy',
  notSetUp: 'Nie ma jeszcze klucza',
  withoutRecoveryKey:
    'Bez niego, gdy zwykłe odblokowanie przestanie działać, pomoże tylko kopia zapasowa.',
  blockScreenshots: 'Blokuj zrzuty ekranu',
  screenRecordingToo: 'Także nagrywanie ekranu i podgląd ostatnich aplikacji.',
};

/**
 * English is the fallback for other locales.
 */
export const texts = LOCALE === 'pl' ? pl : en;
