/** The small key files at the root of the browser's private file area. */
import { replaceFile } from '#lib/data/files/replaceFile.ts';
import { isNotFound, withSpareRoom } from '#lib/data/journal/journalStorage.ts';
import { noCheck, type Check } from './unlockGuard.ts';

const root = () => navigator.storage.getDirectory();

const unlessMissing = async <Value>(work: Promise<Value>): Promise<Value | null> => {
  try {
    return await work;
  } catch (error) {
    if (isNotFound(error)) return null;
    throw error;
  }
};

/** An empty file counts as missing: its first text never arrived, for want of space or power. */
export const readPrivateFile = async (name: string): Promise<string | null> => {
  const handle = await unlessMissing((await root()).getFileHandle(name));
  const text = handle && (await (await handle.getFile()).text());
  return text || null;
};

export const privateFileExists = async (name: string) => (await readPrivateFile(name)) !== null;

/** The new text takes the file's place only when it is complete and the check still holds. */
export const writePrivateFile = (name: string, text: string, check: Check = noCheck) =>
  withSpareRoom(() =>
    replaceFile(name, async (draft) => {
      await draft.write(text);
      check();
    }),
  );

export const removePrivateFile = async (name: string) => {
  await unlessMissing((await root()).removeEntry(name));
};
