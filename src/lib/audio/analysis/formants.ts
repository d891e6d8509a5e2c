/** The resonances of a held vowel, and what they say about the voice as a whole. */
import { findFormantPeaks, predict, type FormantPair } from './linearPrediction.ts';
import type { PitchAnalysis } from './pitch.ts';

export type Vowel = 'a' | 'i' | 'u';

export interface VowelFormants {
  readonly vowel: Vowel;
  readonly formants: FormantPair;
}

/** Samples a second. They hold tones up to half of that, and both resonances lie below 3200 Hz. */
const PREDICTED_RATE = 8000;
/** Weights for the prediction: two for each resonance, of which a voice has about one in 1000 Hz. */
const ORDER = 10;
/** Voices lose strength towards the high tones; this gives it back. */
const PRE_EMPHASIS = 0.97;
const FRAME_SECONDS = 0.025;
const FRAMES_NEEDED = 5;

/**
 * Null when the voice was heard for too short a time. Each moment is compared with the sound one period
 * later: the voice repeats itself then. The noise of a room or of a breath doesn't, and cancels out.
 */
export const estimateFormants = (
  samples: Float32Array,
  sampleRate: number,
  { frames }: PitchAnalysis,
): FormantPair | null => {
  const step = Math.round(sampleRate / PREDICTED_RATE);
  const low = keepLowTones(samples, step);
  const sound = low.map((sample, index) => sample - PRE_EMPHASIS * (low[index - step] ?? 0));
  const length = Math.round(sampleRate * FRAME_SECONDS);
  const likeness = new Float64Array(ORDER + 1);
  let count = 0;
  for (const { atSeconds, hz } of frames) {
    if (hz === null) continue;
    const start = Math.round(atSeconds * sampleRate);
    const usual = sampleRate / hz;
    if (start + length + 2 * usual > sound.length) break;
    const period = findPeriod(sound, start, length, usual);
    for (let lag = 0; lag <= ORDER; lag += 1) {
      likeness[lag] += compare(sound, start, length, period - lag * step);
      likeness[lag] += compare(sound, start, length, period + lag * step);
    }
    count += 1;
  }
  const weights = count < FRAMES_NEEDED ? null : predict(likeness);
  return weights && findFormantPeaks(weights, PREDICTED_RATE);
};

/** How much longer or shorter than its neighbours a period may be, as in a rough voice. */
const UNEVENNESS = 0.08;

const findPeriod = (sound: Float32Array, start: number, length: number, usual: number) => {
  const shortest = Math.round(usual * (1 - UNEVENNESS));
  const count = Math.round(2 * usual * UNEVENNESS) + 1;
  const likeness = Array.from({ length: count }, (_, index) =>
    compare(sound, start, length, shortest + index),
  );
  return shortest + likeness.indexOf(Math.max(...likeness));
};

/** How alike a piece of the sound is to the one `later` samples after it. */
const compare = (sound: Float32Array, start: number, length: number, later: number) => {
  let sum = 0;
  for (let index = start; index < start + length; index += 1) {
    sum += sound[index] * sound[index + later];
  }
  return sum;
};

/** Takes out the tones that are too high to be told by every `step`th sample alone. */
const keepLowTones = (samples: Float32Array, step: number) => {
  const reach = 8 * step;
  const taps = Array.from({ length: 2 * reach + 1 }, (_, index) => {
    const turn = (Math.PI * (index - reach)) / step;
    const fade = 0.5 + 0.5 * Math.cos((Math.PI * (index - reach)) / (reach + 1));
    return (fade * (turn === 0 ? 1 : Math.sin(turn) / turn)) / step;
  });
  const padded = new Float32Array(samples.length + 2 * reach);
  padded.set(samples, reach);
  return samples.map((_, at) => {
    let sum = 0;
    for (let index = 0; index < taps.length; index += 1) sum += taps[index] * padded[at + index];
    return sum;
  });
};

const REFERENCE_VOWELS: Readonly<Record<Vowel, FormantPair>> = {
  a: { f1Hz: 700, f2Hz: 1200 },
  i: { f1Hz: 300, f2Hz: 2300 },
  u: { f1Hz: 320, f2Hz: 800 },
};

/**
 * How high the voice resonates beside the reference: 1.1 is a tenth higher. One vowel alone says too
 * little, and gives null.
 */
export const computeResonanceScale = (vowels: readonly VowelFormants[]): number | null => {
  if (vowels.length < 2) return null;
  const ratios = vowels.flatMap(({ vowel, formants }) => [
    formants.f1Hz / REFERENCE_VOWELS[vowel].f1Hz,
    formants.f2Hz / REFERENCE_VOWELS[vowel].f2Hz,
  ]);
  return Math.exp(ratios.reduce((sum, ratio) => sum + Math.log(ratio), 0) / ratios.length);
};
