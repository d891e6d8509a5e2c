/** What is kept of a finished take. Each of these keeps the page busy for as long as it works. */
import type { Locale } from '#lib/messages/locale.ts';
import { binPitchTrack, encodePitchTrack, median, type PitchFrame } from '#lib/data/voice/track.ts';
import { estimateFormants } from './formants.ts';
import type { FormantPair } from './linearPrediction.ts';
import { computeWordsPerMinute } from './passage.ts';
import { trackPitch } from './pitch.ts';
import {
  judgeTakeQuality,
  makePassageProfile,
  VOWEL_PROFILE,
  type TakeQuality,
} from './quality.ts';
import { measureTakeSignals } from './signals.ts';

export interface PassageFigures {
  readonly f0MedianHz: number;
  readonly f0P10Hz: number;
  readonly f0P90Hz: number;
  readonly semitoneSd: number;
  readonly wordsPerMinute: number;
}

export interface PassageTakeAnalysis {
  readonly quality: TakeQuality;
  readonly pitchTrack: string | null;
  /** Null without a voice. */
  readonly figures: PassageFigures | null;
}

export const analysePassageTake = (
  samples: Float32Array,
  sampleRate: number,
  wordCount: number,
  locale: Locale,
): PassageTakeAnalysis => {
  const pitch = trackPitch(samples, sampleRate);
  const signals = measureTakeSignals(samples, sampleRate, pitch);
  const wordsPerMinute = computeWordsPerMinute(wordCount, pitch.spokenSeconds);
  const { stats } = pitch;
  return {
    quality: judgeTakeQuality(signals, makePassageProfile(wordCount, locale)),
    pitchTrack: encodePitchTrack(binPitchTrack(pitch.frames)),
    figures:
      stats && wordsPerMinute !== null
        ? {
            f0MedianHz: stats.medianHz,
            f0P10Hz: stats.p10Hz,
            f0P90Hz: stats.p90Hz,
            semitoneSd: stats.semitoneSd,
            wordsPerMinute,
          }
        : null,
  };
};

export interface VowelTakeAnalysis {
  readonly quality: TakeQuality;
  /** A good take may still have none. */
  readonly formants: FormantPair | null;
}

export const analyseVowelTake = (samples: Float32Array, sampleRate: number): VowelTakeAnalysis => {
  const pitch = trackPitch(samples, sampleRate);
  const signals = measureTakeSignals(samples, sampleRate, pitch);
  return {
    quality: judgeTakeQuality(signals, VOWEL_PROFILE),
    formants: estimateFormants(samples, sampleRate, pitch),
  };
};

export interface PracticeTakeSummary {
  readonly minHz: number;
  readonly maxHz: number;
  readonly medianHz: number;
}

/** Null without a voice. */
export const summarisePracticeTake = (
  frames: readonly PitchFrame[],
): PracticeTakeSummary | null => {
  const voiced = frames.flatMap(({ hz }) => hz ?? []).toSorted((a, b) => a - b);
  if (voiced.length === 0) return null;
  return { minHz: voiced[0], maxHz: voiced[voiced.length - 1], medianHz: median(voiced) };
};
