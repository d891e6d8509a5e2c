/*
 * Tests the device-bound journal against the browser's own IndexedDB, crypto and private files,
 * starting each test from an empty device. The journal needs two halves, a key in the database and
 * a sealed file, and the tests take away or damage one at a time to see which message results. The
 * last test makes the opening of the database fail, to follow how spare room is given up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepSpareRoom } from '#lib/data/journal/journalStorage.ts';
import { deviceFileNames, emptyDevice, writeDeviceFile } from '../../../../test/device.ts';
import {
  deleteDeviceKeyDatabase,
  deviceBoundKeystoreExists,
  removeDeviceBoundKey,
  setUpDeviceBoundJournal,
  unlockDeviceBound,
} from './deviceKey.ts';
import { deviceKeyRecord } from './deviceKeyDatabase.ts';
import { JournalAlreadyExistsError } from './journalPresence.ts';

beforeEach(emptyDevice);
afterEach(() => vi.unstubAllGlobals());

/**
 * All these failures share one error class, so the message is what tells them apart.
 */
const isUnavailable = (message: string) =>
  expect(unlockDeviceBound()).rejects.toMatchObject({
    name: 'DeviceBoundKeyUnavailableError',
    message,
  });

test('the browser opens its own journal, with a key that nobody can read out', async () => {
  const dataKey = await setUpDeviceBoundJournal();
  expect(await unlockDeviceBound()).toEqual(dataKey);
  await expect(setUpDeviceBoundJournal()).rejects.toBeInstanceOf(JournalAlreadyExistsError);
  const key = await deviceKeyRecord('journal-device-key').load();
  // The key was generated as not extractable, so the browser itself refuses the export.
  await expect(crypto.subtle.exportKey('raw', key!)).rejects.toThrow();

  await removeDeviceBoundKey();
  expect(await deviceBoundKeystoreExists()).toBe(false);
  expect(await deviceFileNames()).toEqual([]);
  await isUnavailable('there is no device-bound journal metadata to unlock');
  // Removing once more with nothing left must succeed, so an erase can be repeated.
  await removeDeviceBoundKey();
});

test('what is lost or damaged is told apart, and never taken for an empty device', async () => {
  await setUpDeviceBoundJournal();
  // Takes the key away and leaves the file, so unlocking finds a wrap it has no key for.
  await deleteDeviceKeyDatabase();
  await isUnavailable('the browser no longer has the local key this journal was tied to');
  // A key of the same kind but with other bits: AES-GCM checks its tag, so decrypting fails
  // instead of returning wrong bytes.
  const other = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  await deviceKeyRecord('journal-device-key').save(other);
  await isUnavailable('the browser refused to use its stored device-bound key');
  // Valid JSON of another kind can't be read as a wrap, yet it still counts as present, so no
  // setup can take the device for empty.
  await writeDeviceFile('device-key.json', '{"version":1,"kind":"passphrase"}');
  await isUnavailable('the stored device-bound journal metadata is unreadable');
  expect(await deviceBoundKeystoreExists()).toBe(true);
});

test('a browser that keeps no keys makes no journal', async () => {
  vi.stubGlobal('indexedDB', undefined);
  await expect(setUpDeviceBoundJournal()).rejects.toMatchObject({
    message: 'this browser cannot keep a device-bound journal key',
  });
  // The device key has to be stored before the wrap is written, so a failure there leaves no file
  // behind.
  expect(await deviceFileNames()).toEqual([]);
});

test('on a full device the keys open with the room that the journal gives up, once', async () => {
  const record = deviceKeyRecord<string>('key');
  await record.save('kept');
  await keepSpareRoom();
  const spareRoom = async () => {
    const root = await navigator.storage.getDirectory();
    return (await (await root.getFileHandle('spare-room')).getFile()).size;
  };
  expect(await spareRoom()).toBe(8 * 2 ** 20);

  const refused = { error: new DOMException('full disk', 'QuotaExceededError') };
  const refuseOnce = () =>
    vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
      // The empty handler is replaced by the code that opens the database. The microtask runs
      // after that assignment; calling the handler at once would reach the empty one, and the
      // promise would never settle.
      const request = { ...refused, onerror: () => {} };
      queueMicrotask(() => request.onerror());
      return request as unknown as IDBOpenDBRequest;
    });
  // One refusal uses up the spare room, and the next attempt gets through to the real database.
  refuseOnce();
  expect(await record.load()).toBe('kept');
  expect(await spareRoom()).toBe(0);
  // Two refusals are queued so that a repeated attempt would fail as well. The caller then gets
  // the browser's own error object.
  refuseOnce();
  refuseOnce();
  await expect(record.load()).rejects.toBe(refused.error);
  // Nor does the journal take at once what little may be free again.
  await keepSpareRoom();
  expect(await spareRoom()).toBe(0);
});
