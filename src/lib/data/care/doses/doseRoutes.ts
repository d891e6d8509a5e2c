/** The ways a drug is taken: their names, and how typed text is matched to them. */

export const DOSE_ROUTES = [
  'oral',
  'sublingual',
  'rectal',
  'im',
  'sc',
  'implant',
  'patch',
  'gel',
] as const;
export type DoseRoute = (typeof DOSE_ROUTES)[number];

export interface RouteOption {
  readonly value: DoseRoute;
  readonly label: string;
}

const en: Record<DoseRoute, string> = {
  oral: 'Oral',
  sublingual: 'Sublingual',
  rectal: 'Rectal',
  im: 'Intramuscular',
  sc: 'Subcutaneous',
  implant: 'Implant',
  patch: 'Patch',
  gel: 'Gel',
};
const pl: typeof en = {
  oral: 'Doustnie',
  sublingual: 'Podjęzykowo',
  rectal: 'Doodbytniczo',
  im: 'Domięśniowo',
  sc: 'Podskórnie',
  implant: 'Implant',
  patch: 'Plaster',
  gel: 'Żel',
};
const labels = LOCALE === 'pl' ? pl : en;

/** A route that was typed by hand is shown as it was typed. */
export const routeLabel = (route: string): string =>
  Object.hasOwn(labels, route) ? labels[route as DoseRoute] : route;

export const ROUTE_OPTIONS: readonly RouteOption[] = DOSE_ROUTES.map((value) => ({
  value,
  label: labels[value],
}));

const ROUTE_ALIASES: Readonly<Record<DoseRoute, readonly string[]>> = {
  oral: ['oral'],
  sublingual: ['sublingual', 'sl'],
  rectal: ['rectal'],
  im: ['im', 'intramuscular'],
  sc: ['sc', 'subcutaneous', 'subcut'],
  implant: ['implant', 'pellet'],
  patch: ['patch'],
  gel: ['gel'],
};

interface Routed {
  readonly route: string;
}

export const isInjectionRoute = ({ route }: Routed) => route === 'im' || route === 'sc';
export const isTopicalRoute = ({ route }: Routed) => route === 'patch' || route === 'gel';

const routeWords = (text: string) =>
  text
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);
const compactWords = (text: string) => routeWords(text).join('');

/**
 * The route that a typed text names, as a whole or by exactly one of its words. The names of both
 * languages count: a regimen outlives a change of the app's language.
 */
export const matchRoute = (text: string, options: readonly RouteOption[]): DoseRoute | null => {
  const whole = compactWords(text);
  if (!whole) return null;
  const aliases = DOSE_ROUTES.map((route) => ({
    route,
    names: [
      ...ROUTE_ALIASES[route],
      ...[en[route], pl[route]].map(compactWords),
      ...options.filter(({ value }) => value === route).map(({ label }) => compactWords(label)),
    ],
  }));
  const named = aliases.find(({ names }) => names.includes(whole));
  if (named) return named.route;

  const words = routeWords(text);
  const mentioned = aliases.filter(({ names }) => words.some((word) => names.includes(word)));
  return mentioned.length === 1 ? mentioned[0].route : null;
};
