/*
 * Runs the tag settings in a real browser on a journal filled with one group, two tags and one
 * entry. The tests act through buttons, fields and the keyboard, then compare what the journal has
 * stored and which toasts appeared. Filling happens while the journal is opened, before the screen
 * is rendered, and leaves the ids of the group and the first tag in shared variables. Each test
 * starts from that state again, so none depends on what another one changed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import TagsScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits for the element first, since sheets and opened groups appear only some time after the
 * press that brings them.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
/**
 * Without exact, a name would also match as part of a longer one and regardless of capitals.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Names no field, so it works only while a single text box is on the page; an action on two
 * matches fails.
 */
const field = () => page.getByRole('textbox');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
/**
 * Asks the journal and not the screen, so a test sees what was really saved. An unknown group key
 * throws.
 */
const storedTags = async (key: string) =>
  (await journal.tags.getTagGroups()).find((group) => group.key === key)!.tags;

let group: string;
let walk: string;

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  await openJournal({
    async hold({ tags, entries }) {
      group = (await tags.addGroup('Outside')).key;
      walk = (await tags.addTag(group, 'Walk', 'trophy')).id;
      await tags.addTag(group, 'Zły');
      // The day lies inside the range from 0 to 30,000 that the deletion test searches.
      await entries.upsertEntry({ epochDay: 20_000, mood: 4, tags: [walk] });
    },
  });
  await render(TagsScreen);
});

test('a new tag needs a name that its group doesn’t have yet', async () => {
  await press(`[data-add-tag="${group}"]`);
  await button('Add tag').click();
  await expect.element(page.getByText('Write a name first.')).toBeVisible();
  // Spaces around the name and its capitals don't count, so this is “Walk” again. The message
  // quotes the stored spelling, not the typed one, and Add tag leaves the group at two tags.
  await field().fill(' walk ');
  await expect.element(page.getByText(/already has a tag called “Walk”/)).toBeVisible();
  await button('Add tag').click();
  expect(await storedTags(group)).toHaveLength(2);

  // The Polish ł is a letter of its own, not an l with an accent to be ignored, so “Zly” is free
  // beside “Zły”. It is stored without the spaces.
  await field().fill(' Zly ');
  await expect.poll(() => find('[data-field-problem]')).toBeNull();
  await press('[data-icon="leaf"]');
  await expect.element(page.getByText('Icon: Leaf')).toBeVisible();
  await button('Add tag').click();
  await sheetIsGone();
  expect((await storedTags(group)).at(-1)).toMatchObject({ label: 'Zly', icon: 'leaf' });

  await press('[data-new-tag-group]');
  await field().fill('Outside');
  await button('Add group').click();
  // Group names may repeat, unlike tag names within a group: a second “Outside” brings a second
  // add button.
  await expect.poll(() => document.querySelectorAll('[data-add-tag]').length).toBe(2);
});

test('an own tag changes its capitals and its icon; one that stays as it is writes nothing', async () => {
  await press(`[data-edit-tag="${walk}"]`);
  await expect.element(page.getByText('Icon: Trophy')).toBeVisible();
  const grid = find('[data-icon="trophy"]')!.closest<HTMLElement>('[data-sheet-no-drag]')!;
  // The chosen icon lies further down the grid, so the grid has to open already scrolled to it.
  expect(grid.scrollTop).toBeGreaterThan(0);
  await button('Save').click();
  await sheetIsGone();
  // Saving without a change shows no “Saved.” message.
  expect(messages()).toEqual([]);

  await press(`[data-edit-tag="${walk}"]`);
  // Matches only the tag's own name, which isn't taken as a duplicate, so changing just the
  // capitals is allowed.
  await field().fill('WALK');
  await press('[data-icon=""]');
  await button('Save').click();
  await sheetIsGone();
  expect(messages()).toEqual(['Saved.']);
  const [tag] = await storedTags(group);
  // The icon is gone from the stored tag, while its id stays the same.
  expect(tag).toEqual({ id: walk, label: 'WALK', builtIn: false, hidden: false });
});

test('a built-in tag that wasn’t renamed, or was named back, keeps its name in both languages', async () => {
  await press('[data-tag-group="activities"] [data-disclosure-toggle]');
  // The rounds build on each other: the third starts from the “job” that the second one stored,
  // and so tests the way back.
  for (const [name, stored] of [
    ['work', ''],
    ['job', 'job'],
    ['work', ''],
  ]) {
    await press('[data-edit-tag="a-work"]');
    expect(find('[data-tag-icon-choice]')).toBeNull();
    await field().fill(name);
    await button('Save').click();
    await sheetIsGone();
    expect((await storedTags('activities'))[0].label).toBe(stored);
  }
});

test('the keyboard moves a tag up to the top, and stays with it', async () => {
  const order = () =>
    [...document.querySelectorAll<HTMLElement>('[data-managed-tag]')].map(
      ({ dataset }) => dataset.managedTag,
    );
  await press('[data-tag-group="activities"] [data-disclosure-toggle]');
  await expect.poll(() => order().length).toBeGreaterThan(5);
  find('[data-managed-tag="a-family"] [data-up]')!.focus();
  await userEvent.keyboard('{Enter}');
  // A difference of 1 means that family stands right under work; the next step checks the reverse.
  await expect.poll(() => order().indexOf('a-family') - order().indexOf('a-work')).toBe(1);
  // Focus has to move along with the tag, or the next Enter would act on another one.
  await expect.element(button('Move family up')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => order().indexOf('a-work') - order().indexOf('a-family')).toBe(1);
  await expect.element(button('Move family up')).toHaveFocus();
  // Work came first in its group, so family is at the top by now and this press has nowhere to
  // move it.
  await userEvent.keyboard('{Enter}');
  expect(messages()).toEqual([]);
});

test('a deleted tag leaves its entries, and comes back with them', async () => {
  const tagged = () => journal.entries.entriesWithTag(walk, 0, 30_000, 10);
  await press(`[data-del="${walk}"]`);
  await button('Delete tag').click();
  await sheetIsGone();
  expect(await tagged()).toEqual([]);
  // Calls the undo action of the latest toast directly, without looking for its button.
  toasts().at(-1)!.onAction!();
  await expect.poll(messages).toContain('Restored.');
  expect(await tagged()).toHaveLength(1);
  // Back in first place, ahead of “Zły”, with its old id and icon, and not added as a new tag at
  // the end.
  expect((await storedTags(group))[0]).toMatchObject({ id: walk, icon: 'trophy' });
});
