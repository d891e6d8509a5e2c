/** Which media files the journal's rows hold; a file that none holds may go. */
import { isTransactionScope } from '../tables/areaTable.ts';
import { runAfterCommit } from '../sqlite/transactions.ts';
import { documentFileNames, photoFilePair } from './fileNames.ts';
import { requestOrphanSweepRetry } from './sweepStamps.ts';
import type { DatabaseDriver, SqlStatements, TransactionScope } from '../sqlite/driver.ts';
import type { PhotoStore } from './photoStore.ts';

/** The sources of the `media_file` view whose files have a thumbnail. */
const PHOTO_LIKE_SOURCES = new Set([
  'entry',
  'milestone',
  'hairRemoval',
  'tryout',
  'procedure',
  'progress',
]);

interface MediaRow {
  readonly id: string;
  readonly source: string;
  readonly file_name: string;
}

/** Asks for one long text: thousands of rows would take the engine several times as long. */
export const readMediaRows = async (
  db: Pick<SqlStatements, 'query'>,
): Promise<readonly MediaRow[]> => {
  const [{ held }] = await db.query<{ held: string }>(
    `SELECT json_group_array(json_object('id', id, 'source', source, 'file_name', file_name)) AS held
     FROM media_file`,
  );
  return JSON.parse(held) as readonly MediaRow[];
};

export const claimedBy = ({ source, file_name }: MediaRow) => {
  if (source === 'document') return documentFileNames(file_name);
  return PHOTO_LIKE_SOURCES.has(source) ? photoFilePair(file_name) : [file_name];
};

export const referencedMediaFileNames = async (
  db: Pick<SqlStatements, 'query'>,
): Promise<string[]> => (await readMediaRows(db)).flatMap(claimedBy);

export const unclaimedFileNames = async (
  db: Pick<SqlStatements, 'query'>,
  names: readonly string[],
): Promise<string[]> => {
  if (names.length === 0) return [];
  const claimed = new Set(await referencedMediaFileNames(db));
  return names.filter((name) => !claimed.has(name));
};

const heldBack = new Map<symbol, readonly string[]>();

/** Keeps the files of a deletion from the sweep while the deletion can still be undone. */
export const holdBackFiles = (names: readonly string[]) => {
  const hold = Symbol('held back');
  heldBack.set(hold, names);
  return () => void heldBack.delete(hold);
};

export const heldBackFileNames = () => [...heldBack.values()].flat();
/** Whether any deletion can still be undone, also one that freed no file. */
export const canAnythingComeBack = () => heldBack.size > 0;

/**
 * Removes files that no row claims any more, once the change is committed. A change that is already
 * committed must not look failed because its old files can't be looked up.
 */
export const removeUnclaimedFiles = async (
  db: DatabaseDriver | TransactionScope,
  store: PhotoStore,
  names: readonly string[],
) => {
  const lookUp = () => unclaimedFileNames(db, names);
  const unclaimedInScope = isTransactionScope(db) ? await lookUp() : undefined;
  const remove = async () => {
    for (const name of unclaimedInScope ?? (await lookUp())) await store.remove(name);
  };
  await runAfterCommit(db, remove, requestOrphanSweepRetry);
};

/**
 * For a write that stores files before their rows. When it fails, the files it has stored go again: on
 * a full device they would take the room that the next try needs.
 */
export const withNewFiles = async <Result>(
  db: DatabaseDriver | TransactionScope,
  store: PhotoStore,
  write: (store: PhotoStore) => Promise<Result>,
): Promise<Result> => {
  const stored: string[] = [];
  const noting: PhotoStore = {
    ...store,
    async write(name, bytes) {
      stored.push(name);
      await store.write(name, bytes);
    },
  };
  try {
    return await write(noting);
  } catch (error) {
    // Not waited for: while the app is locked, the journal gives no answer.
    if (isTransactionScope(db)) requestOrphanSweepRetry();
    else void removeUnclaimedFiles(db, store, stored);
    throw error;
  }
};

interface FileRow {
  readonly file_path: string;
}

export const removeUnclaimedPhotoFiles = (
  db: DatabaseDriver | TransactionScope,
  store: PhotoStore,
  rows: readonly FileRow[],
) =>
  removeUnclaimedFiles(
    db,
    store,
    rows.flatMap(({ file_path }) => photoFilePair(file_path)),
  );

/** Recordings and videos have no thumbnail beside them. */
const removeUnclaimedSingleFiles = (
  db: DatabaseDriver | TransactionScope,
  store: PhotoStore,
  rows: readonly FileRow[],
) =>
  removeUnclaimedFiles(
    db,
    store,
    rows.map(({ file_path }) => file_path),
  );

export const removeUnclaimedRecordingFiles = removeUnclaimedSingleFiles;
export const removeUnclaimedVideoFiles = removeUnclaimedSingleFiles;
