/**
 * Holds the player's words in English and Polish, and picks one set as the module loads: Polish
 * for a LOCALE of 'pl', English for anything else.
 */
const en = {
  play: 'Play',
  pause: 'Pause',
  position: 'Position',
  positionOf: (at: string, of: string) => `${at} of ${of}`,

  fullScreen: 'Full screen',
  leaveFullScreen: 'Leave full screen',
  noFullScreen: 'Full screen isn’t available here.',
  videoUnreadable: 'That video couldn’t be read.',
};

/**
 * Typed by the English set, so a key missing here doesn't compile.
 */
const pl: typeof en = {
  play: 'Odtwórz',
  pause: 'Wstrzymaj',
  position: 'Pozycja',
  positionOf: (at, of) => `${at} z ${of}`,

  fullScreen: 'Pełny ekran',
  leaveFullScreen: 'Zamknij pełny ekran',
  noFullScreen: 'Pełny ekran nie jest tu dostępny.',
  videoUnreadable: 'Nie udało się odczytać tego wideo.',
};

export const playTexts = LOCALE === 'pl' ? pl : en;
