/** Remembers when the journal was last backed up, for every screen that tells. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';

/** `at`: the moment that the backup holds. One that took long may end after a later one. */
export const noteBackup = (at: number) => {
  prefs.lastBackupAt = Math.max(prefs.lastBackupAt ?? 0, at);
  prefs.backupNoticeDismissed = false;
};
