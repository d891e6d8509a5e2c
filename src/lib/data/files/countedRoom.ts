/**
 * Makes up for files that Chromium takes off the room it counts for the app, but never added: those that
 * a worker wrote, and that couldn't be emptied before they went (`removeFile` tells more). What a page
 * writes does count, and a size that is only named takes no room.
 */
import { DRAFTS_FOLDER, isChromium, openInPage, removeFile } from './replaceFile.ts';

/** More at once, and a small device would have no room for it. */
const COUNTED_AT_ONCE = 2 ** 26;

const nameSize = async (path: string, size: number) => {
  const draft = await openInPage(path);
  await draft.truncate(size);
  await draft.close();
};

/** After an erase, which leaves nothing else: on a full device, a page's stream could cost that. */
export const countDeleted = async (size: number) => {
  if (!isChromium()) return;
  const file = `${DRAFTS_FOLDER}/counted`;
  for (let left = size; left > 0; left -= COUNTED_AT_ONCE) {
    await nameSize(file, Math.min(left, COUNTED_AT_ONCE));
    await removeFile(file);
  }
  const root = await navigator.storage.getDirectory();
  await root.removeEntry(DRAFTS_FOLDER);
};

/**
 * For the key files that changes of the lock will replace: after a dozen, a small journal seemed to use
 * 4 GB (seen in Chromium 150). Only for a device that has just shown that it has room left.
 */
export const countInAdvance = async () => {
  if (isChromium()) await nameSize('counted-in-advance', 2 ** 20);
};
