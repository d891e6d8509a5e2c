/** Durations and distances of all motion, read from the style sheet that defines them. */

/** In ms, for the moment before the style sheet is there. */
const MOTION_DURATION_DEFAULTS = {
  '--dur-fast': 150,
  '--dur-med': 240,
  '--dur-slow': 380,
  '--dur-press': 260,
  '--dur-authored': 700,
  '--dur-sun-open': 900,
  '--dur-bloom': 800,
  '--dur-rail-draw': 1200,
  '--dur-crossfade': 120,
};
const MOTION_DISTANCE_DEFAULTS = {
  '--motion-distance-xs': 4,
  '--motion-distance-sm': 10,
  '--motion-distance-md': 24,
};

export type DurationToken = keyof typeof MOTION_DURATION_DEFAULTS;
export type DistanceToken = keyof typeof MOTION_DISTANCE_DEFAULTS;
type Token = DurationToken | DistanceToken;

/** Growing moves, and shrinking ones. */
export const EASE_OUT_CURVE = 'cubic-bezier(0.22, 1, 0.36, 1)';
export const SHRINK_EASE_CURVE = 'cubic-bezier(0.38, 0.32, 0.2, 1)';
/** An element at 0 may stop being painted, and then enters late. */
export const NEAR_ZERO_OPACITY = 0.004;
const BREATHE_MS = 7000;
const LONG_WAY_PX = 3000;

const DEFAULTS: Record<Token, number> = {
  ...MOTION_DURATION_DEFAULTS,
  ...MOTION_DISTANCE_DEFAULTS,
};

export const isMotionReduced = (page: Document | undefined = globalThis.document) =>
  page?.documentElement.dataset.a11yMotion === 'reduce';

/** `distance`, in px: a long way is jumped, or everything that lies on it would have to be drawn. */
export const getScrollBehavior = (distance = 0): ScrollBehavior =>
  isMotionReduced() || Math.abs(distance) > LONG_WAY_PX ? 'auto' : 'smooth';

/** Times end in "s" or "ms", distances in "px". */
const parseToken = (text: string): number | undefined => {
  const value = parseFloat(text);
  if (!Number.isFinite(value)) return undefined;
  return /[\d.]s$/.test(text) ? value * 1000 : value;
};

const cache = new Map<string, Partial<Record<Token, number>>>();

/** Computed styles are costly: they are read once for each state of the motion setting. */
const readTokens = (): Partial<Record<Token, number>> => {
  if (typeof document === 'undefined') return {};
  const state = document.documentElement.dataset.a11yMotion ?? '';
  const known = cache.get(state);
  if (known) return known;
  const style = getComputedStyle(document.documentElement);
  const tokens = Object.fromEntries(
    Object.keys(DEFAULTS).map((name) => [name, parseToken(style.getPropertyValue(name).trim())]),
  );
  if (tokens['--dur-med'] !== undefined) cache.set(state, tokens);
  return tokens;
};

const tokenValue = (token: Token) => readTokens()[token] ?? DEFAULTS[token];

/** 0 while motion is reduced. */
export const getMotionDuration = (token: DurationToken) =>
  isMotionReduced() ? 0 : tokenValue(token);
/** Also while motion is reduced: a fade moves nothing. */
export const getCrossfadeDuration = () => tokenValue('--dur-crossfade');
export const getBreatheDuration = () => BREATHE_MS;
export const getMotionDistance = (token: DistanceToken) => tokenValue(token);
export const fastDuration = () => getMotionDuration('--dur-fast');
