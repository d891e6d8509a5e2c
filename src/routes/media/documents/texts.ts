/*
 * Holds the words of the documents screen in English and Polish and exports one of the two tables
 * as `texts`. The Polish table is typed by the English one, so both have the same keys, and a
 * count goes through `plural` to get its noun.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  add: 'Add a document',
  importing: 'Importing…',
  countDocuments: (count: number) =>
    `${count} ${plural(count, { one: 'document', other: 'documents' })}`,
  searchFindsTitles: 'Search finds titles, not the text on the pages.',
  noneYet: 'No documents yet',
  stayEncrypted: 'Photos and PDFs stay encrypted on this device.',
  pdf: 'PDF',

  nameIt: 'Name this document',
  titleExample: 'Psychiatric opinion',
  titleMissing: 'Add a title to save this document.',
  fileMissing: 'The file wasn’t kept while the app was locked. Choose it again.',
  unreadable: 'This file isn’t a PDF or an image this app can read. Try a PDF, a JPEG or a PNG.',
};

/**
 * `typeof en` makes a key that is missing here a type error, so a new text has to be added to both
 * tables.
 */
const pl: typeof en = {
  add: 'Dodaj dokument',
  importing: 'Importowanie…',
  // Polish needs more forms than English: 1 dokument, 3 dokumenty, 5 dokumentów, and the last one
  // for fractions.
  countDocuments: (count) =>
    `${count} ${plural(count, {
      one: 'dokument',
      few: 'dokumenty',
      many: 'dokumentów',
      other: 'dokumentu',
    })}`,
  searchFindsTitles: 'Wyszukiwanie znajduje tytuły, a nie tekst na stronach.',
  noneYet: 'Nie ma jeszcze dokumentów',
  stayEncrypted: 'Zdjęcia i pliki PDF pozostają zaszyfrowane na tym urządzeniu.',
  pdf: 'PDF',

  nameIt: 'Nazwij ten dokument',
  titleExample: 'Opinia psychiatryczna',
  titleMissing: 'Dodaj tytuł, żeby zapisać ten dokument.',
  fileMissing: 'Gdy aplikacja była zablokowana, plik nie został zachowany. Wybierz go ponownie.',
  unreadable:
    'Tego pliku aplikacja nie odczyta jako PDF ani jako obrazu. Spróbuj z PDF, JPEG albo PNG.',
};

/**
 * Any locale other than 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
