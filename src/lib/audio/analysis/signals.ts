/** What tells a good take from a bad one, while it lasts or when it is finished. */
import { median } from '#lib/data/voice/track.ts';
import { createDbHistogram, measureLoudest, measureSignalToNoise } from './levels.ts';
import type { HeardFrame } from './pitch.ts';

export interface QualitySignals {
  /** How high the sound goes, but for a click or a knock. */
  readonly peak: number;
  /** The voice above the room. */
  readonly snrDb: number;
  /** From the first to the last voice, with the pauses between. */
  readonly spokenSeconds: number;
  readonly longestVoicedSeconds: number;
  /** How much the pitch wavers, as a part of itself; null without a voice. */
  readonly f0Cv: number | null;
}

/** A tenth of a second in all: a click is over sooner, and a voice that is too loud isn't. */
const PEAK_FRAMES = 10;

/** `hopSeconds` lie between the frames. */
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
 * The pitch of a hoarse voice is missed for a moment now and then, and a click hides any. The consonants
 * of ordinary talk take longer.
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

/** The standard deviation of a normal distribution, seen from the middle half of its values. */
const DEVIATIONS = 1.4826;

/** By the median, which frames heard an octave off don't move. */
const measureWavering = (pitches: readonly number[]) => {
  if (pitches.length === 0) return null;
  const middle = median(pitches);
  return (DEVIATIONS * median(pitches.map((hz) => Math.abs(hz - middle)))) / middle;
};
