/*
 * Runs the voice areas against a journal from openJournal, and the functions for pitch tracks on
 * plain numbers. The journal tests write through the areas and read back both the rows and the
 * list of stored files, because a benchmark has to take its files along when it goes. The track
 * tests follow readings from frames through fields to text and back.
 */
import { expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import {
  binPitchTrack,
  encodePitchTrack,
  isValidPitchTrack,
  median,
  parsePitchTrack,
  percentile,
  type PitchFrame,
} from './track.ts';

const DAY = 20_000;
const figures = {
  f0MedianHz: 180,
  f0P10Hz: 150,
  f0P90Hz: 230,
  semitoneSd: 2.5,
  wordsPerMinute: 140,
  f1Hz: null,
  f2Hz: null,
  snrDb: null,
};

test('a benchmark keeps its recordings as long as itself', async () => {
  const { areas, files } = await openJournal();
  const { voiceBenchmarks } = areas;
  const audio = new Uint8Array(3);
  const measured = { epochDay: DAY, passageKey: 'north-wind', passageAudio: audio, ...figures };
  const first = await voiceBenchmarks.saveBenchmark(measured);
  const cut = { ...measured, wordsPerMinute: null };
  const second = await voiceBenchmarks.saveBenchmark({ ...cut, vowelAudio: audio, note: 'x' });
  // One passage from the first benchmark, and a passage and a vowel from the second, make three
  // files.
  expect(await files.list()).toHaveLength(3);
  expect(await voiceBenchmarks.getBenchmarksOnDay(DAY)).toMatchObject([
    { id: first, vowelFileName: null, note: null, ...figures },
    { id: second, note: 'x', wordsPerMinute: null },
  ]);
  await voiceBenchmarks.deleteBenchmark(second);
  // Deleting the same benchmark again has to pass without an error and must not touch the first
  // one's file, the one that is left.
  await voiceBenchmarks.deleteBenchmark(second);
  expect(await files.list()).toHaveLength(1);
  expect(await voiceBenchmarks.lastWriteEpochDay(DAY - 1)).toBeNull();
});

test('a practice take may leave open how it felt, but not invent a feeling', async () => {
  const { voicePracticeTakes } = (await openJournal()).areas;
  const take = { epochDay: DAY, minHz: 150, maxHz: 240, medianHz: 190 };
  await voicePracticeTakes.addTake({ ...take, feltSense: null });
  // 0 and 6 lie just outside the range, and 2.5 lies inside it but isn't whole.
  for (const feltSense of [0, 6, 2.5]) {
    await expect(voicePracticeTakes.addTake({ ...take, feltSense })).rejects.toThrow(
      `invalid felt sense: ${feltSense}`,
    );
  }
  // The list holds just the take without a feeling, so a refused take has left no row behind.
  expect(await voicePracticeTakes.getTakes()).toMatchObject([{ ...take, feltSense: null }]);
});

test('the middle of some values, and other places between them', () => {
  // Sorted, the second list is 1, 2, 3, 4; its middle is position 1.5, halfway between 2 and 3.
  expect([median([3, 1, 2]), median([4, 1, 3, 2])]).toEqual([2, 2.5]);
  // Position 0.1 × 3 = 0.3 lies between 1 and 2, which gives 1.3.
  expect(percentile([1, 2, 3, 4], 0.1)).toBeCloseTo(1.3);
});

const frames = (...heard: [atSeconds: number, hz: number | null][]): PitchFrame[] =>
  heard.map(([atSeconds, hz]) => ({ atSeconds, hz }));

test('a pitch track holds one value for each quarter second, and ends with the voice', () => {
  const encode = (...heard: [number, number | null][]) =>
    encodePitchTrack(binPitchTrack(frames(...heard)));
  const text = encode(
    [0, 200],
    [0.01, 202],
    [0.02, 204],
    [0.3, null],
    [0.5, 210],
    [0.51, 214],
    [0.9, null],
  );
  // 200, 202 and 204 share the first quarter second, with a median of 202. The next has no voice
  // and stays empty, the third gives 212, and the silence at 0.9 adds no field at the end.
  expect(text).toBe('202.0,,212.0');
  expect(parsePitchTrack(text)).toEqual(frames([0, 202], [0.25, null], [0.5, 212]));
  // 0.6 s falls into field 2, so two empty fields come before it.
  expect(encode([0.6, 98.45])).toBe(',,98.5');
  expect([encode([0, null]), encode(), parsePitchTrack(null), parsePitchTrack('')]).toEqual([
    null,
    null,
    null,
    null,
  ]);
});

// 4800 commas make 4801 fields, one too many. The last text has few enough fields, but its 29,000
// characters exceed the 28,800 allowed.
test.each([
  ['', true],
  ['50', true],
  ['600.0,,123.456', true],
  ['49.9', false],
  ['600.1', false],
  ['1000', false],
  ['100.', false],
  ['.5', false],
  ['-100', false],
  ['1e2', false],
  [' 100', false],
  [','.repeat(4800), false],
  ['100.00000,'.repeat(2900), false],
])('the pitch track "%.20s" from outside: %s', (text, isValid) => {
  expect(isValidPitchTrack(text)).toBe(isValid);
});
