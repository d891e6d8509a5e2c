/*
 * Checks the size reader on headers built by hand, and the limits that follow from it. Small
 * builders put just enough bytes in the right places, so a case shows its numbers instead of a
 * sample file. The same size, 640 × 480, is written in each format's own way and must come back
 * from all of them. Further cases cover headers without a usable size, the pixel budget and the
 * limits of a pick.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { checkImageDecodable, imagePixelBudget, readImageSize } from './imageHeader.ts';
import { assertPickBudget, MAX_PICK_BYTES, MAX_PICK_FILES } from './mediaLimits.ts';

/**
 * A bare number stands for that many zero bytes; bytes with a value come as an array.
 */
type Part = string | number | readonly number[];

/** Texts and numbers as bytes, one after the other. */
const file = (...parts: Part[]) =>
  new Uint8Array(
    parts.flatMap((part) =>
      typeof part === 'string'
        ? [...part].map((character) => character.charCodeAt(0))
        : typeof part === 'number'
          ? new Array<number>(part).fill(0)
          : part,
    ),
  );
/**
 * Divides instead of shifting, so values from 2 ** 31 up stay right: 640 gives 0, 0, 2, 128.
 */
const big = (value: number, bytes = 4) =>
  Array.from({ length: bytes }, (_, index) => Math.floor(value / 256 ** (bytes - 1 - index)) % 256);
const little = (value: number, bytes = 4) => big(value, bytes).reverse();

const png = (width: number, height: number) => file('\x89PNG', 12, big(width), big(height));
/**
 * A segment of length 4 comes first, then a filler 0xff, so the reader has to skip both before it
 * meets the frame.
 */
const jpeg = (width: number, height: number, marker = 0xc0) =>
  file(
    [0xff, 0xd8, 0xff, 0xe0, ...big(4, 2), 1, 2, 0xff, 0xff],
    [marker, ...big(11, 2), 8, ...big(height, 2), ...big(width, 2), 0],
  );
const webp = (chunk: string, ...rest: Part[]) => file('RIFF', 4, 'WEBP', chunk, 4, ...rest, 4);
const bmp = (header: number, ...size: Part[]) => file('BM', 12, little(header), ...size, 4);
const extents = (width: number, height: number) => file('ispe', 4, big(width), big(height), 'free');
const iso = (...parts: Uint8Array[]) => file(4, 'ftypavif', 8, ...parts.map((part) => [...part]));
const tiff = (...entries: number[][]) =>
  file('II', little(42, 2), little(8), little(entries.length, 2), ...entries);
const entry = (tag: number, type: number, value: number) => [
  ...little(tag, 2),
  ...little(type, 2),
  ...little(1),
  ...little(value),
];

afterEach(() => vi.unstubAllGlobals());

// Extended and lossless WebP store each side less one, hence 639 and 479. The BMP's 2 ** 32 − 480
// reads as −480. In the AVIF the last two areas are equal, and the first of them stays.
test.each([
  ['PNG', png(640, 480)],
  ['JPEG', jpeg(640, 480)],
  ['progressive JPEG', jpeg(640, 480, 0xc2)],
  ['GIF', file('GIF89a', little(640, 2), little(480, 2))],
  ['WebP, extended', webp('VP8X', 4, little(639, 3), little(479, 3))],
  ['WebP, lossless', webp('VP8L', [0x2f], little(639 + 479 * 2 ** 14))],
  ['WebP, lossy', webp('VP8 ', 3, [0x9d, 0x01, 0x2a], little(640, 2), little(480, 2))],
  ['BMP, rows from the top', bmp(40, little(640), little(2 ** 32 - 480))],
  ['old BMP', bmp(12, little(640, 2), little(480, 2), 4)],
  ['AVIF with a thumbnail', iso(extents(64, 48), extents(640, 480), extents(480, 640))],
  ['TIFF', tiff(entry(256, 3, 640), entry(257, 4, 480))],
])('the size of a %s', (_, bytes) => {
  expect(readImageSize(bytes)).toEqual({ width: 640, height: 480 });
  for (let length = 0; length < bytes.length; length += 1) {
    expect(() => readImageSize(bytes.slice(0, length))).not.toThrow();
  }
});

test.each([
  ['text', file('Dear diary, today')],
  ['an empty file', file()],
  ['a PNG without a height', png(640, 0)],
  ['a JPEG whose pixels come first', file([0xff, 0xd8, 0xff, 0xda], 20)],
  ['a JPEG with something between its segments', file([0xff, 0xd8, 0xff, 0xe0, 0, 2, 7], 20)],
  ['a TIFF without a height', tiff(entry(256, 3, 640))],
  ['a TIFF with an entry beyond its end', tiff(entry(256, 3, 9), entry(257, 3, 9), [1])],
  ['an AVIF measured far behind its start', iso(file(2 ** 18), extents(640, 480))],
])('%s has no size', (_, bytes) => {
  expect(checkImageDecodable(bytes)).toBe('unreadable');
});

test('the budget follows the memory; a JPEG that is scaled while it is read may use all of it', () => {
  // A quarter GiB is 2 ** 28 bytes; an eighth of it at four bytes per pixel leaves 2 ** 23 pixels.
  expect([0.25, 4, 8, 64].map(imagePixelBudget)).toEqual([2 ** 23, 2 ** 27, 2 ** 28, 2 ** 28]);
  // Two GiB allow 2 ** 26 pixels, about 67 million, so 100 million are too many unless a JPEG is
  // scaled while it is read.
  vi.stubGlobal('navigator', { deviceMemory: 2 });
  expect(checkImageDecodable(png(10_000, 10_000))).toBe('too-many-pixels');
  expect(checkImageDecodable(jpeg(10_000, 10_000))).toBe('ok');
  expect(checkImageDecodable(jpeg(10_000, 10_000), 'full-size')).toBe('too-many-pixels');
  expect(checkImageDecodable(jpeg(2 ** 14, 2 ** 14))).toBe('ok');
  expect(checkImageDecodable(jpeg(2 ** 14 + 1, 2 ** 14))).toBe('too-many-pixels');
});

test('a pick may use its limits up, and no more', () => {
  // One file takes up all the bytes and empty ones fill the count, so each refusal below comes
  // from one limit alone.
  const sizes = [MAX_PICK_BYTES, ...new Array<number>(MAX_PICK_FILES - 1).fill(0)];
  const refusal = expect.objectContaining({ kind: 'pick-selection' });
  expect(() => assertPickBudget(sizes)).not.toThrow();
  expect(() => assertPickBudget([...sizes, 0])).toThrow(refusal);
  expect(() => assertPickBudget([MAX_PICK_BYTES, 1])).toThrow(refusal);
});
