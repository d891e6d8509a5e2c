/*
 * Checks the arithmetic behind the bars of a waveform, how long decoded peaks are kept, who may
 * play, and how the clock is written. The peaks and the playing media live in module state that
 * outlasts a test, so the tests run the session reset hooks where they need a lock.
 */
import { expect, test, vi } from 'vitest';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { formatMediaClock } from './mediaClock.ts';
import { claimSolePlayback } from './solePlayback.ts';
import { cachedPeaks, computePeaks, resamplePeaks, waveBarCount } from './waveform.ts';

const samples = (...values: number[]) => Float32Array.from(values);

test('the loudest bar is 1, silence stays silent, and the channels are heard as one', () => {
  // Five samples in two bars are 2.5 each, cut to 0–1 and 2–4. Their loudness is √(0.01/2) ≈ 0.071
  // and √(0.09/3) ≈ 0.173; divided by the louder, that makes 0.41 and 1.
  expect([...computePeaks([samples(0, 0.1, 0.1, 0.2, 0.2)], 2)]).toEqual([
    expect.closeTo(0.41, 2),
    1,
  ]);
  const ten = samples(1, 1, 0, 0, 0, 0.5, 0.5, 0, 0, 0);
  expect([...computePeaks([ten], 4)]).toEqual([1, 0, 0.5, 0]);
  expect([...computePeaks([samples(0, 0)], 2)]).toEqual([0, 0]);
  // Opposite channels cancel out when averaged, and the silence left isn't divided by its own zero
  // peak.
  expect([...computePeaks([samples(1, 1), samples(-1, -1)], 2)]).toEqual([0, 0]);
  expect([computePeaks([], 3).length, computePeaks([samples(1)], -1).length]).toEqual([3, 0]);
  // With fewer samples than bars, a slice still takes at least one, so the same sample fills all
  // three.
  expect([...computePeaks([samples(1)], 3)]).toEqual([1, 1, 1]);
});

test('a narrow player draws fewer bars, and none is ever stretched', () => {
  expect([31, 200, 256, 1000, Number.NaN].map(waveBarCount)).toEqual([8, 50, 64, 64, 8]);
  const peaks = samples(0, 1, 0.5, 0.5);
  expect(resamplePeaks(peaks, 4)).toBe(peaks);
  expect([...resamplePeaks(peaks, 2)]).toEqual([0.5, 0.5]);
  // Slices of 4/3 begin at 0, 1 and 2; the last holds two values, and their mean is 0.5.
  expect([...resamplePeaks(peaks, 3)]).toEqual([0, 1, 0.5]);
});

test('a stored recording is decoded once for all players, and again after a lock', async () => {
  const compute = vi.fn(async () => samples(1));
  const ask = () => cachedPeaks('a.webm', compute);
  const [first, second] = await Promise.all([ask(), ask()]);
  expect([first === second, compute.mock.calls.length]).toEqual([true, 1]);

  const slow = Promise.withResolvers<Float32Array>();
  const late = cachedPeaks('b.webm', () => slow.promise);
  // The lock swaps the map while 'b.webm' is still being computed, so that result lands in the old
  // one and must be computed again: one call before the lock and two after it.
  runSessionResetHooks();
  slow.resolve(samples(1));
  await late;
  await ask();
  await cachedPeaks('b.webm', compute);
  expect(compute).toHaveBeenCalledTimes(3);

  const failing = vi.fn(async () => Promise.reject(new Error('no')));
  expect([await cachedPeaks('c.webm', failing), await cachedPeaks('c.webm', failing)]).toEqual([
    null,
    null,
  ]);
  expect(failing).toHaveBeenCalledTimes(2);
  // Without a key the promise is handed through as it is, so a failure rejects here instead of
  // becoming null.
  await expect(cachedPeaks(null, failing)).rejects.toThrow('no');
});

test('what begins to play stops what was playing, and a lock stops everything', () => {
  const [first, second] = [vi.fn(), vi.fn()];
  const release = claimSolePlayback(first);
  claimSolePlayback(second);
  // The second has taken over by now, so this late release must not clear its claim; otherwise the
  // lock below would stop nothing.
  release();
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 0]);
  runSessionResetHooks();
  expect([first.mock.calls.length, second.mock.calls.length]).toEqual([1, 1]);
});

test('the clock shows hours only when there are any', () => {
  const clock = [0, 59.9, 61, 3725, Infinity, Number.NaN, -3].map(formatMediaClock);
  expect(clock).toEqual(['0:00', '0:59', '1:01', '1:02:05', '0:00', '0:00', '0:00']);
});
