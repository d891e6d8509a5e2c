/** What several screens say about permissions of the phone. */
const en = {
  couldNotCheck: 'Could not check permissions',
  allowNotifications: 'Allow notifications',
};
const pl: typeof en = {
  couldNotCheck: 'Nie udało się sprawdzić uprawnień',
  allowNotifications: 'Zezwól na powiadomienia',
};

export const permissionMessages = LOCALE === 'pl' ? pl : en;
