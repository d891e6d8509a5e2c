/** Long lists are drawn a batch at a time. Screens keep only how many batches they show. */

const PAGE_BATCH_SIZE = 30;

export const shownInBatches = (batches: number, total: number) =>
  Math.min(Math.max(1, Math.floor(batches)) * PAGE_BATCH_SIZE, Math.max(0, total));

export const hiddenAfterBatches = (batches: number, total: number) =>
  Math.max(0, total) - shownInBatches(batches, total);

/** How many more the next batch will show. */
export const nextBatchCount = (batches: number, total: number) =>
  Math.min(PAGE_BATCH_SIZE, hiddenAfterBatches(batches, total));

export const batchesToReach = (index: number) =>
  Math.floor(Math.max(0, index) / PAGE_BATCH_SIZE) + 1;
