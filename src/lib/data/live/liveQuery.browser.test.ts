/*
 * Renders a small component around a live query in a real browser and watches its text while a
 * mocked journal answers, fails or stays silent. `open` attaches a journal with only the `tags`
 * area and opens the session; the tests then announce writes, mount the component again or lock
 * the session. Counting the calls of the mocked read shows whether a value came from the journal,
 * the cache or an answer asked ahead. These stores belong to the modules and outlive a component,
 * so the session is ended and reset after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { announceTablesWritten } from './announcements.svelte.ts';
import {
  attachJournal,
  journal,
  journalIsOpen,
  journalSessionEnded,
  type Journal,
} from '../journal.ts';
import { runSessionResetHooks } from '../journal/resetHooks.ts';
import { askAhead } from './askedAhead.ts';
import LiveTags from './LiveTags.test.svelte';
import type { JournalRegistry } from '../journal/journalRegistry.ts';

const open = (getTagGroups: () => Promise<unknown>, addTag = async () => 'x') => {
  const areas = { tags: { getTagGroups, addTag } };
  attachJournal({ areas, commands: {} } as unknown as JournalRegistry);
  journalIsOpen();
};
const group = (name: string) => [{ key: name, name, tags: [] }];

afterEach(() => {
  // Ending the session withdraws the journal; the reset hooks then empty the cache, the visits and
  // the answers asked ahead. Without both, a value could carry over into the next test.
  journalSessionEnded();
  runSessionResetHooks();
});

test('a live read waits for the journal and follows the writes that touch it', async () => {
  const read = vi.fn(async () => group('one'));
  const screen = await render(LiveTags);
  await expect.element(screen.getByText('loading')).toBeVisible();
  open(read);
  await expect.element(screen.getByText('one')).toBeVisible();

  announceTablesWritten(['letter']);
  read.mockImplementation(async () => group('two'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  // Counted after the pause, so that the one further call expected below can only come from
  // `addTag`.
  const before = read.mock.calls.length;
  await journal.tags.addTag('a', 'b');
  await expect.element(screen.getByText('two')).toBeVisible();
  expect(read.mock.calls.length).toBe(before + 1);
});

test('a first failure is tried again before it shows; a later one keeps the last value', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the first call fails. The query tries again after 50 ms and shows `one`, without showing
  // the failure.
  const read = vi.fn(async () => group('one')).mockRejectedValueOnce(new Error('once'));
  open(read);
  const screen = await render(LiveTags);
  await expect.element(screen.getByText('one')).toBeVisible();
  // This failure comes after the first run, so it is not tried again: the query keeps `one` and
  // marks it stale.
  read.mockRejectedValueOnce(new Error('again'));
  announceTablesWritten(['tag']);
  await expect.element(screen.getByText('one stale')).toBeVisible();
  await screen.getByRole('button').click();
  // Exact, because `one stale` also contains `one`.
  await expect.element(screen.getByText('one', { exact: true })).toBeVisible();
  error.mockRestore();
});

test('a screen opened again shows its last value at once, unless it was written to', async () => {
  const read = vi.fn(async (): Promise<unknown> => group('one'));
  open(read);
  const first = await render(LiveTags);
  await expect.element(first.getByText('one')).toBeVisible();
  expect(read).toHaveBeenCalledTimes(1);
  await first.unmount();

  // From here on the journal gives no answer, so a text other than `loading` must come from the
  // cache.
  read.mockImplementation(() => new Promise(() => {}));
  const second = await render(LiveTags);
  expect(second.container.textContent).toContain('one');
  await second.unmount();
  // Raises the version of `tag` above the one stored with the value, so the cache refuses it to
  // the third screen.
  announceTablesWritten(['tag']);
  const third = await render(LiveTags);
  expect(third.container.textContent).toContain('loading');
});

test('a read is remembered only under what it asks for', async () => {
  const read = vi.fn(async () => group('one'));
  open(read);
  const reader = (name: string) => async (journal: Journal) => {
    // Waiting before the first call hides that call from the key. Both readers come from the same
    // place in the code and would share one key, so Tuesday could show Monday's value; hence such
    // results are not remembered.
    await Promise.resolve();
    return (await journal.tags.getTagGroups()).map((found) => ({ ...found, name }));
  };
  const monday = await render(LiveTags, { reader: reader('monday') });
  await expect.element(monday.getByText('monday')).toBeVisible();
  await monday.unmount();
  read.mockImplementation(() => new Promise(() => {}));
  const tuesday = await render(LiveTags, { reader: reader('tuesday') });
  expect(tuesday.container.textContent).toContain('loading');
});

test('a read follows also what it first asks for late, or at its second try', async () => {
  const read = vi.fn(async () => group('one'));
  open(read);
  let tries = 0;
  // Its call comes after the synchronous part of the run, too late to subscribe the effect
  // directly. The query has to run again to follow `tag`.
  const late = async (journal: Journal) => {
    await Promise.resolve();
    return journal.tags.getTagGroups();
  };
  const secondTry = (journal: Journal) => {
    tries += 1;
    // The first call only predicts the key, the second is the first run, and the third is its
    // retry after 50 ms, which succeeds.
    if (tries < 3) throw new Error('not yet');
    return journal.tags.getTagGroups();
  };
  for (const reader of [late, secondTry]) {
    read.mockImplementation(async () => group('one'));
    const screen = await render(LiveTags, { reader });
    await expect.element(screen.getByText('one')).toBeVisible();
    read.mockImplementation(async () => group('two'));
    announceTablesWritten(['tag']);
    await expect.element(screen.getByText('two')).toBeVisible();
    await screen.unmount();
  }
});

test('a read that writes is refused, and writes nothing', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const addTag = vi.fn(async () => 'x');
  open(async () => [], addTag);
  const reader = async (journal: Journal) => {
    await journal.tags.addTag('a', 'b');
    return [];
  };
  const screen = await render(LiveTags, { reader });
  await expect.element(screen.getByText('failed')).toBeVisible();
  // The second argument of `console.error` is the error itself. The groups of a call are looked up
  // before the call is made, so the refusal comes before the write.
  expect(String(error.mock.calls[0][1])).toContain('journal.tags.addTag is not a classified read');
  expect(addTag).not.toHaveBeenCalled();
  error.mockRestore();
});

test('a hidden tab reads later, and only once for several writes', async () => {
  const read = vi.fn(async () => group('one'));
  open(read);
  await render(LiveTags, { hidden: true });
  expect(read).not.toHaveBeenCalled();
  // Each announcement starts a new run that replaces the waiting one. A replaced run is rejected
  // when its wait ends, so of the three runs only the last reaches the journal.
  announceTablesWritten(['tag']);
  await new Promise((resolve) => setTimeout(resolve, 20));
  announceTablesWritten(['tag']);
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  // Longer than the 75 ms wait, so a surplus read would have arrived by now.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(read).toHaveBeenCalledTimes(1);
});

test('the way to a screen asks ahead for its address, and no answer outlasts a write or a lock', async () => {
  const read = vi.fn(async (id?: unknown) => group(`tags of ${String(id)}`));
  open(read);
  const place = (id: string) => ({ route: { id: '/tags/[id]' }, params: { id } });
  const elsewhere = { route: { id: '/' }, params: {} };
  const visit = async (id: number, onTheWay = () => {}) => {
    askAhead(elsewhere, place(String(id)));
    // Counted before the screen is rendered: these calls were made by `askAhead` alone.
    const asked = read.mock.calls.length;
    onTheWay();
    const reader = (journal: Journal) =>
      (journal.tags.getTagGroups as (id: number) => Promise<{ name: string }[]>)(id);
    const screen = await render(LiveTags, { reader });
    await expect.element(screen.getByText(`tags of ${id}`)).toBeVisible();
    await screen.unmount();
    // Leaving stores the calls of this screen under its route, for the next visit to ask ahead.
    askAhead(place(String(id)), elsewhere);
    const all = read.mock.calls.length;
    read.mockClear();
    return { ahead: asked, later: all - asked };
  };

  // No earlier visit has left calls behind, so the screen has to ask for itself.
  expect(await visit(1)).toEqual({ ahead: 0, later: 1 });
  // The stored call had the parameter 1, which stood in the old address as `1`. It is asked ahead
  // with 2, and the screen takes that answer without a read of its own.
  expect(await visit(2)).toEqual({ ahead: 1, later: 0 });
  // The write makes the answer outdated, so the screen reads again.
  expect(await visit(3, () => announceTablesWritten(['tag']))).toEqual({ ahead: 1, later: 1 });
  const lockAndOpen = () => {
    journalSessionEnded();
    runSessionResetHooks();
    open(read);
  };
  // The lock throws away the answer that was asked ahead.
  expect(await visit(4, lockAndOpen)).toEqual({ ahead: 1, later: 1 });
  lockAndOpen();
  // The reset has also forgotten the visits, so there is nothing to ask ahead.
  expect(await visit(5)).toEqual({ ahead: 0, later: 1 });
});
