/** What an entry asks about its day, beyond the entry itself. */
const en = {
  tryout: (name: string) => `Tryout: ${name}`,
  shortReflection: 'Short reflection (optional)',

  logDose: (drug: string, dose: string, unit: string) => `Log ${dose}${unit} ${drug} taken`,

  daysAfterSurgery: (day: number, name: string) => `Day ${day} after surgery: ${name}`,
  howIsHealing: 'How is healing going today?',
  viewPhoto: 'View photo',
  addHealingPhoto: 'Add healing photo',
  removeHealingPhoto: 'Remove healing photo',

  remove: (name: string) => `Remove ${name}`,
  noticedChange: 'Noticed a physical change?',
  recordChange: 'Record a physical change',
  searchChanges: 'Search changes',
  clearSearch: 'Clear the search',
  yourOwn: 'Your own',
  noticedOn: (date: string) => `Noticed ${date}`,
  noChangeMatches: 'No change matches that.',
  showAllChanges: 'Show all changes',

  savedForDay: (what: string) => `Saved for this day: ${what}`,
  savedInNotes: 'Saved in the notes on this surgery.',
  open: 'open',

  cycle: {
    period_occurred: 'Period',
    spotting: 'Spotting',
    nothing_this_month: 'Nothing this month',
  },
};

const pl: typeof en = {
  tryout: (name) => `Próba: ${name}`,
  shortReflection: 'Krótka refleksja (opcjonalnie)',

  logDose: (drug, dose, unit) => `Zapisz przyjęcie: ${drug}, ${dose} ${unit}`.trimEnd(),

  daysAfterSurgery: (day, name) => `Dzień ${day} po operacji: ${name}`,
  howIsHealing: 'Jak dziś przebiega rekonwalescencja?',
  viewPhoto: 'Zobacz zdjęcie',
  addHealingPhoto: 'Dodaj zdjęcie z rekonwalescencji',
  removeHealingPhoto: 'Usuń zdjęcie z rekonwalescencji',

  remove: (name) => `Usuń: ${name}`,
  noticedChange: 'Czy coś się zmieniło w ciele?',
  recordChange: 'Zapisz zmianę w ciele',
  searchChanges: 'Przeszukaj',
  clearSearch: 'Wyczyść wyszukiwanie',
  yourOwn: 'Twoje własne',
  noticedOn: (date) => `Zauważono ${date}`,
  noChangeMatches: 'Żadna zmiana tu nie pasuje.',
  showAllChanges: 'Pokaż wszystkie zmiany',

  savedForDay: (what) => `Zapisano dla tego dnia: ${what}`,
  savedInNotes: 'Zapisano w notatkach o tej operacji.',
  open: 'otwórz',

  cycle: {
    period_occurred: 'Krwawienie',
    spotting: 'Plamienie',
    nothing_this_month: 'W tym miesiącu nic',
  },
};

export const contextTexts = LOCALE === 'pl' ? pl : en;
