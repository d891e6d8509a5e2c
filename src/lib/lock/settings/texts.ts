/** What several of the security settings say; what the lock screens say too is theirs. */
const en = {
  confirmThisChange: 'Confirm this change',

  offerTitle: 'Make a recovery key?',
  offerAfterSecret:
    'This journal has no recovery key. A recovery key is 25 characters you keep somewhere else. It opens the journal if you cannot use your passphrase or PIN.',
  offerOnPhone:
    'A recovery key can open this journal if the phone loses its unlock key. It cannot restore data from a lost phone or cleared app storage. Keep an encrypted backup elsewhere too.',
  offerInBrowser:
    'A recovery key can open this journal if the browser loses its unlock key. It cannot restore a cleared browser profile or lost journal data. Keep an encrypted backup elsewhere too.',
  makeOneNow: 'Make one now',
};

/**
 * Typed as typeof en, so a key that is missing or misspelled here fails the type check. The values
 * of en count as plain strings, so any wording fits. A new sentence has to go into both tables
 * under the same key.
 */
const pl: typeof en = {
  confirmThisChange: 'Potwierdź tę zmianę',

  offerTitle: 'Utworzyć klucz odzyskiwania?',
  offerAfterSecret:
    'Ten dziennik nie ma klucza odzyskiwania. Klucz to 25 znaków, które przechowujesz gdzie indziej. Otworzy dziennik, gdy nie możesz użyć hasła ani PIN-u.',
  offerOnPhone:
    'Klucz odzyskiwania otworzy ten dziennik, jeśli w telefonie przepadnie klucz, który go zwykle otwiera. Nie przywróci danych ze zgubionego telefonu ani z wyczyszczonej pamięci aplikacji. Przechowuj też gdzie indziej zaszyfrowaną kopię zapasową.',
  offerInBrowser:
    'Klucz odzyskiwania otworzy ten dziennik, jeśli w przeglądarce przepadnie klucz, który go zwykle otwiera. Nie przywróci wyczyszczonego profilu przeglądarki ani utraconych danych dziennika. Przechowuj też gdzie indziej zaszyfrowaną kopię zapasową.',
  makeOneNow: 'Utwórz teraz',
};

/**
 * LOCALE isn't imported: it has to exist as a global, or be filled in by the build, before this
 * line runs. The choice is made once, on load: 'pl' gets Polish, every other value English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
