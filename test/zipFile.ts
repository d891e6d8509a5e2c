/** A ZIP file, as other apps hand it over. */

interface ZipOptions {
  /** Stored as they are, instead of compressed. */
  readonly stored?: boolean;
  readonly comment?: string;
  /** Puts the offsets where those of files over 4 GB stand. */
  readonly zip64?: boolean;
  /** What the list of members says instead of the truth. */
  readonly declaredSize?: number;
  /**
   * Changes only the number in the headers; the data is still packed as `stored` says.
   */
  readonly method?: number;
}

export const makeZipFile = async (
  members: readonly (readonly [name: string, content: string | Uint8Array])[],
  { stored = false, comment = '', zip64 = false, declaredSize, method }: ZipOptions = {},
): Promise<Uint8Array<ArrayBuffer>> => {
  const parts: Uint8Array<ArrayBuffer>[] = [];
  const directory: Uint8Array<ArrayBuffer>[] = [];
  // Where the next member's local header starts; after the loop, where the directory starts.
  let at = 0;
  for (const [name, content] of members) {
    const bytes = typeof content === 'string' ? encode(content) : new Uint8Array(content);
    const packed = stored ? bytes : await deflate(bytes);
    const header = [u16(method ?? (stored ? 0 : 8)), u32(0), u32(0), u32(packed.length)];
    // Both headers share these fields, so a declared size shows up in the local header too, not
    // just in the directory.
    const sizes = [...header, u32(declaredSize ?? bytes.length), u16(encode(name).length)];
    const local = [u32(0x04034b50), u32(20), ...sizes, u16(0), encode(name), packed];
    const extra = zip64 ? [u16(1), u16(8), u32(at), u32(0)] : [];
    // The length of the extra field in bytes: two u16 and two u32 make 4 * 4 - 4 = 12, or 0
    // without zip64.
    const rest = [u16(4 * extra.length - (zip64 ? 4 : 0)), u16(0), u32(0), u32(0)];
    // All ones tell the reader to take the offset from the extra field, which therefore has to
    // follow the name.
    const offset = u32(zip64 ? 0xffffffff : at);
    directory.push(u32(0x02014b50), u16(20), u32(20), ...sizes, ...rest, offset, encode(name));
    directory.push(...extra);
    parts.push(...local);
    // Grows only after the directory entry has used it. A stored 'hi' named 'a.txt' adds 30 + 5 +
    // 2 = 37.
    at += sizeOf(local);
  }
  const count = members.length;
  // The 44 counts the record's bytes after its first twelve. The locator behind it points back to
  // the record, which starts right after the directory.
  const end = zip64
    ? [
        ...[u32(0x06064b50), u32(44), u32(0), u32(0), u32(0), u32(0), u32(count), u32(0)],
        ...[u32(count), u32(0), u32(0), u32(0), u32(at), u32(0)],
        ...[u32(0x07064b50), u32(0), u32(at + sizeOf(directory)), u32(0), u32(1)],
      ]
    : [];
  const last = [u32(0x06054b50), u32(0), u16(count), u16(count), u32(sizeOf(directory))];
  const tail = [...last, u32(zip64 ? 0xffffffff : at), u16(comment.length), encode(comment)];
  return join([...parts, ...directory, ...end, ...tail]);
};

const sizeOf = (parts: readonly Uint8Array[]) => parts.reduce((sum, { length }) => sum + length, 0);
const join = (parts: readonly Uint8Array[]) => {
  const file = new Uint8Array(sizeOf(parts));
  let at = 0;
  for (const part of parts) {
    file.set(part, at);
    at += part.length;
  }
  return file;
};
const encode = (text: string) => new TextEncoder().encode(text);
const u16 = (value: number) => new Uint8Array([value, value >> 8]);
/**
 * Lowest byte first. Uint8Array keeps the low eight bits of each value, so no masks are needed:
 * 0x04034b50 becomes 50 4b 03 04.
 */
const u32 = (value: number) => new Uint8Array([value, value >> 8, value >> 16, value >> 24]);

/**
 * ZIP members hold bare deflate data, without the zlib header that plain 'deflate' would add.
 */
const deflate = async (bytes: Uint8Array<ArrayBuffer>) =>
  new Uint8Array(
    await new Response(
      new Blob([bytes]).stream().pipeThrough(new CompressionStream('deflate-raw')),
    ).arrayBuffer(),
  );
