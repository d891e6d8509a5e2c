/**
 * Explains in English or Polish, as LOCALE picks, why microphone distance can make takes differ.
 */
const en = {
  distanceMatters:
    'Microphone distance affects recording quality. Takes recorded at different distances may differ for that reason.',
};

const pl: typeof en = {
  distanceMatters:
    'Odległość od mikrofonu wpływa na jakość nagrania. Nagrania z różnych odległości mogą się z tego powodu różnić.',
};

export const texts = LOCALE === 'pl' ? pl : en;
