/** On a phone, the shell keeps the backups, and writes them while the app is closed, too. */
import {
  changeWithoutPreparedBackup,
  expectFirstBackup,
  nativeAutoExport,
  noteBackup,
  runNativeAutoExport,
  scheduleTexts,
  triggerPhoneBackupNow,
  type AutoExportStatus,
} from '#lib/backup/ownBackups.ts';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { describeBackupFailure, formatBackupTime, type BackupKeeper } from './backupKeeper.ts';
import { texts } from './texts.ts';

/** Backups were switched on without a folder: they begin once a folder is chosen. */
let waitsForFolder = false;

/**
 * The shell's own status is what counts here: reading it also refreshes the copies in `prefs`, and
 * changes go back through `nativeAutoExport`.
 */
export const phoneKeeper: BackupKeeper = {
  async read() {
    const status = await nativeAutoExport.status();
    // A lost folder doesn't mean that the person wants no backups.
    prefs.autoExportEnabled = status.enabled || prefs.backupFolderLost;
    // `pickFolder` sends this copy back when it switches backups on, so a stale one would
    // overwrite the schedule that the shell holds.
    prefs.autoExportSchedule = status.schedule;
    const { destinationUri, destinationLabel, folderLastOutcome: outcome, folderLastAt } = status;
    return {
      folder: destinationUri ? destinationLabel || texts.chosenFolder : null,
      accessLost: prefs.backupFolderLost,
      hasPassword: status.hasPassword,
      lastSuccessAt: status.lastSuccessAt ?? null,
      news: listNews(status),
      merging: {
        enabled: status.folderSync ?? false,
        last: outcome && folderLastAt ? { outcome, at: folderLastAt } : null,
      },
    };
  },

  async configure(settings) {
    // Asked before `configure` runs, because afterwards the shell can't tell any more whether this
    // call was the one that switched backups on.
    const { enabled: wasEnabled } = await nativeAutoExport.status();
    const configure = () => nativeAutoExport.configure(settings);
    const isSwitchedOn = settings.enabled && !wasEnabled;
    // Going from off to on is wrapped; a new schedule or switching off goes straight to the shell.
    // The answer can still be `enabled: false` after `enabled: true` was asked for, and then
    // `waitsForFolder` makes `pickFolder` ask again.
    const { enabled } = await (isSwitchedOn ? changeWithoutPreparedBackup(configure) : configure());
    // A lost folder is remembered in `backupFolderLost`, until the person switches backups off.
    if (isSwitchedOn) waitsForFolder = !enabled && !prefs.backupFolderLost;
    if (!settings.enabled) prefs.backupFolderLost = false;
  },
  async pickFolder() {
    const { picked } = await nativeAutoExport.pickDestination();
    if (!picked) return false;
    await changeWithoutPreparedBackup(async () => {
      // Runs for each folder that is picked, also when backups are already on and nothing below
      // has to be configured.
      expectFirstBackup();
      if (!prefs.backupFolderLost && !waitsForFolder) return;
      // Both flags are cleared after this succeeds. If it throws, they stay set, and picking a
      // folder again repeats the attempt.
      await nativeAutoExport.configure({ enabled: true, schedule: prefs.autoExportSchedule });
      prefs.backupFolderLost = false;
      waitsForFolder = false;
    });
    return true;
  },
  // The phone tells only when it writes.
  regainAccess: async () => true,
  accessLostText: scheduleTexts.folderAccessLost,
  setMerging: (enabled) => nativeAutoExport.configureFolderSync({ enabled }),

  matchesPassword: async (password) => (await nativeAutoExport.checkPassword({ password })).matches,
  savePassword: (password) =>
    changeWithoutPreparedBackup(() => nativeAutoExport.setPassword({ password })),
  runWhatIsDue: triggerPhoneBackupNow,

  async backUp(watch) {
    // Taken before the snapshot is awaited: an entry written in the meantime then counts as newer
    // than the backup, not as covered by it.
    const snapshotAt = Date.now();
    const snapshot = await journal.archive.snapshot();
    const backup = await runNativeAutoExport(
      { snapshot, snapshotAt, preferences: prefs },
      { recordBackup: noteBackup, watch },
    );
    // Handled apart from the table below because it carries a reason. It also narrows the type, so
    // `ends` needs no key for it.
    if (backup.outcome === 'failed') return { failure: backup.reason };
    const ends = {
      ok: 'saved',
      staged: 'waiting',
      cancelled: 'cancelled',
      'needs-destination': 'lost-access',
    } as const;
    return ends[backup.outcome];
  },
};

const listNews = (status: AutoExportStatus): string[] => {
  const { lastSnapshotAt, deferredAt, stagedSnapshotAt, lastFailureAt, lastFailureReason } = status;
  const news: string[] = [];
  if (lastSnapshotAt) news.push(texts.journalCaptured(formatBackupTime(lastSnapshotAt)));
  // A deferred run hides a staged one: with both times set, the list says that the backup runs
  // after unlocking and leaves the waiting file out.
  if (deferredAt) news.push(texts.runsAfterUnlock);
  else if (stagedSnapshotAt) news.push(texts.waitsToBeSaved(formatBackupTime(stagedSnapshotAt)));
  if (lastFailureAt) {
    news.push(texts.lastFailure(formatBackupTime(lastFailureAt)));
    if (lastFailureReason) news.push(describeBackupFailure(lastFailureReason));
  }
  return news;
};
