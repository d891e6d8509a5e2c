/** What is said of a regimen that runs today. */
import { matchRoute, routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import type { DoseTotal } from '#lib/data/care/doses/exposure.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { TOTALS_DAYS } from './careOverview.ts';
import { texts } from './texts.ts';

/** The names of many drugs tell their ester already. */
export const regimenTitle = ({ drug, ester }: Pick<RegimenEpisode, 'drug' | 'ester'>): string => {
  const added = ester?.trim() ?? '';
  return !added || drug.toLowerCase().includes(added.toLowerCase()) ? drug : `${drug} · ${added}`;
};

/** The name of a route inside a line. */
const routeInLine = (route: string) => {
  const label = routeLabel(route);
  return label.charAt(0).toLowerCase() + label.slice(1);
};

const amount = (value: number, unit: string) => `${formatPlainNumber(value)} ${unit}`.trim();

/** 2 mg, oral */
export const describeRegimen = ({ dose, doseUnit, route }: RegimenEpisode): string => {
  const known = matchRoute(route);
  return known ? `${amount(dose, doseUnit)}, ${routeInLine(known)}` : amount(dose, doseUnit);
};

/** Sums of decimals end in digits that nobody took. */
const withoutRoundingErrors = (sum: number) => Number(sum.toPrecision(12));

export const describeTotal = ({ total, doseUnit, route }: DoseTotal): string =>
  texts.total(amount(withoutRoundingErrors(total), doseUnit), routeInLine(route), TOTALS_DAYS);
