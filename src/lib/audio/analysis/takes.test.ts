/*
 * Feeds generated tones, vowels, hums and noise to the analysis of finished takes, and compares
 * the figures with what went into the sounds. Passages and held notes go from samples through
 * pitch tracking to signals, a verdict and resonances; practice is summed up from pitch frames
 * alone. Later tests share one spoken passage and lay hums, a fan or knocks behind it, so whatever
 * shifts there comes from the background.
 */
import { expect, test } from 'vitest';
import {
  joinSounds,
  mixSounds,
  noise,
  silence,
  tone,
  TONE_RATE,
  vowel,
} from '../../../../test/tones.ts';
import { computeResonanceScale, estimateFormants } from './formants.ts';
import { trackPitch } from './pitch.ts';
import { analysePassageTake, analyseVowelTake, summarisePracticeTake } from './takes.ts';

test('a passage gives its figures, its pitch over time and a verdict', () => {
  // Speech runs from 0.5 to 3 seconds, pause included, so 10 words in 2.5 seconds make 240 a
  // minute.
  const voice = joinSounds(silence(0.5), tone(200, 1), silence(0.5), tone(220, 1), silence(0.5));
  const { quality, pitchTrack, figures } = analysePassageTake(voice, TONE_RATE, 10, 'en');
  expect(quality).toMatchObject({ passed: true, failed: [], snrDb: 60 });
  // An entry covers a quarter of a second: two empty ones for the first pause, then four at 200.
  // The silence at the end leaves none.
  expect(pitchTrack).toBe(',,200.0,200.0,200.0,200.0,,,220.0,220.0,220.0,220.0');
  expect(figures!.f0P10Hz).toBeCloseTo(200, 0);
  expect(figures!.f0P90Hz).toBeCloseTo(220, 0);
  expect(figures!.wordsPerMinute).toBeGreaterThan(230);
  expect(figures!.wordsPerMinute).toBeLessThan(245);

  const nothing = analysePassageTake(noise(), TONE_RATE, 10, 'en');
  expect(nothing).toMatchObject({ pitchTrack: null, figures: null });
  // Without a pitch the spoken time is 0, which is below the floor for 10 words.
  expect(nothing.quality.failed).toEqual(['noise', 'underRead']);
});

test('a held vowel is judged, and tells its resonances', () => {
  const held = analyseVowelTake(vowel([770, 1320, 2600], 1.8), TONE_RATE);
  expect(held.quality.failed).toEqual([]);
  expect(Math.abs(held.formants!.f1Hz - 770)).toBeLessThan(40);
  expect(Math.abs(held.formants!.f2Hz - 1320)).toBeLessThan(40);

  // The noise starts and stops with the vowel, so it falls into voiced frames and counts as voice.
  // Only the silence in front is measured as the room.
  const breathy = mixSounds(vowel([770, 1320, 2600], 3), noise(3, 0.1));
  const { quality } = analyseVowelTake(joinSounds(silence(0.3), breathy), TONE_RATE);
  expect(quality).toMatchObject({ failed: [], snrDb: 60 });

  // Four times the level, cut off at 1, reaches the clipping limit of 0.98, and one second is less
  // than the 1.5 that a note needs. The order of the failures is that of the vowel profile.
  const overdriven = tone(220, 1).map((sample) => Math.max(-1, Math.min(1, 4 * sample)));
  expect(analyseVowelTake(overdriven, TONE_RATE).quality.failed).toEqual(['clipping', 'tooShort']);
  // Silence is not called unsteady: without a pitch there is no wavering to measure, and null
  // passes that check.
  expect(analyseVowelTake(silence(), TONE_RATE)).toMatchObject({
    quality: { failed: ['noise', 'tooShort'] },
    formants: null,
  });
});

test('noise in the room changes no resonance', () => {
  const held = vowel([320, 800, 2350, 3400], 2, 140);
  const measure = (sound: Float32Array) => analyseVowelTake(sound, TONE_RATE).formants!;
  const quiet = measure(held);
  const loud = measure(mixSounds(held, noise(2, 0.03)));
  expect(Math.abs(loud.f1Hz / quiet.f1Hz - 1)).toBeLessThan(0.03);
  expect(Math.abs(loud.f2Hz / quiet.f2Hz - 1)).toBeLessThan(0.03);
});

test('resonances need five frames that tell them', () => {
  const sound = vowel([770, 1320, 2600]);
  const pitch = trackPitch(sound, TONE_RATE);
  // Starts at frame 20 and changes nothing but the number of frames, so the step from 4 to 5 alone
  // decides between null and a result.
  const estimateFrom = (count: number) =>
    estimateFormants(sound, TONE_RATE, { ...pitch, frames: pitch.frames.slice(20, 20 + count) });
  expect([estimateFrom(4), estimateFrom(5)]).toEqual([null, expect.anything()]);
  // The pitch track is still whole here; it is the sound that is too short.
  expect(estimateFormants(sound.subarray(0, 399), TONE_RATE, pitch)).toBeNull();
});

test('the resonance of a voice needs two vowels', () => {
  const a = { vowel: 'a', formants: { f1Hz: 770, f2Hz: 1320 } } as const;
  const i = { vowel: 'i', formants: { f1Hz: 330, f2Hz: 2530 } } as const;
  expect(computeResonanceScale([a])).toBeNull();
  expect(computeResonanceScale([a, i])).toBeCloseTo(1.1);
});

const pause = silence(0.5);
/**
 * Each vowel follows a pause, so the passage ends on a voice. Whoever needs silence at the end
 * adds another pause.
 */
const said = [180, 200, 220, 240].flatMap((hz) => [pause, vowel([700, 1200], 1, hz)]);
/**
 * At 120 Hz it lies below the lowest vowel of 180, so a hum taken for a voice would pull the low
 * figures down.
 */
const hum = (strength: number) => tone(120, 9, strength);
/** Hollow, and over at once. */
const knocks = joinSounds(
  ...Array.from({ length: 8 }, () => [tone(90, 0.06, 0.3), silence(0.93)]).flat(),
);

test.each([
  ['nothing', silence(9)],
  ['a hum', hum(0.002)],
  ['a louder hum', hum(0.006)],
  ['a fan', noise(9, 0.005)],
  ['knocks', knocks],
])('a voice measures the same with %s behind it', (_, behind) => {
  const sound = mixSounds(joinSounds(...said, pause), behind);
  const { quality, figures } = analysePassageTake(sound, TONE_RATE, 18, 'en');
  // Practice drops strays by itself and the passage relies on its statistics, so both ways are
  // held to the same range.
  const { minHz, maxHz } = summarisePracticeTake(trackPitch(sound, TONE_RATE).frames)!;
  const { f0P10Hz, f0P90Hz } = figures!;
  // Rounded to tens: 18 stands for anything from 175 up to 185 Hz.
  expect([f0P10Hz, minHz].map((hz) => Math.round(hz / 10))).toEqual([18, 18]);
  expect([f0P90Hz, maxHz].map((hz) => Math.round(hz / 10))).toEqual([24, 24]);
  expect(quality.failed).toEqual([]);
});

test('a note may be held in a room that hums, but the hum alone is none', () => {
  const held = mixSounds(joinSounds(silence(1), vowel([770, 1320], 2, 200)), hum(0.002));
  const { quality, formants } = analyseVowelTake(held, TONE_RATE);
  expect(quality.failed).toEqual([]);
  expect(quality.longestVoicedSeconds).toBeCloseTo(2, 1);
  expect(formants).not.toBeNull();
  // Only the loudness is used from this passage, and the number of words has no part in it. It
  // lets the next line tell a hum from a voice though nobody speaks.
  const { spokenRms } = analysePassageTake(held, TONE_RATE, 5, 'en');
  expect(analyseVowelTake(hum(0.002), TONE_RATE, spokenRms).quality.spokenSeconds).toBe(0);
});

test('a reading that was cut off has no rate', () => {
  const { figures } = analysePassageTake(joinSounds(...said), TONE_RATE, 18, 'en', true);
  expect(figures).toMatchObject({ f0MedianHz: expect.any(Number), wordsPerMinute: null });
});

test('practice is summed up by its range and its middle, whatever was misheard for a moment', () => {
  const heard = (...notes: readonly (readonly [count: number, hz: number | null])[]) =>
    notes
      .flatMap(([count, hz]) => Array<number | null>(count).fill(hz))
      .map((hz, at) => ({ atSeconds: at / 100, hz }));
  // The 400s lie 11 semitones above the median around them and the 100 nearly 13 below, where 6
  // are allowed. The 90s are near enough to each other, but five voiced frames are fewer than the
  // eight a voice needs.
  const frames = heard([30, 200], [4, 400], [30, 210], [1, 100], [30, 240], [30, null], [5, 90]);
  expect(summarisePracticeTake(frames)).toEqual({ minHz: 200, maxHz: 240, medianHz: 210 });
  expect(summarisePracticeTake(heard([5, 200]))).toBeNull();
});
