/** What the backups that run by themselves say. */
const en = {
  backupsChannel: 'Backups',
  backupFailed: 'Scheduled backup failed',
  nothingSaved: 'Nothing was saved. Open the app to try again.',
  folderAccessLost: 'Backup folder access was lost. Pick a folder again.',

  merged: "Merged changes from another device's backup.",
  otherPassword: 'A backup from another device uses a different password, so nothing was merged.',
  noSpaceToMerge:
    "Not enough free space to merge another device's backup. Free some and the app tries again the next time it opens.",
  couldNotMerge: 'A backup from another device could not be merged.',
};

/**
 * Typed as `typeof en`, so a key that is missing here or unknown to the English table fails the
 * type check. A new text therefore has to go into both tables, though nothing compares what the
 * two say.
 */
const pl: typeof en = {
  backupsChannel: 'Kopie zapasowe',
  backupFailed: 'Zaplanowana kopia zapasowa się nie udała',
  nothingSaved: 'Nic nie zapisano. Otwórz aplikację i spróbuj ponownie.',
  folderAccessLost: 'Aplikacja straciła dostęp do folderu kopii zapasowej. Wybierz go jeszcze raz.',

  merged: 'Dołączono zmiany z kopii innego urządzenia.',
  otherPassword: 'Kopia z innego urządzenia ma inne hasło, więc nic nie dołączono.',
  noSpaceToMerge:
    'Za mało wolnego miejsca, żeby dołączyć kopię z innego urządzenia. Zwolnij trochę miejsca, a aplikacja spróbuje ponownie przy następnym otwarciu.',
  couldNotMerge: 'Nie udało się dołączyć kopii z innego urządzenia.',
};

/**
 * Chosen once, when the module loads. Only the exact value `'pl'` gives Polish; with any other
 * locale, `'pl-PL'` included, the texts are English.
 */
export const scheduleTexts = LOCALE === 'pl' ? pl : en;
