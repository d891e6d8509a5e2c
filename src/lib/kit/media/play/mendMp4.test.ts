/*
 * Builds tiny MP4 files box by box and checks which bytes mendMp4 changes: the lengths in both
 * forms of mdhd, and only where an mvex box announces pieces.
 */
import { expect, test } from 'vitest';
import { mendMp4 } from './mendMp4.ts';

/**
 * Each value becomes four bytes, the most significant first: 48,000 turns into 0, 0, 187, 128.
 */
const numbers = (...values: readonly number[]) =>
  values.flatMap((value) => [24, 16, 8, 0].map((bits) => (value >>> bits) & 0xff));
/**
 * The size in front counts its own four bytes and the four of the type, hence the 8.
 */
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

test('only what comes in pieces loses the length in its head, and nothing else', () => {
  expect(mendMp4(sound(3921, PIECES))).toEqual(sound(0, PIECES));
  const finished = sound(3921);
  // toBe asks for the very same array: an unchanged file isn't copied.
  expect(mendMp4(finished)).toBe(finished);
});

test('what is cut short or damaged keeps its size', () => {
  const recorded = sound(3921, PIECES);
  // Cuts the file at every length, and damages every single byte in turn. Sizes and types are hit
  // too, so the walk must neither throw nor run on for ever.
  for (let end = 0; end < recorded.length; end += 1) {
    expect(mendMp4(recorded.subarray(0, end))).toHaveLength(end);
    expect(mendMp4(recorded.with(end, 0xff))).toHaveLength(recorded.length);
  }
});
