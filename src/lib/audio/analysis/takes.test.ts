import { expect, test } from 'vitest';
import { joinSounds, noise, silence, tone, TONE_RATE, vowel } from '../../../../test/tones.ts';
import { computeResonanceScale, estimateFormants } from './formants.ts';
import { trackPitch } from './pitch.ts';
import { analysePassageTake, analyseVowelTake, summarisePracticeTake } from './takes.ts';

test('a passage gives its figures, its pitch over time and a verdict', () => {
  const voice = joinSounds(silence(0.5), tone(200, 1), silence(0.5), tone(220, 1), silence(0.5));
  const { quality, pitchTrack, figures } = analysePassageTake(voice, TONE_RATE, 10, 'en');
  expect(quality).toMatchObject({ passed: true, failed: [], snrDb: 60 });
  expect(pitchTrack).toBe(',,200.0,200.0,200.0,200.0,,,220.0,220.0,220.0,220.0');
  expect(figures!.f0P10Hz).toBeCloseTo(200, 0);
  expect(figures!.f0P90Hz).toBeCloseTo(220, 0);
  expect(figures!.wordsPerMinute).toBeGreaterThan(230);
  expect(figures!.wordsPerMinute).toBeLessThan(245);

  const nothing = analysePassageTake(noise(), TONE_RATE, 10, 'en');
  expect(nothing).toMatchObject({ pitchTrack: null, figures: null });
  expect(nothing.quality.failed).toEqual(['noise', 'underRead']);
});

test('a held vowel is judged, and tells its resonances', () => {
  const held = analyseVowelTake(vowel([770, 1320, 2600], 1.8), TONE_RATE);
  expect(held.quality.failed).toEqual([]);
  expect(Math.abs(held.formants!.f1Hz - 770)).toBeLessThan(40);
  expect(Math.abs(held.formants!.f2Hz - 1320)).toBeLessThan(40);

  const overdriven = tone(220, 1).map((sample) => Math.max(-1, Math.min(1, 4 * sample)));
  expect(analyseVowelTake(overdriven, TONE_RATE).quality.failed).toEqual(['clipping', 'tooShort']);
  expect(analyseVowelTake(silence(), TONE_RATE)).toMatchObject({
    quality: { failed: ['noise', 'tooShort'] },
    formants: null,
  });
});

test('resonances need five frames that tell them', () => {
  const sound = vowel([770, 1320, 2600]);
  const pitch = trackPitch(sound, TONE_RATE);
  const estimateFrom = (count: number) =>
    estimateFormants(sound, TONE_RATE, { ...pitch, frames: pitch.frames.slice(20, 20 + count) });
  expect([estimateFrom(4), estimateFrom(5)]).toEqual([null, expect.anything()]);
  expect(estimateFormants(sound.subarray(0, 399), TONE_RATE, pitch)).toBeNull();
});

test('the resonance of a voice needs two vowels', () => {
  const a = { vowel: 'a', formants: { f1Hz: 770, f2Hz: 1320 } } as const;
  const i = { vowel: 'i', formants: { f1Hz: 330, f2Hz: 2530 } } as const;
  expect(computeResonanceScale([a])).toBeNull();
  expect(computeResonanceScale([a, i])).toBeCloseTo(1.1);
});

test('practice is summed up by its range and its middle', () => {
  const frames = [300, null, 100, 200, 210].map((hz, at) => ({ atSeconds: at / 100, hz }));
  expect(summarisePracticeTake(frames)).toEqual({ minHz: 100, maxHz: 300, medianHz: 205 });
  expect(summarisePracticeTake([{ atSeconds: 0, hz: null }])).toBeNull();
});
