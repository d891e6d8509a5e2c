/** Makes a file of the whole journal, and hands it to the person. */
import { encryptArchive } from '#lib/backup/archive/archivePassword.ts';
import { noteBackup } from '#lib/backup/ownBackups.ts';
import { ARCHIVE_FORMAT_VERSION } from '#lib/data/archive/archiveBody.ts';
import { ARCHIVE_EXTENSION, backupFileName } from '#lib/data/archive/backupFileNames.ts';
import { deliverStreamedFile } from '#lib/data/archive/fileDelivery.ts';
import { journal } from '#lib/data/journal.ts';
import { ARCHIVED_PREFERENCE_KEYS } from '#lib/data/prefs/preferenceTables.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import type { ArchiveSnapshot } from '#lib/data/archive/archiveArea.ts';
import type { BackupWatch } from '#lib/backup/folder/folderBackup.ts';
import { buildJournalCsv } from './journalCsv.ts';

export type PlainFormat = 'csv' | 'json';
export type ExportKind = 'encrypted' | PlainFormat;

/** Only the encrypted kind can be restored, so no other counts as a backup. */
export const exportJournal = async (kind: ExportKind, password: string, watch: BackupWatch) => {
  const snapshotAt = Date.now();
  const snapshot = await journal.archive.snapshot();
  const file =
    kind === 'encrypted'
      ? {
          fileName: backupFileName(ARCHIVE_EXTENSION),
          type: 'application/octet-stream',
          body: encryptArchive({ ...snapshot, preferences: prefs }, password, watch),
        }
      : makePlainFile(kind, snapshot);
  const isBackup = kind === 'encrypted';
  const result = await deliverStreamedFile({ ...file, recordBackup: isBackup });
  if (isBackup && result !== 'cancelled') noteBackup(snapshotAt);
  return result;
};

const makePlainFile = (format: PlainFormat, { journal }: ArchiveSnapshot) => ({
  fileName: backupFileName(`.${format}`),
  type: format === 'csv' ? 'text/csv' : 'application/json',
  body: onePiece(format === 'csv' ? buildJournalCsv(journal) : buildJournalJson(journal)),
});

const buildJournalJson = (journal: ArchiveSnapshot['journal']) => {
  const preferences = Object.fromEntries(ARCHIVED_PREFERENCE_KEYS.map((key) => [key, prefs[key]]));
  return JSON.stringify({ formatVersion: ARCHIVE_FORMAT_VERSION, journal, preferences }, null, 2);
};

async function* onePiece(text: string) {
  yield new TextEncoder().encode(text);
}
