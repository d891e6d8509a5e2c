/** Brings a backup's media files into the store, beside those that are there. */
import { archivedAttachments, type ArchivedAttachments } from '../photos/attachmentClaims.ts';
import { isStorableFileName } from '../photos/fileNames.ts';
import { isPlainRecord } from '../rules/plainRecord.ts';
import { CorruptArchiveError } from '../rules/archiveErrors.ts';
import { freeBytes } from '../rules/freeBytes.ts';
import { randomUuid } from '../tables/recordIdentity.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { ArchivedFile } from './archiveBody.ts';

/** For every file that the backup's journal claims, the name under which it is stored here. */
export type StoredNames = ReadonlyMap<string, string>;

interface NamesHere {
  /** Names that the journal or the store knows. */
  readonly inUse: ReadonlySet<string>;
  /** What this device calls the files that a record has already. */
  heldBy(recordId: string): readonly string[];
}

/**
 * A record never changes its files. So a record that is here already keeps the names of its files. All other
 * files keep the backup's names where these are free, and get new ones where not. Thumbnails follow.
 */
export const chooseStoredNames = (
  journal: ArchivedAttachments,
  { inUse, heldBy }: NamesHere,
): StoredNames => {
  const chosen = new Map<string, string>();
  const filesSeen = new Map<string, number>();
  for (const { id, fileName, withCompanions } of archivedAttachments(journal)) {
    const names = withCompanions(fileName);
    const place = filesSeen.get(id) ?? 0;
    filesSeen.set(id, place + 1);
    const held = heldBy(id).at(place);
    const isTaken = names.some((name) => inUse.has(name));
    const ownName = held ?? (isTaken ? randomUuid() + endingOf(fileName) : fileName);
    const stored = withCompanions(ownName);
    names.forEach((name, index) => {
      if (!chosen.has(name)) chosen.set(name, stored[index]);
    });
  }
  return chosen;
};

const endingOf = (name: string) => /\.[^.]*$/.exec(name)?.[0] ?? '';

/** The fields in which `archivedAttachments` finds names of files. */
const FILE_FIELDS: readonly string[] = ['fileName', 'passageFileName', 'vowelFileName'];

/** The rows, with the files named as they are stored. Only those that change are copied. */
export const withStoredNames = <Value>(value: Value, stored: StoredNames): Value =>
  [...stored].every(([name, storedName]) => name === storedName) ? value : rename(value, stored);

const rename = <Value>(value: Value, stored: StoredNames): Value => {
  if (Array.isArray(value)) {
    const items = value.map((one) => rename(one, stored));
    return items.some((one, index) => one !== value[index]) ? (items as Value) : value;
  }
  if (!isPlainRecord(value)) return value;
  const changes = Object.entries(value).flatMap(([field, held]) => {
    const now = FILE_FIELDS.includes(field)
      ? (stored.get(held as string) ?? held)
      : rename(held, stored);
    return now === held ? [] : [[field, now]];
  });
  return changes.length > 0 ? { ...value, ...Object.fromEntries(changes) } : value;
};

const MAX_WRITES_AT_ONCE = 8;

interface FileTarget {
  readonly store: PhotoStore;
  readonly stored: StoredNames;
  /** Whether the file is stored already. */
  readonly isHere: (name: string) => boolean;
  /** Called before a file is written: a write that fails may leave something, too. */
  onWrite(name: string): void;
  onDone(): void;
}

/** Files that no record claims are passed over. After a failure nothing is still being written. */
export const writeArchiveFiles = async (
  files: AsyncIterable<ArchivedFile>,
  { store, stored, isHere, onWrite, onDone }: FileTarget,
) => {
  const running = new Set<Promise<void>>();
  const failures: unknown[] = [];
  const write = (name: string, bytes: Uint8Array) => {
    onWrite(name);
    const writing: Promise<void> = store
      .write(name, bytes)
      .then(onDone, (error: unknown) => void failures.push(error))
      .finally(() => {
        freeBytes(bytes);
        running.delete(writing);
      });
    running.add(writing);
  };

  try {
    for await (const { name, bytes } of files) {
      if (!isStorableFileName(name)) {
        throw new CorruptArchiveError('the archive names a file the app cannot store');
      }
      const target = stored.get(name);
      if (target === undefined || isHere(target)) {
        freeBytes(bytes);
        onDone();
      } else write(target, bytes);
      if (running.size === MAX_WRITES_AT_ONCE) await Promise.race(running);
      if (failures.length > 0) break;
    }
  } finally {
    await Promise.all(running);
  }
  if (failures.length > 0) throw failures[0];
};
