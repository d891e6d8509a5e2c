/** What several screens say about permissions of the phone. */
const en = {
  couldNotCheck: 'Could not check permissions',
  allowNotifications: 'Allow notifications',
  openSettings: 'Open settings',
};
const pl: typeof en = {
  couldNotCheck: 'Nie udało się sprawdzić uprawnień',
  allowNotifications: 'Zezwól na powiadomienia',
  openSettings: 'Otwórz ustawienia',
};

export const permissionMessages = LOCALE === 'pl' ? pl : en;
