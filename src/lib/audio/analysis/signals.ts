/** Measures what tells a good take from a bad one, during the take and after it. */
import { median } from '#lib/data/voice/track.ts';
import { createDbHistogram, measureLoudest, measureSignalToNoise } from './levels.ts';
import type { HeardFrame } from './pitch.ts';

export interface QualitySignals {
  /** The highest level of the take, without clicks and knocks. */
  readonly peak: number;
  /** The voice above the room. */
  readonly snrDb: number;
  /** From the first sound of the voice to the last, with the pauses between. */
  readonly spokenSeconds: number;
  readonly longestVoicedSeconds: number;
  /** How much the pitch wavers, as a part of itself; null without a voice. */
  readonly f0Cv: number | null;
}

/** A tenth of a second in all: a click is over sooner, and too loud a voice lasts longer. */
const PEAK_FRAMES = 10;

/** `hopSeconds`: from the start of one frame to the next. */
export const measureSignals = (
  frames: readonly HeardFrame[],
  hopSeconds: number,
): QualitySignals => {
  const voiced = createDbHistogram();
  const unvoiced = createDbHistogram();
  const peaks = createDbHistogram();
  const sounding = findVoice(frames);
  let run = 0;
  let longestRun = 0;
  frames.forEach(({ rms, peak }, index) => {
    peaks.add(peak);
    (sounding[index] ? voiced : unvoiced).add(rms);
    run = sounding[index] ? run + 1 : 0;
    longestRun = Math.max(longestRun, run);
  });
  const spoken = sounding.lastIndexOf(true) - sounding.indexOf(true) + 1;
  return {
    peak: measureLoudest(peaks, PEAK_FRAMES),
    snrDb: measureSignalToNoise(voiced, unvoiced),
    spokenSeconds: voiced.count === 0 ? 0 : spoken * hopSeconds,
    longestVoicedSeconds: longestRun * hopSeconds,
    f0Cv: measureWavering(frames.map(({ hz }) => hz).filter((hz) => hz !== null)),
  };
};

/**
 * In frames. For so long the pitch of a hoarse voice may be missed, or hidden by a click. Pauses and
 * consonants take longer.
 */
const LONGEST_GAP = 4;

const findVoice = (frames: readonly HeardFrame[]): boolean[] => {
  const sounding = frames.map(({ hz }) => hz !== null);
  let last = -Infinity;
  frames.forEach(({ hz }, index) => {
    if (hz === null) return;
    if (index - last <= LONGEST_GAP + 1) sounding.fill(true, last, index);
    last = index;
  });
  return sounding;
};

/** Turns the median distance from the median into a standard deviation. */
const DEVIATIONS = 1.4826;

/** Uses medians, as some frames are heard an octave too high or too low. */
const measureWavering = (pitches: readonly number[]) => {
  if (pitches.length === 0) return null;
  const middle = median(pitches);
  return (DEVIATIONS * median(pitches.map((hz) => Math.abs(hz - middle)))) / middle;
};
