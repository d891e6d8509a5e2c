/**
 * An MP4 that was recorded comes in pieces. Chromium writes their length into its head in the wrong
 * unit, and Firefox believes it: seconds are shown as none. Where the head tells no length, Firefox
 * looks at the pieces themselves.
 *
 * Then it doesn't play a video, though: it looks for further pieces only while a file still arrives, and
 * waits for ever at the end of the first. So it is given a single one.
 */

interface Box {
  readonly type: string;
  readonly at: number;
  readonly end: number;
}

/** Those that hold others. */
const ENTERED = new Set(['moov', 'trak', 'mdia', 'moof', 'traf']);
const HEAD_BYTES = 8;

/** Answers with the bytes themselves when there is nothing to mend. */
export const mendMp4 = (bytes: Uint8Array): Uint8Array => {
  const mended = dropFalseLength(bytes);
  if (mended === bytes) return bytes;
  const boxes = [...readBoxes(mended)];
  const hasPieces = boxes.filter(({ type }) => type === 'moof').length > 1;
  // The others find all pieces, and Safari may be particular about what it hasn't written.
  if (!hasPieces || !navigator.userAgent.includes('Firefox/')) return mended;
  return joinPieces(mended, boxes) ?? bytes;
};

/** Enough for learning the length, and then the beginning of the file will do. Answers as above. */
export const dropFalseLength = (bytes: Uint8Array): Uint8Array => {
  const boxes = [...readBoxes(bytes)];
  if (!boxes.some(({ type }) => type === 'mvex')) return bytes;
  const mended = bytes.slice();
  for (const { type, at } of boxes) {
    if (type !== 'mdhd') continue;
    const isLong = bytes[at + 8] === 1;
    if (isLong) mended.fill(0, at + 32, at + 40);
    else mended.fill(0, at + 24, at + 28);
  }
  return mended;
};

/** Ends where the file does, or where it can't be understood. */
function* readBoxes(bytes: Uint8Array): Generator<Box> {
  const file = viewOf(bytes);
  for (let at = 0; at + 12 <= bytes.length;) {
    const size = file.getUint32(at);
    const type = String.fromCharCode(...bytes.subarray(at + 4, at + 8));
    if (size < HEAD_BYTES) return;
    yield { type, at, end: at + size };
    at += ENTERED.has(type) ? HEAD_BYTES : size;
  }
}

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.length);

/** Marks of the tables that say where their contents are. */
const HAS_PLACE = 1;
const IS_COUNTED_FROM_PIECE = 0x02_00_00;

/**
 * The tables of all pieces come first, in a single one, and all that followed the head becomes its
 * contents. Answers undefined for what is damaged, or says in another way where its contents are.
 */
const joinPieces = (bytes: Uint8Array, boxes: readonly Box[]): Uint8Array | undefined => {
  const head = boxes.find(({ type }) => type === 'moov')?.end;
  if (head === undefined) return undefined;
  const tables = boxes.filter(({ type, end }) => type === 'traf' && end <= bytes.length);
  const tablesSize = tables.reduce((sum, { at, end }) => sum + end - at, 0);
  const number = [...boxHead('mfhd', 8), 0, 0, 0, 0, 0, 0, 0, 1];
  const pieceHead = [...boxHead('moof', number.length + tablesSize), ...number];
  const added = pieceHead.length + tablesSize + HEAD_BYTES;

  const file = viewOf(bytes);
  let piece = 0;
  for (const { type, at, end } of boxes) {
    if (type === 'moof') piece = at;
    if ((type !== 'tfhd' && type !== 'trun') || end > bytes.length) continue;
    const marks = file.getUint32(at + 8);
    if (type === 'tfhd') {
      const place = marks & (HAS_PLACE | IS_COUNTED_FROM_PIECE);
      if (place !== IS_COUNTED_FROM_PIECE) return undefined;
    } else if (marks & HAS_PLACE && end - at >= 20) {
      file.setInt32(at + 16, file.getInt32(at + 16) + piece - head + added);
    } else return undefined;
  }

  const joined = new Uint8Array(bytes.length + added);
  let to = 0;
  const write = (part: ArrayLike<number>) => {
    joined.set(part, to);
    to += part.length;
  };
  write(bytes.subarray(0, head));
  write(pieceHead);
  for (const { at, end } of tables) write(bytes.subarray(at, end));
  write(boxHead('mdat', bytes.length - head));
  write(bytes.subarray(head));
  return joined;
};

const boxHead = (type: string, contentSize: number) => {
  const size = contentSize + HEAD_BYTES;
  return [
    ...[24, 16, 8, 0].map((bits) => (size >>> bits) & 0xff),
    ...[...type].map((letter) => letter.charCodeAt(0)),
  ];
};
