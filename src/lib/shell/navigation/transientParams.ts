/**
 * Words that a person searched for, or the name of a drug, don't stay in the address: it would keep
 * them in the browser's history. Two of them are handed on once to the screen that needs them.
 */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

const TRANSIENT_PARAMS = ['drug', 'lane', 'q'];
const NESTED_PATH_PARAMS = ['from', 'returnTo'];

/** A copy without them, or undefined when there was nothing to strip. */
export const strippedUrl = (address: URL): URL | undefined => {
  const stripped = new URL(address);
  let changed = false;
  for (const name of TRANSIENT_PARAMS) {
    changed ||= stripped.searchParams.has(name);
    stripped.searchParams.delete(name);
  }
  for (const name of NESTED_PATH_PARAMS) {
    const nested = stripped.searchParams.get(name);
    if (!nested?.startsWith('/')) continue;
    const inner = strippedUrl(new URL(nested, address.origin));
    if (!inner) continue;
    stripped.searchParams.set(name, inner.pathname + inner.search + inner.hash);
    changed = true;
  }
  return changed ? stripped : undefined;
};

let careLaneFilter: string | undefined;
let coldSearchQuery: string | undefined;

onSessionReset(() => {
  careLaneFilter = undefined;
  coldSearchQuery = undefined;
});

const CARE_PATHS = ['/care', '/care/doses'];

/** `cold`: the address that the app was started at. */
export const stripTransientParams = (address: URL, { cold = false } = {}): URL | undefined => {
  const stripped = strippedUrl(address);
  if (!stripped) return undefined;
  const { pathname, searchParams } = address;
  if (CARE_PATHS.includes(pathname) && !searchParams.has('episode')) {
    careLaneFilter = searchParams.get('drug') ?? searchParams.get('lane') ?? undefined;
  }
  if (cold && pathname === '/search') coldSearchQuery = searchParams.get('q') || undefined;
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
