/**
 * Holds the wording for reporting a problem, in English and in Polish: the controls, the messages
 * after copying, the email subject and the labels of the report's lines. The set is chosen once,
 * when the module loads.
 */
const en = {
  reportAProblem: 'Report a problem',
  emailNote: 'The email goes from your own address and names the app.',
  sendByEmail: 'Send by email',
  copy: 'Copy',
  copied: 'Report copied',
  couldNotCopy: "Couldn't copy it. Select the text above instead.",
  emailSubject: (appName: string) => `${appName}: problem report`,

  on: 'on',
  off: 'off',
  labels: {
    version: 'Version',
    platform: 'Platform',
    device: 'Device',
    browser: 'Browser',
    webView: 'WebView',
    system: 'System',
    schema: 'Database schema',
    access: 'Access',
    disguise: 'Disguise',
    language: 'Language',
    lastError: 'Last error',
    whatHappened: 'What happened',
  },
};

/**
 * The type of the English set demands the same keys, nested labels included, so no line of the
 * report can lack its Polish label.
 */
const pl: typeof en = {
  reportAProblem: 'Zgłoś problem',
  emailNote: 'Wiadomość wyjdzie z twojego adresu i będzie w niej nazwa aplikacji.',
  sendByEmail: 'Wyślij mailem',
  copy: 'Kopiuj',
  copied: 'Zgłoszenie skopiowane',
  couldNotCopy: 'Nie udało się skopiować. Zaznacz tekst powyżej.',
  emailSubject: (appName) => `${appName}: zgłoszenie problemu`,

  on: 'wł.',
  off: 'wył.',
  labels: {
    version: 'Wersja',
    platform: 'Platforma',
    device: 'Urządzenie',
    browser: 'Przeglądarka',
    webView: 'WebView',
    system: 'System',
    schema: 'Schemat bazy danych',
    access: 'Dostęp',
    disguise: 'Kamuflaż',
    language: 'Język',
    lastError: 'Ostatni błąd',
    whatHappened: 'Co się stało',
  },
};

/**
 * Any locale but "pl" gets English. A later change of LOCALE has no effect until the module is
 * loaded anew.
 */
export const texts = LOCALE === 'pl' ? pl : en;
