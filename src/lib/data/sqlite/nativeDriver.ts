/** The journal's driver inside the phone shell: its `Sqlite` plugin owns the encrypted file. */
import { registerNativePlugin } from '#lib/native/registry.ts';
import { wrapDatabaseConnection } from './connectionWrapper.ts';
import { makeSerialTransaction } from './transactions.ts';
import { bytesToHex, type DatabaseConnection, type DriverBundle } from './driver.ts';

/**
 * A promise of never fits wherever a promise of something else is wanted, so callers name the
 * result they expect; nothing checks it at run time.
 */
type Call = (parameters: Record<string, unknown>) => Promise<never>;
type CallName =
  | 'open'
  | 'exec'
  | 'query'
  | 'run'
  | 'getUserVersion'
  | 'setUserVersion'
  | 'beginTransaction'
  | 'commitTransaction'
  | 'rollbackTransaction'
  | 'close'
  | 'preMigrationCopyIsUsable'
  | 'copyDatabaseFile'
  | 'restorePreMigrationCopy'
  | 'cleanupPreMigrationCopy'
  | 'deleteDatabase'
  | 'isPlaintextDatabase';

const sqlite = registerNativePlugin<Record<CallName, Call>>('data/sqlite/nativeDriver');

let sequences = 0;

/** Numbers a driver's calls, so that the shell can tell late ones from those of the next driver. */
export const makeCallSequence = () => {
  sequences += 1;
  const random = Array.from(crypto.getRandomValues(new Uint8Array(8)), (byte) =>
    (byte % 36).toString(36),
  ).join('');
  // The count tells apart two sessions begun in the same millisecond; the random part does so
  // after a reload, when the count starts over.
  const session = `${Date.now().toString(36)}-${sequences}-${random}`;
  let seq = 0;
  return () => ({ session, seq: seq++ });
};

const makeCaller = () => {
  const stamp = makeCallSequence();
  // The stamp is spread last, so no parameter can replace it, and it is taken as the call is made,
  // so the numbers follow the order of the calls.
  return <Result = void>(name: CallName, parameters: Record<string, unknown> = {}) =>
    sqlite[name]({ ...parameters, ...stamp() }) as Promise<Result>;
};

export const createNativeDriver = (name: string, key?: Uint8Array): DriverBundle => {
  const send = makeCaller();
  // Sent at once, so that the open has number 0. A failure becomes a value here: the promise never
  // rejects, even if nobody makes another call, and the wrapping object marks a failure whatever
  // was thrown.
  const openFailure = send('open', key ? { name, hexKey: bytesToHex(key) } : { name }).then(
    () => undefined,
    (error: unknown) => ({ error }),
  );

  /** After a failed open every call fails; what the person must hear of is the open. */
  const call = async <Result = void>(op: CallName, parameters?: Record<string, unknown>) => {
    try {
      return await send<Result>(op, parameters);
    } catch (error) {
      // Only a failed call waits for the outcome of the open. If the open went well, the call's
      // own error is thrown.
      const opening = await openFailure;
      throw opening ? opening.error : error;
    }
  };

  let closing: Promise<void> | undefined;
  const connection: DatabaseConnection = {
    exec: (sql) => call('exec', { sql }),
    async query<Row extends object>(sql: string, params: readonly unknown[] = []) {
      return (await call<{ rows: Row[] }>('query', { sql, params })).rows;
    },
    run: (sql, params = []) => call('run', { sql, params }),
    getUserVersion: async () => (await call<{ version: number }>('getUserVersion')).version,
    setUserVersion: (version) => call('setUserVersion', { version }),
    transaction: makeSerialTransaction({
      begin: () => call('beginTransaction'),
      commit: () => call('commitTransaction'),
      rollback: () => call('rollbackTransaction'),
    }),
    // Kept so that file operations can tell that the close has begun, and can wait for it.
    close: () => (closing = call('close')),
  };

  let sendLater: typeof send | undefined;
  const fileOperation = async <Result = void>(op: CallName) => {
    // Before a close, file operations go through the driver's own session. After it they wait
    // until the close has settled, even if it failed, and then share one new session that is made
    // at the first of them: a close numbered 4 is followed by 0, 1 and so on.
    if (!closing) return call<Result>(op);
    await closing.catch(() => undefined);
    return (sendLater ??= makeCaller())<Result>(op);
  };

  return {
    driver: wrapDatabaseConnection(connection),
    fileOps: {
      preMigrationCopyIsUsable: async () =>
        (await fileOperation<{ usable: boolean }>('preMigrationCopyIsUsable')).usable,
      copyDatabaseFile: () => fileOperation('copyDatabaseFile'),
      restorePreMigrationCopy: () => fileOperation('restorePreMigrationCopy'),
      cleanupPreMigrationCopy: () => fileOperation('cleanupPreMigrationCopy'),
    },
    requestPersistentStorage: async () => true,
  };
};

/**
 * This belongs to no driver, so it carries neither session nor number.
 */
export const deleteNativeJournal = (name: string): Promise<void> => sqlite.deleteDatabase({ name });

export const surveyNativeJournal = async (name: string) => {
  const answer: Record<string, unknown> | undefined = await sqlite.isPlaintextDatabase({ name });
  const { exists, plaintext } = answer ?? {};
  // A missing answer must not pass for "there is no journal", so both fields have to be real
  // booleans.
  if (typeof exists !== 'boolean' || typeof plaintext !== 'boolean') {
    throw new Error('the native journal survey did not report file presence');
  }
  return { exists, plaintext };
};
