/** The ways a drug is taken: their names, and how typed text is matched to them. */
import { foldText } from '../../rules/foldText.ts';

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

export const ROUTE_OPTIONS = DOSE_ROUTES.map((value) => ({
  value,
  label: labels[value],
}));

type RouteNames = Readonly<Record<DoseRoute, readonly string[]>>;

/** What people type for each route, in both languages, without capitals and accents. */
const ROUTE_ALIASES: RouteNames = {
  oral: ['oral', 'orally', 'doustna', 'doustne', 'ustnie'],
  sublingual: ['sublingual', 'sublingually', 'sl', 'tongue', 'podjezykowa', 'podjezykowe', 'jezyk'],
  rectal: ['rectal', 'rectally', 'suppository', 'suppositories', 'czopek', 'czopki'],
  im: ['im', 'intramuscular', 'intramuscularly', 'domiesniowa', 'domiesniowe', 'domiesniowy'],
  sc: [
    'sc',
    'sq',
    'subq',
    'subcut',
    'subcutaneous',
    'subcutaneously',
    'podskorna',
    'podskorne',
    'podskorny',
  ],
  implant: ['implant', 'implants', 'pellet', 'pellets', 'implanty'],
  patch: ['patch', 'patches', 'plastry', 'plasterek', 'plasterki'],
  gel: ['gel', 'gels', 'zele'],
};

/** These count only where no other word names a route: a tablet may be for under the tongue. */
const FORM_NAMES: Partial<RouteNames> = {
  oral: ['po', 'mouth', 'tablet', 'tablets', 'pill', 'pills', 'tabletka', 'tabletki'],
  im: ['injection', 'injections', 'shot', 'shots', 'zastrzyk', 'zastrzyki', 'iniekcja', 'iniekcje'],
};

interface Routed {
  readonly route: string;
}

export const isInjectionRoute = ({ route }: Routed) => route === 'im' || route === 'sc';
export const isTopicalRoute = ({ route }: Routed) => route === 'patch' || route === 'gel';

const routeWords = (text: string) =>
  foldText(text)
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);
const compactWords = (text: string) => routeWords(text).join('');

/**
 * The route that a typed text names, as a whole or by exactly one of its words. The names of both
 * languages count: a regimen outlives a change of the app's language.
 */
export const matchRoute = (text: string): DoseRoute | null => {
  const whole = compactWords(text);
  if (!whole) return null;
  const namesOf = (route: DoseRoute) => [
    ...ROUTE_ALIASES[route],
    ...[en[route], pl[route]].map(compactWords),
  ];
  const named = DOSE_ROUTES.find((route) => namesOf(route).includes(whole));
  if (named) return named;

  // "S.c." is one word.
  const words = [text, text.replace(/[.-]/g, '')].flatMap(routeWords);
  for (const names of [namesOf, (route: DoseRoute) => FORM_NAMES[route] ?? []]) {
    const mentioned = DOSE_ROUTES.filter((route) =>
      words.some((word) => names(route).includes(word)),
    );
    if (mentioned.length > 0) return mentioned.length === 1 ? mentioned[0] : null;
  }
  return null;
};

/** For a dose that is logged without a form: a way that isn't known is noted as the person named it. */
export const routeToLog = (text: string): string => matchRoute(text) ?? (text.trim() || 'oral');
