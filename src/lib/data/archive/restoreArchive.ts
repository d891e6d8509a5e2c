/**
 * Puts a backup in the journal's place, or merges it into the journal. Files are written first, and
 * rows in one transaction after them: whatever fails, the journal stays as it was.
 */
import { adoptDoseZones } from '../care/doses/doseZones.ts';
import { adoptWords } from '../care/doses/regimenWords.ts';
import { emptyDraftSlots } from '../entries/draftSlots.ts';
import { claimedBy, readMediaRows, unclaimedFileNames } from '../photos/fileClaims.ts';
import { requestOrphanSweepRetry, sweepOrphanPhotos } from '../photos/orphanSweep.ts';
import { takeLaterName, upsertPreference, writePreferences } from '../prefs/preferenceStore.ts';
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
import { takeOutUnchosen } from './merge/unchosenAreas.ts';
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
  /** Only a backup that takes the journal's place brings all of them. */
  readonly preferences?: Readonly<Record<string, unknown>>;
  /** Called with what was stored, before it is committed. */
  onPreferencesPrepared?(values: Partial<Preferences>): void;
  /** Called by a merge: that many records of the backup stay deleted, since they were deleted here. */
  onLeftDeleted?(count: number): void;
  /** The name of an import in the history. */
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
  const journal = takeOutUnchosen(validateArchiveJournal(archive.journal));
  await commit(target, { mode }, archive, journal, onProgress, async (scope, apply) => {
    if (mode === 'merge') {
      const leftDeleted = await mergeJournal(scope, journal, apply);
      archive.onLeftDeleted?.(leftDeleted);
      const name = await takeLaterName(scope, archive.preferences);
      if (name) archive.onPreferencesPrepared?.(name);
      return;
    }
    const markRestored = await keepRestored(scope);
    await discardJournalRows(scope);
    await apply();
    await markRestored();
    await adoptDoseZones(scope, journal.doseEvents);
    await adoptWords(scope, wordsOf(journal.regimenEpisodes));
    // Without this, an app that ends right here would start with the first setup, which hides areas.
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
  const journal = validateArchiveJournal(archive.journal, { isImport: true });
  // Another device may have imported the same records and changed them since: its changes count as newer.
  const how = { mode: 'merge', undatedAt: 0 } as const;
  return commit(target, how, archive, journal, onProgress, async (scope, apply) => {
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
  journal: ArchiveJournal,
  onProgress: OnRestoreProgress | undefined,
  write: (
    scope: TransactionScope,
    apply: (changed?: Partial<ArchiveJournal>) => Promise<void>,
  ) => Promise<Result>,
): Promise<Result> => {
  const { db, files: store } = target;
  const { stored, isHere } = await placeFiles(target, how.mode, journal);
  const report = (stage: RestoreProgress['stage']) => (done: number, total: number) =>
    onProgress?.({ stage, done, total });

  const written: string[] = [];
  let superfluous: readonly string[] = written;
  let filesDone = 0;
  // If the app stops before the rows are written, the next start removes the files.
  requestOrphanSweepRetry();
  try {
    await writeArchiveFiles(files, {
      store,
      stored,
      isHere,
      onWrite: (name) => written.push(name),
      onDone: () => report('files')((filesDone += 1), fileCount),
    });
    return await db.transaction(async (scope) => {
      await reconcileBuiltInsWithin(scope);
      const renamed = withStoredNames(journal, stored);
      const result = await write(scope, (changed) =>
        applyJournalSections(
          { ...how, db: scope, journal: { ...renamed, ...changed }, now: nowMs() },
          report('rows'),
        ),
      );
      // If the commit itself fails, the rows may be there all the same: the files that they name stay.
      superfluous = await unclaimedFileNames(scope, written);
      return result;
    });
  } finally {
    await Promise.allSettled(superfluous.map((name) => store.remove(name)));
    void sweepWhenIdle(db, store);
  }
};

/**
 * A merge writes only files that this device lacks, which are few. A backup that takes the journal's place
 * brings all of its files, since those here may be damaged.
 */
const placeFiles = async (
  { db, files }: Target,
  mode: ApplyContext['mode'],
  journal: ArchiveJournal,
) => {
  const [names, held] = await Promise.all([files.list(), readMediaRows(db)]);
  const inStore = new Set(names);
  const heldBy = Map.groupBy(mode === 'merge' ? held : [], ({ id }) => id);
  const stored = chooseStoredNames(journal, {
    inUse: new Set([...held.flatMap(claimedBy), ...inStore]),
    heldBy: (recordId) => (heldBy.get(recordId) ?? []).map(({ file_name }) => file_name),
  });
  return { stored, isHere: (name: string) => inStore.has(name) };
};

/** Removes the files of the earlier journal. The restore itself counts as a running write until its end. */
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
