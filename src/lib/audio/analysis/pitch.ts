/**
 * Finds the pitch of a voice, a hundred times a second: the shortest time after which the sound
 * repeats itself. Stored measurements are compared over years, so this search must go on giving the
 * same figures for the same sound.
 */
import { percentile, type PitchFrame } from '#lib/data/voice/track.ts';
import { keepVoice } from './hum.ts';

export interface HeardFrame extends PitchFrame {
  /** The mean and the highest level at the start of the frame. */
  readonly rms: number;
  readonly peak: number;
}

export interface PitchStats {
  readonly medianHz: number;
  readonly p10Hz: number;
  readonly p90Hz: number;
  /** How far the voice moves around its median, in semitones. */
  readonly semitoneSd: number;
  readonly note: string;
}

export interface PitchAnalysis {
  readonly frames: readonly HeardFrame[];
  /** Null without a voice. */
  readonly stats: PitchStats | null;
}

const [LOWEST_HZ, HIGHEST_HZ] = [60, 500];
const HOP_SECONDS = 0.01;
const SILENCE_RMS = 0.0001;
/** How much a sound may differ from its own repetition, measured against the shorter lags. */
const DIFFERENCE_LIMIT = 0.15;

/** How a recording is cut into frames; all but the seconds in samples. */
export interface PitchWindow {
  readonly sampleRate: number;
  readonly minTau: number;
  readonly maxTau: number;
  readonly windowLength: number;
  /** What one frame reads. */
  readonly span: number;
  /** From the start of one frame to the next. */
  readonly hop: number;
  readonly hopSeconds: number;
}

export const getPitchWindow = (sampleRate: number): PitchWindow => {
  const maxTau = Math.floor(sampleRate / LOWEST_HZ);
  const hop = Math.max(1, Math.round(sampleRate * HOP_SECONDS));
  return {
    sampleRate,
    minTau: Math.max(2, Math.floor(sampleRate / HIGHEST_HZ)),
    maxTau,
    windowLength: maxTau,
    span: 2 * maxTau,
    hop,
    hopSeconds: hop / sampleRate,
  };
};

/** `spokenRms` is how loud the person spoke before, where that is known. */
export const trackPitch = (
  samples: Float32Array,
  sampleRate: number,
  spokenRms?: number,
): PitchAnalysis => {
  const window = getPitchWindow(sampleRate);
  const frames: HeardFrame[] = [];
  for (let start = 0; start + window.span <= samples.length; start += window.hop) {
    frames.push(hearFrame(samples, start, window, start / sampleRate));
  }
  return summarisePitch(keepVoice(frames, spokenRms));
};

/** Its pitch may still be a hum: only the rest of the take tells. */
export const hearFrame = (
  samples: Float32Array,
  start: number,
  window: PitchWindow,
  atSeconds: number,
): HeardFrame => ({
  atSeconds,
  hz: detectPitchAt(samples, start, window),
  rms: measureFrameRms(samples, start, window.hop),
  peak: measurePeak(samples, start, window.hop),
});

/** Null without a clear pitch, and where the samples end before the frame does. */
const detectPitchAt = (
  samples: Float32Array,
  start: number,
  window: PitchWindow,
): number | null => {
  const { sampleRate, minTau, maxTau, windowLength, span } = window;
  if (start + span > samples.length) return null;
  if (measureFrameRms(samples, start, span) < SILENCE_RMS) return null;

  // Each lag is judged when its neighbour is known, so that nothing after the chosen one is worked
  // out: this is where nearly all the time of an analysis goes.
  let sum = 0;
  let before = 1;
  let here = 1;
  for (let tau = minTau; tau <= maxTau; tau += 1) {
    const difference = measureDifference(samples, start, windowLength, tau);
    sum += difference;
    const next = sum === 0 ? 1 : (difference * (tau - minTau + 1)) / sum;
    const isLowest = next >= here || tau === maxTau;
    if (tau - 1 > minTau && here < DIFFERENCE_LIMIT && isLowest) {
      const hz = sampleRate / (tau - 1 + offsetOfDip(before, here, next));
      return hz >= LOWEST_HZ && hz <= HIGHEST_HZ ? hz : null;
    }
    before = here;
    here = next;
  }
  return null;
};

const measureDifference = (samples: Float32Array, start: number, length: number, tau: number) => {
  let sum = 0;
  for (let index = start; index < start + length; index += 1) {
    const difference = samples[index] - samples[index + tau];
    sum += difference * difference;
  }
  return sum;
};

/** Where the lowest point of a parabola through three neighbours lies, seen from the middle one. */
const offsetOfDip = (before: number, here: number, next: number) => {
  const denominator = 2 * (2 * here - next - before);
  return denominator === 0 ? 0 : (next - before) / denominator;
};

const measureFrameRms = (samples: Float32Array, start: number, count: number): number => {
  let sum = 0;
  for (let index = start; index < start + count; index += 1) sum += samples[index] ** 2;
  return Math.sqrt(sum / count);
};

const measurePeak = (samples: Float32Array, start: number, count: number): number => {
  let peak = 0;
  for (let index = start; index < start + count; index += 1) {
    peak = Math.max(peak, Math.abs(samples[index]));
  }
  return peak;
};

export const summarisePitch = (frames: readonly HeardFrame[]): PitchAnalysis => {
  const voiced = frames.map(({ hz }) => hz).filter((hz) => hz !== null);
  return { frames, stats: voiced.length > 0 ? summariseVoiced(voiced) : null };
};

const summariseVoiced = (voiced: readonly number[]): PitchStats => {
  const sorted = voiced.toSorted((a, b) => a - b);
  const medianHz = percentile(sorted, 0.5);
  const squares = sorted.reduce((sum, hz) => sum + (12 * Math.log2(hz / medianHz)) ** 2, 0);
  return {
    medianHz,
    p10Hz: percentile(sorted, 0.1),
    p90Hz: percentile(sorted, 0.9),
    semitoneSd: Math.sqrt(squares / sorted.length),
    note: getNoteName(medianHz),
  };
};

const NOTE_NAMES = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B'];

/** Such as A4 for 440 Hz. */
export const getNoteName = (hz: number): string => {
  const note = Math.round(69 + 12 * Math.log2(hz / 440));
  return `${NOTE_NAMES.at(note % 12)}${Math.floor(note / 12) - 1}`;
};
