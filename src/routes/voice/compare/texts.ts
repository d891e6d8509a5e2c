/*
 * Holds the words for the list of benchmarks, their trend and the comparison of two, in English
 * and Polish. Plain entries are strings; those that need a figure or a date are functions which
 * put ready-made text into a sentence. LOCALE picks one of the two sets for the export, and
 * callers use it without knowing the language.
 */
import type { SeriesBreakKind } from '#lib/audio/metrics/series.ts';

/**
 * Each kind of series break needs its own explanation under breaks, or the satisfies clause fails
 * to compile. The sentences speak of what lies below the line, so they hold only where the break
 * is drawn above the series it starts.
 */
const en = {
  noneYet: 'No benchmarks yet',
  recordTwo: 'Record two benchmarks to compare their figures.',
  pitchOverTime: 'Pitch over time',
  twoMakeTrend: 'Record at least two benchmarks to see pitch over time.',

  ownSeries: 'Your own series',
  neverMeasured: 'No benchmark has measured this yet.',
  topOfBand: 'Top of the band',
  bottomOfBand: 'Bottom of the band',
  firstResonance: 'First resonance',
  secondResonance: 'Second resonance',
  breaks: {
    device: 'A different phone or microphone starts a new series below this line.',
    processing: 'Audio processing changed below this line, so a new series starts here.',
    unrecorded:
      'Recording setup is unknown on at least one side of this line, so these takes are not joined.',
    passage: 'A different passage starts a new series below this line.',
  } satisfies Record<SeriesBreakKind, string>,

  noneSelected: 'Every benchmark, oldest first. Select two to compare.',
  oneSelected: 'One selected. Pick a second to compare.',
  twoSelected: 'Two selected.',
  // Takes text that is already formatted: units, rounding and the form of the date are up to the
  // caller.
  benchmarkOf: (pitch: string, date: string) => `Benchmark: ${pitch}, ${date}`,
  compare: 'Compare',
  oneIsGone: 'One of the two benchmarks is no longer there.',

  earlierBenchmark: 'Earlier benchmark',
  laterBenchmark: 'Later benchmark',
  whatTheyShow: 'What these two benchmarks show',
  differentPassages:
    'These benchmarks use different passages, so their differences are not calculated.',
  differentMicrophone: 'Different microphone',
  // Adds only the brackets. Signs and units have to be in both arguments, as in '+12 Hz' and '+1.1
  // st', which give '+12 Hz (+1.1 st)'.
  pitchDifference: (hertz: string, semitones: string) => `${hertz} (${semitones})`,
  backToAll: 'Back to all benchmarks',

  deleteFrom: (date: string) => `Delete the benchmark from ${date}`,
  deleteBenchmark: 'Delete benchmark',
  deleteThis: 'Delete this benchmark?',
  recordingsGoToo: 'Its passage and vowel recordings are deleted too.',
};

/**
 * Must have the same keys as the English set, functions included, or it doesn't compile.
 */
const pl: typeof en = {
  noneYet: 'Nie ma jeszcze próbek głosu',
  recordTwo: 'Nagraj dwie próbki głosu, żeby porównać ich wyniki.',
  pitchOverTime: 'Wysokość głosu w czasie',
  twoMakeTrend: 'Nagraj co najmniej dwie próbki głosu, żeby zobaczyć zmiany w czasie.',

  ownSeries: 'Twoja własna seria',
  neverMeasured: 'Żadna próbka głosu jeszcze tego nie zmierzyła.',
  topOfBand: 'Góra pasma',
  bottomOfBand: 'Dół pasma',
  firstResonance: 'Pierwszy rezonans',
  secondResonance: 'Drugi rezonans',
  breaks: {
    device: 'Inny telefon lub mikrofon zaczyna poniżej tej linii nową serię.',
    processing:
      'Poniżej tej linii zmieniło się przetwarzanie dźwięku, więc zaczyna się nowa seria.',
    unrecorded:
      'Przynajmniej po jednej stronie tej linii nie wiadomo, jak powstało nagranie, więc te nagrania nie są połączone.',
    passage: 'Inny tekst zaczyna poniżej tej linii nową serię.',
  },

  noneSelected: 'Wszystkie próbki głosu, od najstarszej. Zaznacz dwie, żeby je porównać.',
  oneSelected: 'Zaznaczono jedną. Zaznacz drugą, żeby porównać.',
  twoSelected: 'Zaznaczono dwie.',
  // The parameters get their types from the English function, and their order has to match it:
  // both are strings, so a swap would compile.
  benchmarkOf: (pitch, date) => `Próbka głosu: ${pitch}, ${date}`,
  compare: 'Porównaj',
  oneIsGone: 'Jednej z tych dwóch próbek głosu już nie ma.',

  earlierBenchmark: 'Wcześniejsza próbka głosu',
  laterBenchmark: 'Późniejsza próbka głosu',
  whatTheyShow: 'Co pokazują te dwie próbki głosu',
  differentPassages: 'W tych próbkach głosu czytano różne teksty, więc różnice nie są obliczane.',
  differentMicrophone: 'Inny mikrofon',
  pitchDifference: (hertz, semitones) => `${hertz} (${semitones})`,
  backToAll: 'Wróć do wszystkich próbek',

  // The date stands after a colon, so it needs no case ending to fit the sentence.
  deleteFrom: (date) => `Usuń próbkę głosu: ${date}`,
  deleteBenchmark: 'Usuń próbkę głosu',
  deleteThis: 'Usunąć tę próbkę głosu?',
  recordingsGoToo: 'Nagrania tekstu i samogłoski też zostaną usunięte.',
};

/**
 * Settled once, when the module loads. English serves each locale other than 'pl'.
 */
export const texts = LOCALE === 'pl' ? pl : en;
