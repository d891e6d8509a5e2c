/** Why a call on the journal's database has no answer: the journal was closed meanwhile. */

/** Nothing was written. */
export class ConnectionDisposedError extends Error {
  override readonly name = 'ConnectionDisposedError';

  constructor() {
    super('the database connection was disposed');
  }
}

/** The change may have been stored or not: only the journal can tell, once it is open again. */
export class OutcomeUnknownError extends Error {
  override readonly name = 'OutcomeUnknownError';

  constructor() {
    super('the database connection ended before it told whether the change was stored');
  }
}
