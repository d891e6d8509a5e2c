/**
 * Holds the words around the pitch drawings in English and Polish, and picks one set when the
 * module loads. Callers format the numbers and pass them in as strings.
 */
const en = {
  heldFor: (seconds: string) => `Held for ${seconds}s`,
  takeCaption: (median: string, low: string, high: string) =>
    `The solid line is the median, ${median}. The dashed pair is the 10th to 90th percentile, ${low} to ${high}.`,
  noGraph: 'Recorded before the app kept pitch over time, so it has figures but no graph.',
};

/**
 * Typed after the English set, so a missing text or a wrong parameter fails the type check.
 */
const pl: typeof en = {
  heldFor: (seconds) => `Dźwięk: ${seconds} s`,
  takeCaption: (median, low, high) =>
    `Linia ciągła to mediana, ${median}. Dwie linie przerywane to 10. i 90. percentyl, od ${low} do ${high}.`,
  noGraph:
    'To nagranie powstało, zanim aplikacja zaczęła zapisywać przebieg wysokości głosu, więc ma wyniki, ale nie ma wykresu.',
};

export const drawingTexts = LOCALE === 'pl' ? pl : en;
