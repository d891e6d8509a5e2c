/**
 * Gives the screen that changes the passphrase its wording in English or Polish. The intro says
 * what a change leaves as it was: the encryption key, and with it older copies of the files, which
 * still open with the old passphrase. Three failures have their own texts: a confirmation that
 * differs, a change that was refused, and one whose outcome is unknown, where both passphrases
 * have to be kept.
 */
const en = {
  intro:
    "This journal asks for the new passphrase from now on. Its encryption key does not change, so anyone who copied the journal's files before now can still open that copy with the old passphrase. Backups made earlier keep their own passwords. Save the new one in a password manager: nobody can recover it if you forget it.",
  newPassphrase: 'New passphrase',
  newPassphraseAgain: 'New passphrase, once more',
  change: 'Change passphrase',
  changing: 'Changing…',
  newOnesDiffer: 'The new passphrase and its confirmation did not match.',
  changed: 'Passphrase changed. Update it in your password manager too.',
  currentIsWrong: 'Could not change the passphrase. Check the current passphrase and try again.',
  unconfirmed:
    'Could not confirm the passphrase change. Keep the current and new passphrases until you can check which one opens the journal.',
};

/**
 * Typed by the English object, so a text added there has to be added here before the type check
 * passes.
 */
const pl: typeof en = {
  intro:
    'Po zmianie dziennik będzie prosić o nowe hasło. Klucz szyfrujący pozostaje ten sam, więc kopię plików dziennika zrobioną wcześniej nadal otworzy stare hasło. Wcześniejsze kopie zapasowe zachowują własne hasła. Zapisz nowe hasło w menedżerze haseł: zapomnianego nikt nie odzyska.',
  newPassphrase: 'Nowe hasło',
  newPassphraseAgain: 'Nowe hasło jeszcze raz',
  change: 'Zmień hasło',
  changing: 'Zmienianie…',
  newOnesDiffer: 'Nowe hasło i jego powtórzenie się różnią.',
  changed: 'Zmieniono hasło. Zaktualizuj je też w menedżerze haseł.',
  currentIsWrong: 'Nie udało się zmienić hasła. Sprawdź obecne hasło i spróbuj ponownie.',
  unconfirmed:
    'Nie udało się potwierdzić zmiany hasła. Zachowaj obecne i nowe hasło, dopóki nie sprawdzisz, które otwiera dziennik.',
};

export const texts = LOCALE === 'pl' ? pl : en;
