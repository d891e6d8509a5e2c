const en = {
  appearance: 'Appearance',
  theme: 'Theme',
  language: 'Language',
  /** Follow the device. */
  system: 'System',
  light: 'Light',
  dark: 'Dark',
  privacyAndData: 'Privacy & data',
};
const pl: typeof en = {
  appearance: 'Wygląd',
  theme: 'Motyw',
  language: 'Język',
  system: 'System',
  light: 'Jasny',
  dark: 'Ciemny',
  privacyAndData: 'Prywatność i dane',
};

export const texts = LOCALE === 'pl' ? pl : en;
