/** Tells what file the person has chosen, and what bringing it in would add. */
import { DaylioBackupError, isDaylioBackup } from '#lib/data/archive/daylio/backupPayload.ts';
import { isDaylioCsv } from '#lib/data/archive/daylio/csvImport.ts';
import {
  assertWithinLimit,
  IMPORT_LIMITS,
  ImportTooLargeError,
} from '#lib/data/archive/daylio/formats/importLimits.ts';
import { journal } from '#lib/data/journal.ts';
import type { DaylioBackupPreview } from '#lib/data/archive/daylio/backupImport.ts';
import type { DaylioCsvPreview } from '#lib/data/archive/daylio/csvImport.ts';
import { texts } from './texts.ts';

/**
 * Only the two importable kinds carry a preview, so code has to check `kind` before it can reach
 * one.
 */
export type PickedExport =
  | { readonly kind: 'csv'; readonly preview: DaylioCsvPreview }
  | { readonly kind: 'backup'; readonly preview: DaylioBackupPreview }
  /** What the person is told instead. */
  | { readonly kind: 'none'; readonly problem: string };

/** Enough for the first line of a CSV. */
const SNIFFED_BYTES = 4096;

const none = (problem: string): PickedExport => ({ kind: 'none', problem });

/**
 * Turns a failure while reading into kind 'none' with a text to show, so callers need no catch for
 * it. The size checks come first, before a byte is read.
 */
export const readExport = async (file: File): Promise<PickedExport> => {
  if (file.size === 0) return none(texts.emptyFile);
  if (file.size > IMPORT_LIMITS.backupFileBytes) return none(texts.overOneGigabyte);
  // Declared outside the try because the catch needs it. It stays false until the bytes are
  // recognised, so an earlier failure gets the wording for a file of unknown kind.
  let isBackup = false;
  try {
    // Only the first 4096 bytes are decoded for this test, so a backup of several hundred
    // megabytes isn't turned into text just to be ruled out as a CSV.
    if (isDaylioCsv(await file.slice(0, SNIFFED_BYTES).text())) {
      // Checked before the whole file is read as text, since the general limit above is the one
      // for backups.
      assertWithinLimit('bytes of a CSV', file.size, IMPORT_LIMITS.csvFileBytes);
      return {
        kind: 'csv',
        preview: await journal.archive.previewDaylioImport(await file.text()),
      };
    }
    const bytes = new Uint8Array(await file.arrayBuffer());
    isBackup = isDaylioBackup(bytes);
    if (!isBackup) return none(texts.unreadable);
    // The await keeps a rejected preview inside this try; a bare promise would skip the catch.
    return { kind: 'backup', preview: await journal.archive.previewDaylioBackupImport(bytes) };
  } catch (error) {
    console.error('reading the export of another diary failed', error);
    return none(describeFailure(error, isBackup));
  }
};

const describeFailure = (error: unknown, isBackup: boolean) => {
  if (error instanceof ImportTooLargeError) {
    return isBackup ? texts.backupTooLarge : texts.csvTooLarge;
  }
  if (error instanceof DaylioBackupError && error.kind === 'platform') return texts.fromIphone;
  return isBackup ? texts.unreadableBackup : texts.unreadable;
};
