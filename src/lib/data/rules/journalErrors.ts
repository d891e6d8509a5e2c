/** Why a journal can't be opened. The texts are fixed: the start-up tells failures apart by them. */
import { errorText } from './errorText.ts';

/**
 * The text of the underlying failure goes into the message, and the failure itself stays reachable
 * as `cause`.
 */
export class Fts5UnavailableError extends Error {
  override readonly name = 'Fts5UnavailableError';

  constructor(cause: unknown) {
    const reason = errorText(cause);
    super(`FTS5 is not available in this SQLite build. The schema requires it. (${reason})`, {
      cause,
    });
  }
}

export class InterruptedRestoreError extends Error {
  override readonly name = 'InterruptedRestoreError';

  constructor() {
    super(
      'The journal is empty and a readable pre-migration copy is beside it: a restore was interrupted.',
    );
  }
}

export class JournalMissingError extends Error {
  override readonly name = 'JournalMissingError';

  constructor() {
    super('The journal that was on this device is missing or empty.');
  }
}

/**
 * Both versions are kept as fields as well as in the message, so a caller can read them without
 * parsing text.
 */
export class SchemaTooNewError extends Error {
  override readonly name = 'SchemaTooNewError';

  constructor(
    readonly foundVersion: number,
    readonly knownVersion: number,
  ) {
    super(
      `Database schema version ${foundVersion} is newer than this build knows (${knownVersion}). Refusing to open it.`,
    );
  }
}

export class JournalBelowBaselineError extends Error {
  /**
   * The type is widened to `string` because a subclass overrides the name. As a bare readonly
   * literal, it would make the subclass's different name a type error.
   */
  override readonly name: string = 'JournalBelowBaselineError';

  /**
   * The default text is built from the two parameters before it, and a subclass can pass its own
   * instead.
   */
  constructor(
    readonly foundVersion: number,
    readonly baselineVersion: number,
    message = `Database schema version ${foundVersion} is older than this build's baseline (${baselineVersion}). It comes from a development build and cannot be migrated.`,
  ) {
    super(message);
  }
}

/**
 * An `instanceof` check for `JournalBelowBaselineError` matches this one too, so code that tells
 * the two apart must test for this class first.
 */
export class JournalBetweenStepsError extends JournalBelowBaselineError {
  override readonly name = 'JournalBetweenStepsError';

  constructor(foundVersion: number, baselineVersion: number) {
    super(
      foundVersion,
      baselineVersion,
      `Database schema version ${foundVersion} lies between two steps of this build's migrations (baseline ${baselineVersion}). It comes from a development build and cannot be migrated.`,
    );
  }
}
