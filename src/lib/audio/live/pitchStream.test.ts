import { expect, test } from 'vitest';
import { joinSounds, noise, tone, TONE_RATE } from '../../../../test/tones.ts';
import { trackPitch } from '../analysis/pitch.ts';
import { judgeTakeQuality, VOWEL_PROFILE } from '../analysis/quality.ts';
import { measureSignals } from '../analysis/signals.ts';
import { createPitchStream } from './pitchStream.ts';

const sound = joinSounds(noise(0.3, 0.01), tone(220, 0.7));

test.each([1, 159, 1600, 16_000])(
  'blocks of %i samples give what the finished recording gives',
  (size) => {
    const stream = createPitchStream(TONE_RATE, VOWEL_PROFILE);
    for (let at = 0; at < sound.length; at += size) stream.push(sound.subarray(at, at + size));
    const pitch = trackPitch(sound, TONE_RATE);
    const signals = measureSignals(pitch.frames, 0.01);
    expect(stream.recentFrames(200)).toEqual(pitch.frames);
    expect(stream.read()).toEqual(judgeTakeQuality(signals, VOWEL_PROFILE));
    expect(signals.snrDb).toBeGreaterThan(30);
    expect(stream.secondsCaptured()).toBe(1);
  },
);

test('the newest two seconds are kept to be drawn', () => {
  const stream = createPitchStream(TONE_RATE, VOWEL_PROFILE);
  stream.push(sound.subarray(0, 531));
  expect([stream.recentFrames(500), stream.read().snrDb]).toEqual([[], 0]);

  stream.push(tone(220, 3));
  const kept = stream.recentFrames(500);
  expect(kept).toHaveLength(200);
  expect(kept[199].atSeconds).toBe(2.99);
  expect(stream.recentFrames(2)).toEqual(kept.slice(-2));
  expect(stream.recentFrames(0)).toEqual([]);
});
