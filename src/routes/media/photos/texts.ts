/**
 * Holds the wording of the photos screen in English and Polish and exports the table that fits
 * LOCALE. The English table sets the shape: the Polish one is typed by it, so a key that is
 * missing or misspelt there fails to compile.
 */
const en = {
  addPhotos: 'Add photos',
  gettingReady: 'Getting your photos ready…',
  comeHere: 'Photos from entries, milestones, tryouts and surgery journeys appear here.',
  makeCollage: 'Make a collage or timelapse',

  jumpToYears: 'Jump to a year',
  jumpToYear: (year: number) => `Jump to ${year}`,

  editDay: 'Edit day',
  photoDay: 'Photo day',
  staysThere: 'The photo stays on the same entry or milestone.',
  whenWerePhotosTaken: 'When were these photos taken?',
  goOnThatDay: 'Added photos go on that day in your journal.',
};

const pl: typeof en = {
  addPhotos: 'Dodaj zdjęcia',
  gettingReady: 'Przygotowywanie zdjęć…',
  comeHere: 'Tu pojawiają się zdjęcia z wpisów, kamieni milowych, prób genderowych i operacji.',
  makeCollage: 'Utwórz kolaż lub timelapse',

  jumpToYears: 'Przejdź do roku',
  jumpToYear: (year) => `Przejdź do roku ${year}`,

  editDay: 'Zmień dzień',
  photoDay: 'Dzień zdjęcia',
  staysThere: 'Zdjęcie zostaje przy tym samym wpisie lub kamieniu milowym.',
  whenWerePhotosTaken: 'Kiedy zrobiono te zdjęcia?',
  goOnThatDay: 'Dodane zdjęcia trafią do tego dnia w dzienniku.',
};

/**
 * The choice is made once, when the module loads; a locale other than 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
