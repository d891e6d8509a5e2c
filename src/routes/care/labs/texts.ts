/**
 * Holds the wording of the labs screen in English and Polish and exports one of the two as
 * `texts`. Fixed wording is a plain string; wording with a value in it is a function that the
 * caller fills. The English object sets the shape that the Polish one must match, so a new text
 * has to be added to both. The keys under `slipProblems` are looked up by the name of the problem
 * found in a slip, so renaming one means renaming it there, too.
 */
const en = {
  noTargets: 'No targets or interpretation.',
  preferredUnits: 'Preferred units',
  importFromPhoto: 'Import from photo',
  addResult: 'Add a result',
  noneYet: 'No results yet',
  twoMakeTrend: 'Two results make a trend.',
  notComparable: 'Not directly comparable',
  differentConditions: 'These readings were not all taken under the same conditions:',
  // `labRowName` puts this at the start of what a screen reader says for a row. The value arrives
  // with its unit: "Edit the estradiol result: 165 pg/mL, " and then the day.
  editRow: (analyte: string, value: string, date: string) =>
    `Edit the ${analyte} result: ${value}, ${date}`,

  resultsStay: 'Existing results stay as logged.',
  useSourceUnit: 'Use source unit',

  newResult: 'New result',
  editResult: 'Edit result',
  saveResult: 'Save result',
  custom: 'custom…',
  customAnalyte: 'Custom analyte',
  customAnalytePlaceholder: 'e.g. SHBG',
  chooseAnalyte: 'Choose an analyte or enter a custom name to save.',
  valuePlaceholder: 'e.g. 165',
  enterValue: 'Enter a number to save this result.',
  unitPlaceholder: 'e.g. pg/mL or ng/dL',
  labPlaceholder: 'e.g. Diagnostyka',
  drawTime: 'Draw time (optional)',
  notePlaceholder: 'e.g. new dose',
  // The unit comes first, then the analyte. Both are strings, so the compiler won't notice a swap.
  // With pg/mL and estradiol it reads "pg/mL is new for estradiol, so it gets its own trend.",
  // which the screen's test expects word for word.
  newUnit: (unit: string, analyte: string) =>
    `${unit} is new for ${analyte}, so it gets its own trend.`,
  newWithoutUnit: 'This result has no unit, so it gets its own trend.',

  dosingContext: 'Dosing context',
  contextRecorded: 'Recorded when this result was saved, from the dose log.',
  noContext: 'No dosing context was recorded for this draw.',
  contextAwaitsDose:
    "It isn't known yet when you took the last dose before this draw. Log the doses on its day and just before it, the latest first, or mark them skipped. If your schedule has logged them, open each and save it with the right time. For a longer break, add a pause to the regimen. Then the dosing context is filled in.",
  contextNeedsTime:
    'An hours-since-dose figure needs the draw time. Day-of-interval, for injections, does not. If you had an injection on the day of the draw, it needs the time, too.',

  deleteResult: 'Delete result',
  // Names the analyte, so the person can tell which result is about to go.
  deleteQuestion: (analyte: string) => `Delete this ${analyte} result?`,
  addToPrepList: 'Add to appointment prep list',
  addedToPrepList: 'Added to appointment prep list',
  // "the" fits before whatever name is put in, where "a" or "an" would depend on its first letter.
  askAbout: (analyte: string) => `Ask about the ${analyte} result`,

  readOnDevice: 'The photo is read on this device.',
  chooseFromGallery: 'Choose from gallery',
  reading: 'Reading…',
  permissionDenied: 'Camera or gallery permission was denied. Grant access and try again.',
  unreadable: "Couldn't read this photo. Try again or use another.",
  notCompared: "Read the photo, but couldn't check it against your journal.",
  nothingToImport: 'Nothing to import',
  nothingRead: 'No results could be read from this photo.',
  addManually: 'Add manually',

  checkResults: 'Check the results',
  editBeforeSaving: 'You can edit every field before saving.',
  includeResult: 'Include this result',
  duplicate: 'Duplicate',
  maybeMisread: 'This one may be misread.',
  maybeSwapped: 'The day and the month may be swapped. Check the date.',
  saveSelected: 'Save selected results',
  slipProblems: {
    noneIncluded: 'Choose the results to save.',
    missingAnalyte: 'Every included result needs a test name.',
    invalidValue: 'Every included result needs a number.',
    missingDate: 'Every included result needs a date.',
  },
  // `save` uses this only when the count is above 0; otherwise `couldNotSaveSlip` is shown. The
  // count includes earlier attempts at the same slip, and "the ones below" are the rows still in
  // the list.
  savedPartly: (count: number) =>
    `Saving stopped part way. Results already saved: ${count}. The ones below are not saved yet, so try again.`,
  couldNotSaveSlip: "Couldn't save these results. Try again.",
  // With the number after a colon, one wording serves 1 as well as 2, with no plural to choose.
  resultsSaved: (count: number) => `Results saved: ${count}.`,
};

/**
 * Typed by the English object: a key that is missing or misspelt fails the type check, and
 * parameters get their types from there. A function that ignores one of its parameters still
 * passes, so check that each value really appears in the sentence.
 */
const pl: typeof en = {
  noTargets: 'Bez norm i bez interpretacji.',
  preferredUnits: 'Preferowane jednostki',
  importFromPhoto: 'Wczytaj ze zdjęcia',
  addResult: 'Dodaj wynik',
  noneYet: 'Nie ma jeszcze wyników',
  twoMakeTrend: 'Wykres pojawi się od dwóch wyników.',
  notComparable: 'Nie da się porównać wprost',
  differentConditions: 'Te wyniki nie powstały w takich samych warunkach:',
  // The analyte follows a colon in its basic form. Inside a Polish sentence the name would need a
  // case ending, which a name typed by the person can't be given.
  editRow: (analyte, value, date) => `Edytuj wynik: ${analyte}, ${value}, ${date}`,

  resultsStay: 'Zapisane wyniki zostają bez zmian.',
  useSourceUnit: 'Jednostka z wyniku',

  newResult: 'Nowy wynik',
  editResult: 'Edytuj wynik',
  saveResult: 'Zapisz wynik',
  custom: 'inne…',
  customAnalyte: 'Inne badanie',
  customAnalytePlaceholder: 'np. SHBG',
  chooseAnalyte: 'Wybierz badanie albo wpisz jego nazwę, żeby zapisać.',
  valuePlaceholder: 'np. 165',
  enterValue: 'Wpisz liczbę, żeby zapisać ten wynik.',
  unitPlaceholder: 'np. pg/mL albo ng/dL',
  labPlaceholder: 'np. Diagnostyka',
  drawTime: 'Godzina (opcjonalnie)',
  notePlaceholder: 'np. nowa dawka',
  // The parameters keep the English order, unit then analyte, though the sentence names the
  // analyte first: pg/mL and TSH give "TSH: jednostka pg/mL …".
  newUnit: (unit, analyte) =>
    `${analyte}: jednostka ${unit} pojawia się pierwszy raz, więc ma własny wykres.`,
  newWithoutUnit: 'Ten wynik nie ma jednostki, więc ma własny wykres.',

  dosingContext: 'Dawka przed badaniem',
  contextRecorded: 'Ustalono przy zapisie tego wyniku, na podstawie zapisanych dawek.',
  noContext: 'Nie wiadomo, ile czasu minęło od dawki do tego pobrania.',
  contextAwaitsDose:
    'Nie wiadomo jeszcze, o której była ostatnia dawka przed tym pobraniem. Zapisz dawki z dnia pobrania i tuż sprzed niego, od najpóźniejszej, jako przyjęte albo pominięte. Jeśli zapisał je harmonogram, otwórz każdą i zapisz z właściwą godziną. Dłuższą przerwę dodaj w kuracji. Wtedy pojawi się tu czas od dawki.',
  contextNeedsTime:
    'Liczba godzin od dawki wymaga godziny pobrania. Przy zastrzykach wystarczy dzień, chyba że zastrzyk był w dniu pobrania: wtedy też potrzebna jest godzina.',

  deleteResult: 'Usuń wynik',
  // The question mark comes right after the name, so the name should arrive without punctuation of
  // its own.
  deleteQuestion: (analyte) => `Usunąć ten wynik: ${analyte}?`,
  addToPrepList: 'Dodaj do listy na wizytę',
  addedToPrepList: 'Dodano do listy na wizytę',
  // Again the name stands after a colon, uninflected.
  askAbout: (analyte) => `Zapytać o wynik: ${analyte}`,

  readOnDevice: 'Zdjęcie jest odczytywane na tym urządzeniu.',
  chooseFromGallery: 'Wybierz z galerii',
  reading: 'Odczytywanie…',
  permissionDenied:
    'Aplikacja nie ma dostępu do aparatu albo galerii. Zezwól na dostęp i spróbuj ponownie.',
  unreadable: 'Nie udało się odczytać tego zdjęcia. Spróbuj ponownie albo wybierz inne.',
  notCompared: 'Odczytano zdjęcie, ale nie udało się porównać go z dziennikiem.',
  nothingToImport: 'Nie ma czego wczytać',
  nothingRead: 'Na tym zdjęciu nie udało się odczytać żadnych wyników.',
  addManually: 'Dodaj ręcznie',

  checkResults: 'Sprawdź wyniki',
  editBeforeSaving: 'Przed zapisem możesz zmienić każde pole.',
  includeResult: 'Zapisz ten wynik',
  duplicate: 'Już zapisany',
  maybeMisread: 'Tu mógł wkraść się błąd odczytu.',
  maybeSwapped: 'Dzień i miesiąc mogą być zamienione. Sprawdź datę.',
  saveSelected: 'Zapisz wybrane wyniki',
  slipProblems: {
    noneIncluded: 'Wybierz wyniki do zapisania.',
    missingAnalyte: 'Każdy wybrany wynik musi mieć nazwę badania.',
    invalidValue: 'Każdy wybrany wynik musi mieć liczbę.',
    missingDate: 'Każdy wybrany wynik musi mieć datę.',
  },
  // Polish has different forms for 1, 2 and 5 results (wynik, wyniki, wyników); putting the number
  // after the colon avoids choosing among them.
  savedPartly: (count) =>
    `Zapis przerwał się w trakcie. Wyniki już zapisane: ${count}. Tych poniżej jeszcze nie zapisano, więc spróbuj ponownie.`,
  couldNotSaveSlip: 'Nie udało się zapisać tych wyników. Spróbuj ponownie.',
  // The same holds here: "Zapisane wyniki: 1." and "Zapisane wyniki: 5." both read correctly.
  resultsSaved: (count) => `Zapisane wyniki: ${count}.`,
};

/**
 * Chosen once, when the module is first loaded; a change of language needs the module to be loaded
 * anew. Any locale other than `pl` gets English. `LOCALE` isn't imported, so it has to be defined
 * globally or filled in by the build before this line runs.
 */
export const texts = LOCALE === 'pl' ? pl : en;
