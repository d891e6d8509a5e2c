/** How lab results read wherever they are shown. */
import { routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import type { ComparabilityField, LabTiming } from '#lib/data/care/labs/labTiming.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';

const en = {
  analyte: 'Analyte',
  value: 'Value',
  labOptional: 'Lab (optional)',
  noteOptional: 'Note (optional)',
  noUnit: 'no unit',
  dayOfInterval: (day: number) => `Day ${day} of the interval`,
  hoursSinceDose: (hours: string) => `${hours} h since the dose`,
  differences: {
    position: 'different points in the dosing interval',
    route: 'different routes',
    provider: 'different labs',
  } satisfies Record<ComparabilityField, string>,
};

const pl: typeof en = {
  analyte: 'Badanie',
  value: 'Wartość',
  labOptional: 'Laboratorium (opcjonalnie)',
  noteOptional: 'Notatka (opcjonalnie)',
  noUnit: 'bez jednostki',
  dayOfInterval: (day) => `${day}. dzień odstępu między dawkami`,
  hoursSinceDose: (hours) => `${hours} h od dawki`,
  differences: {
    position: 'różne momenty między dawkami',
    route: 'różne sposoby podania',
    provider: 'różne laboratoria',
  },
};

export const labTexts = LOCALE === 'pl' ? pl : en;

/** Where the draw fell between two doses. */
export const describeLabTiming = (timing: LabTiming): string => {
  const position =
    'dayOfInterval' in timing
      ? labTexts.dayOfInterval(timing.dayOfInterval)
      : labTexts.hoursSinceDose(formatNumber(timing.hoursSinceDose, { maximumFractionDigits: 1 }));
  return `${position} · ${routeLabel(timing.route)}`;
};
