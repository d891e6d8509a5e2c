import { expect, onTestFinished, test, vi } from 'vitest';
import { deviceFileNames, emptyDevice, writeDeviceFile } from '../../../test/device.ts';
import { replaceFile } from '#lib/data/files/replaceFile.ts';
import { JOURNAL_FILE_NAME, poolDirectoryName } from '#lib/data/journal/journalStorage.ts';
import { resetDeviceStorage } from './eraseJournal.ts';

test('an erase loses nothing while another tab has the database open, and everything after', async () => {
  await emptyDevice();
  const root = await navigator.storage.getDirectory();
  const makeFile = async (folder: string, name: string) =>
    (await root.getDirectoryHandle(folder, { create: true })).getFileHandle(name, { create: true });
  const database = poolDirectoryName(JOURNAL_FILE_NAME);
  await writeDeviceFile('keystore.json', '{}');
  await makeFile('a-photo-folder', 'photo');
  const inUse = await (await makeFile(database, 'pages')).createWritable();

  localStorage.setItem('unsaved', 'text');
  const erase = () =>
    resetDeviceStorage({
      clearBrowserMirrors: () => localStorage.clear(),
      closeDatabase: async () => {},
      storageRoot: root,
      clearBootCache() {},
    });
  await expect(erase()).rejects.toMatchObject({ name: 'NoModificationAllowedError' });
  expect(await deviceFileNames()).toEqual([database, 'a-photo-folder', 'keystore.json'].sort());
  expect(localStorage.getItem('unsaved')).toBe('text');

  await inUse.close();
  await erase();
  expect(await deviceFileNames()).toEqual([]);
  expect(localStorage).toHaveLength(0);
});

test('what goes by itself during an erase does not stop it', async () => {
  await emptyDevice();
  const root = await navigator.storage.getDirectory();
  await writeDeviceFile('keystore.json', '{}');
  await writeDeviceFile('half-written', 'text');
  const remove = root.removeEntry.bind(root);
  root.removeEntry = async (name, options) => {
    if (name === 'half-written') await remove(name);
    await remove(name, options);
  };
  await resetDeviceStorage({
    clearBrowserMirrors() {},
    closeDatabase: async () => {},
    storageRoot: root,
    clearBootCache() {},
  });
  expect(await deviceFileNames()).toEqual([]);
});

test('what an erase deletes is counted again, or a small device has no room for the next journal', async () => {
  await emptyDevice();
  const root = await navigator.storage.getDirectory();
  await replaceFile('photos/photo', (draft) => draft.write(new Uint8Array(5e6)));
  const counting = vi.spyOn(FileSystemWritableFileStream.prototype, 'truncate');
  onTestFinished(() => counting.mockRestore());
  await resetDeviceStorage({
    clearBrowserMirrors() {},
    closeDatabase: async () => {},
    storageRoot: root,
    clearBootCache() {},
  });
  const counted = counting.mock.calls.reduce((sum, [size]) => sum + size, 0);
  expect(counted).toBeGreaterThan(5e6);
  expect(await Array.fromAsync(root.keys())).toEqual([]);
});
