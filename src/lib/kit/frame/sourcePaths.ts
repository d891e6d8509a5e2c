/**
 * Screens hand each other a way back in their addresses. That is input from outside: only paths of
 * this app are followed.
 */

const RETURN_SOURCES = [
  /^\/media\/photos$/,
  /^\/transition\/milestones$/,
  /^\/media\/documents\/[^/]+$/,
];
const PRIVATE_PARAMS = ['q', 'drug', 'lane'];
const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** Also the router's own address, which can't be changed. */
type Address = Pick<URL, 'href' | 'origin' | 'pathname' | 'search' | 'hash'> & {
  readonly searchParams: Pick<URLSearchParams, 'get'>;
};

const pathOf = ({ pathname, search, hash }: Pick<URL, 'pathname' | 'search' | 'hash'>) =>
  pathname + search + hash;

const withParam = (link: string, name: string, value: string, current: Address) => {
  const target = new URL(link, current.origin);
  target.searchParams.set(name, value);
  return pathOf(target);
};

/** Resolves first: what looks like a path can lead elsewhere. */
const readOwnPath = (current: Address, name: string): URL | undefined => {
  const value = current.searchParams.get(name);
  if (!value?.startsWith('/') || value.startsWith('//') || value.includes('\\')) return undefined;
  // With a line break inside, what begins like a path can still name a host, or be none at all.
  if (!URL.canParse(value, current.origin)) return undefined;
  const target = new URL(value, current.origin);
  return target.origin === current.origin ? target : undefined;
};

export const withReturnTo = (link: string, current: Address) =>
  withParam(link, 'returnTo', pathOf(current), current);

export const readReturnTo = (current: Address): string | undefined => {
  const target = readOwnPath(current, 'returnTo');
  const isSource = target && RETURN_SOURCES.some((source) => source.test(target.pathname));
  return isSource ? pathOf(target) : undefined;
};

export const withFromPath = (link: string, current: Address) => {
  const from = new URL(current.href);
  PRIVATE_PARAMS.forEach((name) => from.searchParams.delete(name));
  return withParam(link, 'from', pathOf(from), current);
};

export const entryLinkWithFrom = (link: string, current: Address) =>
  link.startsWith('/entry/') ? withFromPath(link, current) : link;

export const readFromPath = (current: Address): string | undefined => {
  const target = readOwnPath(current, 'from');
  const isAllowed =
    target && !target.pathname.startsWith('/entry/') && !target.pathname.startsWith('//');
  return isAllowed ? pathOf(target) : undefined;
};

export const readEpisodeParam = (current: Address): string | undefined => {
  const episode = current.searchParams.get('episode') ?? '';
  return UUID.test(episode) ? episode : undefined;
};

export const careReturnPath = (current: Address): string => {
  const episode = readEpisodeParam(current);
  const date = current.searchParams.get('date') ?? '';
  const query = new URLSearchParams();
  if (episode) query.set('episode', episode);
  if (/^-?\d+$/.test(date)) query.set('date', date);
  return query.size > 0 ? `/care?${query}` : '/more';
};
