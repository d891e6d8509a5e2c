import { expect, test, vi } from 'vitest';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import {
  announceTablesWritten,
  onTablesWritten,
  tableGroupVersion,
} from '../live/announcements.svelte.ts';
import { beginSweepRecord, shouldSweepOrphans } from '../photos/sweepStamps.ts';
import { NOTHING_WRITTEN } from '../tables/areaTable.ts';
import { classifyAreas } from './classifiedJournal.ts';
import {
  attachJournal,
  batchWrites,
  journal,
  journalIsClosing,
  journalIsOpen,
  journalSessionEnded,
} from '../journal.ts';
import { SessionGate } from './sessionGate.ts';
import {
  beginJournalWrite,
  isWritePending,
  waitForWritesIdle,
  whenWritesSettle,
} from '../sqlite/writeActivity.ts';
import type { JournalRegistry } from './journalRegistry.ts';

test('work waits for a session; after one has ended, reads still wait and commands fail', async () => {
  const gate = new SessionGate<string>();
  const early = gate.run((value) => value);
  gate.open('first');
  expect(await early).toBe('first');

  gate.end();
  const read = gate.run((value) => value);
  await expect(gate.run(() => {}, { command: true })).rejects.toMatchObject({
    name: 'SessionClosedError',
  });
  gate.open('second');
  expect(await read).toBe('second');
});

test('closing waits for what runs', async () => {
  const gate = new SessionGate<string>();
  gate.open('journal');
  let finish = () => {};
  void gate.run(() => new Promise<void>((resolve) => (finish = resolve)));
  const closed = vi.fn();
  const closing = gate.close().then(closed);
  await Promise.resolve();
  expect(closed).not.toHaveBeenCalled();
  finish();
  await closing;
});

test('a lock stops changes, and lets reads wait for the next journal', async () => {
  const open = (name: string) => {
    const tags = { getTagGroups: async () => name, addTag: async () => name };
    const commands = { discardEverything: async () => {} };
    attachJournal({ areas: { tags }, commands } as unknown as JournalRegistry);
    journalIsOpen();
  };
  const early = journal.tags.addTag('', '');
  open('first');
  expect(await early).toBe('first');

  journalSessionEnded();
  const late = { name: 'SessionClosedError' };
  await expect(journal.tags.addTag('', '')).rejects.toMatchObject(late);
  await expect(journal.discardEverything()).rejects.toMatchObject(late);
  const read = journal.tags.getTagGroups();
  await journalIsClosing();
  expect(journalIsOpen).toThrow('reported open before it was attached');
  open('second');
  expect(await read).toBe('second');
});

test('a write announces its groups while it still counts as pending, and only if it wrote', async () => {
  let pendingAtAnnouncement = false;
  onTablesWritten(() => (pendingAtAnnouncement = isWritePending()));
  const { tags, doses } = classifyAreas(
    {
      tags: {
        addTag: async (label: string) => (label ? label : NOTHING_WRITTEN),
        getTagGroups: async () => [],
      },
      doses: { autoLogDueDoses: async (count: number) => count },
    },
    announceTablesWritten,
  );
  const before = tableGroupVersion('tag');
  expect(await tags.addTag('')).toBeUndefined();
  expect(tableGroupVersion('tag')).toBe(before);
  await tags.addTag('x');
  expect([tableGroupVersion('tag'), pendingAtAnnouncement]).toEqual([before + 1, true]);

  const doseVersion = tableGroupVersion('dose');
  expect([await doses.autoLogDueDoses(0), tableGroupVersion('dose')]).toEqual([0, doseVersion]);
  expect([await doses.autoLogDueDoses(3), tableGroupVersion('dose')]).toEqual([3, doseVersion + 1]);
});

test('nothing waits for unsaved text, which is kept again with each pause in the typing', async () => {
  const look = async () => isWritePending();
  const { entries, unsavedForms } = classifyAreas(
    { entries: { keepDraft: look, setEntryStarred: look }, unsavedForms: { keep: look } },
    () => {},
  );
  const kept = [await entries.keepDraft(), await unsavedForms.keep()];
  expect([...kept, await entries.setEntryStarred()]).toEqual([false, false, true]);
});

test('on a full device unsaved text is kept with the room that the journal gives up', async () => {
  let size = 8;
  const root = {
    getFileHandle: async () => ({ getFile: async () => ({ size }) }),
    removeEntry: async () => void (size = 0),
  };
  vi.stubGlobal('navigator', { storage: { getDirectory: async () => root } });
  vi.stubGlobal('FileSystemFileHandle', { prototype: { createWritable: true } });
  const keep = async () => {
    if (size > 0) throw new Error('database or disk is full');
    return 'kept';
  };
  const { unsavedForms } = classifyAreas({ unsavedForms: { keep } }, () => {});
  const kept = [unsavedForms.keep(), unsavedForms.keep()];
  expect(await Promise.all(kept)).toEqual(['kept', 'kept']);
  vi.unstubAllGlobals();
});

test('a new entry is news to whoever shows entries; what it carries, to others, too', async () => {
  const heard: string[][] = [];
  const save = async (_: object) => 1;
  const { entries } = classifyAreas({ entries: { upsertEntry: save } }, (groups) =>
    heard.push([...groups]),
  );
  const alone = { uuid: 'a', epochDay: 1, mood: 4, note: 'x', tags: ['calm'], attachPhotos: [] };
  await entries.upsertEntry(alone);
  await entries.upsertEntry({ ...alone, doseLog: { dose: 2 } });
  await entries.upsertEntry({ ...alone, attachPhotos: [{}] });
  await entries.upsertEntry({ id: 7, mood: 4 });
  expect(heard.map((groups) => groups.includes('dose') && groups.includes('photo'))).toEqual([
    false,
    true,
    true,
    true,
  ]);
  expect(heard[0]).toEqual(['entry']);
});

test('what a full device has left without a row goes at the next start', async () => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  beginSweepRecord()();
  const refuse = async (name: string) => {
    throw new DOMException('no', name);
  };
  const { entries } = classifyAreas({ entries: { upsertEntry: refuse } }, () => {});
  for (const [name, isDue] of Object.entries({ DataError: false, QuotaExceededError: true })) {
    await expect(entries.upsertEntry(name)).rejects.toThrow('no');
    expect(shouldSweepOrphans()).toBe(isDue);
  }
  vi.unstubAllGlobals();
});

test('a method that the contract does not know stops the journal before any screen runs', () => {
  expect(() => classifyAreas({ tags: { steal: async () => {} } }, () => {})).toThrow(
    'journal.tags.steal is neither a declared read nor a declared write',
  );
});

test('a batch announces once, also what was written before a failure', async () => {
  const heard = vi.fn();
  onTablesWritten(heard);
  const work = batchWrites(async () => {
    announceTablesWritten(['tag', 'entry']);
    announceTablesWritten(['tag']);
    await expect(batchWrites(async () => {})).rejects.toThrow('does not nest');
    throw new Error('stop');
  });
  await expect(work).rejects.toThrow('stop');
  expect(heard.mock.calls).toEqual([[['tag', 'entry']]]);
});

test('an action that must not follow a failed write does not', async () => {
  const action = vi.fn();
  const settle = whenWritesSettle();
  const end = beginJournalWrite();
  const answer = settle(action);
  end(false);
  expect([await answer, action.mock.calls.length]).toEqual([false, 0]);
  await waitForWritesIdle();
  expect(await whenWritesSettle()(action)).toBe(true);
});

test('a listener that fails makes no write look failed', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard = vi.fn();
  onTablesWritten(() => {
    throw new Error('listener');
  });
  onTablesWritten(heard);
  const { tags } = classifyAreas({ tags: { addTag: async () => 'id' } }, announceTablesWritten);
  expect([await tags.addTag(), heard.mock.calls]).toEqual(['id', [[['tag']]]]);
  expect(error).toHaveBeenCalledOnce();
  error.mockRestore();
});
