/**
 * Which record holds which media files: in the journal's tables, and in a backup of them. A backup
 * carries exactly these files, and an import stores no others.
 */
import { CorruptArchiveError } from '../rules/archiveErrors.ts';
import { documentFileNames, isStorableFileName, photoFilePair } from './fileNames.ts';
import type { SnapshotScope } from '../sqlite/driver.ts';

interface ArchivedFile {
  readonly id: string;
  readonly fileName: string;
}

interface ArchivedOwner {
  readonly id: string;
  readonly photos: readonly ArchivedFile[];
}

/** The collections of a backup's journal that name files. */
export interface ArchivedAttachments {
  readonly entries: readonly {
    readonly uuid: string;
    readonly photos: readonly ArchivedFile[];
    readonly recordings?: readonly ArchivedFile[];
    readonly videos?: readonly ArchivedFile[];
  }[];
  readonly milestones: readonly { readonly id: string; readonly photo?: ArchivedFile | null }[];
  readonly progressPhotos: readonly ArchivedFile[];
  readonly hairRemovalSessions: readonly ArchivedOwner[];
  readonly procedures: readonly ArchivedOwner[];
  readonly tryouts: readonly ArchivedOwner[];
  readonly documents: readonly ArchivedFile[];
  readonly voiceBenchmarks: readonly {
    readonly id: string;
    readonly passageFileName: string;
    readonly vowelFileName?: string | null;
  }[];
}

interface Claim {
  /** What tells this owner from all others of its source. */
  readonly owner: readonly string[];
  readonly names: readonly string[];
}

interface ClaimSource<Row> {
  readonly table: string;
  readonly fileColumns: readonly (keyof Row & string)[];
  readonly select: string;
  /** Each file with what was stored beside it. */
  readonly withCompanions?: (name: string) => readonly string[];
  readonly archived: (journal: ArchivedAttachments) => readonly Claim[];
}

const claimSource = <Row extends object>({
  table,
  fileColumns,
  select,
  withCompanions = (name) => [name],
  archived,
}: ClaimSource<Row>) => ({
  table,
  fileColumns: fileColumns as readonly string[],

  async read(db: SnapshotScope) {
    const rows = await db.query<Row>(select);
    const names = rows
      .flatMap((row) => fileColumns.map((column) => row[column] as string | null))
      .filter((name) => name !== null);
    return { rows, names: names.flatMap(withCompanions) };
  },

  archiveClaims: (journal: ArchivedAttachments): Claim[] =>
    archived(journal).map(({ owner, names }) => ({ owner, names: names.flatMap(withCompanions) })),
});

const claimOf = ({ id, fileName }: ArchivedFile, ...owner: readonly string[]): Claim => ({
  owner: [...owner, id],
  names: [fileName],
});

const photosOf = (owners: readonly ArchivedOwner[]) =>
  owners.flatMap(({ id, photos }) => photos.map((photo) => claimOf(photo, id)));

interface FileRow {
  readonly uuid: string;
  readonly file_path: string;
  readonly updated_at: number;
}

interface EntryFileRow extends FileRow {
  readonly entry_id: number;
}

export const ATTACHMENT_CLAIMS = {
  photos: claimSource<
    FileRow & {
      readonly entry_id: number | null;
      readonly milestone_id: number | null;
      readonly starred: number;
      readonly epoch_day_override: number | null;
    }
  >({
    table: 'photo',
    fileColumns: ['file_path'],
    select: `
      SELECT uuid, file_path, entry_id, milestone_id, starred, epoch_day_override, updated_at
      FROM photo ORDER BY order_index, id`,
    withCompanions: photoFilePair,
    archived: ({ entries, milestones }) => [
      ...entries.flatMap(({ uuid, photos }) => photos.map((one) => claimOf(one, 'entry', uuid))),
      ...milestones.flatMap(({ id, photo }) => (photo ? [claimOf(photo, 'milestone', id)] : [])),
    ],
  }),

  progressPhotos: claimSource<FileRow & { readonly epoch_day: number; readonly pose: string }>({
    table: 'progress_photo',
    fileColumns: ['file_path'],
    select: `
      SELECT uuid, epoch_day, pose, file_path, updated_at FROM progress_photo
      ORDER BY epoch_day, id`,
    withCompanions: photoFilePair,
    archived: ({ progressPhotos }) => progressPhotos.map((photo) => claimOf(photo)),
  }),

  hairRemovalPhotos: claimSource<FileRow & { readonly session_id: number }>({
    table: 'hair_removal_photo',
    fileColumns: ['file_path'],
    select: `
      SELECT uuid, session_id, file_path, updated_at FROM hair_removal_photo
      ORDER BY session_id, id`,
    withCompanions: photoFilePair,
    archived: ({ hairRemovalSessions }) => photosOf(hairRemovalSessions),
  }),

  procedurePhotos: claimSource<
    FileRow & { readonly procedure_id: number; readonly epoch_day: number }
  >({
    table: 'procedure_photo',
    fileColumns: ['file_path'],
    select: `
      SELECT uuid, procedure_id, epoch_day, file_path, updated_at FROM procedure_photo
      ORDER BY procedure_id, epoch_day, id`,
    withCompanions: photoFilePair,
    archived: ({ procedures }) => photosOf(procedures),
  }),

  tryoutPhotos: claimSource<FileRow & { readonly tryout_id: number; readonly epoch_day: number }>({
    table: 'tryout_photo',
    fileColumns: ['file_path'],
    select: `
      SELECT uuid, tryout_id, epoch_day, file_path, updated_at FROM tryout_photo
      ORDER BY tryout_id, epoch_day, id`,
    withCompanions: photoFilePair,
    archived: ({ tryouts }) => photosOf(tryouts),
  }),

  documentFiles: claimSource<Pick<FileRow, 'file_path'>>({
    table: 'document',
    fileColumns: ['file_path'],
    select: 'SELECT file_path FROM document ORDER BY epoch_day, id',
    withCompanions: documentFileNames,
    archived: ({ documents }) => documents.map((document) => claimOf(document)),
  }),

  recordings: claimSource<EntryFileRow>({
    table: 'voice_recording',
    fileColumns: ['file_path'],
    select: `
      SELECT uuid, file_path, entry_id, updated_at FROM voice_recording ORDER BY order_index, id`,
    archived: ({ entries }) =>
      entries.flatMap(({ uuid, recordings = [] }) => recordings.map((one) => claimOf(one, uuid))),
  }),

  videos: claimSource<EntryFileRow>({
    table: 'video_note',
    fileColumns: ['file_path'],
    select: 'SELECT uuid, file_path, entry_id, updated_at FROM video_note ORDER BY order_index, id',
    archived: ({ entries }) =>
      entries.flatMap(({ uuid, videos = [] }) => videos.map((one) => claimOf(one, uuid))),
  }),

  benchmarkFiles: claimSource<{
    readonly passage_file_path: string;
    readonly vowel_file_path: string | null;
  }>({
    table: 'voice_benchmark',
    fileColumns: ['passage_file_path', 'vowel_file_path'],
    select: `
      SELECT passage_file_path, vowel_file_path FROM voice_benchmark ORDER BY epoch_day, id`,
    archived: ({ voiceBenchmarks }) =>
      voiceBenchmarks.map(({ id, passageFileName, vowelFileName }) => ({
        owner: [id],
        names: vowelFileName ? [passageFileName, vowelFileName] : [passageFileName],
      })),
  }),
};

type AttachmentClaims = typeof ATTACHMENT_CLAIMS;

export type AttachmentRows = {
  readonly [Key in keyof AttachmentClaims]: Awaited<
    ReturnType<AttachmentClaims[Key]['read']>
  >['rows'];
};

/** Every row that names files, by source, and every name that they claim. */
export const readAttachmentRecords = async (db: SnapshotScope) => {
  const sources = await Promise.all(
    Object.entries(ATTACHMENT_CLAIMS).map(async ([key, { read }]) => ({
      key,
      ...(await read(db)),
    })),
  );
  return {
    rows: Object.fromEntries(sources.map(({ key, rows }) => [key, rows])) as AttachmentRows,
    names: sources.flatMap(({ names }) => names),
  };
};

export const archiveFileNames = (journal: ArchivedAttachments): Set<string> =>
  new Set(
    Object.values(ATTACHMENT_CLAIMS)
      .flatMap(({ archiveClaims }) => archiveClaims(journal))
      .flatMap(({ names }) => names),
  );

/** Refuses a backup whose files could not be stored, or would belong to two records at once. */
export const mapArchiveAttachmentOwners = (journal: ArchivedAttachments) => {
  const ownerOfName = new Map<string, string>();
  for (const [source, { archiveClaims }] of Object.entries(ATTACHMENT_CLAIMS)) {
    for (const { owner, names } of archiveClaims(journal)) {
      const identity = JSON.stringify([source, ...owner]);
      for (const name of names) {
        if (!isStorableFileName(name)) {
          throw new CorruptArchiveError('the archive names a file the app cannot store');
        }
        if ((ownerOfName.get(name) ?? identity) !== identity) {
          throw new CorruptArchiveError('the archive assigns one attachment to different owners');
        }
        ownerOfName.set(name, identity);
      }
    }
  }
};
