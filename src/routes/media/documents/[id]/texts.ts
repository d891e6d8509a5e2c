/**
 * Holds the words of the document screen in English and Polish and exports the set that fits the
 * app's language. The English set is also the pattern for the Polish one, whose type is taken from
 * it. Most entries are plain strings, while those that carry a title or page numbers are
 * functions.
 */
const en = {
  document: 'Document',
  gone: 'This document is gone',
  backToDocuments: 'Back to documents',

  pageOf: (title: string) => `The page of ${title}`,
  enlarge: 'Enlarge page',
  fit: 'Fit page',
  previous: 'Previous page',
  next: 'Next page',
  pageCount: (page: number, pages: number) => `Page ${page} of ${pages}`,
  pdfUnreadable: "Couldn't display this PDF.",
  pdfHasPassword:
    "Couldn't display this PDF. It has a password of its own: share or save it, then open it in another app.",
  pageUnreadable: "Couldn't display this page. You can still share or save the stored file.",
  shareOrSave: 'Share or save',
  notEncrypted: 'The shared or saved copy is not encrypted. Anyone who gets it can read it.',

  linkedTo: 'Linked to',
  linkIt: 'Link it',
  change: 'Change',
  linkTitle: 'Link this document',
  removeLink: 'Remove the link',
  nothingToLink: 'Nothing to link this to yet',
  addFirst: 'First, add a milestone, surgery journey, regimen or roadmap step.',
  couldNotSaveChange: 'Couldn’t save that change.',
};

/**
 * Typed by the English set, so a key that is missing here or a function with other parameters
 * fails the type check.
 */
const pl: typeof en = {
  document: 'Dokument',
  gone: 'Tego dokumentu już nie ma',
  backToDocuments: 'Wróć do dokumentów',

  // The title stands behind a colon, so it can stay as typed and needs no case ending.
  pageOf: (title) => `Strona dokumentu: ${title}`,
  enlarge: 'Powiększ stronę',
  fit: 'Dopasuj stronę',
  previous: 'Poprzednia strona',
  next: 'Następna strona',
  pageCount: (page, pages) => `Strona ${page} z ${pages}`,
  pdfUnreadable: 'Nie udało się wyświetlić tego pliku PDF.',
  pdfHasPassword:
    'Nie udało się wyświetlić tego pliku PDF. Ma własne hasło: udostępnij go lub zapisz, a potem otwórz w innej aplikacji.',
  pageUnreadable:
    'Nie udało się wyświetlić tej strony. Zapisany plik nadal można udostępnić lub zapisać.',
  shareOrSave: 'Udostępnij lub zapisz',
  notEncrypted:
    'Udostępniona lub zapisana kopia nie jest zaszyfrowana. Każdy, kto ją dostanie, może ją przeczytać.',

  linkedTo: 'Powiązanie',
  linkIt: 'Powiąż',
  change: 'Zmień',
  linkTitle: 'Powiąż ten dokument',
  removeLink: 'Usuń powiązanie',
  nothingToLink: 'Nie ma jeszcze z czym tego powiązać',
  addFirst: 'Najpierw dodaj kamień milowy, operację, kurację lub krok na mapie tranzycji.',
  couldNotSaveChange: 'Nie udało się zapisać tej zmiany.',
};

/**
 * Chosen once, when the module loads. Any locale other than 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
