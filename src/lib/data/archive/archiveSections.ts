/**
 * Every collection of a backup's journal. A new kind of record takes a row here: it then leaves with
 * each backup, and comes back with it.
 */
import { deletions } from './sections/deletions.ts';
import { doseEvents, dosePauses, doseSchedules, regimenEpisodes } from './sections/doses.ts';
import { entries, marginNotes } from './sections/entries.ts';
import {
  appointments,
  checklists,
  cycleEvents,
  hairRemovalSessions,
  labResults,
  personalEffects,
  procedures,
  providers,
  sideEffects,
  taper,
  taperSessions,
  wearSessions,
} from './sections/health.ts';
import { importLog } from './sections/importLog.ts';
import { medicationStock, reminders } from './sections/stock.ts';
import {
  documents,
  eraMutes,
  eras,
  feltSenseEntries,
  letters,
  milestones,
  progressPhotos,
  roadmapCategories,
  roadmapChecks,
  roadmapGoals,
  roadmapInstitutionChanges,
  roadmapInstitutions,
  tryouts,
  voiceBenchmarks,
  voicePracticeTakes,
} from './sections/transition.ts';
import {
  areaStates,
  bodyRegions,
  comfortItems,
  dimensions,
  effectCategories,
  personalEffectTypes,
  presentations,
  presets,
  progressPoses,
  tagGroups,
} from './sections/vocabulary.ts';
import { beginMerge } from './merge/mergeRecords.ts';
import type { SnapshotScope, SqlStatements } from '../sqlite/driver.ts';
import type { ApplyContext, ArchivedRow, ArchiveSection } from './rows/archiveSection.ts';
import type { AnyRow } from './rows/recordTable.ts';

/** In the order in which a backup holds them. */
export const ARCHIVE_SECTIONS = {
  deletions,
  dimensions,
  presets,
  tagGroups,
  presentations,
  bodyRegions,
  entries,
  marginNotes,
  documents,
  milestones,
  labResults,
  taper,
  taperSessions,
  sideEffects,
  cycleEvents,
  eras,
  eraMutes,
  effectCategories,
  personalEffectTypes,
  personalEffects,
  progressPhotos,
  progressPoses,
  hairRemovalSessions,
  procedures,
  providers,
  appointments,
  reminders,
  letters,
  voicePracticeTakes,
  roadmapChecks,
  roadmapCategories,
  roadmapGoals,
  roadmapInstitutions,
  roadmapInstitutionChanges,
  regimenEpisodes,
  doseEvents,
  doseSchedules,
  dosePauses,
  medicationStock,
  tryouts,
  feltSenseEntries,
  checklists,
  wearSessions,
  voiceBenchmarks,
  comfortItems,
  areaStates,
  importLog,
};

type Sections = typeof ARCHIVE_SECTIONS;
export type ArchiveSectionName = keyof Sections;

export type ArchiveJournal = {
  readonly [Name in ArchiveSectionName]: Sections[Name] extends ArchiveSection<infer Row>
    ? readonly Row[]
    : never;
};

export const ARCHIVE_SECTION_NAMES = Object.keys(ARCHIVE_SECTIONS) as ArchiveSectionName[];

/** Older backups carry them. What they held is kept no more. */
export const RETIRED_COLLECTIONS: readonly string[] = [
  'doubtEntries',
  'savedQuestions',
  'counterevidenceSnapshots',
  'measurementTypes',
  'measurements',
  'sizeRecords',
  'affirmations',
  'revisits',
  'wordIgnore',
  'journalingPauses',
  'roadmapTracks',
  'entryTemplates',
  'tallyEvents',
  'hairStages',
  'hairPhotos',
];

/** For what every section offers, whatever its rows are. */
export const sectionOf = (name: string) =>
  (ARCHIVE_SECTIONS as unknown as Record<string, ArchiveSection<ArchivedRow>>)[name];

export const emptyJournal = () =>
  Object.fromEntries(ARCHIVE_SECTION_NAMES.map((name) => [name, []])) as unknown as ArchiveJournal;

/** Reads one moment of the journal where the caller reads in a snapshot. */
export const readJournalSections = async (db: SnapshotScope): Promise<ArchiveJournal> => {
  const collections = await Promise.all(
    ARCHIVE_SECTION_NAMES.map(async (name) => [name, await sectionOf(name).read(db)]),
  );
  return Object.fromEntries(collections) as ArchiveJournal;
};

/** Writes a checked journal, within the caller's transaction. */
export const applyJournalSections = async (
  given: Omit<ApplyContext, 'tables' | 'revived'>,
  onProgress?: (done: number, total: number) => void,
) => {
  const order = applyOrder(ARCHIVE_SECTIONS);
  const tables = order.flatMap((name) => sectionOf(name).tables);
  const journal: Readonly<Record<string, readonly object[]>> = given.journal;
  const collections = order.flatMap((name) =>
    sectionOf(name)
      .tables.slice(0, 1)
      .map((table) => ({ table, rows: journal[name] as readonly AnyRow[] })),
  );
  const merge =
    given.mode === 'merge' ? await beginMerge({ ...given, tables }, collections) : undefined;
  const context: ApplyContext = { ...given, tables, revived: merge?.revived ?? new Set() };
  for (const [index, name] of order.entries()) {
    await sectionOf(name).apply(context, journal[name]);
    onProgress?.(index + 1, order.length);
  }
  await merge?.finish();
};

/**
 * Empties the journal, within the caller's transaction. The built-in vocabulary and the preferences
 * stay. What a section names goes after it; the record of deletions last, since each delete adds to
 * it.
 */
export const discardJournalRows = (db: Pick<SqlStatements, 'exec'>) =>
  db.exec(
    [
      // What was typed and not saved is about these records.
      "DELETE FROM pref WHERE key GLOB 'unsavedForm:*' OR key GLOB 'unsavedEntry:*'",
      ...applyOrder(ARCHIVE_SECTIONS)
        .reverse()
        .flatMap((name) => sectionOf(name).discard),
    ].join(';\n'),
  );

type Dependencies = Readonly<Record<string, Pick<ArchiveSection, 'after'>>>;

export const applyOrder = (sections: Dependencies): string[] => {
  const placed = new Set<string>();
  const underway = new Set<string>();
  const place = (name: string) => {
    if (placed.has(name)) return;
    if (underway.has(name)) {
      throw new Error(`archive sections depend on each other in a cycle: ${name}`);
    }
    underway.add(name);
    for (const earlier of sections[name].after) {
      if (!Object.hasOwn(sections, earlier)) {
        throw new Error(
          `archive section ${name} is declared after ${earlier}, which is not registered`,
        );
      }
      place(earlier);
    }
    placed.add(name);
  };
  Object.keys(sections).forEach(place);
  return [...placed];
};
