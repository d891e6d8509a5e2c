/** The backup can't be read whole, or names what this journal must not take over. */
export class CorruptArchiveError extends Error {
  override readonly name = 'CorruptArchiveError';
}
