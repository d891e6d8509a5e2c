import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import MilestoneScreen from './MilestoneScreen.test.svelte';
import { RecordEditor, type RecordEditorOptions } from './recordEditor.svelte.ts';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const row = (name: string) => page.getByRole('button', { name });
const field = () => page.getByLabelText('Name');
const press = (selector: string) => find(selector)!.click();
const messages = () => toasts().map(({ message }) => message);

let files: Awaited<ReturnType<typeof openJournal>>['files'];

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  ({ files } = await openJournal());
});

const photo = () => ({ full: new Uint8Array(4), thumb: new Uint8Array(2) });
const addMilestone = (name: string) =>
  journal.milestones.upsertMilestone({
    name,
    epochDay: 20_000,
    photo: { action: 'replace', photo: photo() },
  });

const deleteMilestone = async (name: string) => {
  await row(name).click();
  await expect.poll(() => find('[data-delete-milestone]')).not.toBeNull();
  press('[data-delete-milestone]');
  await expect.poll(() => find('[data-confirm-delete-milestone]')).not.toBeNull();
  press('[data-confirm-delete-milestone]');
  await expect.element(row(name)).not.toBeInTheDocument();
  await expect.poll(() => find('[data-sheet]')).toBeNull();
};

test('whichever way a changed sheet is left, it asks first, and keeping keeps the text', async () => {
  await render(MilestoneScreen);
  await row('Add').click();
  await field().fill('Ada');
  const ways = [
    () => press('[data-close-record]'),
    () => press('[data-sheet-scrim]'),
    () => userEvent.keyboard('{Escape}'),
    () => history.back(),
  ];
  for (const leave of ways) {
    await leave();
    await expect.poll(() => find('[data-keep-editing]')).not.toBeNull();
    press('[data-keep-editing]');
    await expect.poll(() => find('[data-keep-editing]')).toBeNull();
    await expect.element(field()).toHaveValue('Ada');
  }
  press('[data-close-record]');
  await expect.poll(() => find('[data-discard-record]')).not.toBeNull();
  press('[data-discard-record]');
  await expect.poll(() => find('[data-sheet]')).toBeNull();

  await row('Add').click();
  await expect.element(field()).toHaveValue('');
  press('[data-close-record]');
  await expect.poll(() => find('[data-sheet]')).toBeNull();
});

test('Enter in a line goes on to the next field, and in a long text begins a new line', async () => {
  await render(MilestoneScreen);
  await row('Add').click();
  await field().fill('Ada');
  await userEvent.keyboard('{Enter}One{Enter}');
  await expect.element(page.getByLabelText('Note')).toHaveValue('One\n');
  expect(await journal.milestones.getMilestones()).toEqual([]);
});

test('a deleted record comes back with its photo and its links; after a lock the files go', async () => {
  const id = await addMilestone('New name');
  const paper = await journal.documents.addDocument({ title: 'Deed', epochDay: 1 }, photo());
  await journal.documents.setDocumentTarget(paper, { kind: 'milestone', id });
  const before = [files.names(), await journal.milestones.getMilestones()];
  await render(MilestoneScreen);

  await deleteMilestone('New name');
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.element(row('New name')).toBeVisible();
  expect(messages()).toEqual(['Restored.']);
  expect([files.names(), await journal.milestones.getMilestones()]).toEqual(before);
  expect(await journal.documents.getDocumentsLinkedTo('milestone', id)).toHaveLength(1);

  await deleteMilestone('New name');
  expect(files.names()).toHaveLength(4);
  runSessionResetHooks();
  await expect.poll(() => files.names().length).toBe(2);
  expect(messages()).toEqual([]);
});

test('what was changed since the deletion is not overwritten by an undo', async () => {
  const id = await addMilestone('New name');
  const paper = await journal.documents.addDocument({ title: 'Deed', epochDay: 1 }, photo());
  const target = { kind: 'milestone', id: await addMilestone('Surgery') } as const;
  await journal.documents.setDocumentTarget(paper, { kind: 'milestone', id });
  await render(MilestoneScreen);
  await deleteMilestone('New name');
  await journal.documents.setDocumentTarget(paper, target);

  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(messages).toEqual(["Couldn't undo that. It stays deleted."]);
  expect(await journal.milestones.getMilestones()).toHaveLength(1);
  expect(await journal.documents.getDocument(paper)).toMatchObject({ targetId: target.id });
});

test('the offer to undo covers nothing of the next record’s form, and outlives it', async () => {
  await page.viewport(360, 640);
  for (const name of ['Old name', 'New name']) await addMilestone(name);
  await render(MilestoneScreen);
  await deleteMilestone('Old name');
  const offer = page.getByRole('button', { name: 'Undo' });
  await expect.element(offer).toBeVisible();

  await row('New name').click();
  await field().fill('Ada');
  // Then the sheet takes all the height it may.
  find('[data-sheet] textarea')!.style.height = '900px';
  const box = (element: Element) => element.getBoundingClientRect();
  await expect
    .poll(() => box(find('[data-toast]')!).bottom)
    .toBeLessThanOrEqual(box(find('[data-sheet]')!).top);

  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(row('Ada')).toBeVisible();
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  expect(await journal.milestones.getMilestones()).toHaveLength(1);
  await offer.click();
  await expect.element(row('Old name')).toBeVisible();
});

test('a save keeps what a sync has changed since, but for what the person was changing', async () => {
  const id = await addMilestone('Old name');
  await render(MilestoneScreen);
  await row('Old name').click();
  await page.getByLabelText('Note').fill('mine');
  await journal.milestones.upsertMilestone({ id, name: 'New name', epochDay: 20_000 });
  await expect.poll(() => find('main')!.textContent).toContain('New name');
  press('[data-save-milestone]');
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  const [stored] = await journal.milestones.getMilestones();
  expect(stored).toMatchObject({ name: 'New name', description: 'mine' });
});

interface Umbrella {
  id: string;
  colour: string;
}
const red: Umbrella = { id: 'red', colour: 'red' };
const blue: Umbrella = { id: 'blue', colour: 'blue' };

const makeEditor = (options: Partial<RecordEditorOptions<Umbrella, Umbrella>> = {}) =>
  new RecordEditor<Umbrella, Umbrella>({
    findById: (id) => [red, blue].find((umbrella) => umbrella.id === id),
    fromRecord: (umbrella) => ({ ...umbrella }),
    blank: () => ({ id: '', colour: '' }),
    ...options,
  });

const failing = (error: unknown) => async () => {
  throw error;
};

test.each([
  ['saved', {}, { open: false, said: ['Saved.'] }],
  ['saved without a word', { saved: () => null }, { open: false, said: [] }],
  ['refused', { upsert: async () => false }, { open: true, said: [] }],
  [
    'failed',
    { upsert: failing(new Error('no')) },
    { open: true, said: [], failure: 'Could not save. Your changes are still here. Try again.' },
  ],
  [
    'failed for want of space',
    { upsert: failing(new Error('no', { cause: new Error('database or disk is full') })) },
    {
      open: true,
      said: [],
      failure:
        'There isn’t enough free space left to save that. Free up some space, then try again.',
    },
  ],
])('a save that was %s', async (_, options, expected) => {
  const editor = makeEditor(options);
  editor.openEditor(red);
  editor.editor!.colour = 'green';
  await editor.save();
  expect(editor.saving).toBe(false);
  expect({
    open: editor.editor?.colour === 'green',
    said: messages(),
    failure: editor.saveFailure,
  }).toEqual({ failure: undefined, ...expected });
});

test('the message after a save knows what changed in the form while it was saved', async () => {
  const editor = makeEditor({
    upsert: async () => (editor.editor!.colour = 'green'),
    saved: ({ colour }) => `It is ${colour} now.`,
  });
  editor.openEditor(red);
  await editor.save();
  expect(messages()).toEqual(['It is green now.']);
});

test('a save that ends late leaves the record alone that was opened meanwhile', async () => {
  const answers: PromiseWithResolvers<unknown>[] = [];
  const upsert = vi.fn(() => {
    const answer = Promise.withResolvers<unknown>();
    answers.push(answer);
    return answer.promise;
  });
  const editor = makeEditor({ upsert });
  editor.openEditor(red);
  const saving = [editor.save(), editor.save()];
  expect(upsert).toHaveBeenCalledTimes(1);
  editor.openEditor(blue);
  answers[0].reject(new Error('no'));
  await Promise.all(saving);
  expect([editor.editor?.colour, editor.saveFailed]).toEqual(['blue', false]);
});

test('a failed deletion asks again; one without an undo only says that it is done', async () => {
  const remove = vi.fn<() => Promise<unknown>>().mockRejectedValueOnce(new Error('no'));
  const editor = makeEditor({ remove });
  expect(editor.askToDelete('yellow')).toBeNull();
  editor.openEditor(red);
  editor.askToDelete(null, { keepEditor: true });
  const first = editor.confirmDelete();
  editor.cancelDelete();
  expect(editor.deleteTarget).toBe(red);
  await first;
  expect([editor.deleteTarget, editor.deleteFailed, editor.editor?.id]).toEqual([red, true, 'red']);

  await editor.confirmDelete();
  expect([editor.deleteTarget, editor.deleteFailed, editor.editor]).toEqual([null, false, null]);
  expect(messages()).toEqual(['Deleted.']);
});
