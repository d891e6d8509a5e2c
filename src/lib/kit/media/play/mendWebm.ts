/**
 * Firefox leaves the length of a recording at 0, and marks none of its sound as a place to begin at. So
 * Firefox can't seek in the recording, and other browsers don't play it at all (seen in December 2026).
 */

const ELEMENTS = {
  segment: 0x18538067,
  info: 0x1549a966,
  duration: 0x4489,
  tracks: 0x1654ae6b,
  track: 0xae,
  trackNumber: 0xd7,
  trackType: 0x83,
  cluster: 0x1f43b675,
  clusterTime: 0xe7,
  block: 0xa3,
};
/** The elements that hold other elements. */
const ENTERED = new Set([
  ELEMENTS.segment,
  ELEMENTS.info,
  ELEMENTS.tracks,
  ELEMENTS.track,
  ELEMENTS.cluster,
]);
const SOUND = 2;
const BEGINS_HERE = 0x80;
/** The length of one piece of sound. */
const PIECE_MS = 20;

/** Answers with the bytes themselves when there is nothing to mend. */
export const mendWebm = (bytes: Uint8Array): Uint8Array => {
  let mended: DataView | undefined;
  let duration: Element | undefined;
  let track = 0;
  const soundTracks = new Set<number>();
  let clusterTime = 0;
  let start = Infinity;
  let end = 0;

  for (const element of readElements(bytes)) {
    const { id, from, to } = element;
    if (id === ELEMENTS.duration) {
      duration = element;
      if (bytes.subarray(from, to).some((byte) => byte !== 0)) return bytes;
    } else if (id === ELEMENTS.trackNumber) track = readNumber(bytes, from, to);
    else if (id === ELEMENTS.trackType) {
      if (bytes[from] === SOUND) soundTracks.add(track);
    } else if (id === ELEMENTS.cluster) {
      if (!duration) return bytes;
      mended ??= new DataView(bytes.slice().buffer);
    } else if (id === ELEMENTS.clusterTime) clusterTime = readNumber(bytes, from, to);
    else if (id === ELEMENTS.block && mended && to - from > 4) {
      // The number of its track, its time, and its marks.
      const time = clusterTime + mended.getInt16(from + 1);
      start = Math.min(start, time);
      end = Math.max(end, time + PIECE_MS);
      const marks = from + 3;
      if (soundTracks.has(bytes[from] - 0x80)) mended.setUint8(marks, bytes[marks] | BEGINS_HERE);
    }
  }

  if (!mended || !duration) return bytes;
  // Players count from the first piece. With a length beyond the last piece, Firefox waits for the rest for
  // ever (seen in December 2026).
  const length = Math.max(0, end - start);
  if (duration.to - duration.from === 4) mended.setFloat32(duration.from, length);
  else mended.setFloat64(duration.from, length);
  return new Uint8Array(mended.buffer);
};

interface Element {
  readonly id: number;
  /** Where the element's content begins. */
  readonly from: number;
  readonly to: number;
}

/** Ends where the file does, or where it can't be understood. */
function* readElements(bytes: Uint8Array): Generator<Element> {
  if (readNumber(bytes, 0, 4) !== 0x1a45dfa3) return;
  for (let at = 0; at < bytes.length;) {
    const idLength = Math.clz32(bytes[at]) - 23;
    const sizeAt = at + idLength;
    const sizeLength = Math.clz32(bytes[sizeAt]) - 23;
    const from = sizeAt + sizeLength;
    if (idLength > 4 || sizeLength > 8 || from > bytes.length) return;
    const id = readNumber(bytes, at, sizeAt);
    // The highest bit that is set only tells how many bytes there are.
    const high = bytes[sizeAt] - 2 ** (8 - sizeLength);
    const size = high * 256 ** (sizeLength - 1) + readNumber(bytes, sizeAt + 1, from);
    // An element that is written live doesn't know its size. Only elements that are entered do so.
    const to = Math.min(from + size, bytes.length);
    yield { id, from, to };
    at = ENTERED.has(id) ? from : to;
  }
}

const readNumber = (bytes: Uint8Array, from: number, to: number) =>
  bytes.subarray(from, to).reduce((sum, byte) => sum * 256 + byte, 0);
