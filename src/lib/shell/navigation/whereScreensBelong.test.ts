/*
 * Runs tables of paths through the functions that choose the marked tab, admit an address from the
 * phone, hide the bar and redirect the person. The tab of origin, the current day and the state of
 * the shell are passed in as arguments, so no case here prepares anything for another.
 */
import { expect, test } from 'vitest';
import { isValidLaunchRoute } from './launchRoutes.ts';
import { isChromelessRoute, isChromelessScreen, parseDayRouteParam } from './screenPaths.ts';
import { chooseShellRedirect } from './shellRedirect.ts';
import { chromeTabOfPath, railItemOfPath, tabOfPath, type TabKey } from './tabs.svelte.ts';

// The origin counts differently for each mark: an entry opened from the stats belongs to the
// calendar, while bar and rail mark the stats. '/onboarding' matches no prefix and stays without a
// tab whatever its origin.
test.each<[string, TabKey, string, string, string]>([
  // path, opened from, tab, marked in the bar, marked in the rail
  ['/', '', 'home', 'home', 'home'],
  ['/body-map', '', 'stats', 'stats', 'stats'],
  ['/body/wear', '', 'settings', 'settings', 'settings'],
  ['/settings/tags', '', 'home', 'home', 'rail-settings'],
  ['/settings/tags', 'stats', 'stats', 'stats', 'rail-settings'],
  ['/entry/5', '', 'calendar', 'calendar', 'calendar'],
  ['/entry/5', 'stats', 'calendar', 'stats', 'stats'],
  ['/onboarding', 'stats', '', '', ''],
])('%s, opened from "%s"', (path, origin, tab, bar, rail) => {
  const marked = [tabOfPath(path, origin), chromeTabOfPath(path, origin)];
  expect([...marked, railItemOfPath(path, origin)]).toEqual([tab, bar, rail]);
});

test('the phone opens the app only at addresses that it may know', () => {
  const allowed = [
    '/settings/reminders/evening-dose',
    '/care/doses?add=1&reminder=a1-b2',
    '/entry/new/today?seedMood=5',
    '/wrapped/week',
    '/on-this-day?lookback=sixMonths',
  ];
  const refused = [
    '/settings/reminders/',
    '/care/doses?add=1&reminder=A',
    '/entry/new/today?seedMood=6',
    '/entry/new/today?seedMood=5&from=//elsewhere',
    '//elsewhere/wrapped/week',
    '/on-this-day?lookback=decade',
    '/wrapped/week\n/settings',
  ];
  // The filter keeps the order, so this one comparison shows that each allowed address passes and
  // each refused one is dropped.
  expect([...allowed, ...refused].filter(isValidLaunchRoute)).toEqual(allowed);
});

test('the editor of a day hides the bar, that of a day to come doesn’t', () => {
  // The 0 has no effect, since a written date is read without regard to the current day.
  const today = parseDayRouteParam('2026-03-01', 0)!;
  // '2026-03-02' is a valid day but later than `today`; 'soon' is no day, and '%' fails to decode,
  // which also counts as none.
  const shown = ['today', '2026-02-28', String(today), '2026-03-02', 'soon', '%'].map((day) =>
    isChromelessRoute(`/entry/new/${day}`, today),
  );
  expect(shown).toEqual([true, true, true, false, false, false]);
  expect([isChromelessScreen('/coming-back'), isChromelessScreen('/calendar')]).toEqual([
    true,
    false,
  ]);
});

test('the person is sent where something is still to be done', () => {
  const open = { firstRunSetup: false, owesAccessMode: false, ready: true, locked: false };
  // The first setup is decided before `ready` is looked at, so these cases redirect although
  // `ready` is false.
  const cases = [
    [{ ...open, firstRunSetup: true, ready: false }, '/', 'onboarding'],
    [{ ...open, firstRunSetup: true, ready: false }, '/onboarding', undefined],
    [{ ...open, owesAccessMode: true }, '/', 'close-chooser'],
    [{ ...open, locked: true }, '/', undefined],
    [open, '/', 'coming-back'],
    [open, '/calendar', undefined],
    [{ ...open, onboarded: false }, '/calendar', 'onboarding'],
  ] as const;
  for (const [state, path, expected] of cases) {
    // `onboarded` comes before the spread, so that the last case can set it to false.
    expect(chooseShellRedirect({ onboarded: true, ...state, path }), path).toBe(expected);
  }
});
