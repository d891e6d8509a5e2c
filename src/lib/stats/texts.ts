const en = {
  fromTo: (low: string, high: string) => `from ${low} to ${high}`,
  scaleThatMovedFurthest: 'The scale that moved furthest',
  scaleMovedFromTo: (name: string, from: string, to: string) => `${name}, ${from} to ${to}`,
  observationsNotConclusions: 'Observations, not conclusions. Tags under 3 entries are hidden.',
  withAndWithoutTag: (count: number, withTag: string, without: string) =>
    `${count} entries · avg ${withTag} with · ${without} without`,
  openCompare: 'Open compare',
};
const pl: typeof en = {
  fromTo: (low, high) => `od ${low} do ${high}`,
  scaleThatMovedFurthest: 'Skala z największą zmianą',
  scaleMovedFromTo: (name, from, to) => `${name}, z ${from} na ${to}`,
  observationsNotConclusions: 'Obserwacje, nie wnioski. Tagi z mniej niż 3 wpisami są ukryte.',
  withAndWithoutTag: (count, withTag, without) =>
    `wpisy: ${count} · śr. ${withTag} z tagiem · ${without} bez`,
  openCompare: 'Otwórz porównanie',
};

export const statsMessages = LOCALE === 'pl' ? pl : en;
