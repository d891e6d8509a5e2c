/**
 * One credential operation at a time, in all tabs: two setups can't both write a key, and nothing
 * changes a credential while another checks it. The lock is not re-entrant.
 */
import { isNative } from '#lib/native/platform.ts';
import { UnlockCancelledError, type Check } from './unlockGuard.ts';

const LOCK_NAME = 'tavelind-journal-initialization';

type Operation<Result> = () => Promise<Result>;

export class CredentialsBusyError extends Error {
  override readonly name = 'CredentialsBusyError';

  constructor(cause?: unknown) {
    super('another journal credential operation is still running', { cause });
  }
}

/** The phone shell has one page only: a chain does what named locks do for tabs. */
let tail: Promise<unknown> = Promise.resolve();
let admitted = 0;

const runInChain = <Result>(operation: Operation<Result>, wait: boolean): Promise<Result> => {
  if (!wait && admitted > 0) return Promise.reject(new CredentialsBusyError());
  admitted += 1;
  const run = tail.then(operation).finally(() => (admitted -= 1));
  tail = run.catch(() => undefined);
  return run;
};

const runUnderNamedLock = <Result>(operation: Operation<Result>, wait: boolean) =>
  navigator.locks.request(LOCK_NAME, { ifAvailable: !wait }, (lock) => {
    if (!lock) throw new CredentialsBusyError();
    return operation();
  }) as Promise<Result>;

export const withCredentialLock = <Result>(operation: Operation<Result>, wait: boolean) =>
  isNative() ? runInChain(operation, wait) : runUnderNamedLock(operation, wait);

export const queueCredentialOperation = <Result>(operation: Operation<Result>) =>
  withCredentialLock(operation, true);

/** Runs at once or not at all, and makes every check that began before it fail afterwards. */
export const claimCredentialChange = <Result>(operation: Operation<Result>) =>
  withCredentialLock(() => operation().finally(markCredentialChange), false);

let changes = 0;

export const markCredentialChange = () => {
  changes += 1;
};

export const credentialChangeCheck = (): Check => {
  const begun = changes;
  return () => {
    if (changes !== begun) throw new UnlockCancelledError();
  };
};
