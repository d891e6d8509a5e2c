const en = {
  backToSource: 'Back to source',
  couldNotPrint: 'Could not print. Try again.',
  couldNotRefresh: "Couldn't refresh your journal",
  print: 'Print',
  showingLastResult: 'Showing the last result. Recent changes may be missing.',
};
const pl: typeof en = {
  backToSource: 'Wróć do źródła',
  couldNotPrint: 'Nie udało się wydrukować. Spróbuj ponownie.',
  couldNotRefresh: 'Nie udało się odświeżyć dziennika',
  print: 'Drukuj',
  showingLastResult: 'Widzisz ostatni wynik. Może brakować najnowszych zmian.',
};

export const frameTexts = LOCALE === 'pl' ? pl : en;
