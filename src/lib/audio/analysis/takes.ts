/** What is kept of a finished take. Each of these keeps the page busy for as long as it works. */
import type { Locale } from '#lib/messages/locale.ts';
import { binPitchTrack, encodePitchTrack, median, type PitchFrame } from '#lib/data/voice/track.ts';
import { estimateFormants } from './formants.ts';
import { measureLoudness } from './hum.ts';
import type { FormantPair } from './linearPrediction.ts';
import { computeWordsPerMinute } from './passage.ts';
import { getPitchWindow, trackPitch } from './pitch.ts';
import {
  judgeTakeQuality,
  makePassageProfile,
  VOWEL_PROFILE,
  type QualityProfile,
  type TakeQuality,
} from './quality.ts';
import { measureSignals } from './signals.ts';

export interface PassageFigures {
  readonly f0MedianHz: number;
  readonly f0P10Hz: number;
  readonly f0P90Hz: number;
  readonly semitoneSd: number;
  /** Null where the take was cut off: nobody knows how much was read. */
  readonly wordsPerMinute: number | null;
}

export interface PassageTakeAnalysis {
  readonly quality: TakeQuality;
  readonly pitchTrack: string | null;
  /** Null without a voice. */
  readonly figures: PassageFigures | null;
  /** How loud the person spoke. */
  readonly spokenRms: number;
}

export const analysePassageTake = (
  samples: Float32Array,
  sampleRate: number,
  wordCount: number,
  locale: Locale,
  isCut = false,
): PassageTakeAnalysis => {
  const profile = makePassageProfile(wordCount, locale);
  const { pitch, quality } = judgeTake(samples, sampleRate, profile);
  const { stats } = pitch;
  return {
    quality,
    pitchTrack: encodePitchTrack(binPitchTrack(pitch.frames)),
    figures: stats && {
      f0MedianHz: stats.medianHz,
      f0P10Hz: stats.p10Hz,
      f0P90Hz: stats.p90Hz,
      semitoneSd: stats.semitoneSd,
      wordsPerMinute: isCut ? null : computeWordsPerMinute(wordCount, quality.spokenSeconds),
    },
    spokenRms: measureLoudness(pitch.frames),
  };
};

export interface VowelTakeAnalysis {
  readonly quality: TakeQuality;
  /** A good take may still have none. */
  readonly formants: FormantPair | null;
}

/** `spokenRms` is how loud the passage was read. */
export const analyseVowelTake = (
  samples: Float32Array,
  sampleRate: number,
  spokenRms?: number,
): VowelTakeAnalysis => {
  const { pitch, quality } = judgeTake(samples, sampleRate, { ...VOWEL_PROFILE, spokenRms });
  return { quality, formants: estimateFormants(samples, sampleRate, pitch) };
};

const judgeTake = (samples: Float32Array, sampleRate: number, profile: QualityProfile) => {
  const pitch = trackPitch(samples, sampleRate, profile.spokenRms);
  const signals = measureSignals(pitch.frames, getPitchWindow(sampleRate).hopSeconds);
  return { pitch, quality: judgeTakeQuality(signals, profile) };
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
  const pitches = smooth(dropStrays(frames.map(({ hz }) => hz)));
  const voiced = pitches.filter((hz) => hz !== null).toSorted((a, b) => a - b);
  if (voiced.length === 0) return null;
  return { minHz: voiced[0], maxHz: voiced[voiced.length - 1], medianHz: median(voiced) };
};

type Pitches = readonly (number | null)[];

/** In frames to either side: an eighth of a second. */
const STRAY_REACH = 12;
const FRAMES_OF_A_VOICE = 8;
const MOST_SEMITONES_AWAY = 6;

/** Drops moments that were heard an octave off, and knocks: they would be the highest and lowest pitch. */
const dropStrays = (pitches: Pitches): Pitches =>
  pitches.map((hz, index) => {
    const around = voicedAround(pitches, index, STRAY_REACH);
    if (hz === null || around.length < FRAMES_OF_A_VOICE) return null;
    return Math.abs(12 * Math.log2(hz / median(around))) <= MOST_SEMITONES_AWAY ? hz : null;
  });

const smooth = (pitches: Pitches): Pitches =>
  pitches.map((hz, index) => {
    const around = voicedAround(pitches, index, 2);
    return hz === null || around.length < 3 ? null : median(around);
  });

const voicedAround = (pitches: Pitches, index: number, reach: number) =>
  pitches.slice(Math.max(0, index - reach), index + reach + 1).filter((hz) => hz !== null);
