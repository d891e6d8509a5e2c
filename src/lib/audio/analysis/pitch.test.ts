import { expect, test } from 'vitest';
import { noise, silence, tone, TONE_RATE } from '../../../../test/tones.ts';
import { getNoteName, summarisePitch, trackPitch } from './pitch.ts';

test.each([
  [40, null],
  [60, null],
  [62, 62],
  [220, 220],
  [480, 482.5],
  // Too high to be found: what is heard is every second repetition.
  [500, 250],
  [700, 350],
])('a tone of %i Hz is heard at %s Hz in every frame', (hz, heard) => {
  const { frames, stats } = trackPitch(tone(hz), TONE_RATE);
  expect(frames).toHaveLength(97);
  expect(frames[3].atSeconds).toBe(0.03);
  if (heard === null) return expect(stats).toBeNull();
  for (const frame of frames) expect(Math.abs(frame.hz! - heard)).toBeLessThan(heard / 200);
  expect(stats!.semitoneSd).toBeLessThan(0.05);
});

test('silence, noise and a moment of sound have no pitch', () => {
  for (const sound of [silence(), noise(), tone(220, 1, 0.0001)]) {
    const { frames, stats } = trackPitch(sound, TONE_RATE);
    expect([frames.length, stats]).toEqual([97, null]);
  }
  expect(trackPitch(tone(220).subarray(0, 531), TONE_RATE)).toEqual({ frames: [], stats: null });
  expect(trackPitch(tone(220).subarray(0, 532), TONE_RATE).frames).toHaveLength(1);
});

test('a voice is summed up around its middle', () => {
  const frames = [null, 200, null, 100, 400, null].map((hz) => ({
    atSeconds: 0,
    hz,
    rms: 0.1,
    peak: 0.1,
  }));
  expect(summarisePitch(frames).stats).toEqual({
    medianHz: 200,
    p10Hz: 120,
    p90Hz: 360,
    semitoneSd: expect.closeTo(Math.sqrt((12 ** 2 + 12 ** 2) / 3)),
    note: 'G3',
  });
});

test('notes are named by the nearest one', () => {
  const names = [440, 261.63, 220, 60, 500, 277.2].map(getNoteName);
  expect(names).toEqual(['A4', 'C4', 'A3', 'B1', 'B4', 'C#4']);
});
