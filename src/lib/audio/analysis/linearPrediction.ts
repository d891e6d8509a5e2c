/**
 * Describes a short piece of sound by how each sample follows from those before it. What is left of
 * the sound then is the shape of the throat and mouth, whose resonances are the formants.
 */

export interface FormantPair {
  readonly f1Hz: number;
  readonly f2Hz: number;
}

/**
 * Fills in the weight of each earlier sample from the sound's likeness to itself, lag by lag. Answers
 * false where there is none, as in silence.
 */
export const solveLevinsonDurbin = (
  autocorrelation: Float64Array,
  order: number,
  weights: Float64Array,
  scratch: Float64Array,
): boolean => {
  weights.fill(0);
  weights[0] = 1;
  let error = autocorrelation[0];
  if (error <= 0) return false;
  for (let lag = 1; lag <= order; lag += 1) {
    let rest = autocorrelation[lag];
    for (let back = 1; back < lag; back += 1) rest -= weights[back] * autocorrelation[lag - back];
    const reflection = rest / error;
    if (!Number.isFinite(reflection)) return false;
    scratch.set(weights);
    weights[lag] = reflection;
    for (let back = 1; back < lag; back += 1) {
      weights[back] = scratch[back] - reflection * scratch[lag - back];
    }
    error *= 1 - reflection * reflection;
    if (error <= 0) return false;
  }
  return true;
};

const LOWEST_HZ = 80;
const STEP_HZ = 5;
const HIGHEST_HZ = 3600;

/** The frequencies at which resonances are looked for, with what each frame needs of them. */
export interface EnvelopeGrid {
  readonly size: number;
  /** For each frequency a row with a value for each earlier sample, from 0. */
  readonly cosines: Float64Array;
  readonly sines: Float64Array;
}

export const makeEnvelopeGrid = (sampleRate: number, order: number): EnvelopeGrid => {
  const highest = Math.min(HIGHEST_HZ, sampleRate / 2 - 100);
  const size = Math.floor((highest - LOWEST_HZ) / STEP_HZ) + 1;
  const row = order + 1;
  const angle = (_: unknown, index: number) =>
    (2 * Math.PI * frequencyAt(Math.floor(index / row)) * (index % row)) / sampleRate;
  const angles = Float64Array.from({ length: size * row }, angle);
  return { size, cosines: angles.map(Math.cos), sines: angles.map(Math.sin) };
};

const frequencyAt = (index: number) => LOWEST_HZ + STEP_HZ * index;

/** The two lowest resonances, where a voice can have them; null without both. */
export const findFormantPeaks = (
  weights: Float64Array,
  order: number,
  grid: EnvelopeGrid,
  envelope: Float64Array,
): FormantPair | null => {
  fillEnvelope(weights, order, grid, envelope);
  const f1Hz = findPeak(envelope, 180, 1100);
  if (f1Hz === null) return null;
  const f2Hz = findPeak(envelope, f1Hz + 150, 3200);
  return f2Hz === null ? null : { f1Hz, f2Hz };
};

const fillEnvelope = (
  weights: Float64Array,
  order: number,
  { size, cosines, sines }: EnvelopeGrid,
  envelope: Float64Array,
) => {
  for (let index = 0; index < size; index += 1) {
    const row = index * (order + 1);
    let real = 1;
    let imaginary = 0;
    for (let back = 1; back <= order; back += 1) {
      real -= weights[back] * cosines[row + back];
      imaginary += weights[back] * sines[row + back];
    }
    envelope[index] = 1 / Math.sqrt(real * real + imaginary * imaginary);
  }
};

const findPeak = (envelope: Float64Array, fromHz: number, toHz: number): number | null => {
  for (let index = 1; index < envelope.length - 1; index += 1) {
    const hz = frequencyAt(index);
    if (hz > toHz) return null;
    const isPeak = envelope[index] > envelope[index - 1] && envelope[index] >= envelope[index + 1];
    if (hz >= fromHz && isPeak) return hz;
  }
  return null;
};
