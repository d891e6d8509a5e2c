/** Writes what the person has seen in the preview of an import, all of it or nothing. */
import { thumbnailFileName } from '../../photos/fileNames.ts';
import { UnreadablePhotoError } from './attachments.ts';
import { commitImport, type OnRestoreProgress } from '../restoreArchive.ts';
import type { NormalizedPhoto } from '../../photos/mediaRows.ts';
import type { ArchivedFile } from '../archiveBody.ts';
import type { DaylioBackupPreview } from './backupImport.ts';
import type { DaylioCsvPreview } from './csvImport.ts';

/**
 * Taken from commitImport's signature, so the two can't drift apart.
 */
type Target = Parameters<typeof commitImport>[0];

/** Makes a photo of any kind into the two files that the journal keeps. */
export type NormalizePhoto = (bytes: Uint8Array) => Promise<NormalizedPhoto>;

/**
 * Refuses unmapped moods before commitImport is called, so a refusal leaves the journal untouched.
 */
export const commitDaylioCsv = async (
  target: Target,
  { journal, unmappedMoodLabels }: DaylioCsvPreview,
  onProgress?: OnRestoreProgress,
  receipt?: string,
) => {
  assertAllMapped(unmappedMoodLabels);
  const archive = { journal, files: noFiles(), receipt };
  // Maps each name in the resulting counts to the kinds of records added up under it.
  const counting = { entries: ['entry'], tags: ['tag'] };
  return commitImport(target, archive, { source: 'daylio', counting }, onProgress);
};

export const commitDaylioBackup = async (
  target: Target,
  { journal, attachments, photoCount, unmappedMoods }: DaylioBackupPreview,
  normalizePhoto: NormalizePhoto,
  onProgress?: OnRestoreProgress,
  receipt?: string,
) => {
  assertAllMapped(unmappedMoods);
  // A photo is written as two files and a recording as one, so photos count twice: three
  // attachments with two photos among them make five files. This has to agree with what readFiles
  // yields.
  const archive = {
    journal,
    files: readFiles(attachments, normalizePhoto),
    fileCount: attachments.length + photoCount,
    receipt,
  };
  const counting = {
    entries: ['entry'],
    milestones: ['milestone'],
    tags: ['tag'],
    attachments: ['photo', 'voice_recording'],
  };
  return commitImport(target, archive, { source: 'daylio-backup', counting }, onProgress);
};

/** The moods' names are the person's own words, so they don't go into the message. */
const assertAllMapped = (unmapped: readonly unknown[]) => {
  if (unmapped.length > 0) throw new Error('a mood is not mapped; nothing was imported');
};

async function* noFiles(): AsyncGenerator<ArchivedFile> {}

/**
 * Works lazily: an attachment is read and converted only when the consumer asks for its file, so
 * they needn't all be in memory at once.
 */
async function* readFiles(
  attachments: DaylioBackupPreview['attachments'],
  normalizePhoto: NormalizePhoto,
): AsyncGenerator<ArchivedFile> {
  for (const { kind, fileName, epochDay, read } of attachments) {
    if (kind === 'audio') {
      yield { name: fileName, bytes: await read() };
      continue;
    }
    // The catch covers both reading and converting; either failure is reported with the photo's
    // day, by which the person can find it.
    const { full, thumb } = await read()
      .then(normalizePhoto)
      .catch((cause: unknown) => {
        throw new UnreadablePhotoError(epochDay, { cause });
      });
    yield { name: fileName, bytes: full };
    // The thumbnail's name is derived from the full photo's, which keeps the pair together.
    yield { name: thumbnailFileName(fileName), bytes: thumb };
  }
}
