import { beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../test/openJournal.ts';
import { createEntryDraft } from './entryDraft.svelte.ts';
import { snapshotEntryDraft } from './entryDraftSnapshot.ts';
import { createLocalEntryDraftStore } from './entryDraftStore.ts';
import { EntrySaveController, type EntrySaveInputs } from './entrySaveController.svelte.ts';

const KEY = 'tavelind-entry-draft';
const dataKey = new Uint8Array(32).fill(3);
const today = 20_000;
const getKey = async () => dataKey;

beforeEach(() => localStorage.clear());

const openEditor = (inputs: Partial<EntrySaveInputs> = {}) =>
  new EntrySaveController({
    epochDay: today,
    entries: { upsertEntry: async () => 7 },
    draftStore: createLocalEntryDraftStore(getKey),
    preparing: () => false,
    creation: () => ({}),
    destination: () => undefined,
    navigate: async () => {},
    ...inputs,
  });

test('unsaved words are kept unreadable, and come back for the same day only', async () => {
  const first = openEditor();
  await first.resume();
  first.establishBaseline();
  first.draft.note = 'words for nobody else';
  first.mirror();
  await expect.poll(() => localStorage.getItem(KEY)).toBeTruthy();
  expect(atob(localStorage.getItem(KEY)!)).not.toContain('words');
  first.dispose(true);

  const second = openEditor();
  await second.resume();
  expect(second.draft.note).toBe('words for nobody else');
  expect(second.guardOptions.holding()).toBe(true);
  second.dispose(true);

  const otherDay = openEditor({ epochDay: today - 1 });
  await otherDay.resume();
  expect(otherDay.draft.note).toBe('');
  expect(localStorage.getItem(KEY)).toBeNull();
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

test('the newest intent wins: a clear after a write, and the editor that opened last', async () => {
  const old = createLocalEntryDraftStore(getKey);
  const snapshot = snapshotEntryDraft(createEntryDraft(today));
  const writing = old.write(snapshot);
  old.clear();
  await writing;
  expect(localStorage.getItem(KEY)).toBeNull();

  const newest = createLocalEntryDraftStore(getKey);
  await newest.write(snapshot);
  old.clear();
  expect(await newest.read()).toMatchObject({ epochDay: today });
  expect(await createLocalEntryDraftStore(async () => new Uint8Array(32)).read()).toBeNull();
});

test('a save that outlives its editor is written once and taken over by the next', async () => {
  let finish!: (id: number) => void;
  const upsertEntry = vi.fn(() => new Promise<number>((resolve) => (finish = resolve)));
  const first = openEditor({ seedMood: 4, entries: { upsertEntry } });
  await first.resume();
  const saving = first.save();
  first.dispose(true);

  const second = openEditor({ entries: { upsertEntry } });
  const resuming = second.resume();
  await expect.poll(() => second.saving).toBe(true);
  finish(12);
  await Promise.all([saving, resuming]);
  expect(second.draft.savedId).toBe(12);
  await second.save();
  expect(upsertEntry).toHaveBeenCalledOnce();
});

test('a save that fails loses nothing and can be tried again', async () => {
  const upsertEntry = vi.fn().mockRejectedValueOnce(new Error('full')).mockResolvedValue(5);
  const editor = openEditor({ seedMood: 2, entries: { upsertEntry } });
  await editor.resume();
  editor.draft.addRecording(new Uint8Array(3));
  await expect(editor.save()).rejects.toThrow('full');
  expect(editor.draft.recordings).toHaveLength(1);
  expect(await editor.save()).toMatchObject({ id: 5, moodOnly: false, navigated: true });
});
