/** The check that the device itself makes: fingerprint, face or screen lock. */
const en = {
  unlock: 'Unlock',
  unlockWithDevice: 'Unlock with this device',
  waitingForAndroid: 'Waiting for Android…',
  useDevicePin: 'Use your device PIN',
  cancelled: 'Cancelled.',
  deviceNotConfirmed: 'This device did not confirm it was you.',
  biometricNotWorking: 'Fingerprint or face not working?',
  biometricPaused: 'Fingerprint unlock is paused. Use your device PIN to open the journal.',
  biometricLockedOut:
    'Too many tries. The sensor will not take another one for a while, but your device PIN still will.',
  // A function rather than a plain string, because the sentence holds the app name. The caller has
  // to pass the name in before there is any text to show.
  biometricUnavailable: (appName: string) =>
    `This device has no fingerprint or face check that ${appName} can use.`,
  biometricUnenrolled: 'There is no fingerprint or face set up on this device.',
  rearmOffer: 'Turn fingerprint unlock back on?',
  rearmAction: 'Turn on',
  rearmed: 'Fingerprint unlock is on again.',
};

/**
 * Typed by the English table, so a key missing here, or one that English lacks, does not compile.
 * Keep the order as well: bothLanguages.test.ts compares the two key lists as sequences.
 */
const pl: typeof en = {
  unlock: 'Odblokuj',
  unlockWithDevice: 'Użyj blokady urządzenia',
  waitingForAndroid: 'Oczekiwanie na Androida…',
  useDevicePin: 'Użyj PIN-u urządzenia',
  cancelled: 'Anulowano.',
  deviceNotConfirmed: 'To urządzenie nie potwierdziło, że to ty.',
  biometricNotWorking: 'Nie działa odcisk palca lub skan twarzy?',
  biometricPaused:
    'Odblokowanie odciskiem palca jest wstrzymane. Otwórz dziennik PIN-em urządzenia.',
  biometricLockedOut:
    'Za dużo prób. Czujnik przez chwilę nie przyjmie kolejnej, ale PIN urządzenia nadal działa.',
  // The parameter takes its string type from the English function. Leaving it out would still
  // compile, but the test passes 7001 and expects it in both languages.
  biometricUnavailable: (appName) =>
    `Na tym urządzeniu aplikacja ${appName} nie może sprawdzić odcisku palca ani twarzy.`,
  biometricUnenrolled: 'Na tym urządzeniu nie ma zapisanego odcisku palca ani twarzy.',
  rearmOffer: 'Włączyć znowu odblokowanie odciskiem palca?',
  rearmAction: 'Włącz',
  rearmed: 'Odblokowanie odciskiem palca znów działa.',
};

/**
 * Chosen once, when the module loads. Any LOCALE other than 'pl' gives English.
 */
export const deviceCheckTexts = LOCALE === 'pl' ? pl : en;
