/**
 * What a screen calls to set up the backups that the app makes by itself, and to make one at once.
 * Nothing here shows more than a toast: a run answers with its outcome, and the screen says it.
 *
 * In a browser, where `folderPickerAvailable()`: the folder and the merges have a record each, to
 * be read again whenever `onFolderBackupChange` calls. The password stands in `journal.archive`.
 * After a new folder, regained access or a new password, `triggerFolderBackupNow` starts what is due.
 *
 * On a phone, where `isNative()`: the shell keeps folder, password and schedule, and each call of
 * `nativeAutoExport` that changes them answers with the new status. The phone holds a backup ready, which
 * is made anew for a new password, for a new folder, and when backups are switched on again.
 */
export {
  folderPickerAvailable,
  pickBackupFolder,
  queryFolderPermission,
  requestFolderPermission,
} from './folder/folderPicker.ts';
export {
  loadBackupDestination,
  loadFolderSync,
  onFolderBackupChange,
  retryRefusedMerge,
  saveBackupDestination,
  setFolderSyncEnabled,
} from './folder/backupDestination.ts';
export { runFolderBackup } from './folder/folderBackup.ts';
export { triggerFolderBackupNow } from './folder/folderSchedule.ts';

export {
  nativeAutoExport,
  type AutoExportStatus,
} from '#lib/data/archive/nativeAutoExportBridge.ts';
export { expectFirstBackup, runNativeAutoExport } from './phone/phoneBackup.ts';
export { changeWithoutPreparedBackup, triggerPhoneBackupNow } from './phone/phoneSchedule.ts';

/** The `recordBackup` of every export that counts as a backup. */
export { noteBackup } from './freshness/lastBackup.ts';
export { scheduleTexts } from './schedule/scheduleTexts.ts';
