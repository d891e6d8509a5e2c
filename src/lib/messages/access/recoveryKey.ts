/** Opening the journal with its recovery key. */
const en = {
  useRecoveryKey: 'Use a recovery key',
  recoveryKey: 'Recovery key',
  recoveryKeyHelp: 'Type the 25 characters you wrote down. Capitals and the dashes do not matter.',
  recoveryKeyMistyped: 'Check the recovery key for missing or mistyped characters.',
  recoveryKeyForeign: "That recovery key is not this journal's.",
  recoveryKeyAbsent: 'This journal has no recovery key.',
  recoveryOptions: 'Recovery options',
};

const pl: typeof en = {
  useRecoveryKey: 'Użyj klucza odzyskiwania',
  recoveryKey: 'Klucz odzyskiwania',
  recoveryKeyHelp: 'Wpisz 25 zapisanych znaków. Wielkość liter i myślniki nie mają znaczenia.',
  recoveryKeyMistyped:
    'Sprawdź, czy w kluczu odzyskiwania nie brakuje znaku albo nie ma literówki.',
  recoveryKeyForeign: 'To nie jest klucz odzyskiwania tego dziennika.',
  recoveryKeyAbsent: 'Ten dziennik nie ma klucza odzyskiwania.',
  recoveryOptions: 'Możliwości odzyskania',
};

export const recoveryKeyTexts = LOCALE === 'pl' ? pl : en;
