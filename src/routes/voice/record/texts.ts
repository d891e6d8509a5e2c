import { plural } from '#lib/messages/plural.ts';
import type { Vowel } from '#lib/audio/analysis/formants.ts';

const en = {
  readThisOut: 'Read this out',
  readThenHold: 'Read the passage, then hold three vowel sounds to make a benchmark.',
  readSoFar: 'Read so far',
  nothingHeard: 'Nothing is coming through yet.',
  readYourOwn: 'Read something of your own',

  yourOwnPassage: 'Your own passage',
  sameWords: 'Future benchmarks use these same words. Editing them starts a new comparison series.',
  usePassage: 'Use this passage',
  backToPassage: 'Back to the passage',

  holdOneNote: 'Hold one note',
  noteOfTotal: (index: number, total: number) => `Note ${index} of ${total}`,
  prompts: {
    a: 'Say "ah" and hold it for three seconds, one steady note.',
    i: 'Say "ee" and hold it for three seconds, one steady note.',
    u: 'Say "oo" and hold it for three seconds, one steady note.',
  } satisfies Record<Vowel, string>,
  howSteady: 'How steady this note is, in semitones',
  startThreeSeconds: 'Start the three seconds',
  skipTheNote: 'Skip the note',

  notKept: 'This step was not kept.',
  recordAgain: 'Record again',
  couldNotReadTake: 'Couldn’t read that recording. Record it again.',

  whatItMeasured: 'What this take measured',
  pitchAcross: 'Pitch across the take',
  saveBenchmark: 'Save benchmark',
  recordingsLost: 'This benchmark has not been saved. Its recordings will be lost.',

  hertzSpan: (low: string, high: string) => `${low} to ${high} Hz`,
  lastTakes: (count: number) => `Your last ${count} takes.`,
  noEarlierTake: 'No earlier take to compare with.',
  firstOfPassage: 'The first take of this passage.',
  firstOnSetup: 'The first take on this setup.',
  neverMeasured: 'No earlier measurement of this figure.',
};

const pl: typeof en = {
  readThisOut: 'Przeczytaj to na głos',
  readThenHold: 'Przeczytaj tekst, a potem przytrzymaj trzy samogłoski. Tak powstaje próbka głosu.',
  readSoFar: 'Przeczytano',
  nothingHeard: 'Na razie nic nie słychać.',
  readYourOwn: 'Przeczytaj coś innego',

  yourOwnPassage: 'Twój tekst',
  sameWords:
    'Kolejne próbki głosu będą używać tych samych słów. Zmiana tekstu zaczyna nową serię porównań.',
  usePassage: 'Użyj tego tekstu',
  backToPassage: 'Wróć do tekstu z aplikacji',

  holdOneNote: 'Przytrzymaj jeden dźwięk',
  noteOfTotal: (index, total) => `Dźwięk ${index} z ${total}`,
  prompts: {
    a: 'Powiedz „a” i trzymaj przez trzy sekundy jeden równy dźwięk.',
    i: 'Powiedz „i” i trzymaj przez trzy sekundy jeden równy dźwięk.',
    u: 'Powiedz „u” i trzymaj przez trzy sekundy jeden równy dźwięk.',
  },
  howSteady: 'Jak równy jest ten dźwięk, w półtonach',
  startThreeSeconds: 'Nagraj trzy sekundy',
  skipTheNote: 'Pomiń ten dźwięk',

  notKept: 'Tego kroku nie zachowano.',
  recordAgain: 'Nagraj ponownie',
  couldNotReadTake: 'Nie udało się odczytać nagrania. Nagraj je ponownie.',

  whatItMeasured: 'Co zmierzono w tym nagraniu',
  pitchAcross: 'Wysokość głosu w czasie',
  saveBenchmark: 'Zapisz próbkę głosu',
  recordingsLost: 'Ta próbka głosu nie jest zapisana. Jej nagrania przepadną.',

  hertzSpan: (low, high) => `od ${low} do ${high} Hz`,
  lastTakes: (count) =>
    `Ostatnie ${count} ${plural(count, { one: 'nagranie', few: 'nagrania', many: 'nagrań', other: 'nagrania' })}.`,
  noEarlierTake: 'Nie ma wcześniejszego nagrania do porównania.',
  firstOfPassage: 'Pierwsze nagranie tego tekstu.',
  firstOnSetup: 'Pierwsze nagranie na tym sprzęcie.',
  neverMeasured: 'Wcześniej tego nie zmierzono.',
};

export const texts = LOCALE === 'pl' ? pl : en;
