const en = {
  chooseDate: 'Choose a date',
  typedDate: 'Date (YYYY-MM-DD)',
  useDate: 'Use date',
  clearDate: 'Clear date',
  dateOutOfRange: 'Enter a valid date within the allowed range.',

  previousYear: 'Previous year',
  nextYear: 'Next year',
  thisMonth: 'This month',
  hasEntries: 'has entries',
};

const pl: typeof en = {
  chooseDate: 'Wybierz datę',
  typedDate: 'Data (RRRR-MM-DD)',
  useDate: 'Ustaw datę',
  clearDate: 'Wyczyść datę',
  dateOutOfRange: 'Wpisz prawidłową datę z dozwolonego zakresu.',

  previousYear: 'Poprzedni rok',
  nextYear: 'Następny rok',
  thisMonth: 'Ten miesiąc',
  hasEntries: 'są wpisy',
};

export const texts = LOCALE === 'pl' ? pl : en;
