/** To which tab each screen belongs, and from which tab the screens without one were opened. */

export type TabKey = 'home' | 'calendar' | 'stats' | 'settings' | '';

/** The first match wins: "/body-map" is found before "/body". */
const TAB_PREFIXES: readonly [TabKey, readonly string[]][] = [
  ['home', ['/doubt', '/coming-back']],
  ['calendar', ['/calendar', '/day', '/search', '/entry']],
  ['stats', ['/stats', '/wrapped', '/body-map', '/compare', '/on-this-day']],
  [
    'settings',
    ['/more', '/care', '/body', '/health', '/transition', '/support', '/voice', '/media'],
  ],
];

export const RAIL_SETTINGS_KEY = 'rail-settings';

export const tabOfPath = (path: string, origin: TabKey = ''): TabKey => {
  if (path === '/') return 'home';
  if (path.startsWith('/settings')) return origin || 'home';
  const belongs = ([, prefixes]: (typeof TAB_PREFIXES)[number]) =>
    prefixes.some((prefix) => path.startsWith(prefix));
  return TAB_PREFIXES.find(belongs)?.[0] ?? '';
};

/** What the bottom bar marks. */
export const chromeTabOfPath = (path: string, origin: TabKey = ''): TabKey =>
  path.startsWith('/entry') ? origin || 'calendar' : tabOfPath(path, origin);

/** What the rail marks: it has an item of its own for the settings. */
export const railItemOfPath = (path: string, origin: TabKey = ''): string =>
  path.startsWith('/settings') ? RAIL_SETTINGS_KEY : chromeTabOfPath(path, origin);

export const keepsOriginTab = (path: string) =>
  path.startsWith('/settings') || path.startsWith('/entry');

let chromeOrigin = $state.raw<TabKey>('');
const remembered = new Map<string, TabKey>();

export const getChromeOrigin = () => chromeOrigin;

export const setChromeOrigin = (tab: TabKey) => {
  if (tab) chromeOrigin = tab;
};

/** `restore`: a step back or forward brings the tab back from which the screen was opened. */
export const rememberChromeOrigin = (key: string, restore: boolean) => {
  if (restore) setChromeOrigin(remembered.get(key) ?? '');
  else if (chromeOrigin) remembered.set(key, chromeOrigin);
  else remembered.delete(key);
};
