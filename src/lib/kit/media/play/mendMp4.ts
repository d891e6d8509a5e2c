/**
 * A recorded MP4 comes in pieces. Chromium writes the length into the head in the wrong unit, and
 * Firefox believes the head: it shows no seconds at all. Where the head tells no length, Firefox looks
 * at the pieces themselves (seen with files of Chromium 150 in Firefox 140).
 *
 * For sound only: Firefox stops a video at the end of a piece once it knows the length.
 */

/** The boxes that hold other boxes. */
const ENTERED = new Set(['moov', 'trak', 'mdia']);

/** The beginning of a file will do. Answers with the bytes themselves when there is nothing to mend. */
export const mendMp4 = (bytes: Uint8Array): Uint8Array => {
  const file = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const lengths: [from: number, to: number][] = [];
  let comesInPieces = false;
  for (let at = 0; at + 12 <= bytes.length;) {
    const size = file.getUint32(at);
    const type = String.fromCharCode(...bytes.subarray(at + 4, at + 8));
    if (type === 'moof' || size < 8) break;
    if (type === 'mvex') comesInPieces = true;
    if (type === 'mdhd') {
      const isLong = bytes[at + 8] === 1;
      lengths.push(isLong ? [at + 32, at + 40] : [at + 24, at + 28]);
    }
    at += ENTERED.has(type) ? 8 : size;
  }
  if (!comesInPieces) return bytes;
  const mended = bytes.slice();
  for (const [from, to] of lengths) mended.fill(0, from, to);
  return mended;
};
