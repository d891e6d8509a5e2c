import { afterEach, expect, test, vi } from 'vitest';
import { emptyDevice, writeDeviceFile } from '../../../test/device.ts';
import { bootState } from './start/boot.svelte.ts';
import { retryBoot, startBoot } from './startBoot.ts';

afterEach(() => vi.restoreAllMocks());

test('a device that hides its files for want of room is no new one', async () => {
  await emptyDevice();
  await writeDeviceFile('keystore.json', 'unreadable, but there');
  localStorage.setItem('tavelind-entry-draft', 'unsaved');
  vi.spyOn(FileSystemDirectoryHandle.prototype, 'getDirectoryHandle').mockRejectedValue(
    new DOMException('no folder', 'NotFoundError'),
  );
  const find = vi.spyOn(FileSystemDirectoryHandle.prototype, 'getFileHandle');
  find.mockImplementation(async (_, { create = false } = {}) => {
    throw new DOMException('no file', create ? 'QuotaExceededError' : 'NotFoundError');
  });
  startBoot();
  await vi.waitUntil(() => bootState.status === 'error');
  expect(localStorage.getItem('tavelind-entry-draft')).toBe('unsaved');

  vi.restoreAllMocks();
  await retryBoot();
  await vi.waitUntil(() => bootState.status === 'needs-device-recovery');
});
