/** How much may come into the journal from outside. Every limit is still allowed itself. */

const MIB = 2 ** 20;

export const MAX_PICK_FILES = 100;
export const MAX_PICK_BYTES = 1024 * MIB;
export const PHOTO_MAX_BYTES = 50 * MIB;
export const DOCUMENT_MAX_BYTES = 25 * MIB;
/** For audio files and video notes. */
export const RECORDING_MAX_BYTES = 20 * MIB;

type BudgetKind = 'pick-selection' | 'audio-duration' | 'image-pixels';

/** The message is for the log; screens have words of their own for each kind. */
export class MediaBudgetError extends Error {
  override readonly name = 'MediaBudgetError';

  constructor(
    readonly kind: BudgetKind,
    message: string,
  ) {
    super(message);
  }
}

export const assertPickCount = (count: number) => {
  if (count <= MAX_PICK_FILES) return;
  throw new MediaBudgetError('pick-selection', `${count} files, of ${MAX_PICK_FILES} at most`);
};

export const assertPickBudget = (sizes: readonly number[]) => {
  assertPickCount(sizes.length);
  const total = sizes.reduce((sum, size) => sum + size, 0);
  if (total <= MAX_PICK_BYTES) return;
  throw new MediaBudgetError('pick-selection', `${total} bytes, of ${MAX_PICK_BYTES} at most`);
};
