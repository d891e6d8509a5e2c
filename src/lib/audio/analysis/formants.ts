/** The resonances of a held vowel, and what they say about the voice as a whole. */
import { median } from '#lib/data/voice/track.ts';
import {
  findFormantPeaks,
  makeEnvelopeGrid,
  solveLevinsonDurbin,
  type FormantPair,
} from './linearPrediction.ts';
import type { PitchAnalysis } from './pitch.ts';

export type Vowel = 'a' | 'i' | 'u';

export interface VowelFormants {
  readonly vowel: Vowel;
  readonly formants: FormantPair;
}

const FRAME_SECONDS = 0.025;
/** Voices lose strength towards the high tones; this gives it back. */
const PRE_EMPHASIS = 0.97;
/** A trace of noise, without which a very pure sound can't be solved. */
const NOISE_FLOOR = 1.0001;
const FRAMES_NEEDED = 5;

/** Null when too little of the take tells. */
export const estimateFormants = (
  samples: Float32Array,
  sampleRate: number,
  { frames }: PitchAnalysis,
): FormantPair | null => {
  const length = Math.round(sampleRate * FRAME_SECONDS);
  if (samples.length < length) return null;
  const order = 2 + Math.round(sampleRate / 1000);
  const grid = makeEnvelopeGrid(sampleRate, order);
  const hamming = Float64Array.from(
    { length },
    (_, index) => 0.54 - 0.46 * Math.cos((2 * Math.PI * index) / (length - 1)),
  );
  const frame = new Float64Array(length);
  const autocorrelation = new Float64Array(order + 1);
  const weights = new Float64Array(order + 1);
  const scratch = new Float64Array(order + 1);
  const envelope = new Float64Array(grid.size);

  const found: FormantPair[] = [];
  for (const { atSeconds, hz } of frames) {
    if (hz === null) continue;
    const start = Math.round(atSeconds * sampleRate);
    if (start + length > samples.length) break;
    for (let index = 0; index < length; index += 1) {
      const at = start + index;
      const previous = at === 0 ? 0 : samples[at - 1];
      frame[index] = (samples[at] - PRE_EMPHASIS * previous) * hamming[index];
    }
    autocorrelate(frame, autocorrelation);
    autocorrelation[0] *= NOISE_FLOOR;
    if (!solveLevinsonDurbin(autocorrelation, order, weights, scratch)) continue;
    const pair = findFormantPeaks(weights, order, grid, envelope);
    if (pair) found.push(pair);
  }
  if (found.length < FRAMES_NEEDED) return null;
  return {
    f1Hz: median(found.map(({ f1Hz }) => f1Hz)),
    f2Hz: median(found.map(({ f2Hz }) => f2Hz)),
  };
};

const autocorrelate = (frame: Float64Array, autocorrelation: Float64Array) => {
  for (let lag = 0; lag < autocorrelation.length; lag += 1) {
    let sum = 0;
    for (let index = lag; index < frame.length; index += 1)
      sum += frame[index] * frame[index - lag];
    autocorrelation[lag] = sum;
  }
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
