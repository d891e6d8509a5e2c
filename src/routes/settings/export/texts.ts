/** What more than one section of the screen says, and how old the backups are. */
const en = {
  lastBackup: 'Last backup',
  lastVerified: 'Last verified',
  noneFromThisDevice: 'none from this device',
  neverChecked: 'never checked',
  timeForNewBackup: 'Time for a new backup',
  packingJournal: 'Packing your journal…',
  repeatPassword: 'Repeat password',
};

const pl: typeof en = {
  lastBackup: 'Ostatnia kopia',
  lastVerified: 'Ostatnie sprawdzenie',
  noneFromThisDevice: 'nie ma jeszcze żadnej z tego urządzenia',
  neverChecked: 'jeszcze bez sprawdzenia',
  timeForNewBackup: 'Czas na nową kopię zapasową',
  packingJournal: 'Pakowanie dziennika…',
  repeatPassword: 'Powtórz hasło',
};

export const exportTexts = LOCALE === 'pl' ? pl : en;
