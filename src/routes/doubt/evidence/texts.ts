/**
 * Holds the words of the evidence screen in English and Polish, picked once when the module loads.
 */
const en = {
  subtitle: 'Days you tagged as good, and days you starred.',
  seeAll: (count: number) => `See all ${count}`,
  browseEntries: 'Browse entries',
};
const pl: typeof en = {
  subtitle: 'Dni oznaczone jako dobre lub ulubione.',
  seeAll: (count) => `Zobacz wszystkie ${count}`,
  browseEntries: 'Przeglądaj wpisy',
};

export const texts = LOCALE === 'pl' ? pl : en;
