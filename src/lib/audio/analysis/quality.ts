/** Judges whether a take is good enough for its figures to mean something. */
import type { Locale } from '#lib/messages/locale.ts';
import { getReadingFloorSeconds } from './passage.ts';
import type { QualitySignals } from './signals.ts';

export type QualityCheck = 'clipping' | 'noise' | 'tooShort' | 'underRead' | 'unsteady';

/** What counts for a kind of take. */
export interface QualityProfile {
  /** Advice follows this order. */
  readonly checks: readonly QualityCheck[];
  /** How long somebody must have spoken for the passage to have been read. */
  readonly readingFloorSeconds: number;
  /** How loud the person spoke in the take before. With it, a hum is told before they begin to speak. */
  readonly spokenRms?: number;
}

export interface TakeQuality extends QualitySignals {
  readonly failed: readonly QualityCheck[];
  readonly passed: boolean;
}

export const VOWEL_PROFILE: QualityProfile = {
  checks: ['clipping', 'noise', 'tooShort', 'unsteady'],
  readingFloorSeconds: 0,
};

export const PRACTICE_PROFILE: QualityProfile = {
  checks: ['clipping', 'noise'],
  readingFloorSeconds: 0,
};

export const makePassageProfile = (wordCount: number, locale: Locale): QualityProfile => ({
  checks: ['clipping', 'noise', 'underRead'],
  readingFloorSeconds: getReadingFloorSeconds(wordCount, locale),
});

const FAILS: Readonly<
  Record<QualityCheck, (signals: QualitySignals, profile: QualityProfile) => boolean>
> = {
  clipping: ({ peak }) => peak >= 0.98,
  noise: ({ snrDb }) => snrDb < 15,
  tooShort: ({ longestVoicedSeconds }) => longestVoicedSeconds < 1.5,
  underRead: ({ spokenSeconds }, { readingFloorSeconds }) => spokenSeconds < readingFloorSeconds,
  unsteady: ({ f0Cv }) => f0Cv !== null && f0Cv > 0.08,
};

export const judgeTakeQuality = (signals: QualitySignals, profile: QualityProfile): TakeQuality => {
  const failed = profile.checks.filter((check) => FAILS[check](signals, profile));
  return { ...signals, failed, passed: failed.length === 0 };
};
