/*
 * Holds the wording shown for metrics in English and in Polish, and picks one of the two objects
 * when the module loads. Any locale other than 'pl' gets the English one.
 */
import { plural } from '#lib/messages/plural.ts';
import type { MetricKey } from './metrics.ts';

const en = {
  names: {
    pitch: 'Speaking pitch',
    span: 'Pitch range',
    spread: 'Pitch movement',
    rate: 'Reading rate',
    resonance: 'Vowel resonances',
    room: 'Voice above the room',
    scale: 'Formant scale',
  } satisfies Record<MetricKey, string>,

  semitones: (value: string) => `${value} semitones`,
  wordsAMinute: (count: number) => `${count} words a minute`,
  decibels: (value: string) => `${value} dB`,
  times: (value: string) => `×${value}`,

  notMeasured: 'Not measured',
  whatTheyAre: 'What these figures are',
};

/**
 * The type makes a missing or misspelt key a compile error, so a text added to `en` must be added
 * here too.
 */
const pl: typeof en = {
  names: {
    pitch: 'Wysokość głosu',
    span: 'Zakres wysokości',
    spread: 'Zmienność wysokości',
    rate: 'Tempo czytania',
    resonance: 'Rezonanse samogłoski',
    room: 'Głos na tle otoczenia',
    scale: 'Skala formantów',
  },

  // The genitive singular goes with a decimal fraction, as in "2,5 półtonu".
  semitones: (value) => `${value} półtonu`,
  wordsAMinute: (count) =>
    `${count} ${plural(count, { one: 'słowo', few: 'słowa', other: 'słów' })} na minutę`,
  decibels: (value) => `${value} dB`,
  times: (value) => `×${value}`,

  notMeasured: 'Nie zmierzono',
  whatTheyAre: 'Co oznaczają te wyniki',
};

export const metricTexts = LOCALE === 'pl' ? pl : en;
