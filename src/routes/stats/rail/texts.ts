/*
 * Wording for the rail on which a stretch of time is chosen: hints, names for its handles and
 * marks, and the legend. `texts` is the set that fits `LOCALE`.
 */
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import type { RailLegendKind } from '#lib/stats/span/railItems.ts';

/**
 * Taken from the shared screen names, so the legend calls these things what their screens do. Both
 * languages below use them as they are.
 */
const { eras, regimen, tryouts, milestones } = screenNames;

/**
 * `satisfies` on the legend makes a kind without a name fail the type check.
 */
const en = {
  dragTheEnds: 'Drag the ends to choose a stretch',
  startOfPeriod: 'Start of selected period',
  endOfPeriod: 'End of selected period',
  selectEra: (name: string) => `Select the era ${name}`,
  selectStretch: (name: string, from: string, to: string) =>
    `Select the stretch ${name}, ${kitMessages.fromTo(from, to)}`,
  // For a stretch told by what ends it, so it needs no dates.
  selectStretchEndingOn: (name: string) => `Select the stretch ending on ${name}`,
  pickFromList: 'Pick a stretch from a list',
  legend: 'Timeline legend',
  kinds: {
    era: eras,
    regimen,
    tryout: tryouts,
    milestone: milestones,
    surgery: 'Surgery',
    'milestone-and-surgery': 'Milestones and surgeries',
  } satisfies Record<RailLegendKind, string>,
};

const pl: typeof en = {
  dragTheEnds: 'Przeciągnij końce, żeby wybrać okres',
  startOfPeriod: 'Początek wybranego okresu',
  endOfPeriod: 'Koniec wybranego okresu',
  // The name stands after a colon, which spares it a Polish case ending.
  selectEra: (name) => `Wybierz erę: ${name}`,
  selectStretch: (name, from, to) => `Wybierz okres: ${name}, ${kitMessages.fromTo(from, to)}`,
  selectStretchEndingOn: (name) => `Wybierz okres, który kończy: ${name}`,
  pickFromList: 'Wybierz okres z listy',
  legend: 'Legenda osi czasu',
  kinds: {
    era: eras,
    regimen,
    tryout: tryouts,
    milestone: milestones,
    surgery: 'Operacje',
    'milestone-and-surgery': 'Kamienie milowe i operacje',
  },
};

export const texts = LOCALE === 'pl' ? pl : en;
