/** In a browser, the app itself keeps the backups that run while it is open. */
import {
  loadBackupDestination,
  loadFolderSync,
  pickBackupFolder,
  queryFolderPermission,
  requestFolderPermission,
  retryRefusedMerge,
  runFolderBackup,
  saveBackupDestination,
  setFolderSyncEnabled,
  triggerFolderBackupNow,
} from '#lib/backup/ownBackups.ts';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { formatBackupTime, type BackupKeeper } from './backupKeeper.ts';
import { texts } from './texts.ts';

export const folderKeeper: BackupKeeper = {
  async read() {
    const [destination, hasPassword, merging] = await Promise.all([
      loadBackupDestination(),
      journal.archive.hasBackupPassword(),
      loadFolderSync(),
    ]);
    const { folder, lastSuccessAt = null, lastFailure } = destination ?? {};
    const accessLost = folder !== undefined && (await queryFolderPermission(folder)) === 'lost';
    const news: string[] = [];
    if (lastFailure?.kind === 'failed')
      news.push(texts.lastFailure(formatBackupTime(lastFailure.at)));
    if (lastFailure?.kind === 'lost-access' && accessLost) {
      news.push(texts.waitsForFolder(formatBackupTime(lastFailure.at)));
    }
    return { folder: folder?.name ?? null, accessLost, hasPassword, lastSuccessAt, news, merging };
  },

  async configure({ schedule }) {
    prefs.autoExportSchedule = schedule;
  },

  async pickFolder() {
    const folder = await pickBackupFolder();
    if (!folder) return false;
    await saveBackupDestination(folder);
    return true;
  },

  async regainAccess() {
    const destination = await loadBackupDestination();
    if (!destination) return false;
    const { folder } = destination;
    if ((await queryFolderPermission(folder)) === 'granted') return true;
    return (await requestFolderPermission(folder)) === 'granted';
  },
  accessLostText: texts.accessLost,

  setMerging: setFolderSyncEnabled,

  matchesPassword: (typed) => journal.archive.backupPasswordMatches(typed),
  async savePassword(password) {
    await journal.archive.setBackupPassword(password);
    await retryRefusedMerge().catch((error: unknown) => {
      console.warn('could not make the refused merge due again', error);
    });
  },
  runWhatIsDue: triggerFolderBackupNow,

  async backUp(watch) {
    const destination = await loadBackupDestination();
    if (!destination) return 'lost-access';
    const { result } = await runFolderBackup(destination, { watch });
    if (result.outcome === 'failed') return { failure: result.reason };
    return result.outcome === 'ok' ? 'saved' : result.outcome;
  },
};
