import { afterEach, expect, test, vi } from 'vitest';
import { mendMp4 } from './mendMp4.ts';

const numbers = (...values: readonly number[]) =>
  values.flatMap((value) => [24, 16, 8, 0].map((bits) => (value >>> bits) & 0xff));
const box = (type: string, ...content: readonly (readonly number[])[]) => {
  const body = content.flat();
  return [...numbers(body.length + 8), ...Buffer.from(type), ...body];
};
const track = (...media: readonly number[]) =>
  box('trak', box('mdia', box('mdhd', numbers(...media))));

const sound = (length: number, ...pieces: readonly (readonly number[])[]) =>
  Uint8Array.from([
    ...box('ftyp', numbers(1)),
    ...box(
      'moov',
      track(0, 1, 2, 48_000, length, 3),
      // The second form, with room for larger numbers.
      track(0x01000000, 0, 1, 0, 2, 48_000, 0, length, 3),
      ...pieces,
    ),
    ...box('mdat', numbers(4, 5, 6)),
  ]);
const PIECES = box('mvex', box('trex', numbers(0, 1)));
const CONTENT_AT = 76;
const piece = (content: number, mark = 0x02_00_00) => [
  ...box(
    'moof',
    box('mfhd', numbers(0, 1)),
    box('traf', box('tfhd', numbers(mark, 1)), box('trun', numbers(1, 1, CONTENT_AT))),
  ),
  ...box('mdat', numbers(content)),
];

const enterFirefox = () =>
  vi.stubGlobal('navigator', { userAgent: 'Gecko/20100101 Firefox/153.0' });
afterEach(() => vi.unstubAllGlobals());

test('only what comes in pieces loses the length in its head, and nothing else', () => {
  expect(mendMp4(sound(3921, PIECES))).toEqual(sound(0, PIECES));
  const finished = sound(3921);
  expect(mendMp4(finished)).toBe(finished);
});

test('in Firefox all pieces become one, which leads to the same contents', () => {
  const recorded = Uint8Array.from([...sound(3921, PIECES), ...piece(77), ...piece(88)]);
  expect(mendMp4(recorded)).toHaveLength(recorded.length);
  enterFirefox();
  const mended = Buffer.from(mendMp4(recorded));
  const [start, end] = [mended.indexOf('moof') - 4, mended.indexOf('mdat') - 4];
  expect(mended.readUInt32BE(start)).toBe(end - start);
  expect(mended.readUInt32BE(end)).toBe(mended.length - end);
  const contents = [mended.indexOf('trun'), mended.lastIndexOf('trun', end)].map((table) =>
    mended.readUInt32BE(start + mended.readUInt32BE(table + 12)),
  );
  expect(contents).toEqual([77, 88]);

  const counted = Uint8Array.from([...sound(3921, PIECES), ...piece(77), ...piece(88, 1)]);
  expect(mendMp4(counted)).toBe(counted);
});

test('what is cut short or damaged loses nothing', () => {
  const recorded = Uint8Array.from([...sound(3921, PIECES), ...piece(77), ...piece(88)]);
  for (let end = 0; end < recorded.length; end += 1) {
    expect(mendMp4(recorded.subarray(0, end))).toHaveLength(end);
    expect(mendMp4(recorded.with(end, 0xff))).toHaveLength(recorded.length);
  }
  enterFirefox();
  for (let end = 0; end < recorded.length; end += 1) {
    expect(mendMp4(recorded.subarray(0, end)).length).toBeGreaterThanOrEqual(end);
    expect(mendMp4(recorded.with(end, 0xff)).length).toBeGreaterThanOrEqual(recorded.length);
  }
});
