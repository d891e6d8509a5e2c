/** The device that a browser test runs on: emptied, and a phone where the test asks for one. */
import { vi } from 'vitest';
import { DRAFTS_FOLDER } from '../src/lib/data/files/replaceFile.ts';
import { startPhoneShell } from '../src/phone-shell/index.ts';
import { openShellMemory } from '../src/phone-shell/memory.ts';

const deleteDatabase = (name: string) =>
  new Promise<void>((resolve, reject) => {
    const request = indexedDB.deleteDatabase(name);
    request.onsuccess = () => resolve();
    request.onerror = () => reject(request.error);
  });

export const emptyDevice = async () => {
  const root = await navigator.storage.getDirectory();
  for await (const name of root.keys()) await root.removeEntry(name, { recursive: true });
  await deleteDatabase('tavelind-device-key');
  localStorage.clear();
};

/**
 * A new phone each time, or one that was there before, on which the app starts again. Through its
 * memory and plugins a test changes what it answers.
 */
export const enterPhone = (phone: string = crypto.randomUUID()) => {
  const memory = openShellMemory(phone);
  const plugins = startPhoneShell(memory);
  vi.stubGlobal('phoneShell', { plugins });
  return { memory, plugins };
};

export const writeDeviceFile = async (name: string, text: string) => {
  const root = await navigator.storage.getDirectory();
  const stream = await (await root.getFileHandle(name, { create: true })).createWritable();
  await stream.write(text);
  await stream.close();
};

/** Leaves the folder in which workers write: the app empties that folder at its next start. */
export const deviceFileNames = async () => {
  const names: string[] = [];
  const root = await navigator.storage.getDirectory();
  for await (const name of root.keys()) if (name !== DRAFTS_FOLDER) names.push(name);
  return names.sort();
};
