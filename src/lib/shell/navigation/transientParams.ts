/**
 * Words that a person searched for, the name of a drug or a mood don't stay in the address: it would
 * keep them in the browser's history. Some are handed on once to the screen that needs them.
 */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

const TRANSIENT_PARAMS = ['drug', 'lane', 'q', 'seedMood'];
const NESTED_PATH_PARAMS = ['from', 'returnTo'];
/** No way through the app comes near it, and each level writes all those inside it anew. */
const MOST_NESTED = 20;

/** A copy without them, and without what is no address; or undefined when there was nothing to strip. */
export const strippedUrl = (address: URL, level = 0): URL | undefined => {
  const stripped = new URL(address);
  let changed = false;
  for (const name of TRANSIENT_PARAMS) {
    changed ||= stripped.searchParams.has(name);
    stripped.searchParams.delete(name);
  }
  for (const name of NESTED_PATH_PARAMS) {
    const nested = stripped.searchParams.get(name);
    if (!nested?.startsWith('/')) continue;
    if (level === MOST_NESTED || !URL.canParse(nested, address.origin)) {
      stripped.searchParams.delete(name);
      changed = true;
      continue;
    }
    const inner = strippedUrl(new URL(nested, address.origin), level + 1);
    if (!inner) continue;
    stripped.searchParams.set(name, inner.pathname + inner.search + inner.hash);
    changed = true;
  }
  return changed ? stripped : undefined;
};

let careLaneFilter: string | undefined;
let coldSearchQuery: string | undefined;
let tappedMood: number | undefined;

onSessionReset(() => {
  careLaneFilter = undefined;
  coldSearchQuery = undefined;
  tappedMood = undefined;
});

const CARE_PATHS = ['/care', '/care/doses'];

/** Also takes the router's own address, which can't be changed. */
export const readSeedMood = ({
  searchParams,
}: {
  readonly searchParams: Pick<URLSearchParams, 'get'>;
}): number | undefined => {
  const mood = Number(searchParams.get('seedMood') || NaN);
  return Number.isInteger(mood) && mood >= 1 && mood <= 5 ? mood : undefined;
};

/** `cold`: no screen has read the address yet, at the start of the app or behind its lock. */
export const stripTransientParams = (address: URL, { cold = false } = {}): URL | undefined => {
  const { pathname, searchParams } = address;
  // The face was tapped for an entry that never opened.
  if (!pathname.startsWith('/entry/new/')) tappedMood = undefined;
  const stripped = strippedUrl(address);
  if (!stripped) return undefined;
  if (CARE_PATHS.includes(pathname) && !searchParams.has('episode')) {
    careLaneFilter = searchParams.get('drug') ?? searchParams.get('lane') ?? undefined;
  }
  if (cold && pathname === '/search') coldSearchQuery = searchParams.get('q') || undefined;
  if (cold) tappedMood = readSeedMood(address);
  return stripped;
};

export const takeCareLaneFilter = () => {
  const filter = careLaneFilter;
  careLaneFilter = undefined;
  return filter;
};

export const takeColdSearchQuery = () => {
  const query = coldSearchQuery;
  coldSearchQuery = undefined;
  return query;
};

/** The new entry that opens next begins with this mood, or with none. */
export const handOnMood = (mood: number | undefined) => {
  tappedMood = mood;
};

export const takeTappedMood = () => {
  const mood = tappedMood;
  tappedMood = undefined;
  return mood;
};
