/** Reads the members of a ZIP file that is held in memory, and never inflates more than it allows. */
import { assertWithinLimit, IMPORT_LIMITS } from './importLimits.ts';

export class ZipFormatError extends Error {
  override readonly name = 'ZipFormatError';
}

export interface ZipReader {
  /** As the file lists them, without the slash that some begin with. */
  readonly names: readonly string[];
  /** Nothing where no member has the name. */
  read(name: string, ceiling?: number): Promise<Uint8Array | undefined>;
  /** The first bytes, as many as there are; all of the member counts as read. */
  readPrefix(name: string, length: number): Promise<Uint8Array | undefined>;
}

interface Member {
  readonly method: number;
  readonly packedSize: number;
  /** As the file declares it. */
  readonly size: number;
  readonly headerAt: number;
}

const STORED = 0;
const DEFLATED = 8;

export const openZip = (file: Uint8Array, budget = IMPORT_LIMITS.zipInflatedBytes): ZipReader => {
  const members = listMembers(file);
  const charged = new Set<Member>();
  let inflated = 0;

  /** Declared sizes count, so that a file is refused before anything large is made of it. */
  const charge = (member: Member, ceiling: number) => {
    assertWithinLimit('bytes of a ZIP member', member.size, ceiling);
    if (charged.has(member)) return;
    assertWithinLimit('bytes of all ZIP members', inflated + member.size, budget);
    charged.add(member);
    inflated += member.size;
  };

  return {
    names: [...members.keys()],

    async read(name, ceiling = IMPORT_LIMITS.zipMemberBytes) {
      const member = members.get(name);
      if (!member) return undefined;
      charge(member, ceiling);
      // One byte more would show that the file lies about the size.
      const bytes = await readStart(file, member, member.size + 1);
      if (bytes.length !== member.size) throw new ZipFormatError('ZIP member of another size');
      return bytes;
    },

    async readPrefix(name, length) {
      const member = members.get(name);
      if (!member) return undefined;
      charge(member, IMPORT_LIMITS.zipMemberBytes);
      return readStart(file, member, Math.min(length, member.size));
    },
  };
};

// The list of members

const END_SIGNATURE = 0x06054b50;
const END_LENGTH = 22;
const MAX_COMMENT_LENGTH = 0xffff;
const ZIP64_LOCATOR_SIGNATURE = 0x07064b50;
const ZIP64_LOCATOR_LENGTH = 20;
const ZIP64_END_SIGNATURE = 0x06064b50;
const ZIP64_END_LENGTH = 56;
const MEMBER_SIGNATURE = 0x02014b50;
const MEMBER_LENGTH = 46;

const listMembers = (file: Uint8Array): Map<string, Member> => {
  const { count, start } = findDirectory(file);
  assertWithinLimit('ZIP members', count, IMPORT_LIMITS.zipEntries);
  const members = new Map<string, Member>();
  let at = start;
  let allNameBytes = 0;
  for (let index = 0; index < count; index += 1) {
    const fixed = viewOf(file, at, MEMBER_LENGTH);
    if (fixed.getUint32(0, true) !== MEMBER_SIGNATURE) {
      throw new ZipFormatError('invalid ZIP central record');
    }
    const [nameLength, extraLength, commentLength] = [28, 30, 32].map((offset) =>
      fixed.getUint16(offset, true),
    );
    allNameBytes += nameLength;
    assertWithinLimit('bytes of a ZIP name', nameLength, IMPORT_LIMITS.zipNameBytes);
    assertWithinLimit('bytes of all ZIP names', allNameBytes, IMPORT_LIMITS.zipTotalNameBytes);

    const nameAt = at + MEMBER_LENGTH;
    const extraAt = nameAt + nameLength;
    at = extraAt + extraLength + commentLength;
    if (at > file.length) throw truncated();
    const name = new TextDecoder().decode(file.subarray(nameAt, extraAt)).replace(/^\/+/, '');
    if (members.has(name)) throw new ZipFormatError('duplicate ZIP member name');

    const large = readLargeValues(viewOf(file, extraAt, extraLength));
    const [size, packedSize, headerAt] = [24, 20, 42].map((offset) => {
      const value = fixed.getUint32(offset, true);
      return value === 0xffffffff ? large.next().value : value;
    });
    if (size === undefined || packedSize === undefined || headerAt === undefined) {
      throw new ZipFormatError('invalid ZIP64 member');
    }
    members.set(name, { method: fixed.getUint16(10, true), packedSize, size, headerAt });
  }
  return members;
};

const truncated = () => new ZipFormatError('truncated ZIP structure');

const viewOf = (file: Uint8Array, at: number, length: number) => {
  if (at + length > file.length) throw truncated();
  return new DataView(file.buffer, file.byteOffset + at, length);
};

const findDirectory = (file: Uint8Array) => {
  const endAt = findEnd(file);
  const locatorAt = endAt - ZIP64_LOCATOR_LENGTH;
  if (locatorAt >= 0) {
    const locator = viewOf(file, locatorAt, ZIP64_LOCATOR_LENGTH);
    if (locator.getUint32(0, true) === ZIP64_LOCATOR_SIGNATURE) {
      const end = viewOf(file, largeValue(locator, 8), ZIP64_END_LENGTH);
      if (end.getUint32(0, true) === ZIP64_END_SIGNATURE) {
        return { count: largeValue(end, 32), start: largeValue(end, 48) };
      }
    }
  }
  const end = viewOf(file, endAt, END_LENGTH);
  return { count: end.getUint16(10, true), start: end.getUint32(16, true) };
};

/** A comment of any length may stand behind it. */
const findEnd = (file: Uint8Array) => {
  const last = file.length - END_LENGTH;
  for (let at = last; at >= Math.max(0, last - MAX_COMMENT_LENGTH); at -= 1) {
    // The other bytes are only looked at where the first one fits.
    if (file[at] === 0x50 && viewOf(file, at, 4).getUint32(0, true) === END_SIGNATURE) return at;
  }
  throw new ZipFormatError('invalid ZIP end record');
};

const largeValue = (view: DataView, offset: number) => Number(view.getBigUint64(offset, true));

/** What was too large for its place in the record: the sizes and the offset, if needed, in order. */
function* readLargeValues(extra: DataView) {
  let at = 0;
  while (at + 4 <= extra.byteLength) {
    const end = at + 4 + extra.getUint16(at + 2, true);
    const isLarge = extra.getUint16(at, true) === 1;
    for (at += 4; isLarge && at + 8 <= Math.min(end, extra.byteLength); at += 8) {
      yield largeValue(extra, at);
    }
    at = end;
  }
}

// The members

const LOCAL_SIGNATURE = 0x04034b50;
const LOCAL_LENGTH = 30;

/** At most so many bytes from the member's beginning on. */
const readStart = async (file: Uint8Array, member: Member, length: number) => {
  const header = viewOf(file, member.headerAt, LOCAL_LENGTH);
  if (header.getUint32(0, true) !== LOCAL_SIGNATURE) {
    throw new ZipFormatError('invalid ZIP local record');
  }
  const names = header.getUint16(26, true) + header.getUint16(28, true);
  const start = member.headerAt + LOCAL_LENGTH + names;
  const end = start + member.packedSize;
  if (end > file.length) throw new ZipFormatError('truncated ZIP member');

  const packed = file.subarray(start, end);
  if (member.method === STORED) return packed.slice(0, length);
  if (member.method === DEFLATED) return inflateStart(packed, length);
  throw new ZipFormatError(`unknown compression type ${member.method}`);
};

const inflateStart = async (packed: Uint8Array, length: number) => {
  const reader = inPieces(packed).pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  const start = new Uint8Array(length);
  let filled = 0;
  try {
    while (filled < length) {
      const { done, value } = await reader.read();
      if (done) break;
      const piece = value.subarray(0, length - filled);
      start.set(piece, filled);
      filled += piece.length;
    }
  } catch (cause) {
    throw new ZipFormatError('damaged ZIP member', { cause });
  } finally {
    void reader.cancel().catch(() => undefined);
  }
  return start.subarray(0, filled);
};

const PIECE_BYTES = 64 * 1024;

/** Handed on as they are asked for: whoever wants a few bytes doesn't unpack a photo for them. */
const inPieces = (bytes: Uint8Array) => {
  let at = 0;
  return new ReadableStream<BufferSource>({
    pull(controller) {
      if (at >= bytes.length) return controller.close();
      controller.enqueue(bytes.slice(at, (at += PIECE_BYTES)));
    },
  });
};
