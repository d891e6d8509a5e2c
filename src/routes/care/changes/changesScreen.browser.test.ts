import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { areaVisibilityKeys, getAreaEntry } from '#lib/areas/areaCatalogue.ts';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import ChangesScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const count = (selector: string) => document.querySelectorAll(selector).length;
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const rows = (key: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-list-row="${key}"]`)].map(({ innerText }) =>
    innerText.replaceAll('\n', ' '),
  );
const marks = () =>
  [...document.querySelectorAll('[data-noticed-mark]')].map((mark) =>
    mark.getAttribute('aria-label'),
  );
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);

const takeEstradiol = () =>
  journal.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: 'daily',
    startEpochDay: today - 400,
    endEpochDay: null,
    endReason: null,
  });
const notice = (effect: string, daysAgo: number) =>
  journal.personalEffects.upsertMarker({ effect, firstNoticedEpochDay: today - daysAgo });

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  prefs.hrtStartEpochDay = null;
  await openJournal();
});

test('a change is marked, and cleared again', async () => {
  await render(ChangesScreen);
  await expect.element(page.getByText('No HRT logged yet')).toBeVisible();
  await expect.element(page.getByText('By calendar month.')).toBeVisible();
  await press('[data-effect-group="feminizing::skin_hair"] button');
  await press('[data-effect="skin_softening"]');
  await press('[data-save-effect]');
  await sheetIsGone();
  await expect.poll(marks).toEqual([`Skin softening, first noticed ${formatDayFull(today)}`]);
  expect(find('[data-effect="skin_softening"]')!.innerText).toContain('First noticed');
  expect(count('[data-effects-timeline]')).toBe(0);

  await press('[data-noticed-mark]');
  await press('[data-clear-effect]');
  await sheetIsGone();
  await expect.poll(marks).toEqual([]);
  expect(await journal.personalEffects.getMarkers()).toEqual([]);
});

test('who has turned Meds off isn’t told that hormones are missing', async () => {
  const meds = areaVisibilityKeys(getAreaEntry('care'));
  await journal.areaStates.setAreasHidden(meds, true);
  await render(ChangesScreen);
  await expect.element(page.getByText('By calendar month.')).toBeVisible();
  expect(find('[data-notice="effects-no-regimen"]')).toBeNull();
  await journal.areaStates.setAreasHidden(meds, false);
  await expect.poll(() => find('[data-notice="effects-no-regimen"]')).not.toBeNull();
});

test('what the literature says is drawn only for whoever unfolds it', async () => {
  await takeEstradiol();
  await notice('voice_drop', 5);
  await render(ChangesScreen);
  await press('[data-effect-group="feminizing::skin_hair"] button');
  await expect.poll(() => count('[data-effects-timeline]')).toBe(1);
  // Nobody who takes estradiol waits for a deeper voice, but this one was noticed.
  expect(rows('effect-group').at(-1)).toBe('Body shape and composition 1 change');
  const windows = () => count('[data-effects-timeline] .window');
  expect(windows()).toBe(0);

  await press('[data-effect="hair_changes"]');
  await press('[data-sheet-literature] button');
  await expect
    .element(page.getByText(/starts 6 to 12 months in. For some people .* past 36 months/))
    .toBeVisible();
  await expect.poll(windows).toBeGreaterThan(2);
  await press('[data-bands-context] button');
  await expect.poll(windows).toBe(0);
});

test('a day that can’t be saved stays in the sheet', async () => {
  await openJournal({
    watch: ({ personalEffects }) => {
      vi.spyOn(personalEffects, 'upsertMarker').mockRejectedValue(new Error('no'));
    },
  });
  await render(ChangesScreen);
  await press('[data-effect-group="feminizing::skin_hair"] button');
  await press('[data-effect="skin_softening"]');
  await press('[data-save-effect]');
  await expect.poll(messages).toEqual(['Could not save that. Try again.']);
  expect(find('[data-save-effect]')).not.toBeNull();
});

test('while the marks can’t be read, nothing looks as if it had never been noticed', async () => {
  await openJournal({
    watch: ({ personalEffects }) => {
      vi.spyOn(personalEffects, 'getMarkers').mockRejectedValue(new Error('no'));
    },
  });
  await render(ChangesScreen);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  expect([count('[data-effect-group]'), count('[data-noticed-axis]')]).toEqual([0, 0]);
});

test('a change of one’s own is written, asked about at the next visit, and deleted', async () => {
  await render(ChangesScreen);
  await press('[data-add]');
  await expect.element(page.getByText('Write a name first.')).toBeVisible();
  await page.getByLabelText('What is it?').fill(' Headache ');
  await press('[data-severity="4"]');
  await press('[data-side-effect-status="resolved"]');
  await expect.element(page.getByLabelText('Resolved on')).toBeVisible();
  await press('[data-save-side-effect]');
  await sheetIsGone();
  await expect
    .poll(() => rows('side-effect'))
    .toEqual([`Headache ${formatDayFull(today)} · pronounced`]);
  expect(marks()).toEqual([`Headache, first noticed ${formatDayFull(today)}, pronounced`]);

  await press('[data-noticed-mark]');
  await page.getByLabelText('What is it?').fill('Migraine');
  await press('[data-add-to-appointment-prep]');
  await expect.poll(messages).toContain('Added to appointment prep list');
  expect(await journal.checklists.getStandaloneChecklist()).toMatchObject({
    items: [{ content: 'Ask about Migraine' }],
  });
  await press('[data-delete-side-effect]');
  await press('[data-confirm-delete-side-effect]');
  await sheetIsGone();
  await expect.poll(() => rows('side-effect')).toEqual([]);
  toasts().find(({ message }) => message === 'Deleted.')!.onAction!();
  await expect.poll(() => rows('side-effect')).toHaveLength(1);
});

test('what is hidden goes from the screen and comes back with its day', async () => {
  await notice('skin_softening', 3);
  await notice('cycle_cessation', 9);
  await render(ChangesScreen);
  await expect.poll(marks).toHaveLength(1);
  await press('[data-manage-effects]');
  await press('[data-effect-type-hide="skin_softening"]');
  await expect.poll(marks).toEqual([]);
  // It is no longer offered; whoever has marked it finds it in its category.
  expect(find('[data-effect-type-hide="cycle_cessation"]')).toBeNull();
  await page.getByRole('switch', { name: 'Genital category' }).click();
  await page.getByRole('button', { name: 'Show Skin softening' }).click();
  await expect
    .poll(marks)
    .toEqual([
      `Cycle cessation, first noticed ${formatDayFull(today - 9)}`,
      `Skin softening, first noticed ${formatDayFull(today - 3)}`,
    ]);

  await page.getByLabelText('Name').fill(' Freckles ');
  await page.getByLabelText('Category', { exact: true }).selectOptions('Sensory');
  await press('[data-add-effect-type]');
  await expect.poll(() => rows('effect-type')).toContain('Freckles · custom hidden');
  await expect.element(page.getByLabelText('Name')).toHaveValue('');
  expect(find('[data-effect-group="other::sensory"]')).toBeNull();
  await page.getByRole('switch', { name: 'Sensory category' }).click();
  await expect.poll(() => find('[data-effect-group="other::sensory"]')).not.toBeNull();
});

test('the name of a change that isn’t added yet comes back after a lock', async () => {
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  const keptForms = async () => (await journal.unsavedForms.getForms()).size;
  const screen = await render(ChangesScreen);
  await press('[data-manage-effects]');
  await page.getByLabelText('Name').fill('Freckles');
  await expect.poll(keptForms).toBe(1);
  await screen.unmount();
  await render(ChangesScreen);
  await expect.element(page.getByLabelText('Name')).toHaveValue('Freckles');
  await press('[data-add-effect-type]');
  await expect.poll(keptForms).toBe(0);
  await expect.poll(() => rows('effect-type')).toContain('Freckles · custom');
});
