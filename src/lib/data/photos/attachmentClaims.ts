/**
 * Which records of a backup hold which media files. A backup carries exactly these files, and an
 * import stores no others.
 */
import { CorruptArchiveError } from '../rules/archiveErrors.ts';
import { documentFileNames, isStorableFileName, photoFilePair } from './fileNames.ts';

interface NamedFile {
  readonly id: string;
  readonly fileName: string;
}

interface PhotoOwner {
  readonly id: string;
  readonly photos: readonly NamedFile[];
}

/** The collections of a backup's journal that name files. */
export interface ArchivedAttachments {
  readonly entries: readonly {
    readonly uuid: string;
    readonly photos: readonly NamedFile[];
    readonly recordings?: readonly NamedFile[];
    readonly videos?: readonly NamedFile[];
  }[];
  readonly milestones: readonly { readonly id: string; readonly photo?: NamedFile | null }[];
  readonly progressPhotos: readonly NamedFile[];
  readonly hairRemovalSessions: readonly PhotoOwner[];
  readonly procedures: readonly PhotoOwner[];
  readonly tryouts: readonly PhotoOwner[];
  readonly documents: readonly NamedFile[];
  readonly voiceBenchmarks: readonly {
    readonly id: string;
    readonly passageFileName: string;
    readonly vowelFileName?: string | null;
  }[];
}

/** A file as its record names it. */
interface Attachment extends NamedFile {
  /** What tells its owner from all others. */
  readonly owner: string;
  /** The file and what was stored beside it, which is called after it. */
  withCompanions(name: string): readonly string[];
}

type Companions = Attachment['withCompanions'];

const alone: Companions = (name) => [name];

export const archivedAttachments = (journal: ArchivedAttachments): Attachment[] => {
  const held = (files: readonly NamedFile[], withCompanions: Companions, ...owner: string[]) =>
    files.map(({ id, fileName }) => ({
      id,
      fileName,
      owner: [...owner, id].join('\n'),
      withCompanions,
    }));
  const photosOf = (owners: readonly PhotoOwner[], kind: string) =>
    owners.flatMap(({ id, photos }) => held(photos, photoFilePair, kind, id));

  return [
    ...journal.entries.flatMap(({ uuid, photos, recordings = [], videos = [] }) => [
      ...held(photos, photoFilePair, 'entry', uuid),
      ...held(recordings, alone, 'recording', uuid),
      ...held(videos, alone, 'video', uuid),
    ]),
    ...journal.milestones.flatMap(({ id, photo }) =>
      held(photo ? [photo] : [], photoFilePair, 'milestone', id),
    ),
    ...held(journal.progressPhotos, photoFilePair, 'progress'),
    ...photosOf(journal.hairRemovalSessions, 'hair removal'),
    ...photosOf(journal.procedures, 'procedure'),
    ...photosOf(journal.tryouts, 'tryout'),
    ...held(journal.documents, documentFileNames, 'document'),
    ...journal.voiceBenchmarks.flatMap(({ id, passageFileName, vowelFileName }) => {
      const names = vowelFileName ? [passageFileName, vowelFileName] : [passageFileName];
      return held(
        names.map((fileName) => ({ id, fileName })),
        alone,
        'benchmark',
      );
    }),
  ];
};

const namesOf = ({ fileName, withCompanions }: Attachment) => withCompanions(fileName);

export const archiveFileNames = (journal: ArchivedAttachments): Set<string> =>
  new Set(archivedAttachments(journal).flatMap(namesOf));

/** Refuses a backup whose files could not be stored, or would belong to two records at once. */
export const checkAttachmentOwners = (journal: ArchivedAttachments) => {
  const ownerOfName = new Map<string, string>();
  for (const attachment of archivedAttachments(journal)) {
    for (const name of namesOf(attachment)) {
      if (!isStorableFileName(name)) {
        throw new CorruptArchiveError('the archive names a file the app cannot store');
      }
      if ((ownerOfName.get(name) ?? attachment.owner) !== attachment.owner) {
        throw new CorruptArchiveError('the archive assigns one attachment to different owners');
      }
      ownerOfName.set(name, attachment.owner);
    }
  }
};
