/*
 * Runs `replaceFile`, `removeFile` and `sweepDrafts` against the browser's private file area,
 * which is emptied before each test. The helpers read files back through plain file handles, so
 * they see what has really taken its place and not what a draft holds. Browser methods are spied
 * on or taken away to choose a writer or to look in at the moment of a removal, and have to be put
 * back, since the tests share one page.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { emptyDevice } from '../../../../test/device.ts';
import {
  DRAFTS_FOLDER,
  removeFile,
  replaceFile,
  sweepDrafts,
  type FileDraft,
} from './replaceFile.ts';

/** Pages of some browsers write files themselves; this one leaves it to a worker. */
const letPageWrite = () => {
  // `isChromium` looks for this property, so without it a browser that has `createWritable` lets
  // the page write. The descriptor is kept to put the property back exactly as it was.
  const buckets = Object.getOwnPropertyDescriptor(Navigator.prototype, 'storageBuckets')!;
  Reflect.deleteProperty(Navigator.prototype, 'storageBuckets');
  onTestFinished(() => void Object.defineProperty(Navigator.prototype, 'storageBuckets', buckets));
};

const root = () => navigator.storage.getDirectory();
const text = async (folder: FileSystemDirectoryHandle, name: string) =>
  (await (await folder.getFileHandle(name)).getFile()).text();
const write = (contents: string) => replaceFile('key.json', (draft) => draft.write(contents));
/**
 * Makes the folder if it is missing, so that no folder and an empty one both give an empty list.
 */
const leftovers = async () => {
  const names: string[] = [];
  const folder = await (await root()).getDirectoryHandle(DRAFTS_FOLDER, { create: true });
  for await (const name of folder.keys()) names.push(name);
  return names;
};

beforeEach(emptyDevice);

test.each(['page', 'worker'])(
  'a file that the %s writes is whole at every step',
  async (writer) => {
    // The spy only counts; the real method still runs.
    const byPage = vi.spyOn(FileSystemFileHandle.prototype, 'createWritable');
    if (writer === 'page') letPageWrite();
    await replaceFile('photos/a', (draft) => draft.write('the old one, which is longer'));
    const folder = await (await root()).getDirectoryHandle('photos');

    // What stands there is what a start would find, had the page ended in that moment.
    const seen: string[] = [];
    const look = async () => seen.push(await text(folder, 'a'));
    await replaceFile('photos/a', async (draft) => {
      await look();
      await draft.write('the new');
      await look();
      // Seven characters and these 14 make 21; the cut to 11 leaves 'the new one'. So both kinds
      // of data are tried, and a file that shrinks.
      await draft.write(new TextEncoder().encode(' one, too long'));
      await draft.truncate('the new one'.length);
      await look();
    });
    expect(new Set(seen)).toEqual(new Set(['the old one, which is longer']));
    expect(await text(folder, 'a')).toBe('the new one');

    const failing = replaceFile('photos/a', async (draft: FileDraft) => {
      await draft.write('never');
      throw new Error('locked meanwhile');
    });
    await expect(failing).rejects.toThrow('locked meanwhile');
    expect(await text(folder, 'a')).toBe('the new one');
    expect(await leftovers()).toEqual([]);
    // Three calls of `replaceFile`, the failing one included, open one stream each if the page
    // writes.
    expect(byPage).toHaveBeenCalledTimes(writer === 'page' ? 3 : 0);
    byPage.mockRestore();
  },
);

test('what a write left that was cut short goes, and what is being written stays', async () => {
  await sweepDrafts();
  await write('old');
  const folder = await (await root()).getDirectoryHandle(DRAFTS_FOLDER);
  await folder.getFileHandle('from before', { create: true });

  await replaceFile('key.json', async (draft) => {
    await draft.write('new');
    // The writer still shares `DRAFTS_LOCK`, so this sweep can't have it alone and returns at
    // once. That is why 'from before' is still there afterwards.
    await sweepDrafts();
  });
  expect(await text(await root(), 'key.json')).toBe('new');
  expect(await leftovers()).toEqual(['from before']);

  await sweepDrafts();
  expect(await leftovers()).toEqual([]);
});

test('a file is emptied before it goes, as Chromium takes its size off what it never counted', async () => {
  await write('four');
  const sizes: number[] = [];
  // Taken before the spy is set: read later, it would be the spy itself, which would then call
  // itself without end.
  const { removeEntry } = FileSystemDirectoryHandle.prototype;
  vi.spyOn(FileSystemDirectoryHandle.prototype, 'removeEntry').mockImplementation(async function (
    this: FileSystemDirectoryHandle,
    name,
  ) {
    sizes.push((await (await this.getFileHandle(name)).getFile()).size);
    await removeEntry.call(this, name);
  });
  onTestFinished(() => void vi.restoreAllMocks());
  await removeFile('key.json');
  expect(sizes).toEqual([0]);
});
