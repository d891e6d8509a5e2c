/** What the screens say that lead to a backup, or past it. */
const en = {
  exportAndImport: 'Export & import',
  lastBackupAgo: (days: string) => `Last backup ${days} ago`,
  lastBackupToday: 'Last backup today',
  noBackupYet: 'No backup yet',

  makeBackupFirst: 'Make a backup first',
  keepMyJournal: 'Keep my journal',
  cannotBeUndone: 'This cannot be undone.',
};

const pl: typeof en = {
  exportAndImport: 'Eksport i import',
  lastBackupAgo: (days) => `Ostatnia kopia ${days} temu`,
  lastBackupToday: 'Ostatnia kopia dzisiaj',
  noBackupYet: 'Jeszcze bez kopii',

  makeBackupFirst: 'Najpierw zrób kopię zapasową',
  keepMyJournal: 'Zostaw dziennik',
  cannotBeUndone: 'Tego nie da się cofnąć.',
};

export const backupTexts = LOCALE === 'pl' ? pl : en;
