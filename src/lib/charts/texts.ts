/** What charts say, whatever they show. */
import type { ChartAnnotationKind } from '#lib/data/rules/chartAnnotations.ts';

const en = {
  notEnoughDataInRange: 'Not enough data in this range yet.',
  entries: 'Entries',
  /** Names a chart of one series. */
  valuesOf: (name: string) => `${name}: values`,
  lastDays: (days: number) => `The last ${days} days`,
  eraStarted: (name: string) => `${name} era started`,
  kinds: {
    milestone: 'milestone',
    surgery: 'surgery',
    regimen: 'regimen',
    recovery: 'recovery',
    dosePause: 'dose pause',
    tryout: 'tryout',
    era: 'era',
    appointment: 'appointment',
    finishedArea: 'finished',
    suspendedArea: 'paused',
  } satisfies Record<ChartAnnotationKind, string>,
};
/**
 * The annotation `typeof en` holds the Polish texts to the same keys and parameters, so a text
 * added to one language alone does not compile.
 */
const pl: typeof en = {
  notEnoughDataInRange: 'Na razie za mało danych z tego okresu.',
  entries: 'Wpisy',
  valuesOf: (name) => `${name}: wartości`,
  lastDays: (days) => `Ostatnie ${days} dni`,
  // The name stands after a colon, so it needs no Polish case ending, whatever it is.
  eraStarted: (name) => `Początek ery: ${name}`,
  kinds: {
    milestone: 'kamień milowy',
    surgery: 'operacja',
    regimen: 'kuracja',
    recovery: 'rekonwalescencja',
    dosePause: 'przerwa w przyjmowaniu',
    tryout: 'próba',
    era: 'era',
    appointment: 'wizyta',
    finishedArea: 'zamknięte',
    suspendedArea: 'wstrzymane',
  },
};

/**
 * Chosen once, when the module loads. Values of `LOCALE` other than 'pl' get English, so there is
 * no missing table to handle.
 */
export const chartMessages = LOCALE === 'pl' ? pl : en;
