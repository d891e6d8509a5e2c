/** What tells a good take from a bad one, while it lasts or when it is finished. */
import { createDbHistogram, measureSignalToNoise } from './levels.ts';
import { getPitchWindow, type HeardFrame, type PitchAnalysis } from './pitch.ts';

export interface QualitySignals {
  readonly peak: number;
  /** The voice above the room. */
  readonly snrDb: number;
  readonly voicedSeconds: number;
  readonly longestVoicedSeconds: number;
  /** How much the pitch wavers, as a part of itself; null without a voice. */
  readonly f0Cv: number | null;
}

export const measurePeak = (samples: Float32Array): number =>
  samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);

/** `hopSeconds` lie between the frames. */
export const measureSignals = (
  frames: readonly HeardFrame[],
  peak: number,
  hopSeconds: number,
): QualitySignals => {
  const voiced = createDbHistogram();
  const unvoiced = createDbHistogram();
  let run = 0;
  let longestRun = 0;
  let meanHz = 0;
  let squaredDeviations = 0;
  for (const { hz, rms } of frames) {
    if (hz === null) {
      unvoiced.add(rms);
      run = 0;
      continue;
    }
    voiced.add(rms);
    run += 1;
    longestRun = Math.max(longestRun, run);
    const deviation = hz - meanHz;
    meanHz += deviation / voiced.count;
    squaredDeviations += deviation * (hz - meanHz);
  }
  return {
    peak,
    snrDb: measureSignalToNoise(voiced, unvoiced),
    voicedSeconds: voiced.count * hopSeconds,
    longestVoicedSeconds: longestRun * hopSeconds,
    f0Cv: meanHz === 0 ? null : Math.sqrt(squaredDeviations / voiced.count) / meanHz,
  };
};

export const measureTakeSignals = (
  samples: Float32Array,
  sampleRate: number,
  { frames }: PitchAnalysis,
): QualitySignals =>
  measureSignals(frames, measurePeak(samples), getPitchWindow(sampleRate).hopSeconds);
