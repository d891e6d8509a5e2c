/** Reads the media files for a backup, a few ahead of the writing, and never all at once. */
import type { ArchivedFileEntry } from './archiveBody.ts';

export interface MediaFiles {
  readonly files: readonly ArchivedFileEntry[];
  readFile(name: string): Promise<Uint8Array | undefined>;
  /** Several with one call; a file that is missing leaves a gap. */
  readFiles?(names: readonly string[]): Promise<readonly (Uint8Array | null | undefined)[]>;
}

type Batch = readonly ArchivedFileEntry[];

const MAX_FILES = 16;
const MAX_BYTES = 4 * 1024 ** 2;

export async function* readMediaFiles({ files, readFile, readFiles }: MediaFiles) {
  const read = async (batch: Batch) =>
    readFiles ? readFiles(batch.map(({ name }) => name)) : [await readFile(batch[0].name)];
  const batches = readFiles ? cutIntoBatches(files) : files.map((file) => [file]);
  const mayReadAhead = (batch?: Batch) =>
    readFiles !== undefined && batch !== undefined && batch[0].length <= MAX_BYTES;

  let ahead: ReturnType<typeof read> | undefined;
  for (const [index, batch] of batches.entries()) {
    const contents = await (ahead ?? read(batch));
    if (contents.length !== batch.length) {
      throw new Error(
        `batched archive read returned ${contents.length} files for ${batch.length} requested`,
      );
    }
    const next = batches[index + 1];
    ahead = mayReadAhead(batch) && mayReadAhead(next) ? read(next) : undefined;
    // If this read fails, the next round of the loop throws the error.
    ahead?.catch(() => {});
    for (const [place, file] of batch.entries()) yield asListed(file, contents[place]);
  }
}

/** The backup has named all lengths already: a file of another length would shift all files after it. */
const asListed = ({ name, length }: ArchivedFileEntry, bytes: Uint8Array | null | undefined) => {
  if (!bytes) throw new Error(`photo file missing while exporting: ${name}`);
  if (bytes.length === length) return bytes;
  throw new Error(`${name} changed length while exporting: ${length} to ${bytes.length}`);
};

/** A file that is too large for a batch gets a batch of its own. */
const cutIntoBatches = (files: readonly ArchivedFileEntry[]): Batch[] => {
  const batches: ArchivedFileEntry[][] = [];
  let bytes = 0;
  for (const file of files) {
    const batch = batches.at(-1);
    if (batch && batch.length < MAX_FILES && bytes + file.length <= MAX_BYTES) {
      batch.push(file);
      bytes += file.length;
    } else {
      batches.push([file]);
      bytes = file.length;
    }
  }
  return batches;
};
