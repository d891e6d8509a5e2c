/** Choosing and entering a passphrase. */
const en = {
  journalPassphrase: 'Journal passphrase',
  passphrase: 'Passphrase',
  passphraseAgain: 'Once more',
  // The noun is fixed in the plural and does not go through plural(), so the text reads right only
  // for a minimum above 1: 8 gives "Use at least 8 characters."
  passphraseTooShort: (min: number) => `Use at least ${min} characters.`,
  passphrasesDiffer: 'Those two did not match.',
  wrongPassphrase: 'That passphrase is not right.',
  forgotPassphrase: 'Forgotten your passphrase?',
  forgottenPassphrase:
    'Nobody can recover a forgotten passphrase. A saved backup can restore the data it contains.',
  forgottenPassphraseReopen:
    'Nobody can recover a forgotten passphrase. If you saved a recovery key, reopen the app to use it.',
  needsOlderBuild: 'This journal needs an older build',
  plaintextRefused:
    'This build cannot open a journal stored by the old plaintext version. Your files have been left untouched.',
};

/**
 * The Polish calls a passphrase "hasło", the same word it uses for a backup's password. Where both
 * could be meant, the text has to say which one, as journalPassphrase does.
 */
const pl: typeof en = {
  journalPassphrase: 'Hasło do dziennika',
  passphrase: 'Hasło',
  passphraseAgain: 'Jeszcze raz',
  // The number comes from the caller in both languages, so a new minimum needs no change to the
  // texts.
  passphraseTooShort: (min) => `Użyj co najmniej ${min} znaków.`,
  passphrasesDiffer: 'Te dwa hasła się różnią.',
  wrongPassphrase: 'To nie to hasło.',
  forgotPassphrase: 'Nie pamiętasz hasła?',
  forgottenPassphrase:
    'Zapomnianego hasła nikt nie odzyska. Jeśli masz kopię zapasową, przywrócisz to, co w niej jest.',
  forgottenPassphraseReopen:
    'Zapomnianego hasła nikt nie odzyska. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, żeby go użyć.',
  needsOlderBuild: 'Ten dziennik wymaga starszej wersji',
  plaintextRefused:
    'Ta wersja nie otworzy dziennika zapisanego przez dawną wersję bez szyfrowania. Twoje pliki pozostały nietknięte.',
};

/**
 * This table is spread into accessMessages after the PIN texts, so its keys must differ from
 * theirs: forgotPassphrase beside forgotPin.
 */
export const passphraseTexts = LOCALE === 'pl' ? pl : en;
