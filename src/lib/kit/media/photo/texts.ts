/**
 * Holds the words around a single photo in English and Polish, and picks one table when the module
 * is loaded.
 */
const en = {
  // An empty label drops the colon as well, so that no sentence ends in "placeholder: ".
  placeholder: (label: string) => (label ? `Photo placeholder: ${label}` : 'Photo placeholder'),
  reviewPhoto: 'Review photo',
  compareWithLast: 'Compare with last photo',
  usePhoto: 'Use this photo',
  deletePhoto: 'Delete photo',
  couldNotSavePicked: 'Could not save the photo. Pick it again to retry.',
};

const pl: typeof en = {
  placeholder: (label) => (label ? `Miejsce na zdjęcie: ${label}` : 'Miejsce na zdjęcie'),
  reviewPhoto: 'Podgląd zdjęcia',
  compareWithLast: 'Porównaj z poprzednim zdjęciem',
  usePhoto: 'Użyj tego zdjęcia',
  deletePhoto: 'Usuń zdjęcie',
  couldNotSavePicked: 'Nie udało się zapisać zdjęcia. Wybierz je jeszcze raz.',
};

export const photoTexts = LOCALE === 'pl' ? pl : en;
