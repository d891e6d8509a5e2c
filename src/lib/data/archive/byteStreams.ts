/**
 * Streams of bytes, cut anew. An archive can be longer than the memory: only what is asked for is held.
 * Each piece counts until the next one is asked for: then its stream may have freed it.
 */
import { CorruptArchiveError } from '../rules/archiveErrors.ts';

export type Bytes = Uint8Array<ArrayBuffer>;
export type ByteStream = AsyncIterable<Uint8Array>;

export interface ByteReader {
  readExactly(length: number): Promise<Bytes>;
  /** Fills what is given, and says how much of it: less than all only at the end. */
  fill(target: Bytes): Promise<number>;
  atEnd(): Promise<boolean>;
}

export const archiveByteReader = (stream: ByteStream): ByteReader => {
  const pieces = stream[Symbol.asyncIterator]();
  let rest: Uint8Array = new Uint8Array();
  let ended = false;
  const atEnd = async () => {
    while (!ended && rest.length === 0) {
      const { done, value } = await pieces.next();
      if (done) ended = true;
      else rest = value;
    }
    return ended;
  };

  const fill = async (target: Bytes) => {
    let filled = 0;
    while (filled < target.length && !(await atEnd())) {
      const part = rest.subarray(0, target.length - filled);
      target.set(part, filled);
      filled += part.length;
      rest = rest.subarray(part.length);
    }
    return filled;
  };

  return {
    fill,
    atEnd,
    async readExactly(length) {
      const bytes = new Uint8Array(length);
      const filled = await fill(bytes);
      if (filled === length) return bytes;
      throw new CorruptArchiveError(`the file ends after ${filled} of ${length} bytes`);
    },
  };
};

/** The last chunk is shorter, and never empty. All of them are the same memory, filled anew. */
export async function* sliceIntoChunks(stream: ByteStream, size: number) {
  const chunk = new Uint8Array(size);
  let filled = 0;
  for await (const piece of stream) {
    for (let start = 0; start < piece.length;) {
      const part = piece.subarray(start, start + size - filled);
      chunk.set(part, filled);
      start += part.length;
      filled += part.length;
      if (filled === size) {
        yield chunk;
        filled = 0;
      }
    }
  }
  if (filled > 0) yield chunk.subarray(0, filled);
}
