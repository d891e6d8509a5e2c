/*
 * Drives a record screen in the browser on top of the journal, with a small reactive module in
 * place of the router. Most tests mount the screen through `open`, which waits until loading has
 * ended, and then change the journal, the page id or the form behind its back to see which text
 * wins: typed, stored or kept from an earlier mount. The page id is shared by all tests, so it
 * goes back to `new` before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import RecordPageStage from './RecordPageStage.test.svelte';
import { page, stepBack } from './route.test.svelte.ts';
import type { ComponentProps } from 'svelte';

// Both router modules resolve to the module that `page` and `stepBack` come from, so setting
// `page.params.id` in a test moves the screen itself.
vi.mock('$app/state', () => import('./route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('./route.test.svelte.ts'));

type Stage = Parameters<ComponentProps<typeof RecordPageStage>['hand']>[0];

/**
 * Without an id this makes a new milestone and gives its id; with one it writes over that row, as
 * a change from another screen would.
 */
const write = (name: string, id?: string) =>
  journal.milestones.upsertMilestone({ id, name, epochDay: 20_000 });

beforeEach(async () => {
  await openJournal();
  page.params.id = 'new';
});

const open = async (id: string, saving?: () => boolean) => {
  page.params.id = id;
  let stage!: Stage;
  const screen = await render(RecordPageStage, { hand: (value: Stage) => (stage = value), saving });
  // The form is filled once loading ends, so text typed earlier would be overwritten.
  await expect.poll(() => stage.milestone.loading).toBe(false);
  // The spread copies `milestone` and `papers` once, but their own getters stay live, so tests
  // read `milestone.changed` and don't take it apart.
  return { ...stage, screen, name: screen.getByLabelText('Name') };
};

test('what is being typed outlives a new read; another record brings its own text', async () => {
  const [first, second] = [await write('First'), await write('Second')];
  const paper = await journal.documents.addDocument(
    { title: 'Deed', epochDay: 1 },
    { full: new Uint8Array(), thumb: new Uint8Array() },
  );
  await journal.documents.setDocumentTarget(paper, { kind: 'milestone', id: first });
  const { milestone, papers, name } = await open(first);
  await expect.poll(() => papers.value?.length).toBe(1);
  await name.fill('First of all');
  // The form was filled once for this id: the new read reaches `record` and leaves the draft
  // alone.
  await write('Changed elsewhere', first);
  await expect.poll(() => milestone.record?.name).toBe('Changed elsewhere');
  await expect.element(name).toHaveValue('First of all');

  page.params.id = second;
  // Checked with no wait after the id changes: not even for a moment may the papers of the first
  // record show under the second.
  expect([milestone.loading, papers.value]).toEqual([true, undefined]);
  await expect.element(name).toHaveValue('Second');
  await expect.poll(() => papers.value).toEqual([]);
  page.params.id = 'new';
  await expect.element(name).toHaveValue('');
  expect([milestone.isNew, milestone.changed]).toEqual([true, false]);
});

test('before a save the draft takes what a sync has changed, but for what was typed', async () => {
  const id = await write('First');
  const { milestone, name } = await open(id);
  const sync = async (text: string) => {
    await write(text, id);
    await expect.poll(() => milestone.record?.name).toBe(text);
    // `takeNewer` uses the record read last, so the poll has to see the new name first.
    milestone.takeNewer();
  };
  await sync('Second');
  await expect.element(name).toHaveValue('Second');
  // The newer name went into both the draft and its saved copy, so the two are still equal.
  expect(milestone.changed).toBe(false);
  await name.fill('Mine');
  await sync('Third');
  await expect.element(name).toHaveValue('Mine');
});

test('a step back with changes waits for an answer, and returns to what was saved last', async () => {
  let saving = false;
  const { milestone, screen, name } = await open(await write('First'), () => saving);
  expect(stepBack()).toBe(true);
  await name.fill('Saved');
  // With no record given, the draft itself becomes the saved state, which `discard` returns to
  // later.
  milestone.commit();
  await expect.element(screen.getByText('as it was')).toBeVisible();

  await name.fill('Not saved');
  saving = true;
  // During a save the step is refused without a question, so nothing is pending.
  expect([stepBack(), milestone.guard.pendingDeparture]).toEqual([false, undefined]);
  saving = false;
  expect(stepBack()).toBe(false);
  milestone.guard.keep();
  await expect.element(name).toHaveValue('Not saved');

  // Without the spy, `discard` would really move the test page back by the `delta` of -1 that
  // `stepBack` passed.
  const go = vi.spyOn(history, 'go').mockReturnValue();
  expect(stepBack()).toBe(false);
  milestone.guard.discard();
  expect(go).toHaveBeenCalledWith(-1);
  await expect.element(name).toHaveValue('Saved');
});

test('after a lock the form has its unsaved text again, though not the files in it', async () => {
  const id = await write('First');
  // The second value is the name that must be back once the kept text is discarded.
  for (const [route, before] of [
    [id, 'First'],
    ['new', ''],
  ]) {
    const first = await open(route);
    first.milestone.draft.tags = [new File([], 'picked') as never];
    await first.name.fill('Half a na');
    await first.screen.unmount();

    const second = await open(route);
    await expect.element(second.name).toHaveValue('Half a na');
    expect([second.milestone.changed, second.milestone.draft.tags]).toEqual([true, []]);
    // Discarding makes the draft equal to its saved copy, and the keeper then forgets it; so the
    // third mount finds nothing to resume.
    second.milestone.discard();
    await expect.element(second.name).toHaveValue(before);
    await second.screen.unmount();

    const third = await open(route);
    expect([third.milestone.changed, third.milestone.draft.name]).toEqual([false, before]);
    await third.screen.unmount();
  }
});

test('a record deleted on its own screen stays in sight until the next screen can be there', async () => {
  const id = await write('First');
  const { milestone } = await open(id);
  await journal.milestones.deleteMilestone(id);
  // Half of the 1000 ms for which `keepWhileLeaving` holds back the empty answer, so the record
  // must still be there.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(milestone.record?.name).toBe('First');
  await expect.poll(() => milestone.record, { timeout: 5000 }).toBeUndefined();
});
