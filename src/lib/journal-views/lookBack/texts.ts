/**
 * Wording for looking back, in English and Polish: LOCALE picks one table as the module loads, and
 * typing `pl` as `typeof en` makes the compiler reject a key that only one of them has.
 */
const en = {
  openedOn: (date: string) => `Opened ${date}`,
  showPhoto: 'Show photo',

  wholeDay: 'The whole day',
  yearAgo: 'A year ago',
  sixMonthsAgo: 'Six months ago',
  monthAgo: 'A month ago',
  yearsAgo: (years: string) => `${years} ago`,
  noDays: 'No matching days today',
  emptyHanded: "The time machine's come back empty-handed today.",
};

const pl: typeof en = {
  openedOn: (date) => `Otwarto ${date}`,
  showPhoto: 'Pokaż zdjęcie',

  wholeDay: 'Cały dzień',
  yearAgo: 'Rok temu',
  sixMonthsAgo: 'Pół roku temu',
  monthAgo: 'Miesiąc temu',
  yearsAgo: (years) => `${years} temu`,
  noDays: 'Dziś nie ma pasujących dni',
  emptyHanded: 'Wehikuł czasu wraca dziś z pustymi rękami.',
};

export const texts = LOCALE === 'pl' ? pl : en;
