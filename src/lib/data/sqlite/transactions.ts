/** One transaction at a time on a connection, and the work that waits for a commit. */
import { errorText } from '../rules/errorText.ts';
import type { CommitCallback, DatabaseDriver, TransactionScope } from './driver.ts';

interface TransactionCommands {
  begin(): Promise<void>;
  commit(): Promise<void>;
  rollback(): Promise<void>;
}

const runOne = async <Result>(
  { begin, commit, rollback }: TransactionCommands,
  body: () => Promise<Result>,
) => {
  await begin();
  try {
    const result = await body();
    await commit();
    return result;
  } catch (failure) {
    try {
      await rollback();
    } catch (rollbackFailure) {
      // What the caller must hear of is why the work failed.
      // eslint-disable-next-line preserve-caught-error
      throw new AggregateError([failure, rollbackFailure], errorText(failure), { cause: failure });
    }
    throw failure;
  }
};

/** Chains the transactions of a connection: the next one starts when the last has settled. */
export const makeSerialTransaction = (commands: TransactionCommands) => {
  let last: Promise<unknown> = Promise.resolve();

  return <Result>(body: () => Promise<Result>): Promise<Result> => {
    const turn = last.then(() => runOne(commands, body));
    last = turn.catch(() => undefined);
    return turn;
  };
};

export const runPostCommit = async (callback: CommitCallback) => {
  try {
    await callback();
  } catch (error) {
    console.warn('Could not finish post-commit cleanup', error);
  }
};

/** Runs `callback` once the surrounding transaction has committed, or now where there is none. */
export const runAfterCommit = async (
  target: DatabaseDriver | TransactionScope,
  callback: CommitCallback,
  onFailure?: () => void,
) => {
  const guarded = async () => {
    try {
      await callback();
    } catch (error) {
      onFailure?.();
      throw error;
    }
  };
  if ('deferUntilCommit' in target) target.deferUntilCommit(guarded);
  else await runPostCommit(guarded);
};
