/** Streams of bytes, cut anew. An archive can be longer than the memory: only what is asked for is held. */
import { CorruptArchiveError } from '../rules/archiveErrors.ts';

export type Bytes = Uint8Array<ArrayBuffer>;
export type ByteStream = AsyncIterable<Uint8Array>;

export interface ByteReader {
  readExactly(length: number): Promise<Bytes>;
  /** Fewer only at the end. */
  readAtMost(length: number): Promise<Bytes>;
  atEnd(): Promise<boolean>;
}

export const archiveByteReader = (stream: ByteStream): ByteReader => {
  const pieces = stream[Symbol.asyncIterator]();
  const queue = makeByteQueue();
  let ended = false;
  const pull = async (length: number) => {
    while (!ended && queue.length() < length) {
      const { done, value } = await pieces.next();
      if (done) ended = true;
      else queue.push(value);
    }
    return queue.length();
  };

  return {
    async readExactly(length) {
      const available = await pull(length);
      if (available < length) {
        throw new CorruptArchiveError(`the file ends after ${available} of ${length} bytes`);
      }
      return queue.take(length);
    },
    readAtMost: async (length) => queue.take(Math.min(length, await pull(length))),
    atEnd: async () => (await pull(1)) === 0,
  };
};

/** The last piece is shorter, and never empty. */
export async function* sliceIntoChunks(stream: ByteStream, size: number) {
  const queue = makeByteQueue();
  for await (const piece of stream) {
    queue.push(piece);
    while (queue.length() >= size) yield queue.take(size);
  }
  if (queue.length() > 0) yield queue.take(queue.length());
}

/** Bytes are copied once, as they are taken. */
const makeByteQueue = () => {
  const pieces: Uint8Array[] = [];
  let length = 0;

  return {
    length: () => length,

    push(piece: Uint8Array) {
      if (piece.length === 0) return;
      pieces.push(piece);
      length += piece.length;
    },

    /** As many as there are, at the most. */
    take(count: number): Bytes {
      const taken = new Uint8Array(count);
      let filled = 0;
      while (filled < count) {
        const [piece] = pieces;
        const part = piece.subarray(0, count - filled);
        taken.set(part, filled);
        filled += part.length;
        if (part.length === piece.length) pieces.shift();
        else pieces[0] = piece.subarray(part.length);
      }
      length -= count;
      return taken;
    },
  };
};
