const en = {
  encryptedExport: 'Encrypted export',
  encryptedExportHint:
    'Your journal, including attached files and portable settings, goes into one encrypted backup.',
  chooseStrongPassword: 'Choose a strong password',
  encryptAndShare: 'Encrypt & share',
  encryptAndDownload: 'Encrypt & download',
  encrypting: 'Encrypting…',
  keepPassword: 'Keep the backup password',
  keepPasswordText:
    'Save this password in a password manager. Nobody can recover it if you forget it, and the backup cannot be opened without it.',
  encryptAndExport: 'Encrypt and export',
  exportWithoutPassword: 'Export without a password?',
  withoutPasswordText:
    'Anyone who has the file can open it and read every entry, photo and setting in it.',
  doExportWithoutPassword: 'Export without a password',

  plainExport: 'Plain export',
  plainExportHint:
    'CSV contains entry dates, moods, scales, tags and notes. JSON contains journal data and portable settings. Neither includes attached files.',
  plainIsNoBackup: 'Neither can restore your journal. Use an encrypted export for that.',
  exportUnencrypted: (format: string) => `Export unencrypted ${format}?`,
  notEncrypted: 'This file is not encrypted',
  notEncryptedText:
    'Anyone who gets this file can read it. Keep it somewhere private or choose an encrypted backup.',
  exportPlain: (format: string) => `Export plain ${format}`,

  exported: {
    encrypted: 'Encrypted',
    unprotected: 'Exported without a password',
    csv: 'CSV exported',
    json: 'JSON exported',
  },
  andShared: (what: string) => `${what} and shared.`,
  andDownloaded: (what: string) => `${what}. Check your downloads.`,
};

const pl: typeof en = {
  encryptedExport: 'Eksport zaszyfrowany',
  encryptedExportHint:
    'Dziennik razem z załączonymi plikami i przenośnymi ustawieniami trafi do jednej zaszyfrowanej kopii.',
  chooseStrongPassword: 'Wymyśl silne hasło',
  encryptAndShare: 'Zaszyfruj i udostępnij',
  encryptAndDownload: 'Zaszyfruj i pobierz',
  encrypting: 'Szyfrowanie…',
  keepPassword: 'Zachowaj hasło kopii',
  keepPasswordText:
    'Zapisz to hasło w menedżerze haseł. Nikt nie odzyska go za ciebie, a bez niego kopii nie da się otworzyć.',
  encryptAndExport: 'Zaszyfruj i eksportuj',
  exportWithoutPassword: 'Wyeksportować bez hasła?',
  withoutPasswordText:
    'Każdy, kto ma ten plik, może go otworzyć i przeczytać wszystkie wpisy, zdjęcia i ustawienia.',
  doExportWithoutPassword: 'Eksportuj bez hasła',

  plainExport: 'Eksport bez szyfrowania',
  plainExportHint:
    'CSV zawiera daty wpisów, nastroje, skale, tagi i notatki. JSON zawiera dane dziennika i przenośne ustawienia. W żadnym nie ma załączonych plików.',
  plainIsNoBackup:
    'Z żadnego z nich nie przywrócisz dziennika. Do tego służy eksport zaszyfrowany.',
  exportUnencrypted: (format) => `Wyeksportować ${format} bez szyfrowania?`,
  notEncrypted: 'Ten plik nie jest zaszyfrowany',
  notEncryptedText:
    'Każdy, kto dostanie ten plik, może go przeczytać. Trzymaj go w bezpiecznym miejscu albo wybierz zaszyfrowaną kopię.',
  exportPlain: (format) => `Eksportuj ${format} bez szyfrowania`,

  exported: {
    encrypted: 'Zaszyfrowano',
    unprotected: 'Wyeksportowano bez hasła',
    csv: 'Wyeksportowano CSV',
    json: 'Wyeksportowano JSON',
  },
  andShared: (what) => `${what}. Plik udostępniono.`,
  andDownloaded: (what) => `${what}. Sprawdź pobrane pliki.`,
};

export const texts = LOCALE === 'pl' ? pl : en;
