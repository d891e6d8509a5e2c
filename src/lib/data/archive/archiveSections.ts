/**
 * Every collection of a backup's journal. A new kind of record takes a row here: it then leaves with
 * each backup, and comes back with it.
 */
import { deletions } from './sections/deletions.ts';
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
import type { SnapshotScope } from '../sqlite/driver.ts';
import type { ApplyContext, ArchivedRow, ArchiveSection } from './rows/archiveSection.ts';

/** In the order in which a backup holds them. */
export const ARCHIVE_SECTIONS = {
  deletions,
  dimensions,
  presets,
  tagGroups,
  presentations,
  bodyRegions,
  effectCategories,
  personalEffectTypes,
  progressPoses,
  comfortItems,
  areaStates,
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
const sectionOf = (name: string) =>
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
  context: ApplyContext,
  onProgress?: (done: number, total: number) => void,
) => {
  const order = applyOrder(ARCHIVE_SECTIONS);
  for (const [index, name] of order.entries()) {
    await sectionOf(name).apply(context, context.journal[name]);
    onProgress?.(index + 1, order.length);
  }
};

/** What a section names goes first; the record of deletions last, since each delete adds to it. */
export const discardStatements = (): string[] =>
  applyOrder(ARCHIVE_SECTIONS)
    .reverse()
    .flatMap((name) => sectionOf(name).discard);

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
