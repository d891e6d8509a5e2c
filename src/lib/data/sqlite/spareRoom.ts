/**
 * A file that only takes up room, to be given up once the device is full. A full device can't even delete,
 * and the browser opens no store of keys there, so that a journal with a PIN stays shut (December 2026).
 */
import { countInAdvance } from '../files/countedRoom.ts';
import { removeFile, replaceFile } from '../files/replaceFile.ts';
import { storageFullKind } from '../rules/storageFull.ts';

const FILE = 'spare-room';
const MEGABYTE = 2 ** 20;
const MEGABYTES = 8;
/** A device that had no room for it isn't asked again at every start. */
const RETRY_AFTER_MS = 7 * 24 * 60 * 60 * 1000;

const look = async () => {
  const root = await navigator.storage.getDirectory();
  const found = await root.getFileHandle(FILE).catch(() => undefined);
  return { root, file: await found?.getFile() };
};

/** Takes the room only where as much again is left: never the last that a device has. */
export const keepSpareRoom = async () => {
  const { root, file } = await look();
  const age = file ? Date.now() - file.lastModified : Infinity;
  const isRecent = age >= 0 && age < RETRY_AFTER_MS;
  if (file?.size || isRecent) return;
  // Where there is no room, this file stays empty, and its date tells when the device was last asked.
  await root.getFileHandle(FILE, { create: true });
  await replaceFile(FILE, async (draft) => {
    const megabyte = new Uint8Array(MEGABYTE);
    for (let count = 0; count < 2 * MEGABYTES; count += 1) await draft.write(megabyte);
    await draft.truncate(MEGABYTES * MEGABYTE);
  });
  await countInAdvance();
};

let givingUp: Promise<boolean> | undefined;

/** Answers whether there was any room to give up, also to several callers at once. */
export const giveUpSpareRoom = (): Promise<boolean> =>
  (givingUp ??= giveUp().finally(() => (givingUp = undefined)));

/** Leaves an empty file, whose date tells since when there is no spare room. */
const giveUp = async () => {
  try {
    const { root, file } = await look();
    if (!file?.size) return false;
    await removeFile(FILE);
    await root.getFileHandle(FILE, { create: true });
    return true;
  } catch {
    return false;
  }
};

/** Where the device is full, gives up the spare room, and does the work once more. */
export const withSpareRoom = async <Result>(work: () => Promise<Result>): Promise<Result> => {
  try {
    return await work();
  } catch (error) {
    if (storageFullKind(error) !== 'device') throw error;
    await giveUpSpareRoom();
    return work();
  }
};
