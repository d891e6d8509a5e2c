/** Tells that a backup which ran by itself has failed, or holds that back until quiet hours end. */
import { prefs, setPreferenceDurably } from '#lib/data/prefs/prefs.svelte.ts';
import { readQuietHours } from '#lib/reminders/quietHours.ts';
import { decideFailureNotice } from './backupSchedule.ts';

/**
 * Every check calls it: a notice that was held goes out with the first one after the quiet hours.
 * False when it should be held, and the journal has not taken that.
 */
export const tellOrHoldFailure = async (
  failedNow: boolean,
  at: number,
  tell: () => void | Promise<void>,
): Promise<boolean> => {
  const { post, held } = decideFailureNotice({
    failedNow,
    at,
    enabled: prefs.exportFailureNoticeEnabled,
    held: prefs.heldExportFailureNotice,
    quiet: readQuietHours(prefs),
  });
  if (post) await tell();
  // Nothing may be written with each check.
  if (held !== prefs.heldExportFailureNotice) {
    await setPreferenceDurably('heldExportFailureNotice', held);
  }
  return held === prefs.heldExportFailureNotice;
};
