/** Why a file can't be taken in as a backup. Screens tell the person by class and kind. */

/** The backup can't be read whole, or names what this journal must not take over. */
export class CorruptArchiveError extends Error {
  override readonly name = 'CorruptArchiveError';
}

const UNSUPPORTED = {
  'not-an-archive': 'this file is not a tavelind archive',
  'newer-version': 'this archive was made by a newer version of the app',
};

/** Nothing is damaged, but this build can't read it. */
export class UnsupportedArchiveError extends Error {
  override readonly name = 'UnsupportedArchiveError';

  constructor(readonly kind: keyof typeof UNSUPPORTED) {
    super(UNSUPPORTED[kind]);
  }
}

/** The message tells this failure apart where only messages arrive, as from a worker. */
export const ARCHIVE_TOO_LARGE = 'archive-too-large';

/** The journal has outgrown the format: such a backup could be written, but never read again. */
export class ArchiveTooLargeError extends Error {
  override readonly name = 'ArchiveTooLargeError';

  constructor() {
    super(ARCHIVE_TOO_LARGE);
  }
}
