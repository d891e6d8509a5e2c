/*
 * Checks the rules of recording that need no browser: the size and bit rate of a video note, which
 * differences keep two measurements from being compared, and how a device is read from a user
 * agent. The functions take plain numbers and strings, so the cases are tables of input and
 * answer.
 */
import { expect, test } from 'vitest';
import { compareCaptureChains, modelFromUserAgent } from './captureChain.ts';
import { fitVideoNoteSize, videoBitratesForDuration } from './videoNoteSize.ts';

test('a video note is scaled to fit, and its bit rate to its length', () => {
  const sizes = [
    [1920, 1080],
    [3840, 2160],
    [1080, 2400],
    [640, 480],
  ].map(([width, height]) => Object.values(fitVideoNoteSize(width, height)).join('×'));
  // For 1080×2400 the long side decides: 1920 / 2400 = 0.8 gives 864×1920. The factor never
  // exceeds 1, so 640×480 isn't enlarged.
  expect(sizes).toEqual(['1920×1080', '1920×1080', '864×1920', '640×480']);
  const rates = [60_000, 30_000, 10_000, 90_000, 0, Number.NaN].map(
    (ms) => videoBitratesForDuration(ms).videoBitsPerSecond,
  );
  // At 60 s the budget allows 2,376,772 bits a second, less 64,000 for sound. 90 s is capped at 60
  // s, and 0 and NaN count as 60 s too.
  expect(rates).toEqual([2_312_772, 4_689_544, 14_196_633, 2_312_772, 2_312_772, 2_312_772]);
});

test('measurements compare where device, microphone and processing are the same', () => {
  const chain = (microphone: string, processing: string) =>
    `Model 7 | ${microphone} | ${processing}`;
  const usual = chain('Default', 'ec=off ns=off agc=off');
  // The headset differs in processing as well, but the device is compared first and decides the
  // answer.
  const others = [usual, chain('Default', 'ec=on ns=off agc=off'), chain('Headset', 'ec=?'), null];
  expect(others.map((other) => compareCaptureChains(usual, other))).toEqual([
    undefined,
    'processing',
    'device',
    'unrecorded',
  ]);
});

// Only numbers after 'rv:', 'OS ', 'OS X ' or 'Windows NT ' are dropped before comparing. The 7 in
// 'Model 7' follows none of them, so it still tells two devices apart.
test.each([
  ['X11; Linux x86_64; rv:128.0', 'X11; Linux x86_64; rv:140.0', undefined],
  [
    'iPhone; CPU iPhone OS 17_4_1 like Mac OS X',
    'iPhone; CPU iPhone OS 18_0 like Mac OS X',
    undefined,
  ],
  [
    'Macintosh; Intel Mac OS X 10.15; rv:128.0',
    'Macintosh; Intel Mac OS X 10.16; rv:129.0',
    undefined,
  ],
  ['iPhone; CPU iPhone OS 17_4 like Mac OS X', 'iPad; CPU OS 17_4 like Mac OS X', 'device'],
  ['Model 7', 'Model 8', 'device'],
])('from "%s" to "%s" changes: %s', (before, after, change) => {
  const chainOf = (device: string) => `${device} | Mic | ec=off ns=off agc=off`;
  expect(compareCaptureChains(chainOf(before), chainOf(after))).toBe(change);
});

// For Android the part after the system version is taken, without its 'Build/…'. Otherwise it is
// all of the first parentheses, and undefined where there are none.
test.each([
  ['Mozilla/5.0 (Linux; Android 14; Model 7 Build/AB12) AppleWebKit/537.36 (KHTML)', 'Model 7'],
  ['Mozilla/5.0 (Linux; Android 14; Model 7) AppleWebKit', 'Model 7'],
  ['Mozilla/5.0 (X11; Linux x86_64) AppleWebKit (KHTML)', 'X11; Linux x86_64'],
  ['curl', undefined],
])('the device behind %s', (userAgent, model) => {
  expect(modelFromUserAgent(userAgent)).toBe(model);
});
