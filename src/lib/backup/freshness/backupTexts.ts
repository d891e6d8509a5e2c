/** What the screens say that lead to a backup, or past it. */
const en = {
  exportAndImport: 'Export & import',
  // `when` ends the sentence: "today" gives "Last backup today".
  lastBackup: (when: string) => `Last backup ${when}`,
  noBackupYet: 'No backup yet',

  makeBackupFirst: 'Make a backup first',
  keepMyJournal: 'Keep my journal',
  cannotBeUndone: 'This cannot be undone.',
};

/**
 * Typed after `en`, so a text missing here fails the type check.
 */
const pl: typeof en = {
  exportAndImport: 'Eksport i import',
  lastBackup: (when) => `Ostatnia kopia ${when}`,
  noBackupYet: 'Jeszcze bez kopii',

  makeBackupFirst: 'Najpierw zrób kopię zapasową',
  keepMyJournal: 'Zostaw dziennik',
  cannotBeUndone: 'Tego nie da się cofnąć.',
};

/**
 * Chosen once, on loading; any locale but 'pl' gets English.
 */
export const backupTexts = LOCALE === 'pl' ? pl : en;
