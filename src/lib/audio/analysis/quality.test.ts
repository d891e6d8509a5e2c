import { expect, test } from 'vitest';
import { createDbHistogram, measureSignalToNoise } from './levels.ts';
import {
  computeWordsPerMinute,
  countWords,
  getPassageLocale,
  isRateKept,
  makePassageKey,
} from './passage.ts';
import {
  judgeTakeQuality,
  makePassageProfile,
  PRACTICE_PROFILE,
  VOWEL_PROFILE,
  type QualityProfile,
} from './quality.ts';
import { measureSignals, type QualitySignals } from './signals.ts';

const levels = (...levelsDb: readonly number[]) => {
  const histogram = createDbHistogram();
  for (const db of levelsDb) histogram.add(10 ** (db / 20));
  return histogram;
};
const times = (count: number, db: number) => Array<number>(count).fill(db);

test('a level at a rank lies between its neighbours', () => {
  const histogram = levels(-10, -40, -20, -30);
  const ranks = [0, 0.25, 0.5, 1].map((fraction) => histogram.rankDb(fraction));
  expect(ranks.map((db) => Math.round(db * 100) / 100)).toEqual([-40, -32.5, -25, -10]);
});

test.each([
  ['no voice', [], times(20, -50), 0],
  ['too little of the room', [-20], times(9, -10), 60],
  ['just enough of the room', [-20], times(10, -50), 30],
  ['a room without any sound', [-20], times(10, -Infinity), 60],
  ['a room louder than the voice', [-20], times(10, -10), -10],
  [
    'a room that is quiet for a quarter of the time',
    [-20],
    [...times(10, -70), ...times(20, -10)],
    50,
  ],
])('the voice above the room: %s', (_, voiced, unvoiced, snrDb) => {
  expect(measureSignalToNoise(levels(...voiced), levels(...unvoiced))).toBeCloseTo(snrDb);
});

test('a voice goes on while its pitch is missed for a moment', () => {
  const times = (count: number, hz: number | null, peak = 0.1) =>
    Array.from({ length: count }, () => ({ atSeconds: 0, hz, rms: hz ? 0.1 : 0.01, peak }));
  const heard = (...frames: readonly ReturnType<typeof times>[]) =>
    measureSignals([times(20, null), ...frames, times(20, null)].flat(), 0.01);
  const hoarse = [times(50, 200), times(4, null), times(9, 100), times(50, 204)];
  expect(heard(...hoarse)).toEqual({
    peak: expect.closeTo(0.1),
    snrDb: expect.closeTo(20),
    spokenSeconds: expect.closeTo(1.13),
    longestVoicedSeconds: expect.closeTo(1.13),
    f0Cv: expect.closeTo(0.03, 2),
  });
  const talk = [times(50, 200), times(5, null, 1), times(30, 200)];
  expect(heard(...talk)).toMatchObject({
    peak: expect.closeTo(0.1),
    spokenSeconds: 0.85,
    longestVoicedSeconds: 0.5,
  });
  expect(heard()).toMatchObject({ spokenSeconds: 0, longestVoicedSeconds: 0, f0Cv: null });
});

const good: QualitySignals = {
  peak: 0.979,
  snrDb: 15,
  spokenSeconds: 14,
  longestVoicedSeconds: 1.5,
  f0Cv: 0.08,
};
const ENGLISH = makePassageProfile(98, 'en');
const bad = { peak: 0.98, snrDb: 14.99, spokenSeconds: 1, longestVoicedSeconds: 1.49, f0Cv: 0.081 };

test.each<[string, Partial<QualitySignals>, QualityProfile, string[]]>([
  ['a good passage', {}, ENGLISH, []],
  ['a good vowel', {}, VOWEL_PROFILE, []],
  ['a passage with every fault', bad, ENGLISH, ['clipping', 'noise', 'underRead']],
  ['a vowel with every fault', bad, VOWEL_PROFILE, ['clipping', 'noise', 'tooShort', 'unsteady']],
  ['practice with every fault', bad, PRACTICE_PROFILE, ['clipping', 'noise']],
  ['a passage half read', { spokenSeconds: 13 }, ENGLISH, ['underRead']],
  ['a Polish one, which takes longer', {}, makePassageProfile(82, 'pl'), ['underRead']],
  ['a vowel without a voice', { f0Cv: null, longestVoicedSeconds: 0 }, VOWEL_PROFILE, ['tooShort']],
])('%s', (_, signals, profile, failed) => {
  const verdict = judgeTakeQuality({ ...good, ...signals }, profile);
  expect(verdict).toEqual({ ...good, ...signals, failed, passed: failed.length === 0 });
});

test('words are counted, and how fast they were read', () => {
  expect([' one  two\t three ', ' ', ''].map(countWords)).toEqual([3, 0, 0]);
  expect([computeWordsPerMinute(98, 30), computeWordsPerMinute(98, 0)]).toEqual([196, null]);
});

test('a passage is known by its text, whatever its case and spacing', () => {
  const keys = [
    makePassageKey('en', null),
    makePassageKey('pl', null),
    makePassageKey('pl', 'abc'),
  ];
  expect(keys).toEqual(['builtin-en', 'builtin-pl', 'custom-1a47e90b']);
  expect(keys.map(getPassageLocale)).toEqual(['en', 'pl', null]);
  expect(keys.map((key) => isRateKept(250, key))).toEqual([true, false, true]);
  expect(makePassageKey('en', ' Żółw  SAT\n')).toBe(makePassageKey('pl', 'żółw sat'));
  expect(makePassageKey('en', 'sat')).not.toBe(makePassageKey('en', 'sad'));
  // Stored keys depend on it.
  expect(makePassageKey('en', '😀')).toBe(makePassageKey('en', '😁'));
});
