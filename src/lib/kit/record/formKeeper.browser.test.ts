import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { attachJournal, journal, journalIsOpen, journalSessionEnded } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import MilestoneScreen from './MilestoneScreen.test.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = (selector: string) => find(selector)!.click();
const button = (name: string | RegExp) => page.getByRole('button', { name });
const name = () => page.getByLabelText('Name');
const note = () => page.getByLabelText('Note');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
const keptForms = async () => (await journal.unsavedForms.getForms()).size;
const standAt = (historyIndex: number) =>
  history.replaceState({ 'sveltekit:metadata': { historyIndex } }, '');

let registry: Awaited<ReturnType<typeof openJournal>>;
let screen: Awaited<ReturnType<typeof render>>;

const open = async () => {
  screen = await render(MilestoneScreen);
};
/** What a lock does to the screen. */
const lockAndUnlock = async () => {
  await screen.unmount();
  await open();
};
const write = (fields: { id?: string; name: string; description: string }) =>
  journal.milestones.upsertMilestone({ ...fields, epochDay: 20_000 });

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  standAt(3);
  registry = await openJournal();
  await open();
});

test('a new record comes back unsaved with its sheet, until it is given up or saved', async () => {
  await button('Add').click();
  await name().fill('Ada');
  await lockAndUnlock();
  await expect.element(name()).toHaveValue('Ada');
  await note().fill('at last');
  await lockAndUnlock();
  await expect.element(note()).toHaveValue('at last');

  press('[data-close-record]');
  await expect.poll(() => find('[data-discard-record]')).not.toBeNull();
  press('[data-discard-record]');
  await sheetIsGone();
  await expect.poll(keptForms).toBe(0);

  await button('Add').click();
  await expect.element(name()).toHaveValue('');
  await name().fill('Zoe');
  press('[data-save-milestone]');
  await sheetIsGone();
  await expect.poll(keptForms).toBe(0);
});

test('who has gone elsewhere finds the text on opening the same record again', async () => {
  await write({ name: 'First', description: '' });
  await button('First').click();
  await note().fill('half a thought');
  await screen.unmount();
  standAt(5);
  await open();
  await button('Add').click();
  await expect.element(note()).toHaveValue('');
  expect(document.querySelectorAll('[data-sheet]')).toHaveLength(1);
  press('[data-close-record]');
  await sheetIsGone();
  await button('First').click();
  await expect.element(note()).toHaveValue('half a thought');
});

test('only what the person changed is laid over a newer record, and not without a word', async () => {
  const id = await write({ name: 'First', description: 'old' });
  await button(/First/).click();
  await note().fill('mine');
  await screen.unmount();
  await write({ id, name: 'Renamed', description: 'old' });
  await open();
  await expect.element(note()).toHaveValue('mine');
  await expect.element(name()).toHaveValue('Renamed');
  expect(messages()).toEqual([]);

  await screen.unmount();
  await write({ id, name: 'Renamed', description: 'theirs' });
  await open();
  await expect.element(note()).toHaveValue('mine');
  expect(messages()).toEqual([expect.stringContaining('changed elsewhere')]);
});

test('a record that was saved while the journal locked is not offered once more', async () => {
  await button('Add').click();
  await name().fill('Ada');
  await expect.poll(keptForms).toBe(1);
  press('[data-save-milestone]');
  journalSessionEnded();
  await screen.unmount();
  await expect.poll(() => registry.areas.milestones.getMilestones()).toHaveLength(1);

  attachJournal(registry);
  journalIsOpen();
  await open();
  await expect.element(button('Ada')).toBeVisible();
  await expect.poll(keptForms).toBe(0);
  expect(find('[data-sheet]')).toBeNull();
});
