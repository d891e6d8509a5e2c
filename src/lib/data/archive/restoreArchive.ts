/**
 * Puts a backup in the journal's place, or merges it into the journal. Files are written first, and
 * rows in one transaction after them: whatever fails, the journal stays as it was.
 */
import { adoptDoseZones } from '../care/doses/doseZones.ts';
import { adoptWords } from '../care/doses/regimenWords.ts';
import { emptyDraftSlots } from '../entries/draftSlots.ts';
import { claimedBy, readMediaRows, unclaimedFileNames } from '../photos/fileClaims.ts';
import { requestOrphanSweepRetry, sweepOrphanPhotos } from '../photos/orphanSweep.ts';
import { upsertPreference, writePreferences } from '../prefs/preferenceStore.ts';
import { freeBytes } from '../rules/freeBytes.ts';
import { reconcileBuiltInsWithin } from '../schema/reconcileBuiltIns.ts';
import { waitForWritesIdle } from '../sqlite/writeActivity.ts';
import { nowMs } from '../tables/recordIdentity.ts';
import {
  applyJournalSections,
  discardJournalRows,
  type ArchiveJournal,
} from './archiveSections.ts';
import { mergeJournal } from './merge/mergeJournal.ts';
import { keepRestored } from './merge/outlived.ts';
import { chooseStoredNames, withStoredNames, writeArchiveFiles } from './restoreFiles.ts';
import { wordsOf } from './sections/doses.ts';
import { writeImportLog, type ImportCounts } from './sections/importLog.ts';
import { validateArchiveJournal } from './validateJournal.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { Preferences } from '../prefs/preferenceTables.ts';
import type { DatabaseDriver, SqlStatements, TransactionScope } from '../sqlite/driver.ts';
import type { ArchivedFile, DecodedArchive } from './archiveBody.ts';
import type { ApplyContext } from './rows/archiveSection.ts';

export interface ArchiveInput {
  /** Not checked yet. */
  readonly journal: unknown;
  readonly files: AsyncIterable<ArchivedFile>;
  readonly fileCount?: number;
  /** Only a backup that takes the journal's place brings its preferences. */
  readonly preferences?: Readonly<Record<string, unknown>>;
  /** Called with what was stored, before it is committed. */
  onPreferencesPrepared?(values: Preferences): void;
  /** Called by a merge with how many of the records stay deleted, if any. */
  onLeftDeleted?(count: number): void;
  /** By which an import stands in the history: should the answer get lost, that tells whether it came in. */
  readonly receipt?: string;
}

export interface RestoreProgress {
  readonly stage: 'files' | 'rows';
  readonly done: number;
  readonly total: number;
}

export type OnRestoreProgress = (progress: RestoreProgress) => void;

interface Target {
  readonly db: DatabaseDriver;
  readonly files: PhotoStore;
}

export const restoreArchive = async (
  target: Target,
  mode: ApplyContext['mode'],
  archive: ArchiveInput,
  onProgress?: OnRestoreProgress,
) => {
  const check = () => validateArchiveJournal(archive.journal);
  await commit(target, { mode }, archive, check, onProgress, async (scope, journal, apply) => {
    if (mode === 'merge') {
      const leftDeleted = await mergeJournal(scope, journal, apply);
      archive.onLeftDeleted?.(leftDeleted);
      return;
    }
    const markRestored = await keepRestored(scope);
    await discardJournalRows(scope);
    await apply();
    await markRestored();
    await adoptDoseZones(scope, journal.doseEvents);
    await adoptWords(scope, wordsOf(journal.regimenEpisodes));
    // Should the app end right here, a first setup would begin anew, and hide what the backup shows.
    await upsertPreference(scope, 'onboarded', true);
    if (!archive.preferences) return;
    const stored = await writePreferences(scope, archive.preferences);
    archive.onPreferencesPrepared?.(stored);
  });
  if (mode === 'replace') emptyDraftSlots();
};

interface ImportDescription<Counted extends string> {
  /** What the history calls it. */
  readonly source: string;
  /** The tables whose new rows make up each count. */
  readonly counting: Readonly<Record<Counted, readonly string[]>>;
}

/** Merges what another app has exported, and gives how much was added. */
export const commitImport = async <Counted extends string>(
  target: Target,
  archive: ArchiveInput,
  { source, counting }: ImportDescription<Counted>,
  onProgress?: OnRestoreProgress,
): Promise<Readonly<Record<Counted, number>>> => {
  const check = () => validateArchiveJournal(archive.journal, { isImport: true });
  // Another device may have imported the same before: what the person has made of it there is later.
  const how = { mode: 'merge', undatedAt: 0 } as const;
  return commit(target, how, archive, check, onProgress, async (scope, _journal, apply) => {
    const before = await countRows(scope, counting);
    await apply();
    const after = await countRows(scope, counting);
    const added = Object.fromEntries(
      Object.entries(after).map(([name, count]) => [name, count - before[name]]),
    ) as Record<Counted, number>;
    await writeImportLog(scope, source, added, archive.receipt);
    return added;
  });
};

const countRows = async (
  db: Pick<SqlStatements, 'query'>,
  counting: Readonly<Record<string, readonly string[]>>,
): Promise<ImportCounts> => {
  const counts: Record<string, number> = {};
  for (const [name, tables] of Object.entries(counting)) {
    const sum = tables.map((table) => `(SELECT count(*) FROM ${table})`).join(' + ');
    const [row] = await db.query<{ count: number }>(`SELECT ${sum} AS count`);
    counts[name] = row.count;
  }
  return counts;
};

const commit = async <Result>(
  target: Target,
  how: Pick<ApplyContext, 'mode' | 'undatedAt'>,
  { files, fileCount = 0 }: ArchiveInput,
  check: () => ArchiveJournal,
  onProgress: OnRestoreProgress | undefined,
  write: (
    scope: TransactionScope,
    journal: ArchiveJournal,
    apply: (changed?: Partial<ArchiveJournal>) => Promise<void>,
  ) => Promise<Result>,
): Promise<Result> => {
  const { db, files: store } = target;
  const filesHere = await lookUpFiles(target);
  const journal = check();
  const { stored, isHere } = await placeFiles(filesHere, how.mode, journal);
  const report = (stage: RestoreProgress['stage']) => (done: number, total: number) =>
    onProgress?.({ stage, done, total });

  const written: string[] = [];
  let superfluous: readonly string[] = written;
  let filesDone = 0;
  // If the app stops before the rows are there, the next start looks for files without one.
  requestOrphanSweepRetry();
  try {
    await writeArchiveFiles(files, {
      store,
      stored,
      isHere,
      onWrite: (name) => written.push(name),
      onDone: () => report('files')((filesDone += 1), fileCount),
    });
    // Should the commit itself fail, nobody knows whether the rows are there: the sweep will.
    superfluous = [];
    return await db.transaction(async (scope) => {
      superfluous = written;
      await reconcileBuiltInsWithin(scope);
      const renamed = withStoredNames(journal, stored);
      const result = await write(scope, journal, (changed) =>
        applyJournalSections(
          { ...how, db: scope, journal: { ...renamed, ...changed }, now: nowMs() },
          report('rows'),
        ),
      );
      superfluous = await unclaimedFileNames(scope, written);
      return result;
    });
  } finally {
    await Promise.allSettled(superfluous.map((name) => store.remove(name)));
    void sweepWhenIdle(db, store);
  }
};

type FilesHere = Awaited<ReturnType<typeof lookUpFiles>>;

/** The browser takes its time to list thousands of files: the backup is checked meanwhile. */
const lookUpFiles = async ({ db, files }: Target) => {
  const listing = files.list();
  // A backup that is refused needs none.
  listing.catch(() => undefined);
  return { listing, held: await readMediaRows(db) };
};

/**
 * A merge leaves the files alone that this device has already: most of them, each time. A backup
 * that takes the journal's place brings all of its own, since those here may be damaged.
 */
const placeFiles = async (
  { held, listing }: FilesHere,
  mode: ApplyContext['mode'],
  journal: ArchiveJournal,
) => {
  const inStore = new Set(await listing);
  const heldBy = Map.groupBy(mode === 'merge' ? held : [], ({ id }) => id);
  const stored = chooseStoredNames(journal, {
    inUse: new Set([...held.flatMap(claimedBy), ...inStore]),
    heldBy: (recordId) => (heldBy.get(recordId) ?? []).map(({ file_name }) => file_name),
  });
  return { stored, isHere: (name: string) => inStore.has(name) };
};

/** Removes what the journal held before. The restore itself counts as a write that is going on. */
const sweepWhenIdle = async (db: DatabaseDriver, store: PhotoStore) => {
  try {
    await waitForWritesIdle();
    await sweepOrphanPhotos(db, store);
  } catch (error) {
    console.warn('post-restore orphan sweep failed', error);
  }
};

/** Reads a backup to its end, as a restore would, and writes nothing. */
export const verifyArchive = async (
  { payload, files }: DecodedArchive,
  onProgress?: (done: number, total: number) => void,
) => {
  validateArchiveJournal(payload.journal);
  let done = 0;
  for await (const { bytes } of files) {
    freeBytes(bytes);
    onProgress?.((done += 1), payload.files.length);
  }
};
