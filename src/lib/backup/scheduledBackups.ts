/** Backups that the app makes by itself while it is open, in a browser or on a phone. */
import { isNative } from '#lib/native/platform.ts';
import { startFolderBackupSchedule, stopFolderBackupSchedule } from './folder/folderSchedule.ts';
import { startPhoneBackupSchedule, stopPhoneBackupSchedule } from './phone/phoneSchedule.ts';

export const startScheduledBackups = () =>
  isNative() ? startPhoneBackupSchedule() : startFolderBackupSchedule();

export const stopScheduledBackups = () =>
  isNative() ? stopPhoneBackupSchedule() : stopFolderBackupSchedule();
