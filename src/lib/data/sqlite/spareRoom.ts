/**
 * Some room that the journal holds on this device, to give it up once the device is full. Without any,
 * a browser opens no store of keys, and a journal with a PIN stays shut. Deleting takes room, too.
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

/** Takes it only where as much again is left: never the last that a device has. */
export const keepSpareRoom = async () => {
  const { root, file } = await look();
  const age = file ? Date.now() - file.lastModified : Infinity;
  const isRecent = age >= 0 && age < RETRY_AFTER_MS;
  if (file?.size) return countInAdvance();
  if (isRecent) return;
  // If there is none, the empty file tells since when.
  await root.getFileHandle(FILE, { create: true });
  await replaceFile(root, FILE, async (draft) => {
    const megabyte = new Uint8Array(MEGABYTE);
    for (let count = 0; count < 2 * MEGABYTES; count += 1) await draft.write(megabyte);
    await draft.truncate(MEGABYTES * MEGABYTE);
  });
  await countInAdvance();
};

let givingUp: Promise<boolean> | undefined;

/** Answers whether there was any, also to all who ask at the same time. */
export const giveUpSpareRoom = (): Promise<boolean> =>
  (givingUp ??= giveUp().finally(() => (givingUp = undefined)));

/** An empty file stays, and tells since when. */
const giveUp = async () => {
  try {
    const { root, file } = await look();
    if (!file?.size) return false;
    await removeFile(root, FILE);
    await root.getFileHandle(FILE, { create: true });
    return true;
  } catch {
    return false;
  }
};

/** For what nobody would try again: once the room is given up, perhaps for something else, there may be some. */
export const withSpareRoom = async <Result>(work: () => Promise<Result>): Promise<Result> => {
  try {
    return await work();
  } catch (error) {
    if (storageFullKind(error) !== 'device') throw error;
    await giveUpSpareRoom();
    return work();
  }
};
