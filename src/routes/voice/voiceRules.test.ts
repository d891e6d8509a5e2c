import { expect, test } from 'vitest';
import { countWords } from '#lib/audio/analysis/passage.ts';
import {
  judgeTakeQuality,
  makePassageProfile,
  PRACTICE_PROFILE,
} from '#lib/audio/analysis/quality.ts';
import { measureSignals } from '#lib/audio/analysis/signals.ts';
import { adviseLive, adviseRetry } from './capture/advice.ts';
import { formatSignedDelta } from './compare/pitchComparison.ts';
import { findSelectedPair, stepSelectedPair, toggleSelection } from './compare/selection.ts';
import { builtInPassage, currentPassage } from './record/passages.ts';
import { drawSparkline, type Sparkline } from './record/sparkline.ts';
import type { MeasuredTake } from '#lib/audio/metrics/series.ts';

const list = ['a', 'b', 'c', 'd', 'e', 'f'].map((id) => ({ id }));

test('two are chosen, and the earlier gives way to a third', () => {
  const choose = (...ids: string[]) =>
    ids.reduce<string[]>((selection, id) => toggleSelection(selection, id, list), []);
  expect(choose('c', 'f')).toEqual(['c', 'f']);
  expect(choose('c', 'f', 'd')).toEqual(['d', 'f']);
  expect(choose('c', 'f', 'd', 'f')).toEqual(['d']);
  expect(findSelectedPair(['f', 'gone', 'a'], list)).toEqual({ left: 0, right: 5 });
  expect(findSelectedPair(['gone', 'a'], list)).toBeUndefined();
});

test.each([
  ['left', 1, 'bd', 'cd'],
  ['left', 1, 'cd', 'cd'],
  ['left', -1, 'ac', 'ac'],
  ['right', -1, 'bd', 'bc'],
  ['right', -1, 'bc', 'bc'],
  ['right', 1, 'af', 'af'],
] as const)('the %s one steps by %d from %s to %s', (side, step, from, to) => {
  expect(stepSelectedPair([...from], side, step, list).join('')).toBe(to);
});

test('a difference that rounds to nothing has no sign', () => {
  const written = [20.4, -50, -0.04].map((difference) => formatSignedDelta(difference, 1));
  expect(written).toEqual(['+20.4', '-50.0', '0.0']);
});

test('readings of the same words go on comparing', () => {
  expect(currentPassage('  ')).toEqual({ text: builtInPassage(), key: 'builtin-en', locale: 'en' });
  expect(currentPassage(' My own words ', 'pl')).toEqual({
    text: 'My own words',
    key: currentPassage('my OWN  words').key,
    locale: 'pl',
  });
  // How long somebody has to read hangs on these, and so do stored figures.
  expect([builtInPassage('en'), builtInPassage('pl')].map(countWords)).toEqual([98, 82]);
});

test('nothing is said about the room before somebody speaks in it', () => {
  const frame = (hz: number | null) => ({ atSeconds: 0, hz, rms: 0.1, peak: 0.1 });
  const room = Array.from({ length: 10 }, () => frame(null));
  const advise = (frames: typeof room) =>
    adviseLive(judgeTakeQuality(measureSignals(frames, 0.01), PRACTICE_PROFILE));
  expect(advise(room)).toEqual([]);
  expect(advise([...room, frame(200)])).toEqual(['Try somewhere quieter, if you can.']);
});

test('a microphone that heard nothing is told from a loud room', () => {
  const words = makePassageProfile(98, 'en');
  const advise = (loudness: number) => {
    const frame = { atSeconds: 0, hz: null, rms: loudness, peak: loudness };
    const heard = measureSignals([frame], 0.01);
    return adviseRetry(judgeTakeQuality(heard, words));
  };
  expect(advise(0)).toEqual(['Nothing was heard. Check that your microphone is on.']);
  expect(advise(0.3)).toEqual(['Try somewhere quieter, if you can.', 'Read a little more of it.']);
});

const take = (epochDay: number, more: Partial<MeasuredTake> = {}): MeasuredTake => ({
  epochDay,
  passageKey: 'builtin-en',
  captureChain: 'Phone | Mic | ec=off',
  f0P10Hz: 150,
  f0P90Hz: 200,
  semitoneSd: 2,
  wordsPerMinute: 150,
  f1Hz: null,
  f2Hz: null,
  snrDb: null,
  resonanceScale: null,
  ...more,
});

test('a new take continues the line of those it compares with, or says why there is none', () => {
  const earlier = [take(1), take(1, { semitoneSd: 4 }), take(5)];
  const line = drawSparkline([...earlier, take(11, { semitoneSd: 4 })], 'spread') as Sparkline;
  expect(line).toMatchObject({ count: 4, mark: { left: 100, top: expect.closeTo(14.3, 1) } });
  expect(line.lines).toEqual(['0.0,25.7 0.0,4.3 40.0,25.7 100.0,4.3']);
  const sameDay = drawSparkline([take(7), take(7)], 'spread') as Sparkline;
  expect(sameDay.lines).toEqual(['0.0,15.0 100.0,15.0']);

  expect(drawSparkline([take(1)], 'spread')).toBe('first');
  const other = take(12, { passageKey: 'custom-1' });
  expect(drawSparkline([...earlier, other], 'spread')).toBe('passage');
  expect(drawSparkline([...earlier, take(12, { captureChain: null })], 'spread')).toBe('setup');
  expect(drawSparkline([...earlier, take(12, { snrDb: 30 })], 'room')).toBe('unread');
});
