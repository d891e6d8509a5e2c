/**
 * Reads how large an image will be from its first bytes. A small file can unfold to gigabytes, so no
 * decoder gets to see one that was not measured here.
 */

export interface ImageSize {
  /**
   * As the header declares it; an orientation noted elsewhere in the file isn't applied.
   */
  readonly width: number;
  readonly height: number;
}

const MAX_PIXELS = 2 ** 28;
const BYTES_PER_PIXEL = 4;
const SHARE_OF_MEMORY = 8;
/**
 * Used where the browser reports no memory. 8 GiB just reaches MAX_PIXELS: 2 ** 33 / 8 / 4 = 2 **
 * 28.
 */
const DEFAULT_MEMORY_GIB = 8;

const messages = {
  unreadable: "This file isn't an image this app can read. Try a JPEG or PNG.",
  'too-many-pixels': 'This image declares more pixels than this app will decode.',
  heic: "This looks like a HEIC photo, which this app can't read yet. Convert it to JPEG first, or set your camera to save photos as JPEG.",
  scrambled: 'This browser makes up the pixels that a canvas is asked for.',
};

export type UnsupportedImageKind = keyof typeof messages;

export class UnsupportedImageError extends Error {
  override readonly name = 'UnsupportedImageError';

  constructor(
    readonly kind: UnsupportedImageKind,
    options?: ErrorOptions,
  ) {
    super(messages[kind], options);
  }
}

const reportedMemory = () =>
  (globalThis.navigator as { deviceMemory?: number } | undefined)?.deviceMemory;

/**
 * Memory is asked for anew on each call without an argument. With 2 GiB: 2 ** 31 / 8 / 4 = 2 ** 26
 * pixels; more than 8 GiB gains nothing.
 */
export const imagePixelBudget = (memoryGib = reportedMemory() ?? DEFAULT_MEMORY_GIB) =>
  Math.min(MAX_PIXELS, Math.floor((memoryGib * 2 ** 30) / SHARE_OF_MEMORY / BYTES_PER_PIXEL));

/**
 * "browser": the image is decoded to be scaled down, which a JPEG decoder can do as it reads.
 * "full-size": every pixel will be in memory.
 */
export type DecodeMode = 'browser' | 'full-size';

/**
 * Measures first and judges after: only a JPEG in “browser” mode gets the full MAX_PIXELS,
 * everything else the budget of the device. A product equal to the budget still passes.
 */
export const checkImageDecodable = (
  bytes: Uint8Array,
  mode: DecodeMode = 'browser',
): 'ok' | 'unreadable' | 'too-many-pixels' => {
  const size = readImageSize(bytes);
  if (!size) return 'unreadable';
  const scalesWhileReading = mode === 'browser' && isJpeg(bytes);
  const budget = scalesWhileReading ? MAX_PIXELS : imagePixelBudget();
  return size.width * size.height > budget ? 'too-many-pixels' : 'ok';
};

export const assertImageDecodable = (bytes: Uint8Array) => {
  const verdict = checkImageDecodable(bytes);
  if (verdict !== 'ok') throw new UnsupportedImageError(verdict);
};

/**
 * Finds the first format whose signature fits and lets it read the size. A zero side counts as no
 * size, so a reader may return one where a value is missing.
 */
export const readImageSize = (bytes: Uint8Array): ImageSize | undefined => {
  const format = FORMATS.find(
    ({ minBytes, matches }) => bytes.length >= minBytes && matches(bytes),
  );
  try {
    // The bytes may be a part of a larger buffer, so the view needs their offset to start at the
    // right place.
    const size = format?.read(new DataView(bytes.buffer, bytes.byteOffset, bytes.length), bytes);
    return size && size.width > 0 && size.height > 0 ? size : undefined;
  } catch (error) {
    // The view refuses to read beyond the end of a header that was cut short.
    if (error instanceof RangeError) return undefined;
    throw error;
  }
};

interface ImageFormat {
  /**
   * Enough for the signature, not for every read: a reader may run past the end, which
   * readImageSize turns into undefined.
   */
  readonly minBytes: number;
  matches(bytes: Uint8Array): boolean;
  read(view: DataView, bytes: Uint8Array): ImageSize | undefined;
}

export const textAt = (bytes: Uint8Array, offset: number, length: number) =>
  String.fromCharCode(...bytes.subarray(offset, offset + length));

const isJpeg = (bytes: Uint8Array) => bytes[0] === 0xff && bytes[1] === 0xd8;

/** Goes from segment to segment until the one that describes the picture. */
const readJpeg = (view: DataView): ImageSize | undefined => {
  let at = 2;
  // Each round moves forward by at least one byte, even if a segment claims a length of 0, so the
  // loop ends on damaged input too.
  while (at + 4 <= view.byteLength) {
    if (view.getUint8(at) !== 0xff) return undefined;
    const marker = view.getUint8(at + 1);
    const isFill = marker === 0xff;
    const standsAlone = marker === 0xd8 || marker === 0x01 || (marker >= 0xd0 && marker <= 0xd7);
    const startsPixels = marker === 0xd9 || marker === 0xda;
    // 0xc4, 0xc8 and 0xcc lie within the range of frame markers but hold no picture size.
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);

    if (startsPixels) return undefined;
    // After the marker, the length and one byte of precision, the height comes before the width.
    if (isFrame) return { height: view.getUint16(at + 5), width: view.getUint16(at + 7) };
    // A filler byte moves the start by one; a segment's length counts its own two bytes but not
    // the marker, hence the 2 added.
    if (isFill) at += 1;
    else at += standsAlone ? 2 : 2 + view.getUint16(at + 2);
  }
  return undefined;
};

const readWebp = (view: DataView, bytes: Uint8Array): ImageSize | undefined => {
  const uint24 = (at: number) => view.getUint16(at, true) + view.getUint8(at + 2) * 2 ** 16;
  const chunk = textAt(bytes, 12, 4);

  if (chunk === 'VP8X') return { width: uint24(24) + 1, height: uint24(27) + 1 };
  if (chunk === 'VP8L' && view.getUint8(20) === 0x2f) {
    // Width less one in the low 14 bits, height less one in the next 14: 639 + 479 × 2 ** 14 gives
    // 640 × 480.
    const packed = view.getUint32(21, true);
    return { width: (packed & 0x3fff) + 1, height: ((packed >>> 14) & 0x3fff) + 1 };
  }
  if (chunk === 'VP8 ' && view.getUint16(23) === 0x9d01 && view.getUint8(25) === 0x2a) {
    // The top two bits are a scaling hint, not part of the side.
    const side = (at: number) => view.getUint16(at, true) & 0x3fff;
    return { width: side(26), height: side(28) };
  }
  return undefined;
};

const OLD_BMP_HEADER_BYTES = 12;

const readBmp = (view: DataView): ImageSize =>
  view.getInt32(14, true) === OLD_BMP_HEADER_BYTES
    ? { width: view.getUint16(18, true), height: view.getUint16(20, true) }
    : // A negative height only says that the rows run from the top.
      { width: Math.abs(view.getInt32(18, true)), height: Math.abs(view.getInt32(22, true)) };

const ISO_SCAN_BYTES = 2 ** 18;
const SPATIAL_EXTENTS = 0x69737065;

/** The file also measures its thumbnails and tiles; the picture is the largest of all. */
const readIsoMedia = (view: DataView): ImageSize | undefined => {
  let largest: ImageSize | undefined;
  const end = Math.min(view.byteLength - 12, ISO_SCAN_BYTES);
  // Looks at each byte position rather than following the boxes, so nesting doesn't matter; the
  // limit keeps a large file from being scanned whole.
  for (let at = 4; at < end; at += 1) {
    if (view.getUint32(at) !== SPATIAL_EXTENTS || at + 16 > view.byteLength) continue;
    const size = { width: view.getUint32(at + 8), height: view.getUint32(at + 12) };
    const area = size.width * size.height;
    // Only a larger area replaces the current one, so an area of 0 is never taken.
    if (area > (largest ? largest.width * largest.height : 0)) largest = size;
  }
  return largest;
};

const TIFF_WIDTH = 256;
const TIFF_HEIGHT = 257;
const TIFF_SHORT = 3;

const readTiff = (view: DataView, bytes: Uint8Array): ImageSize | undefined => {
  const little = textAt(bytes, 0, 2) === 'II';
  if (view.getUint16(2, little) !== 42) return undefined;
  const directory = view.getUint32(4, little);
  const size = { width: 0, height: 0 };
  const count = view.getUint16(directory, little);
  for (let index = 0; index < count; index += 1) {
    const entry = directory + 2 + 12 * index;
    // A directory that was cut short gives no size, even if both sides were found before.
    if (entry + 12 > view.byteLength) return undefined;
    const tag = view.getUint16(entry, little);
    const isShort = view.getUint16(entry + 2, little) === TIFF_SHORT;
    // A short value stands in the first two bytes of the field. Read as four bytes in a big-endian
    // file, 640 would become 640 × 65,536.
    const value = isShort ? view.getUint16(entry + 8, little) : view.getUint32(entry + 8, little);
    if (tag === TIFF_WIDTH) size.width = value;
    if (tag === TIFF_HEIGHT) size.height = value;
  }
  // A tag that never came leaves a 0, which readImageSize turns into undefined.
  return size;
};

/** The first that matches decides. */
const FORMATS: readonly ImageFormat[] = [
  {
    minBytes: 24,
    matches: (bytes) => textAt(bytes, 1, 3) === 'PNG',
    read: (view) => ({ width: view.getUint32(16), height: view.getUint32(20) }),
  },
  { minBytes: 4, matches: isJpeg, read: readJpeg },
  {
    minBytes: 10,
    matches: (bytes) => /^GIF8[79]a$/.test(textAt(bytes, 0, 6)),
    read: (view) => ({ width: view.getUint16(6, true), height: view.getUint16(8, true) }),
  },
  {
    minBytes: 12,
    matches: (bytes) => textAt(bytes, 0, 4) === 'RIFF' && textAt(bytes, 8, 4) === 'WEBP',
    read: readWebp,
  },
  { minBytes: 26, matches: (bytes) => textAt(bytes, 0, 2) === 'BM', read: readBmp },
  { minBytes: 12, matches: (bytes) => textAt(bytes, 4, 4) === 'ftyp', read: readIsoMedia },
  { minBytes: 8, matches: (bytes) => /^(II|MM)$/.test(textAt(bytes, 0, 2)), read: readTiff },
  {
    minBytes: 6,
    matches: (bytes) => textAt(bytes, 0, 4) === '\0\0\u0001\0',
    // The largest an icon can be.
    read: () => ({ width: 256, height: 256 }),
  },
];
