/** Remembers when the journal was last backed up, for every screen that tells. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';

/**
 * `at`: the moment that the backup holds. One that took long may end after a later one: it moves
 * nothing back, unless the clock was wrong.
 */
export const noteBackup = (at: number) => {
  const last = prefs.lastBackupAt ?? 0;
  prefs.lastBackupAt = last > Date.now() ? at : Math.max(last, at);
  prefs.backupNoticeDismissed = false;
};
