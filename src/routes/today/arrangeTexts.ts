const en = {
  arrangeToday: 'Arrange Today',
  howToMove: 'Drag a row by its handle, or move it with the arrow keys.',
  move: (row: string) => `Move ${row}`,
  unpin: (row: string) => `Unpin ${row}`,
  nonePinned: 'No rows pinned.',
  addRow: 'Add a row',
  pin: (row: string) => `Pin ${row}`,
  liveTiles: 'Live tiles',
  liveTilesHint: 'Each one appears when there is something to say.',
  backToDefault: 'Back to the default set',
  resetQuestion: 'Go back to the default set?',
  resetHint: 'Restores the default rows and turns on all live tiles. Your journal stays unchanged.',
};
const pl: typeof en = {
  arrangeToday: 'Ułóż ekran Dzisiaj',
  howToMove: 'Przeciągnij pozycję za uchwyt albo przenieś ją strzałkami.',
  move: (row) => `Przenieś: ${row}`,
  unpin: (row) => `Odepnij: ${row}`,
  nonePinned: 'Nie ma przypiętych pozycji.',
  addRow: 'Dodaj pozycję',
  pin: (row) => `Przypnij: ${row}`,
  liveTiles: 'Kafelki',
  liveTilesHint: 'Każdy pojawia się, gdy ma coś do pokazania.',
  backToDefault: 'Wróć do domyślnego zestawu',
  resetQuestion: 'Wrócić do domyślnych?',
  resetHint: 'Przywraca domyślne pozycje i włącza wszystkie kafelki. Dziennik się nie zmienia.',
};

export const texts = LOCALE === 'pl' ? pl : en;
