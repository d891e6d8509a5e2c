import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { emptyDevice } from '../../../../test/device.ts';
import { countInAdvance } from './countedRoom.ts';

beforeEach(emptyDevice);

test('names outweigh the replaced keys that Chromium takes off its count, and are made once', async () => {
  await countInAdvance();
  const root = await navigator.storage.getDirectory();
  const names = await Array.fromAsync((await root.getDirectoryHandle('counted')).keys());
  expect(names.join('').length * 2).toBeGreaterThan(100 * 300);

  const making = vi.spyOn(FileSystemDirectoryHandle.prototype, 'getFileHandle');
  onTestFinished(() => making.mockRestore());
  await countInAdvance();
  expect(making).toHaveBeenCalledOnce();
});
