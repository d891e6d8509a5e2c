/**
 * Holds the words for practice takes and the comfort band in English and Polish, and exports the
 * set that LOCALE picks. Functions fill in dates and figures that arrive as finished text; nothing
 * is calculated or rounded here. Limits named in the sentences, such as 60 and 500 Hz or two
 * minutes, are plain words: if the real limits change, both languages have to follow.
 */
const en = {
  lineAppears: 'The line appears once you start speaking.',
  stopsByItself: 'Practising stops on its own after two minutes.',
  howDidItFeel: 'How did that feel?',

  yourTakes: 'Your practice takes',
  noTakes: 'No practice takes yet',
  stopToSave: 'Stop a practice session to save how it went.',
  sealed: 'Sealed',
  opensOn: (date: string) => `Opens ${date}`,
  // Four strings in a row, so the compiler can't catch a wrong order. The range is not worked out
  // from low and high: figures('180', '150', '220', '70') reads 'Median 180 Hz, 150 to 220 Hz, a
  // range of 70 Hz'.
  figures: (median: string, low: string, high: string, range: string) =>
    `Median ${median} Hz, ${low} to ${high} Hz, a range of ${range} Hz`,
  lowestToHighest:
    'Lowest to highest pitch of the take. Benchmarks show the 10th to 90th percentile instead.',
  deleteTakeFrom: (date: string) => `Delete the practice take from ${date}`,
  deleteTake: 'Delete take',
  deleteThisTake: 'Delete this practice take?',

  comfortBand: 'Your comfort band',
  bandOf: (low: string, high: string) => `${low} to ${high} Hz`,
  notSet: 'Not set',
  setBand: 'Set a comfort band',
  changeBand: 'Change your comfort band',
  lowerEnd: 'Lower end, in Hz',
  upperEnd: 'Upper end, in Hz',
  bandLimits: 'Each end must be between 60 and 500 Hz.',
  saveBand: 'Save the band',
  removeBand: 'Remove the band',
};

/**
 * Bound to the keys and signatures of the English set, so a text added to one alone doesn't
 * compile.
 */
const pl: typeof en = {
  lineAppears: 'Linia pojawi się, gdy zaczniesz mówić.',
  stopsByItself: 'Ćwiczenie zatrzymuje się samo po dwóch minutach.',
  howDidItFeel: 'Jak się z tym czujesz?',

  yourTakes: 'Twoje nagrania z ćwiczeń',
  noTakes: 'Nie ma jeszcze nagrań z ćwiczeń',
  stopToSave: 'Zatrzymaj ćwiczenie, żeby zapisać, jak poszło.',
  sealed: 'Zapieczętowane',
  opensOn: (date) => `Otworzy się ${date}`,
  figures: (median, low, high, range) =>
    `Mediana ${median} Hz, od ${low} do ${high} Hz, rozpiętość ${range} Hz`,
  lowestToHighest:
    'Od najniższego do najwyższego dźwięku nagrania. Próbki głosu pokazują zamiast tego 10. i 90. percentyl.',
  deleteTakeFrom: (date) => `Usuń nagranie z ćwiczeń: ${date}`,
  deleteTake: 'Usuń nagranie',
  deleteThisTake: 'Usunąć to nagranie z ćwiczeń?',

  comfortBand: 'Twoje pasmo komfortu',
  bandOf: (low, high) => `od ${low} do ${high} Hz`,
  notSet: 'Nie ustawiono',
  setBand: 'Ustaw pasmo komfortu',
  changeBand: 'Zmień pasmo komfortu',
  lowerEnd: 'Dolny kraniec, w Hz',
  upperEnd: 'Górny kraniec, w Hz',
  bandLimits: 'Każdy kraniec musi mieścić się między 60 a 500 Hz.',
  saveBand: 'Zapisz pasmo',
  removeBand: 'Usuń pasmo',
};

/**
 * Falls back to English for each locale but 'pl'.
 */
export const texts = LOCALE === 'pl' ? pl : en;
