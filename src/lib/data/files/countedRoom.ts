/**
 * Chromium counts how much room the app takes, and goes wrong where a worker writes the files: `removeFile`
 * tells how. What can't be emptied before it goes is made up for here.
 */
import { DRAFTS_FOLDER, isChromium, openInPage, removeFile } from './replaceFile.ts';

/** More at once, and a small device would have no room for it. */
const COUNTED_AT_ONCE = 2 ** 26;

/**
 * Has Chromium count again what it took off for files that were deleted without being emptied. The room
 * is only named, not written to. Where nothing else is left: a full device could cost that.
 */
export const countDeleted = async (size: number) => {
  if (!isChromium()) return;
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(DRAFTS_FOLDER, { create: true });
  for (let left = size; left > 0; left -= COUNTED_AT_ONCE) {
    const draft = await openInPage(folder, 'counted');
    await draft.truncate(Math.min(left, COUNTED_AT_ONCE));
    await draft.close();
    await removeFile(folder, 'counted');
  }
  await root.removeEntry(DRAFTS_FOLDER);
};

const COUNTED_FOLDER = 'counted';
const COUNTED_NAMES = Array.from({ length: 100 }, (_, index) => String(index).padEnd(250, '-'));

/**
 * A key file that is replaced is taken off the same count, and can't be emptied first: a dozen changes
 * of the lock brought a small journal below nothing. Chromium counts names, too, so those of some empty
 * files make up for about two hundred. For a device with room left: on a full one, files are out of
 * reach until the next start once a name finds no place.
 */
export const countInAdvance = async () => {
  if (!isChromium()) return;
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(COUNTED_FOLDER, { create: true });
  const isDone = await folder.getFileHandle(COUNTED_NAMES.at(-1)!).catch(() => false);
  if (isDone) return;
  for (const name of COUNTED_NAMES) await folder.getFileHandle(name, { create: true });
};
