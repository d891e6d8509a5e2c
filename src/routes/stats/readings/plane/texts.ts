/**
 * Words for the plane of two scales in English and Polish, with one table picked by LOCALE when
 * the module loads. The Polish table is typed by the English one, so their keys can't drift apart.
 */
const en = {
  tickTwoScales: 'Tick two scales to plot one against the other.',
  across: 'Across',
  up: 'Up',
  entriesOnTwoScales: (x: string, y: string) => `Your entries on two scales: ${x}, ${y}.`,
  positionOnPath: 'Position on the path',
  playPath: 'Play the path from the start',
};
const pl: typeof en = {
  tickTwoScales: 'Zaznacz dwie skale, żeby zestawić jedną z drugą.',
  across: 'W poziomie',
  up: 'W pionie',
  entriesOnTwoScales: (x, y) => `Twoje wpisy na dwóch skalach: ${x}, ${y}.`,
  positionOnPath: 'Miejsce na ścieżce',
  playPath: 'Odtwórz ścieżkę od początku',
};

export const texts = LOCALE === 'pl' ? pl : en;
