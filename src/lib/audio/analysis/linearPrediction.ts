/**
 * Finds the resonances of the throat and mouth (the formants). They are what makes each sample of a voice
 * follow from the samples before it.
 */

export interface FormantPair {
  readonly f1Hz: number;
  readonly f2Hz: number;
}

/** Adds a trace of noise: for a very pure tone the equations would have no solution. */
const NOISE_FLOOR = 1.003;

/**
 * How much each earlier sample counts for the next one, by the method of Levinson and Durbin. `likeness`:
 * how alike the sound is to itself after each number of samples. Null in silence.
 */
export const predict = (likeness: Float64Array): Float64Array | null => {
  const weights = new Float64Array(likeness.length);
  let error = likeness[0] * NOISE_FLOOR;
  for (let lag = 1; lag < likeness.length; lag += 1) {
    if (!(error > 0)) return null;
    let rest = likeness[lag];
    for (let back = 1; back < lag; back += 1) rest -= weights[back] * likeness[lag - back];
    const reflection = rest / error;
    const before = weights.slice();
    weights[lag] = reflection;
    for (let back = 1; back < lag; back += 1) {
      weights[back] -= reflection * before[lag - back];
    }
    error *= 1 - reflection * reflection;
  }
  return error > 0 ? weights : null;
};

const [LOWEST_HZ, HIGHEST_HZ] = [80, 3600];
const STEP_HZ = 5;

/** The two lowest resonances, where a voice can have them; null without both. */
export const findFormantPeaks = (weights: Float64Array, sampleRate: number): FormantPair | null => {
  const peaks: number[] = [];
  let [before, here] = [Infinity, Infinity];
  for (let hz = LOWEST_HZ; hz <= HIGHEST_HZ; hz += STEP_HZ) {
    const next = measureEnvelope(weights, (2 * Math.PI * hz) / sampleRate);
    if (here > before && here >= next) peaks.push(hz - STEP_HZ);
    [before, here] = [here, next];
  }
  const f1Hz = peaks.find((hz) => hz >= 180 && hz <= 1100);
  const f2Hz = f1Hz && peaks.find((hz) => hz >= f1Hz + 150 && hz <= 3200);
  return f1Hz && f2Hz ? { f1Hz, f2Hz } : null;
};

/** How strongly the throat and mouth let a tone through; `angle` is its turn from sample to sample. */
const measureEnvelope = (weights: Float64Array, angle: number) => {
  let real = 1;
  let imaginary = 0;
  for (let back = 1; back < weights.length; back += 1) {
    real -= weights[back] * Math.cos(angle * back);
    imaginary += weights[back] * Math.sin(angle * back);
  }
  return 1 / Math.hypot(real, imaginary);
};
