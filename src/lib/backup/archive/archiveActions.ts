/** Checks a backup that the person has chosen, or brings it into the journal. Nothing throws. */
import { journal } from '#lib/data/journal.ts';
import { activateLanguagePreference } from '#lib/data/prefs/language.ts';
import { preparePreferencePublication } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { archiveErrorKind, type ArchiveActionResult } from './archiveFailures.ts';
import { decryptArchive } from './archivePassword.ts';
import type { OnRestoreProgress } from '#lib/data/archive/restoreArchive.ts';
import type { PickedArchive } from './archivePicking.ts';

/** `onProgress` hears of every file that was read. */
export const verifyPickedArchive = (
  picked: PickedArchive | undefined,
  password: string,
  onProgress?: (done: number, total: number) => void,
) =>
  attempt('the verify drill failed', picked, password, async (bytes) => {
    const { verifyArchive } = await import('#lib/data/archive/restoreArchive.ts');
    await verifyArchive(await decryptArchive(bytes, password), onProgress);
  });

interface RestoreOptions {
  /** The caller has more to write first, and calls `activateLanguagePreference` after it. */
  readonly keepsLanguage?: boolean;
  /** Hears how many records a merge has left out, because they were deleted on this device. */
  readonly onLeftDeleted?: (count: number) => void;
}

export const restorePickedArchive = (
  picked: PickedArchive | undefined,
  password: string,
  mode: 'replace' | 'merge',
  onProgress?: OnRestoreProgress,
  { keepsLanguage = false, onLeftDeleted }: RestoreOptions = {},
) =>
  attempt('the restore failed', picked, password, async (bytes) => {
    const { payload, files } = await decryptArchive(bytes, password);
    const { capture: onPreferencesPrepared, publish } = preparePreferencePublication();
    const fileCount = payload.files.length;
    const archive = { ...payload, files, fileCount, onLeftDeleted, onPreferencesPrepared };
    await journal.archive[mode](archive, onProgress);
    const isInForce = await publish();
    if (mode === 'merge' || !isInForce) return;
    // The days since the backup would show as missed until the next return to the app.
    await journal.doses.autoLogDueDoses(todayEpochDay()).catch((error) => {
      console.warn('the doses since the backup are logged when the person comes back', error);
    });
    // This may reload the page: it comes last.
    if (!keepsLanguage) activateLanguagePreference();
  });

const attempt = async (
  failure: string,
  picked: PickedArchive | undefined,
  password: string,
  work: (bytes: ReturnType<PickedArchive['bytes']>) => Promise<void>,
): Promise<ArchiveActionResult> => {
  if (!picked) return { ok: false, kind: 'pick-first' };
  try {
    await work(picked.bytes());
    return { ok: true };
  } catch (error) {
    console.error(failure, error);
    const kind = archiveErrorKind(error);
    if (kind !== 'wrong-password') return { ok: false, kind };
    // Without a password, the phrase of backups that have none was tried.
    if (password === '') return { ok: false, kind: 'password-needed' };
    return { ok: false, kind: (await hasNoPassword(picked)) ? 'no-password' : kind };
  }
};

/** Whether the backup was made without a password: somebody who types one should hear that. */
const hasNoPassword = async (picked: PickedArchive): Promise<boolean> => {
  const pieces = picked.bytes()[Symbol.asyncIterator]();
  try {
    await decryptArchive({ [Symbol.asyncIterator]: () => pieces }, '');
    return true;
  } catch {
    return false;
  } finally {
    await pieces.return?.();
  }
};
