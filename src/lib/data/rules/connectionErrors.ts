/** Why a call on the journal's database has no answer: the journal was closed meanwhile. */

/** What it was to write isn't there. */
export class ConnectionDisposedError extends Error {
  override readonly name = 'ConnectionDisposedError';

  constructor() {
    super('the database connection was disposed');
  }
}

/** What it was to write may be there or not: only the journal itself can tell, once it is open again. */
export class OutcomeUnknownError extends Error {
  override readonly name = 'OutcomeUnknownError';

  constructor() {
    super('the database connection ended before it told whether the change was stored');
  }
}
