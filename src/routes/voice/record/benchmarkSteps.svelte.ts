/** From the first take to a finished benchmark: the passage, three held vowels, and what they gave. */
import { computeResonanceScale, type Vowel } from '#lib/audio/analysis/formants.ts';
import { countWords, getReadingFloorSeconds } from '#lib/audio/analysis/passage.ts';
import { makePassageProfile, VOWEL_PROFILE } from '#lib/audio/analysis/quality.ts';
import { analysePassageTake, analyseVowelTake } from '#lib/audio/analysis/takes.ts';
import {
  LIVE_SAMPLE_RATE,
  type LiveAnalysis,
  type LiveTake,
} from '#lib/audio/live/liveAnalysis.ts';
import { todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { isCutOff, untilDrawn, type TakeCapture } from '../capture/takeCapture.svelte.ts';
import type { Passage } from './passages.ts';
import { texts } from './texts.ts';
import type { FormantPair } from '#lib/audio/analysis/linearPrediction.ts';
import type { TakeQuality } from '#lib/audio/analysis/quality.ts';
import type { PassageFigures } from '#lib/audio/analysis/takes.ts';

export const VOWELS: readonly Vowel[] = ['a', 'i', 'u'];
export const VOWEL_SECONDS = 3;
const LONGEST_VOWEL_SECONDS = 10;

interface PassageResult {
  /** The day of the recording: the benchmark may be saved after midnight, or after a lock. */
  readonly epochDay: EpochDay;
  readonly bytes: Uint8Array;
  readonly key: string;
  readonly figures: PassageFigures;
  readonly pitchTrack: string | null;
  readonly spokenRms: number;
  readonly captureChain: string;
}

/** Of the "a", whose sound is kept; the other vowels only give their resonances. */
interface VowelResult {
  readonly bytes: Uint8Array;
  readonly snrDb: number;
  readonly captureChain: string;
}

/** All that was done since the passage was read. */
export interface BenchmarkProgress {
  readonly step: 'vowel' | 'summary';
  readonly vowelIndex: number;
  readonly passageResult: PassageResult;
  readonly vowelResult?: VowelResult;
  readonly formants: Partial<Record<Vowel, FormantPair | null>>;
  readonly note: string;
}

export class BenchmarkSteps {
  step = $state<'passage' | 'vowel' | 'summary'>('passage');
  status = $state<'idle' | 'recording' | 'analysing' | 'retry'>('idle');
  vowelIndex = $state(0);
  /** Why the last take wasn't kept. */
  refused = $state.raw<TakeQuality>();
  passageResult = $state.raw<PassageResult>();
  vowelResult = $state.raw<VowelResult>();
  formants = $state<BenchmarkProgress['formants']>({});
  note = $state('');

  readonly #capture: TakeCapture;
  readonly #passage: () => Passage;
  /** The words may change before their take is measured. */
  #readPassage: Passage | undefined;

  constructor(capture: TakeCapture, passage: () => Passage) {
    this.#capture = capture;
    this.#passage = passage;
  }

  get vowel(): Vowel {
    return VOWELS[this.vowelIndex];
  }

  /** From 0 to 1: how much of the passage must have been read by now. */
  get readFraction(): number {
    const { text, locale } = this.#passage();
    const floor = getReadingFloorSeconds(countWords(text), locale);
    const spoken = this.#capture.report?.spokenSeconds ?? 0;
    return floor > 0 ? Math.min(1, spoken / floor) : 0;
  }

  async start() {
    const passage = this.#passage();
    const profile =
      this.step === 'vowel'
        ? { ...VOWEL_PROFILE, spokenRms: this.passageResult?.spokenRms }
        : makePassageProfile(countWords(passage.text), passage.locale);
    const isStarted = await this.#capture.start(profile, (live, report) => {
      if (this.#hasEnough(live, report)) void this.stop();
      else if (isCutOff(live)) void this.stop(true);
    });
    if (!isStarted) return;
    this.#readPassage = passage;
    this.status = 'recording';
  }

  #hasEnough(live: LiveAnalysis, report: TakeQuality) {
    return (
      this.step === 'vowel' &&
      (report.longestVoicedSeconds >= VOWEL_SECONDS ||
        live.secondsCaptured() >= LONGEST_VOWEL_SECONDS)
    );
  }

  /** `isCut`: the recording ended by itself, perhaps before the end of the passage. */
  async stop(isCut = false) {
    const live = this.#capture.release();
    if (!live) return;
    this.status = 'analysing';
    try {
      const take = await live.finish();
      await untilDrawn();
      if (this.#capture.left) return;
      if (!take) this.status = 'idle';
      else if (this.step === 'passage') this.#judgePassage(take, live.captureChain, isCut);
      else this.#judgeVowel(take, live.captureChain);
    } catch (error) {
      console.error('a benchmark take could not be finished', error);
      if (this.#capture.left) return;
      showToast(texts.couldNotReadTake, { kind: 'failed' });
      this.status = 'idle';
    }
  }

  #refuse(quality: TakeQuality) {
    this.refused = quality;
    this.status = 'retry';
  }

  #judgePassage({ bytes, samples }: LiveTake, captureChain: string, isCut: boolean) {
    const { text, key, locale } = this.#readPassage!;
    const words = countWords(text);
    const analysis = analysePassageTake(samples, LIVE_SAMPLE_RATE, words, locale, isCut);
    const { quality, figures, pitchTrack, spokenRms } = analysis;
    if (!quality.passed || !figures) return this.#refuse(quality);
    const epochDay = todayEpochDay();
    this.passageResult = { epochDay, bytes, key, figures, pitchTrack, spokenRms, captureChain };
    this.step = 'vowel';
    this.status = 'idle';
  }

  #judgeVowel({ bytes, samples }: LiveTake, captureChain: string) {
    const { spokenRms } = this.passageResult!;
    const { quality, formants } = analyseVowelTake(samples, LIVE_SAMPLE_RATE, spokenRms);
    if (!quality.passed) return this.#refuse(quality);
    if (this.vowel === 'a') this.vowelResult = { bytes, snrDb: quality.snrDb, captureChain };
    this.formants[this.vowel] = formants;
    this.#advance();
  }

  /** Takes nothing of the vowel, also where an attempt at it failed. */
  skipVowel() {
    if (this.#capture.asking) return;
    this.#advance();
  }

  #advance() {
    this.status = 'idle';
    if (this.vowelIndex < VOWELS.length - 1) this.vowelIndex += 1;
    else this.step = 'summary';
  }

  /** Undefined until the passage is read. */
  get progress(): BenchmarkProgress | undefined {
    const { step, vowelIndex, passageResult, vowelResult, formants, note } = this;
    if (step === 'passage' || !passageResult) return undefined;
    return { step, vowelIndex, passageResult, vowelResult, formants, note };
  }

  resume(progress: BenchmarkProgress) {
    Object.assign(this, progress);
  }

  /** All that was measured; undefined until the passage is read. */
  get measured() {
    const passage = this.passageResult;
    if (!passage) return undefined;
    const held = VOWELS.flatMap((vowel) => {
      const formants = this.formants[vowel];
      return formants ? [{ vowel, formants }] : [];
    });
    return {
      ...passage.figures,
      epochDay: passage.epochDay,
      passageKey: passage.key,
      passageAudio: passage.bytes,
      vowelAudio: this.vowelResult?.bytes,
      f1Hz: this.formants.a?.f1Hz ?? null,
      f2Hz: this.formants.a?.f2Hz ?? null,
      snrDb: this.vowelResult?.snrDb ?? null,
      pitchTrack: passage.pitchTrack,
      captureChain: (this.vowelResult ?? passage).captureChain,
      resonanceScale: computeResonanceScale(held),
    };
  }
}
