import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import { drawPicture } from '../../../../test/pictures.ts';
import TryoutsScreen from './+page.svelte';
import TryoutScreen from './[id]/+page.svelte';
import type { Tryout } from '#lib/data/transition/tryouts.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const count = (selector: string) => document.querySelectorAll(selector).length;
const wordsOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ').trim();
const notice = (key: string) => wordsOf(`[data-notice="${key}"]`);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();

const addTryout = (given: Partial<Tryout> = {}) =>
  journal.tryouts.upsertTryout({
    kind: 'name',
    label: 'Robin',
    startEpochDay: today - 9,
    endEpochDay: null,
    ...given,
    id: undefined,
  });
const feel = (tryoutId: string, mood: number, epochDay = today, note: string | null = null) =>
  journal.feltSense.add({ tryoutId }, { epochDay, mood, note });
const write = (epochDay: number) => journal.entries.upsertEntry({ epochDay, mood: 3 });

const showTryout = async (id: string) => {
  route.params.id = id;
  const screen = await render(TryoutScreen);
  await expect.poll(() => find('[data-save-tryout]')).not.toBeNull();
  return screen;
};
const saveButton = () => find('[data-save-tryout]')!;

/** The next write of a tryout fails. */
let refuseOnce: () => void;

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  visited.length = 0;
  await openJournal({
    watch({ tryouts }) {
      const writes = [vi.spyOn(tryouts, 'upsertTryout'), vi.spyOn(tryouts, 'adoptTryout')];
      refuseOnce = () => writes.forEach((spy) => spy.mockRejectedValueOnce(new Error('full')));
    },
  });
});
afterEach(() => vi.restoreAllMocks());

test('the list tells what is going on from what is over, and brings a deleted one back whole', async () => {
  await render(TryoutsScreen);
  await expect.poll(() => notice('tryouts-empty')).toBe('No tryouts yet. New tryout');

  const robin = await addTryout();
  await feel(robin, 2, today - 5);
  await feel(robin, 4, today);
  await addTryout({
    kind: 'style',
    label: 'Bob',
    startEpochDay: today - 1,
    endEpochDay: today + 1,
  });
  await expect.poll(() => count('[data-felt-mark]')).toBe(2);
  await expect
    .poll(() => wordsOf('[data-tryout-group="ended"]'))
    .toMatch(/Bob Style · .* · 3 days$/);
  expect(wordsOf('[data-tryout-card]')).toMatch(
    /^Robin Name Last felt affirming on .* Day 10, since .* 2 felt-sense readings$/,
  );

  await press(`[data-delete-tryout="${robin}"]`);
  await press('[data-confirm-delete-tryout]');
  await expect.poll(() => find('[data-tryout-group="running"]')).toBeNull();
  toasts().at(-1)!.onAction!();
  await expect.poll(() => count('[data-felt-mark]')).toBe(2);
});

test('a new tryout is stored once, even when its own screen does not open', async () => {
  await showTryout('new');
  await page.getByLabelText('Name', { exact: true }).fill('  ');
  expect(saveButton().matches(':disabled')).toBe(true);
  await page.getByLabelText('Name', { exact: true }).fill(' Robin ');
  await expect.poll(() => saveButton().matches(':disabled')).toBe(false);
  saveButton().click();
  saveButton().click();

  await expect.poll(() => document.activeElement?.textContent).toMatch(/could not open/);
  const [stored, ...others] = await journal.tryouts.getTryouts();
  expect([stored, others]).toMatchObject([
    { kind: 'name', label: 'Robin', startEpochDay: today, endEpochDay: null },
    [],
  ]);
  await press('[data-open-created]');
  await expect.poll(() => visited).toEqual(Array(2).fill(`/transition/tryouts/${stored.id}`));

  route.params.id = stored.id;
  await expect.poll(() => find('[data-save-feeling]')).not.toBeNull();
  expect([find('[data-open-created]'), saveButton().innerText]).toEqual([null, 'Save changes']);
});

test('a change is saved, told, and kept in the form when it could not be saved', async () => {
  const id = await addTryout({ kind: 'style', label: 'Bob', description: 'Shorter' });
  await showTryout(id);
  await press('[data-tryout-kind="name"]');
  await expect.poll(() => page.getByLabelText('Say more (optional)').query()).toBeNull();

  refuseOnce();
  await press('[data-save-tryout]');
  await expect.poll(() => wordsOf('[role="alert"]')).toMatch(/^Could not save\. Your changes are/);
  expect((await journal.tryouts.getTryouts())[0].kind).toBe('style');

  await press('[data-save-tryout]');
  await expect.poll(() => document.activeElement?.textContent?.trim()).toBe('Saved.');
  expect([await journal.tryouts.getTryouts(), find('[role="alert"]')]).toMatchObject([
    [{ id, kind: 'name', label: 'Bob', description: null }],
    null,
  ]);
  await page.getByLabelText('Name', { exact: true }).fill('Bobby');
  await expect.poll(() => find('[data-tryout-saved]')).toBeNull();
});

test('an end before the start is told, and not saved', async () => {
  const id = await addTryout({ startEpochDay: today, endEpochDay: today });
  await showTryout(id);
  await press('[name="tr-start"]');
  await expect.poll(() => find('[data-date-picker-entry]')).not.toBeNull();
  await page.elementLocator(find('[data-date-picker-entry]')!).fill(isoDateOfEpochDay(today + 1));
  await press('[data-date-picker-apply]');
  await expect.poll(() => wordsOf('#tr-range-problem')).toBe('The end comes before the start.');
  expect(saveButton().matches(':disabled')).toBe(true);
});

test('feelings are noted, listed, and taken back', async () => {
  const id = await addTryout();
  await showTryout(id);
  await expect.poll(() => notice('tryout-feeling-empty')).toBe('Nothing logged yet.');
  const save = () => find('[data-save-feeling]')!.matches(':disabled');
  await press('[data-mood="4"]');
  await expect.poll(save).toBe(false);
  await press('[data-mood="4"]');
  await expect.poll(save).toBe(true);
  await press('[data-mood="4"]');
  await page.getByLabelText('Note').fill('  ');
  find('[data-save-feeling]')!.focus();
  await press('[data-save-feeling]');
  await expect.poll(() => wordsOf('[data-list-row="feeling"]')).toMatch(/^Affirming \d/);
  expect(await journal.feltSense.forTryout(id)).toMatchObject([
    { epochDay: today, mood: 4, note: null },
  ]);
  await expect.poll(save).toBe(true);
  await expect.poll(() => document.activeElement?.textContent).toBe("How it's felt");

  await press('[data-row-action="feeling"]');
  await press('[data-confirm-delete-feeling]');
  await expect.poll(() => notice('tryout-feeling-empty')).toBeTruthy();
  for (let rating = 0; rating < 51; rating += 1) await feel(id, 3);
  await expect.poll(() => count('[data-list-row="feeling"]')).toBe(50);
});

test('a photo belongs to the tryout it was picked for, and comes back after its deletion', async () => {
  holdFileChooser();
  const [robin, sam] = [await addTryout(), await addTryout({ label: 'Sam' })];
  const countPhotos = async () => [
    (await journal.tryouts.getPhotos(robin)).length,
    (await journal.tryouts.getPhotos(sam)).length,
  ];
  await showTryout(robin);
  await press('[data-add-photo]');
  route.params.id = sam;
  await expect.poll(() => find('[data-tryout-label]')).toHaveProperty('value', 'Sam');
  await chooseFiles(await drawPicture(30, 40));
  await expect.poll(countPhotos).toEqual([1, 0]);

  route.params.id = robin;
  await press('[data-delete-tryout-photo]');
  await press('[data-confirm-delete-tryout-photo]');
  await expect.poll(() => notice('tryout-photos-empty')).toBe('No photos yet');
  toasts().at(-1)!.onAction!();
  await expect.poll(countPhotos).toEqual([1, 0]);
});

test('the entries of its days come five at a time, and can be compared with those before', async () => {
  const id = await addTryout({ endEpochDay: today + 30 });
  for (const back of [-1, 0, 1, 2, 3, 4, 9]) await write(today - back);
  await showTryout(id);
  await expect.poll(() => count('[data-tryout-entries] [data-entry-card]')).toBe(5);
  await expect
    .poll(() => notice('tryout-compare'))
    .toMatch(/No earlier journal entries to compare with\.$/);
  expect(wordsOf('[data-more-entries]')).toBe('Show 2 more');
  await press('[data-more-entries]');
  await expect.poll(() => count('[data-tryout-entries] [data-entry-card]')).toBe(7);
  expect(find('[data-more-entries]')).toBeNull();

  await write(today - 19);
  await expect.poll(() => find('[data-notice="tryout-compare"] a')).not.toBeNull();
  const { searchParams } = new URL(
    find('[data-notice="tryout-compare"] a')!.getAttribute('href')!,
    route.url,
  );
  expect(Object.fromEntries(searchParams)).toEqual({
    aStart: isoDateOfEpochDay(today - 9),
    aEnd: isoDateOfEpochDay(today),
    bStart: isoDateOfEpochDay(today - 19),
    bEnd: isoDateOfEpochDay(today - 10),
  });
});

test('a name that stays becomes a milestone and the name in the app, or nothing at all', async () => {
  prefs.name = 'Alex';
  const id = await addTryout();
  for (const mood of [2, 4, 2, 4]) await feel(id, mood);
  await showTryout(id);
  await page.getByLabelText('Name', { exact: true }).fill('Not saved');

  refuseOnce();
  await press('[data-adopt-tryout]');
  await expect.poll(() => find('[data-frequent-mood="4"]')).not.toBeNull();
  expect(wordsOf('[data-sheet]')).toMatch(/Tried for 10 days/);
  await press('[data-adopt-with-milestone]');
  await expect.poll(() => wordsOf('[role="alert"]')).toMatch(/^Could not save/);
  expect([prefs.name, await journal.milestones.getMilestones()]).toEqual(['Alex', []]);
  await sheetIsGone();

  await press('[data-adopt-tryout]');
  await page.getByRole('dialog').getByLabelText('Name', { exact: true }).fill(' ');
  await press('[data-adopt-with-milestone]');
  await expect.poll(() => find('[data-adopt-tryout]')).toBeNull();
  expect(await journal.milestones.getMilestones()).toMatchObject([
    { name: 'Robin', epochDay: today, tryoutId: id },
  ]);
  expect(prefs).toMatchObject({ name: 'Robin', nameAdoptedAt: expect.any(Number) });
  expect(find('#tr-end')!.dataset.dateValue).toBe(isoDateOfEpochDay(today));
  // What else was typed still waits to be saved.
  expect(find('[data-tryout-label]')).toHaveProperty('value', 'Not saved');
});
