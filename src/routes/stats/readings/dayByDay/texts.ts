/**
 * Words for the day-by-day reading in English and Polish, of which LOCALE picks one table when the
 * module loads. The Polish table takes its type from the English one, so both must keep the same
 * keys.
 */
const en = {
  oneMeasure: 'One measure over time',
  eachScale: 'Each scale, this period',
  bothValues: (first: string, second: string) => `${first} and ${second}: values`,
  addSecondScale: 'Add a second scale',
  secondScale: 'Second scale',
  noSecondScale: 'No second scale',
  averageOf: (count: number) => `avg of ${count}`,
};
const pl: typeof en = {
  oneMeasure: 'Jedna miara w czasie',
  eachScale: 'Każda skala w tym okresie',
  bothValues: (first, second) => `${first} i ${second}: wartości`,
  addSecondScale: 'Dodaj drugą skalę',
  secondScale: 'Druga skala',
  noSecondScale: 'Bez drugiej skali',
  averageOf: (count) => `średnia z ${count}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
