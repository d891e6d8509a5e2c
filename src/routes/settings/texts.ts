const en = {
  appearance: 'Appearance',
  theme: 'Theme',
  language: 'Language',
  /** Follow the device. */
  system: 'System',
  light: 'Light',
  dark: 'Dark',
  tracking: 'Tracking',
  remindersAndPrompts: 'Reminders & prompts',
  remindersState: (active: number, hasCheckIn: boolean) =>
    `${active} active · daily check-in ${hasCheckIn ? 'on' : 'off'}`,
  yourLists: 'Your lists',
  privacyAndData: 'Privacy & data',
};
const pl: typeof en = {
  appearance: 'Wygląd',
  theme: 'Motyw',
  language: 'Język',
  system: 'System',
  light: 'Jasny',
  dark: 'Ciemny',
  tracking: 'Śledzenie',
  remindersAndPrompts: 'Przypomnienia i podpowiedzi',
  remindersState: (active, hasCheckIn) =>
    `Aktywne: ${active} · codzienny check-in ${hasCheckIn ? 'wł.' : 'wył.'}`,
  yourLists: 'Twoje listy',
  privacyAndData: 'Prywatność i dane',
};

export const texts = LOCALE === 'pl' ? pl : en;
