/**
 * Reads how long a recording is from the header of its file, and refuses one that would fill the
 * memory once it is decoded.
 */
import { MediaBudgetError } from '../import/mediaLimits.ts';

export interface AudioInfo {
  /** Null where the header doesn't tell. */
  readonly seconds: number | null;
  /**
   * Null when the header names no count that could be read; assertAudioDuration then reckons with
   * ASSUMED_CHANNELS.
   */
  readonly channels: number | null;
}

const AUDIO_MAX_SECONDS = 7200;
/**
 * At two channels both limits meet at 7200 s. With more channels this one is stricter: six
 * channels pass up to 2400 s.
 */
const AUDIO_MAX_CHANNEL_SECONDS = 14_400;
const ASSUMED_CHANNELS = 2;

/** A recording whose header doesn't tell its length passes. */
export const assertAudioDuration = (bytes: Uint8Array) => {
  const { seconds, channels } = readAudioInfo(bytes);
  const count = channels ?? ASSUMED_CHANNELS;
  if (seconds === null) return;
  // Both limits are inclusive: exactly 7200 s in stereo makes 14,400 channel-seconds and still
  // passes.
  if (seconds <= AUDIO_MAX_SECONDS && seconds * count <= AUDIO_MAX_CHANNEL_SECONDS) return;
  throw new MediaBudgetError(
    'audio-duration',
    `${Math.round(seconds)} s of ${count} channels, of ${AUDIO_MAX_SECONDS} s and ` +
      `${AUDIO_MAX_CHANNEL_SECONDS} channel-seconds at most`,
  );
};

/**
 * Chooses the reader by the first bytes alone. A read beyond the end becomes NaN in HeaderReader
 * and null in info, so a damaged header ends as "not told" and assertAudioDuration lets it pass.
 */
export const readAudioInfo = (bytes: Uint8Array): AudioInfo => {
  const file = new HeaderReader(bytes);
  if (file.text(0, 4) === 'RIFF' && file.text(8, 4) === 'WAVE') return readWav(file);
  if (file.length >= 28 && file.text(0, 4) === 'OggS') return readOgg(file);
  if (file.length >= 12 && file.text(4, 4) === 'ftyp') return readMp4(file);
  if (file.has(0, [0x1a, 0x45, 0xdf, 0xa3])) return readWebm(file);
  return { seconds: null, channels: null };
};

/** Answers NaN for what would lie beyond the end, so that a file that was cut short tells nothing wrong. */
class HeaderReader {
  readonly length: number;
  readonly #view: DataView;

  constructor(readonly bytes: Uint8Array) {
    this.length = bytes.length;
    // The bytes may be a window into a larger buffer; without the offset, float would read from
    // the start of that buffer.
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  }

  text(at: number, length: number) {
    return String.fromCharCode(...this.bytes.subarray(at, at + length));
  }

  has(at: number, pattern: readonly number[]) {
    return pattern.every((byte, index) => this.bytes[at + index] === byte);
  }

  /** Where the pattern stands next, or the end. */
  find(pattern: readonly number[], from: number) {
    let at = this.bytes.indexOf(pattern[0], from);
    while (at >= 0 && !this.has(at, pattern)) at = this.bytes.indexOf(pattern[0], at + 1);
    return at < 0 ? this.length : at;
  }

  /** The most significant byte first. */
  number(at: number, size: number) {
    // The negated comparison also catches a position that is NaN, which readMp4 passes on when
    // there is no mvhd box.
    if (!(at + size <= this.length)) return Number.NaN;
    // Multiplying instead of shifting keeps values above 31 bits positive. The bytes 00 00 BB 80
    // give 187 * 256 + 128 = 48,000.
    return this.bytes.subarray(at, at + size).reduce((sum, byte) => sum * 256 + byte, 0);
  }

  /** The least significant byte first. */
  little(at: number, size: number) {
    if (!(at + size <= this.length)) return Number.NaN;
    return this.bytes.subarray(at, at + size).reduceRight((sum, byte) => sum * 256 + byte, 0);
  }

  float(at: number, size: 4 | 8) {
    if (at + size > this.length) return Number.NaN;
    return size === 4 ? this.#view.getFloat32(at) : this.#view.getFloat64(at);
  }
}

const codesOf = (text: string) => Array.from(text, (letter) => letter.charCodeAt(0));

/**
 * Infinity becomes null as well, as from a division by a rate of 0.
 */
const told = (value: number) => (Number.isFinite(value) ? value : null);
const info = (seconds: number, channels: number): AudioInfo => ({
  seconds: told(seconds),
  channels: told(channels),
});

const CHUNK_HEADER = 8;

const readWav = (file: HeaderReader): AudioInfo => {
  let channels = Number.NaN;
  let byteRate = Number.NaN;
  let at = 12;
  // Goes from chunk to chunk until the sound data. The "fmt " chunk has to come before it, or the
  // byte rate is still NaN and the length stays unknown.
  while (at + CHUNK_HEADER <= file.length) {
    const kind = file.text(at, 4);
    const size = file.little(at + 4, 4);
    if (kind === 'data') {
      // A recording that was never finished says 0.
      const left = file.length - at - CHUNK_HEADER;
      // A size that is 0 or reaches beyond the end is replaced by what is really there. 352,800
      // bytes at 176,400 bytes a second give 2 s.
      return info((size === 0 || size > left ? left : size) / byteRate, channels);
    }
    if (kind === 'fmt ') {
      channels = file.little(at + 10, 2);
      byteRate = file.little(at + 16, 4);
    }
    // Chunks are padded to an even length: one of 5 bytes moves on by 8 + 5 + 1 = 14.
    at += CHUNK_HEADER + size + (size % 2);
  }
  return info(Number.NaN, channels);
};

const OGG_PAGE = codesOf('OggS');
const OGG_PAGE_HEADER = 27;
const OPUS_RATE = 48_000;

const readOgg = (file: HeaderReader): AudioInfo => {
  // Byte 26 counts the entries of the table between the page header and the first packet. With one
  // entry the packet begins at 28.
  const packet = OGG_PAGE_HEADER + file.bytes[26];
  const last = lastOggPage(file);
  // Each page carries a running sample position at offset 6, so the last page's position is the
  // length in samples.
  const samples = last === undefined ? Number.NaN : file.little(last + 6, 8);

  if (file.text(packet, 8) === 'OpusHead') {
    const preSkip = file.little(packet + 10, 2);
    // Opus counts at 48,000 a second whatever the input was, and the skipped samples at the start
    // count too: 480,312 less 312 is 10 s. Math.max leaves NaN as NaN, so an unknown length
    // doesn't turn into 0.
    return info(Math.max(0, samples - preSkip) / OPUS_RATE, file.number(packet + 9, 1));
  }
  if (file.text(packet, 7) === '\u0001vorbis') {
    return info(samples / file.little(packet + 12, 4), file.number(packet + 11, 1));
  }
  return info(Number.NaN, Number.NaN);
};

/** The first one holds no sound. */
const lastOggPage = (file: HeaderReader) => {
  // Searches backwards from the last place where a whole page header fits, and stops before 0. A
  // file of a single page therefore tells no length.
  for (let at = file.length - OGG_PAGE_HEADER; at > 0; at -= 1) {
    if (file.has(at, OGG_PAGE)) return at;
  }
  return undefined;
};

const MP4_SOUND = codesOf('mp4a');

interface Span {
  readonly from: number;
  readonly to: number;
}

/**
 * Looks only at boxes side by side within the span, not inside them. The answer is the span of the
 * content, which can be searched in turn, as readMp4 does with moov and then mvhd.
 */
const findBox = (file: HeaderReader, within: Span, wanted: string): Span | undefined => {
  let at = within.from;
  while (at + 8 <= within.to) {
    const short = file.number(at, 4);
    const header = short === 1 ? 16 : 8;
    const toEnd = within.to - at;
    // A size of 1 means that the real one follows in 8 bytes, and 0 means that the box reaches to
    // the end of the span.
    const size = short === 1 ? file.number(at + 8, 8) : short || toEnd;
    // Refuses NaN and sizes smaller than the box's own header. Without this, the walk could stand
    // still for ever.
    if (!(size >= header)) return undefined;
    if (file.text(at + 4, 4) === wanted) {
      return { from: at + header, to: at + Math.min(size, toEnd) };
    }
    at += size;
  }
  return undefined;
};

const readMp4 = (file: HeaderReader): AudioInfo => {
  const movie = findBox(file, { from: 0, to: file.length }, 'moov');
  if (!movie) return info(Number.NaN, Number.NaN);
  const header = findBox(file, movie, 'mvhd')?.from ?? Number.NaN;
  // Version 1 has 8-byte dates and an 8-byte duration, which moves the timescale from 12 to 20 and
  // the duration from 16 to 24.
  const isLong = file.bytes[header] === 1;
  const timescale = file.number(header + (isLong ? 20 : 12), 4);
  const duration = isLong ? file.number(header + 24, 8) : file.number(header + 16, 4);

  const sound = file.find(MP4_SOUND, movie.from);
  // The search may run past the moov box and hit the same letters elsewhere, so a find outside it
  // doesn't count. The channel count stands 20 bytes after the first letter of the name.
  const channels = sound + 24 < movie.to ? file.number(sound + 20, 2) : Number.NaN;
  return info(duration / timescale, channels);
};

const CLUSTER = [0x1f, 0x43, 0xb6, 0x75];
/** Before a cluster's name where the table of contents only mentions it. */
const MENTION = [0x53, 0xab, 0x84];
const NANOSECONDS = 1e9;

const findCluster = (file: HeaderReader, from: number) => {
  // Without a cluster the answer is the file's length, which also ends the loop in
  // lastClusterStart.
  let at = file.find(CLUSTER, from);
  while (at < file.length && file.has(at - MENTION.length, MENTION)) {
    at = file.find(CLUSTER, at + 1);
  }
  return at;
};

const readWebm = (file: HeaderReader): AudioInfo => {
  const firstCluster = findCluster(file, 0);
  // The format's default: one tick is a million nanoseconds, so 5000 ticks are 5 s.
  let scale = 1e6;
  let duration = Number.NaN;
  let channels = Number.NaN;
  // Tries each byte before the first cluster instead of walking the elements. A pattern can turn
  // up by chance, so values with an unlikely size or count are passed over.
  for (let at = 0; at < firstCluster; at += 1) {
    if (file.has(at, [0x2a, 0xd7, 0xb1])) scale = sizedNumber(file, at + 3) || scale;
    else if (file.has(at, [0x44, 0x89]) && Number.isNaN(duration)) {
      // The top bit only marks a one-byte size: 0x84 announces 4 bytes, 0x88 announces 8.
      const size = file.bytes[at + 2] - 0x80;
      // Firefox leaves it at 0.
      if (size === 4 || size === 8) duration = file.float(at + 3, size) || Number.NaN;
    } else if (file.has(at, [0x9f, 0x81]) && Number.isNaN(channels)) {
      const count = file.bytes[at + 2];
      if (count >= 1 && count <= 32) channels = count;
    }
  }
  // The start of the last cluster is a lower bound, as that cluster's own sound isn't counted.
  const ticks = Number.isNaN(duration) ? lastClusterStart(file, firstCluster) : duration;
  return info((ticks * scale) / NANOSECONDS, channels);
};

/** A number of up to 8 bytes, after the byte that tells how many. */
const sizedNumber = (file: HeaderReader, at: number) => {
  const size = file.bytes[at] - 0x80;
  return size >= 1 && size <= 8 ? file.number(at + 1, size) : Number.NaN;
};

/** A live recording doesn't tell its length, but each of its parts tells when it begins. */
const lastClusterStart = (file: HeaderReader, first: number) => {
  // Stays like this if no cluster tells its time; info then makes it null.
  let latest = -Infinity;
  for (let at = first; at < file.length; at = findCluster(file, at + 1)) {
    const sizeAt = at + CLUSTER.length;
    // The leading zero bits tell how long the size field is: 0x80 and above give 1, 0x01 gives 8.
    // A zero or absent byte gives 9, which is refused below.
    const sizeLength = Math.clz32(file.bytes[sizeAt]) - 23;
    const timeAt = sizeAt + sizeLength;
    const start = file.bytes[timeAt] === 0xe7 ? sizedNumber(file, timeAt + 1) : Number.NaN;
    if (sizeLength <= 8 && start > latest) latest = start;
  }
  return latest;
};
