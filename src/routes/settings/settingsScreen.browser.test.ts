import { afterEach, beforeEach, expect, test, vi, type MockInstance } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { openPreferenceStore } from '#lib/data/prefs/preferenceStore.ts';
import { attachPreferences, detachPreferences, prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { visited } from '#lib/kit/record/route.test.svelte.ts';
import { eraseLocalData } from '#lib/lock/eraseJournal.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import SettingsScreen from './+page.svelte';

// Both $app modules are swapped for the same test module, the one visited is imported from, so the
// tests can read where the screen went. Vitest lifts these calls above the imports, so the screen
// gets the replacement as well.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));
// The module's other exports stay real and only eraseLocalData is replaced, so pressing the erase
// button in a test deletes nothing.
vi.mock('#lib/lock/eraseJournal.ts', async (original) => ({
  ...(await original<object>()),
  eraseLocalData: vi.fn(),
}));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const row = (key: string) => find(`[data-list-row="${key}"]`)!;
/**
 * Undefined when the row has no subtitle, but an unknown key throws, because row asserts that it
 * finds something.
 */
const statusOf = (key: string) => row(key).querySelector('.subtitle')?.textContent;
const sheet = () => find('[data-sheet]');
/**
 * Waiting for the sheet to go matters to the next open: with the old one still in the page, its
 * check would pass at once and the test would act on the wrong sheet.
 */
const closeSheet = async () => {
  find('[data-sheet-scrim]')!.click();
  await expect.poll(sheet).toBeNull();
};
const open = async (key: string) => {
  row(key).click();
  await expect.poll(sheet).not.toBeNull();
};

/**
 * Set anew for each test: the spy on the journal's area states, and the store that the preferences
 * are attached to.
 */
let setAreasHidden: MockInstance;
let store: Awaited<ReturnType<typeof openPreferenceStore>>;

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  const { db } = await openJournal({
    // A spy without its own behaviour calls through, so areas are really hidden unless a test
    // makes a call fail.
    watch: ({ areaStates }) => (setAreasHidden = vi.spyOn(areaStates, 'setAreasHidden')),
  });
  store = await openPreferenceStore(db);
  await attachPreferences(store);
  // Emptied in place: an imported binding can't be reassigned, and the navigation double keeps
  // using this same array.
  visited.length = 0;
  vi.spyOn(console, 'error').mockReturnValue();
  await render(SettingsScreen);
});
afterEach(async () => {
  await detachPreferences();
  vi.restoreAllMocks();
});

test('rows say how things stand, and follow what is changed in their sheets', async () => {
  // Still “Off” although beforeEach put a11yMotion on the root element: the attribute alone
  // doesn't count as a choice.
  expect(statusOf('accessibility')).toBe('Off');
  await open('accessibility');
  await page.getByRole('switch', { name: 'Reduce motion' }).click();
  await page.getByRole('switch', { name: 'Larger text' }).click();
  // Reduce motion was switched on first and yet comes second, so the subtitle has its own order,
  // not that of the clicks.
  expect(statusOf('accessibility')).toBe('Larger text, Reduce motion');
  await closeSheet();

  await open('mood-colours');
  await page.getByRole('radio', { name: 'Plum' }).click();
  await expect.poll(() => statusOf('mood-colours')).toBe('Plum');
  await closeSheet();

  await open('scales');
  // A click toggles, so only the scales that are active now are clicked; clicking the others would
  // tick them.
  for (const key of prefs.activeScales) row(`scale-${key}`).click();
  await expect.poll(() => statusOf('scales')).toBe('None ticked');
  await closeSheet();

  await open('tag-groups');
  await expect.element(page.getByRole('switch', { name: 'Emotions group' })).toBeChecked();
  document
    .querySelectorAll<HTMLElement>('[data-sheet] [role=switch]')
    .forEach((group) => group.click());
  await expect.poll(() => statusOf('tag-groups')).toBe('Off');

  // The sheet goes first, then the screen.
  find('[data-sheet] a[href="/settings/tags"]')!.click();
  // Checked right after the click, without waiting: the link must not navigate while its sheet is
  // still open.
  expect(visited).toEqual([]);
  await expect
    .poll(() => visited.map((href) => new URL(href).pathname))
    .toEqual(['/settings/tags']);
  expect(sheet()).toBeNull();
});

test('a hidden feature comes back, and a failure says so until the next try', async () => {
  await open('features');
  await expect.poll(() => find('[data-feature-module="wear"]')).not.toBeNull();
  const wear = find('[data-feature-module="wear"]')!;
  // Only the next call fails. The one after it reaches the real method again, which lets the
  // second click succeed.
  setAreasHidden.mockRejectedValueOnce(new Error('no'));
  wear.click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Could not save that. Try again.');
  expect(wear.ariaChecked).toBe('true');
  wear.click();
  await expect.poll(() => wear.ariaChecked).toBe('false');
  expect(page.getByRole('alert').query()).toBeNull();
  // One call for each click, so a failed save isn't repeated by itself.
  expect(setAreasHidden).toHaveBeenCalledTimes(2);

  const cycle = () => find('[data-cycle-tracking-toggle]')!;
  expect(cycle().textContent).toContain('On by itself');
  await page.getByRole('switch', { name: 'Cycle tracking' }).click();
  expect(prefs.cycleTrackingChoice).toBe(true);
  await expect.poll(() => cycle().textContent).not.toContain('On by itself');
});

test('a disguise that isn’t stored is told, and the switch goes back', async () => {
  document.documentElement.dataset.palette = 'trans';
  refreshBrandMotif(document);
  await open('about');
  expect(find('[data-sheet] .mark')).not.toBeNull();
  await closeSheet();

  await open('disguise');
  const disguise = page.getByRole('switch', { name: 'Disguise app' });
  // Spied on the very store the preferences write to, and for one write only: the first click
  // fails and puts the switch back, the second is stored.
  vi.spyOn(store, 'set').mockRejectedValueOnce(new Error('no'));
  await disguise.click();
  await expect.poll(() => toasts().map(({ kind }) => kind)).toEqual(['failed']);
  await expect.element(disguise).not.toBeChecked();
  await disguise.click();
  await expect.poll(() => statusOf('disguise')).toBe('Disguised as “Notes”');

  await closeSheet();
  await open('about');
  expect(sheet()!.textContent).toContain('Notes');
  expect(find('[data-sheet] .mark')).toBeNull();
});

test('an erase that fails can be tried again, and the sheet stays meanwhile', async () => {
  const erase = vi.mocked(eraseLocalData);
  // Keeps the erase running until the test rejects it, leaving time to look at the sheet in
  // between.
  const running = Promise.withResolvers<void>();
  erase.mockReturnValueOnce(running.promise);
  await open('erase');
  const confirm = find('[data-confirm-reset]')!;
  // Measured before the label changes, to show that “Deleting…” doesn't make the button wider or
  // narrower.
  const { width } = confirm.getBoundingClientRect();
  confirm.click();
  await expect.poll(() => confirm.textContent).toContain('Deleting…');
  expect(confirm.getBoundingClientRect().width).toBe(width);
  // While the erase runs, neither the scrim nor a second press may do anything. The list of calls
  // at the end proves the latter: two runs, two calls.
  find('[data-sheet-scrim]')!.click();
  confirm.click();
  running.reject(new Error('in use'));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Could not reset the app. Try again, or close and reopen it first.');
  expect(document.activeElement).toBe(confirm);

  // Never settles, so the old failure message must go when the new try starts, not when it ends.
  erase.mockReturnValueOnce(new Promise(() => {}));
  confirm.click();
  await expect.poll(() => find('[data-erase-failed]')).toBeNull();
  expect(erase.mock.calls).toEqual([['erased'], ['erased']]);
});

test('the problem report opens only after About has gone', async () => {
  await open('about');
  // The element itself is kept, as a later lookup could find a different sheet.
  const about = sheet();
  row('about-report').click();
  await expect.poll(() => find('[data-problem-report]')?.textContent).toContain('Version');
  expect(about!.isConnected).toBe(false);
});
