/** Deletes media files that no row of the journal claims. */
import { watchForWrites } from '../sqlite/writeActivity.ts';
import { heldBackFileNames, referencedMediaFileNames } from './fileClaims.ts';
import { beginSweepRecord } from './sweepStamps.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';
import type { PhotoStore } from './photoStore.ts';

export { requestOrphanSweepRetry, shouldSweepOrphans } from './sweepStamps.ts';

/** Gives up as soon as something is written: that write's files may not have their rows yet. */
export const sweepOrphanPhotos = async (db: DatabaseDriver, store: PhotoStore) => {
  const writes = watchForWrites();
  const markDone = beginSweepRecord();
  try {
    if (writes.sawWrite()) return;
    // Listed before the rows are read: a file that another page stores meanwhile must not count as unclaimed.
    const names = await store.list();
    const claimed = new Set(await referencedMediaFileNames(db));
    for (const name of names) {
      if (writes.sawWrite()) return;
      if (!claimed.has(name) && !heldBackFileNames().includes(name)) await store.remove(name);
    }
    if (!writes.sawWrite()) markDone();
  } finally {
    writes.stop();
  }
};
