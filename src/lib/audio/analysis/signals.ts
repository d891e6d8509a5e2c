/** What tells a good take from a bad one, gathered while it lasts or from the finished recording. */
import { createDbHistogram, measureSignalToNoise } from './levels.ts';
import { getPitchWindow, measureFrameRms, type PitchAnalysis } from './pitch.ts';

export interface QualitySignals {
  readonly peak: number;
  /** The voice above the room. */
  readonly snrDb: number;
  readonly voicedSeconds: number;
  readonly longestVoicedSeconds: number;
  /** How much the pitch wavers, as a part of itself; null without a voice. */
  readonly f0Cv: number | null;
}

export interface SignalsCollector {
  observeSamples(samples: Float32Array): void;
  observeFrame(rms: number, hz: number | null): void;
  signals(): QualitySignals;
}

export const createQualitySignals = (hopSeconds: number): SignalsCollector => {
  const voiced = createDbHistogram();
  const unvoiced = createDbHistogram();
  let peak = 0;
  let run = 0;
  let longestRun = 0;
  let meanHz = 0;
  let squaredDeviations = 0;

  return {
    observeSamples(samples) {
      for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
    },
    observeFrame(rms, hz) {
      if (hz === null) {
        unvoiced.add(rms);
        run = 0;
        return;
      }
      voiced.add(rms);
      run += 1;
      longestRun = Math.max(longestRun, run);
      const deviation = hz - meanHz;
      meanHz += deviation / voiced.count;
      squaredDeviations += deviation * (hz - meanHz);
    },
    signals: () => ({
      peak,
      snrDb: measureSignalToNoise(voiced, unvoiced),
      voicedSeconds: voiced.count * hopSeconds,
      longestVoicedSeconds: longestRun * hopSeconds,
      f0Cv: meanHz === 0 ? null : Math.sqrt(squaredDeviations / voiced.count) / meanHz,
    }),
  };
};

export const measureTakeSignals = (
  samples: Float32Array,
  sampleRate: number,
  { frames }: PitchAnalysis,
): QualitySignals => {
  const { hop, hopSeconds } = getPitchWindow(sampleRate);
  const collector = createQualitySignals(hopSeconds);
  collector.observeSamples(samples);
  for (const { atSeconds, hz } of frames) {
    const start = Math.round(atSeconds * sampleRate);
    const length = Math.min(hop, samples.length - start);
    if (length <= 0) break;
    collector.observeFrame(measureFrameRms(samples, start, length), hz);
  }
  return collector.signals();
};
