const en = {
  title: 'Your own scales',
  yourScales: 'Your scales',
  hidingKeeps: 'Hiding a scale keeps its past values.',
  newScale: 'New scale',
  hidden: 'hidden',
  rename: (scale: string) => `Rename ${scale}`,
  hide: (scale: string) => `Hide ${scale}`,
  show: (scale: string) => `Show ${scale}`,

  namePlaceholder: 'e.g. Voice comfort',
  low: 'Left endpoint',
  lowPlaceholder: 'e.g. strained',
  high: 'Right endpoint',
  highPlaceholder: 'e.g. natural',
  range: 'Range',
  rangeTo: (max: number) => `0–${max}`,
  nameTaken: (name: string) => `You already have a scale called “${name}”.`,
  /** Stored with the scale whose ends were left unnamed. */
  unnamedLow: 'low',
  unnamedHigh: 'high',

  preview: 'Preview',
  yourScale: 'Your scale',
  leftEnd: 'left end',
  rightEnd: 'right end',
  addScale: 'Add scale',
  added: 'Scale added.',

  renameScale: 'Rename scale',
  renamed: (scale: string) => `Renamed to ${scale}.`,
};
const pl: typeof en = {
  title: 'Twoje własne skale',
  yourScales: 'Twoje skale',
  hidingKeeps: 'Ukryta skala zachowuje dotychczasowe wartości.',
  newScale: 'Nowa skala',
  hidden: 'ukryta',
  rename: (scale) => `Zmień nazwę skali „${scale}”`,
  hide: (scale) => `Ukryj skalę „${scale}”`,
  show: (scale) => `Pokaż skalę „${scale}”`,

  namePlaceholder: 'np. Komfort głosu',
  low: 'Lewy koniec',
  lowPlaceholder: 'np. wymuszony',
  high: 'Prawy koniec',
  highPlaceholder: 'np. naturalny',
  range: 'Zakres',
  rangeTo: (max) => `0–${max}`,
  nameTaken: (name) => `Masz już skalę „${name}”.`,
  unnamedLow: 'nisko',
  unnamedHigh: 'wysoko',

  preview: 'Podgląd',
  yourScale: 'Twoja skala',
  leftEnd: 'lewy koniec',
  rightEnd: 'prawy koniec',
  addScale: 'Dodaj skalę',
  added: 'Dodano skalę.',

  renameScale: 'Zmień nazwę skali',
  renamed: (scale) => `Zmieniono nazwę na: ${scale}.`,
};

export const texts = LOCALE === 'pl' ? pl : en;
