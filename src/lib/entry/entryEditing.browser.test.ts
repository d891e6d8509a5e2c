import { beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../test/openJournal.ts';
import { draftSlots, emptyDraftSlots } from '#lib/data/entries/draftSlots.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { entryTime } from '#lib/journal-views/dayEntry/entryRow.ts';
import { recordTexts } from '#lib/kit/record/texts.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { createEntryDraft } from './entryDraft.svelte.ts';
import { snapshotEntryDraft } from './entryDraftSnapshot.ts';
import { createLocalEntryDraftStore } from './entryDraftStore.ts';
import { EntrySaveController, type EntrySaveInputs } from './entrySaveController.svelte.ts';

const KEY = 'tavelind-entry-draft';
const dataKey = new Uint8Array(32).fill(3);
const today = 20_000;
const openStore = (inputs = {}) =>
  createLocalEntryDraftStore({
    getKey: async () => dataKey,
    isOver: async () => false,
    copies: { keptDrafts: async () => [], keepDraft: async () => {}, endDraft: async () => {} },
    ...inputs,
  });

beforeEach(emptyDraftSlots);

const openEditor = (inputs: Partial<EntrySaveInputs> = {}) =>
  new EntrySaveController({
    epochDay: today,
    entries: { upsertEntry: async () => 7 },
    draftStore: openStore(),
    preparing: () => false,
    creation: () => ({}),
    destination: () => undefined,
    navigate: async () => {},
    ...inputs,
  });

/** Opens an editor, writes, and loses the page before anything is saved. */
const loseText = async (note: string, inputs: Partial<EntrySaveInputs> = {}) => {
  const kept = draftSlots().length;
  const editor = openEditor(inputs);
  await editor.resume();
  editor.establishBaseline();
  editor.draft.note = note;
  editor.mirror();
  await expect.poll(() => draftSlots().length).toBe(kept + 1);
};
const resumed = async (inputs: Partial<EntrySaveInputs> = {}) => {
  const editor = openEditor(inputs);
  await editor.resume();
  return editor;
};

test('unsaved words are kept unreadable, and wait for their own editor whatever else is opened', async () => {
  await loseText('words of yesterday', { epochDay: today - 1 });
  await loseText('words of today');
  expect(localStorage.getItem(KEY)).toBeTruthy();
  for (const slot of draftSlots()) expect(atob(localStorage.getItem(slot)!)).not.toContain('words');

  const tomorrow = await resumed({ epochDay: today + 1, seedMood: 4 });
  expect(tomorrow.draft.note).toBe('');
  await tomorrow.save();
  tomorrow.dispose(false);
  // Gone again before it has looked for kept text.
  openEditor({ epochDay: today - 1 }).dispose(false);

  const yesterday = await resumed({ epochDay: today - 1 });
  expect(yesterday.draft.note).toBe('words of yesterday');
  expect(yesterday.guardOptions.holding()).toBe(true);
  yesterday.dispose(false);
  expect((await resumed({ epochDay: today - 1 })).draft.note).toBe('');
  expect((await resumed()).draft.note).toBe('words of today');
});

test.each([
  ['tapped on the way here', { seedMood: 5 }, null, 5],
  ['tapped here while the kept text is looked for', {}, 4, 4],
])('over a kept mood, a face %s', async (_, inputs, tapped, expected) => {
  await loseText('a long night', { seedMood: 1 });
  const editor = openEditor(inputs);
  const resuming = editor.resume();
  if (tapped) editor.draft.mood = tapped;
  await resuming;
  expect(editor.draft).toMatchObject({ mood: expected, note: 'a long night' });
});

test('words written while kept text is looked for count as unsaved, and stand below it', async () => {
  const writeEarly = async () => {
    const editor = openEditor();
    const resuming = editor.resume();
    editor.draft.note = 'early';
    await resuming;
    editor.establishBaseline();
    expect(editor.guardOptions.holding()).toBe(true);
    return editor;
  };
  (await writeEarly()).dispose(false);

  // A lock doesn't wait for the search.
  const taken = openEditor();
  void taken.resume();
  taken.draft.note = 'at once';
  taken.dispose(true);
  await expect.poll(() => draftSlots().length).toBe(1);
  (await resumed()).dispose(false);

  await loseText('a long night');
  expect((await writeEarly()).draft.note).toBe('a long night\n\nearly');
});

test('a face tapped on the way here outlasts a lock with its star, and goes with the person', async () => {
  const taken = await resumed({ seedMood: 2 });
  taken.establishBaseline();
  taken.starred = true;
  expect(taken.guardOptions.holding()).toBe(false);
  taken.mirror();
  await expect.poll(() => draftSlots().length).toBe(1);
  taken.dispose(true);
  const back = await resumed();
  expect(back.draft.mood).toBe(2);
  expect(back.starred).toBe(true);
  expect(back.guardOptions.holding()).toBe(false);
  back.dispose(false);
  expect(draftSlots()).toEqual([]);

  const chosen = await resumed();
  chosen.establishBaseline();
  chosen.draft.mood = 4;
  chosen.mirror();
  await expect.poll(() => draftSlots().length).toBe(1);
  chosen.dispose(true);
  expect((await resumed()).guardOptions.holding()).toBe(true);
});

test('work kept from before a crash can be saved, whatever has gone since', async () => {
  const { areas } = await openJournal();
  const { entries } = areas;
  const bytes = new Uint8Array(1);
  const entryId = await entries.upsertEntry({
    epochDay: today,
    mood: 3,
    attachPhotos: [{ full: bytes, thumb: bytes }],
    attachRecordings: [bytes],
    attachVideos: [bytes],
  });

  const before = openEditor({ entryId, entries });
  await before.resume(await entries.getEntry(entryId));
  const { draft } = before;
  draft.removePhoto(0);
  draft.removeRecording(0);
  draft.removeVideo(0);
  draft.tags = ['e-happy', 'deleted-since'];
  before.mirror();
  await expect.poll(() => localStorage.getItem(KEY)).toBeTruthy();
  await entries.upsertEntry({ ...draft.toUpsert(), tags: [] });

  const after = openEditor({ entryId, entries });
  await after.resume(await entries.getEntry(entryId));
  expect(await after.save()).toMatchObject({ id: entryId });
  expect(await entries.getEntry(entryId)).toMatchObject({ tags: ['e-happy'], photos: [] });
});

test('what a sync has changed meanwhile stays, but for what the person was changing', async () => {
  const { areas } = await openJournal();
  const { entries } = areas;
  const entryId = await entries.upsertEntry({ epochDay: today, mood: 3, note: 'short' });
  const open = async () => {
    const editor = openEditor({ entryId, entries });
    await editor.resume(await entries.getEntry(entryId));
    return editor;
  };
  const kept = await open();
  kept.draft.mood = 2;
  kept.mirror();
  await expect.poll(draftSlots).toHaveLength(1);

  const sync = { id: entryId, note: 'finished elsewhere', tags: ['e-happy'] };
  await entries.upsertEntry(sync);
  const resumedLater = await open();
  expect(resumedLater.draft).toMatchObject({ mood: 2, note: sync.note, tags: sync.tags });
  expect(toasts()).toEqual([]);

  await entries.upsertEntry({ id: entryId, mood: 5 });
  expect((await open()).draft.mood).toBe(2);
  expect(toasts().map(({ message }) => message)).toEqual([recordTexts.changedSince]);

  // Open all the while.
  await kept.save();
  expect(await entries.getEntry(entryId)).toMatchObject({ mood: 2, note: sync.note });
});

test('whoever goes on in an open entry goes on from what a sync has brought, or is told', async () => {
  const { areas } = await openJournal();
  const { entries } = areas;
  const entryId = await entries.upsertEntry({ epochDay: today, mood: 3, note: 'short' });
  const editor = openEditor({ entryId, entries });
  await editor.resume(await entries.getEntry(entryId));
  const sync = async (note: string) => {
    await entries.upsertEntry({ id: entryId, note });
    editor.follow((await entries.getEntry(entryId))!);
  };

  await sync('short, and more');
  expect(editor.draft.note).toBe('short, and more');
  expect(editor.guardOptions.holding()).toBe(false);

  editor.draft.mood = 2;
  const before = toasts().length;
  await sync('short, and still more');
  expect(editor.draft).toMatchObject({ mood: 2, note: 'short, and still more' });
  editor.draft.note += ', and mine';
  editor.follow((await entries.getEntry(entryId))!);
  expect(toasts()).toHaveLength(before);
  await sync('short, and something else');
  expect(editor.draft.note).toBe('short, and still more, and mine');
  expect(toasts().at(-1)?.message).toBe(recordTexts.changedSince);
  await editor.save();
  expect(await entries.getEntry(entryId)).toMatchObject({ mood: 2, note: editor.draft.note });
});

test('an emptied scale is stored as empty, and the others stay as a sync has left them', async () => {
  const { areas } = await openJournal();
  const { entries } = areas;
  const dims = { femininity: 60, masculinity: 20 };
  const entryId = await entries.upsertEntry({ epochDay: today, mood: 3, dims });
  const open = async () => {
    const editor = openEditor({ entryId, entries });
    await editor.resume(await entries.getEntry(entryId));
    return editor;
  };
  const kept = await open();
  kept.draft.clearDim('femininity');
  kept.mirror();
  await expect.poll(draftSlots).toHaveLength(1);
  const bySync = { masculinity: 75, euphoria_dysphoria: 80 };
  await entries.upsertEntry({ id: entryId, dims: bySync });

  await (await open()).save();
  expect((await entries.getEntry(entryId))!.dims).toEqual(bySync);
});

test('photos added to a day have no time, and who writes beside them later does it then', async () => {
  const { areas } = await openJournal();
  const { entries } = areas;
  const bytes = new Uint8Array(1);
  const { entryId } = await entries.addPhotosToDay(today, [{ full: bytes, thumb: bytes }]);
  const entry = async () => (await entries.getEntry(entryId))!;
  expect(entryTime(await entry())).toBeUndefined();

  const editor = openEditor({ entryId, entries });
  await editor.resume(await entry());
  editor.draft.mood = 4;
  await editor.save();
  expect(entryTime(await entry())).toBeUndefined();
  expect(entryTime({ ...(await entry()), epochDay: todayEpochDay() })).toBeDefined();
});

test('kept text ends once it was saved after all, its entry has gone, or the journal is emptied', async () => {
  const { areas, commands } = await openJournal();
  const { entries } = areas;
  const reopened = async () => {
    const draftStore = openStore({ isOver: entries.isDraftOver });
    return (await resumed({ draftStore, epochDay: today })).draft.note;
  };

  await loseText('closed just after the save', { seedMood: 2 });
  const { draft } = await resumed();
  await entries.upsertEntry(draft.toUpsert());
  expect(await reopened()).toBe('');
  expect(draftSlots()).toEqual([]);

  const id = await entries.upsertEntry({ epochDay: today, mood: 3 });
  const lost = await resumed({ entryId: id });
  await lost.resume(await entries.getEntry(id));
  lost.draft.note = 'about to be deleted';
  lost.mirror();
  await expect.poll(draftSlots).toHaveLength(1);
  await entries.deleteEntry(id);
  await reopened();
  expect(draftSlots()).toHaveLength(1);
  await entries.purgeEntry(id);
  await reopened();
  expect(draftSlots()).toEqual([]);

  await loseText('of a journal that goes');
  await commands.discardEverything();
  expect(draftSlots()).toEqual([]);
});

test('a forced end takes no words, and brings back none that were saved or given up', async () => {
  const { areas } = await openJournal();
  const { entries } = areas;
  const entryId = await entries.upsertEntry({ epochDay: today, mood: 3, note: 'first' });
  const open = async () => {
    const draftStore = openStore({ isOver: entries.isDraftOver, copies: entries });
    const editor = openEditor({ entryId, entries, draftStore });
    await editor.resume(await entries.getEntry(entryId));
    return editor;
  };
  const type = async (editor: EntrySaveController, note: string) => {
    const before = localStorage.getItem(KEY);
    editor.draft.note = note;
    editor.mirror();
    await expect.poll(() => localStorage.getItem(KEY)).not.toBe(before);
    return localStorage.getItem(KEY)!;
  };
  const copied = async () => (await entries.keptDrafts()).filter(({ sealed }) => sealed).length;

  const editor = await open();
  const early = await type(editor, 'first words');
  const latest = await type(editor, 'first words, and the last ones');
  // On a busy machine the early ones may be copied first.
  await expect.poll(async () => (await entries.keptDrafts())[0]?.sealed).toBe(latest);
  // As the browser had written them until then.
  for (const onDisk of [early, null]) {
    if (onDisk) localStorage.setItem(KEY, onDisk);
    else localStorage.removeItem(KEY);
    expect((await open()).draft.note).toBe('first words, and the last ones');
  }

  const later = await open();
  await type(later, 'first words, saved');
  await later.save();
  localStorage.setItem(KEY, early);
  expect((await open()).isWorthKeeping).toBe(false);
  expect(draftSlots()).toEqual([]);

  const givenUp = await open();
  const unwanted = await type(givenUp, 'never mind');
  await expect.poll(copied).toBe(1);
  givenUp.dispose(false);
  await expect.poll(copied).toBe(0);
  localStorage.setItem(KEY, unwanted);
  expect((await open()).draft.note).toBe('first words, saved');
});

test('a late write or clear changes nothing that has been put there since', async () => {
  const old = openStore();
  // As older versions kept it.
  const snapshot = { ...snapshotEntryDraft(createEntryDraft(today)), uuid: undefined };
  const writing = old.write(snapshot);
  old.clear();
  await writing;
  expect(draftSlots()).toEqual([]);

  await old.write(snapshot);
  const newest = openStore();
  await newest.read(() => true);
  await newest.write({ ...snapshot, note: 'newer' });
  old.clear();
  expect(await openStore().read(() => true)).toMatchObject({ note: 'newer' });
  const otherJournal = openStore({ getKey: async () => new Uint8Array(32) });
  expect(await otherJournal.read(() => true)).toBeNull();
});

test('where the browser refuses to store, unsaved text still outlasts a lock', async () => {
  const refusing = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await loseText('too much for the browser');
  expect((await resumed()).draft.note).toBe('too much for the browser');
  refusing.mockRestore();
});

test('a save that outlives its editor is written once and taken over by the next', async () => {
  let finish!: (id: number) => void;
  const upsertEntry = vi.fn(() => new Promise<number>((resolve) => (finish = resolve)));
  const first = openEditor({ seedMood: 4, entries: { upsertEntry } });
  await first.resume();
  const saving = first.save();
  first.dispose(true);

  const between = openEditor({ entries: { upsertEntry } });
  void between.resume();
  await expect.poll(() => between.saving).toBe(true);
  // Another lock: what is being saved is no new work.
  between.dispose(true);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(draftSlots()).toEqual([]);

  const second = openEditor({ entries: { upsertEntry } });
  const resuming = second.resume();
  await expect.poll(() => second.saving).toBe(true);
  finish(12);
  await Promise.all([saving, resuming]);
  expect(second.draft.savedId).toBe(12);
  await second.save();
  expect(upsertEntry).toHaveBeenCalledOnce();

  // Led elsewhere after the lock, the person begins another one.
  const locked = openEditor({ seedMood: 4 });
  await locked.resume();
  const lockedSave = locked.save();
  locked.dispose(true);
  await lockedSave;
  const next = openEditor({ seedMood: 2, hasArrived: true });
  await next.resume();
  expect(next.draft).toMatchObject({ mood: 2, savedId: undefined });
});

test('a save that fails loses nothing and can be tried again', async () => {
  const upsertEntry = vi.fn().mockRejectedValueOnce(new Error('full')).mockResolvedValue(5);
  const editor = openEditor({ seedMood: 2, entries: { upsertEntry } });
  await editor.resume();
  editor.draft.addRecording(new Uint8Array(3));
  await expect(editor.save()).rejects.toThrow('full');
  expect(editor.draft.recordings).toHaveLength(1);
  expect(await editor.save()).toMatchObject({ id: 5, moodOnly: false, navigated: true });
  // The first try may have been stored all the same.
  const [[first], [second]] = upsertEntry.mock.calls;
  expect(second.uuid).not.toBe(first.uuid);
});
