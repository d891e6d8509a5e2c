/**
 * Holds the evidence subtitle in English and Polish, picked at load.
 */
const en = {
  evidenceSubtitle: 'Starred entries and moments of euphoria',
};
const pl: typeof en = {
  evidenceSubtitle: 'Ulubione wpisy i chwile euforii',
};

export const texts = LOCALE === 'pl' ? pl : en;
