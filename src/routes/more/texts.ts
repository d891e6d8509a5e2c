const en = {
  roomForTransition: 'Room for your transition',
  sectionsToCome:
    'Medication, appointments and milestones get sections of their own here in the next versions. Until then, you can write about them in your entries.',
  writeEntry: 'Write an entry',
};
const pl: typeof en = {
  roomForTransition: 'Miejsce na twoją tranzycję',
  sectionsToCome:
    'Leki, wizyty i kamienie milowe dostaną tu własne sekcje w kolejnych wersjach. Do tego czasu możesz pisać o nich we wpisach.',
  writeEntry: 'Napisz wpis',
};

export const texts = LOCALE === 'pl' ? pl : en;
