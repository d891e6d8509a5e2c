const en = {
  hidingKeeps: 'Hiding a default region keeps its past entries and charts.',
  custom: 'Custom',
  addRegion: 'Add body region',
  newRegion: 'New body region',
  renameRegion: 'Rename region',
  renamed: (region: string) => `Renamed to ${region}.`,
  rename: (region: string) => `Rename ${region}`,
  hide: (region: string) => `Hide ${region}`,
  show: (region: string) => `Show ${region}`,
};
const pl: typeof en = {
  hidingKeeps: 'Ukryty obszar domyślny zachowuje wpisy i wykresy.',
  custom: 'Własne',
  addRegion: 'Dodaj obszar ciała',
  newRegion: 'Nowy obszar ciała',
  renameRegion: 'Zmień nazwę obszaru',
  renamed: (region) => `Zmieniono nazwę na: ${region}.`,
  rename: (region) => `Zmień nazwę obszaru „${region}”`,
  hide: (region) => `Ukryj obszar „${region}”`,
  show: (region) => `Pokaż obszar „${region}”`,
};

export const texts = LOCALE === 'pl' ? pl : en;
