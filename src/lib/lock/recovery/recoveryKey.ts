/**
 * A written key that opens the journal when every other way is lost. A new one waits until the
 * person has typed it back; until then the earlier key keeps working.
 */
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import {
  claimCredentialChange,
  CredentialsBusyError,
  queueCredentialOperation,
} from '../keys/credentialLock.ts';
import { handOverKey, type DataKey } from '../keys/keyWrapping.ts';
import {
  makeRecoveryWrap,
  openRecoveryWrap,
  readRecoveryWrapOrNull,
  recoveryFiles,
  sameRecoveryWrap,
  type RecoveryWrap,
} from '../keys/recoveryFiles.ts';
import { newRecoveryKeyText, normaliseRecoveryKey } from './recoveryKeyText.ts';
import { noCheck, type Check } from '../keys/unlockGuard.ts';

export { RecoveryKeyMistypedError } from './recoveryKeyText.ts';
export { RecoveryWrapUnreadableError } from '../keys/recoveryFiles.ts';

/**
 * Thrown when a key is well formed but there is neither an active nor a pending wrap to try it on.
 */
export class RecoveryKeyAbsentError extends Error {
  override readonly name = 'RecoveryKeyAbsentError';

  constructor() {
    super('this journal has no recovery key');
  }
}

/**
 * Thrown when the pending file doesn't hold the wrap that is to be promoted, and when a typed key
 * fits nothing while no new key waits.
 */
export class RecoveryKeyNotPendingError extends Error {
  override readonly name = 'RecoveryKeyNotPendingError';

  constructor() {
    super('no new recovery key is waiting to be confirmed');
  }
}

/** Runs inside a fresh authentication, which holds the credential lock. */
export const makeRecoveryKey = async (dataKey: Uint8Array, check: Check): Promise<string> => {
  // The readable text leaves only as the return value. The wrap is made from its normalised form,
  // the same form that typed input is brought to, so dashes and letter case don't matter later.
  const shown = newRecoveryKeyText();
  const wrap = await makeRecoveryWrap(dataKey, normaliseRecoveryKey(shown));
  check();
  await recoveryFiles.pending.write(wrap, check);
  return shown;
};

/**
 * Compares with the file again, so that only the wrap the caller has opened can be promoted. The
 * active file is written before the pending one is removed: if the work stops in between, both
 * hold the same wrap and the key still opens the journal. The other order could lose the new key.
 */
export const promotePendingRecoveryKey = async (wrap: RecoveryWrap, check: Check = noCheck) => {
  if (!sameRecoveryWrap(wrap, await readRecoveryWrapOrNull(recoveryFiles.pending))) {
    throw new RecoveryKeyNotPendingError();
  }
  check();
  await recoveryFiles.active.write(wrap, check);
  await recoveryFiles.pending.remove();
};

/**
 * A failed read of the active file is forgiven only while a pending wrap is there to try instead.
 * Otherwise the caller gets the error itself.
 */
const readActiveWrap = async (pending: RecoveryWrap | null) => {
  try {
    return await recoveryFiles.active.read();
  } catch (error) {
    if (pending) return null;
    throw error;
  }
};

interface Opened {
  readonly dataKey: DataKey;
  readonly from: 'active' | 'pending';
}

/**
 * Tries the active wrap first. Only a DecryptionFailedError, meaning that the key doesn't fit,
 * leads on to the pending wrap; other errors are passed on. If neither fits, the error comes from
 * the pending one.
 */
const openEitherWrap = async (
  active: RecoveryWrap | null,
  pending: RecoveryWrap | null,
  key: string,
): Promise<Opened> => {
  if (active) {
    try {
      return { dataKey: await openRecoveryWrap(active, key), from: 'active' };
    } catch (error) {
      if (!pending || !(error instanceof DecryptionFailedError)) throw error;
    }
  }
  if (!pending) throw new RecoveryKeyAbsentError();
  return { dataKey: await openRecoveryWrap(pending, key), from: 'pending' };
};

/** With `confirm`, a waiting key that opens the journal becomes the active one. */
export const openWithRecoveryKey = async (
  typed: string,
  check: Check,
  confirm = false,
): Promise<DataKey> => {
  check();
  // Throws on a mistyped key before a file is read.
  const key = normaliseRecoveryKey(typed);
  const pending = await readRecoveryWrapOrNull(recoveryFiles.pending);
  const active = await readActiveWrap(pending);
  check();

  const { dataKey, from } = await openEitherWrap(active, pending, key);
  return handOverKey(dataKey, async () => {
    check();
    // The source is 'pending' only when openEitherWrap had a pending wrap, which the non-null
    // assertion relies on.
    if (confirm && from === 'pending') await confirmOpenedKey(pending!, check);
    check();
  });
};

/**
 * The journal is already open here, so a failed promotion is only logged and the pending file can
 * be confirmed at a later unlock. This also swallows an error thrown by the check, which is why
 * the caller runs the check once more afterwards.
 */
const confirmOpenedKey = async (pending: RecoveryWrap, check: Check) => {
  try {
    await promotePendingRecoveryKey(pending, check);
  } catch (error) {
    console.warn(
      'the pending recovery key opened the journal but could not be confirmed yet',
      error,
    );
  }
};

/** The caller holds the credential lock. */
export const unlockWithRecoveryKey = (typed: string, check: Check) =>
  openWithRecoveryKey(typed, check, true);

export const checkRecoveryKey = (typed: string, check: Check) =>
  queueCredentialOperation(() => openWithRecoveryKey(typed, check));

/**
 * Success is simply that nothing is thrown. The data key isn't needed, so its bytes are
 * overwritten at once.
 */
const verify = async (wrap: RecoveryWrap, key: string) => {
  (await openRecoveryWrap(wrap, key)).fill(0);
};

export const confirmPendingRecoveryKey = async (typed: string) => {
  const key = normaliseRecoveryKey(typed);
  await claimCredentialChange(async () => {
    const pending = await readRecoveryWrapOrNull(recoveryFiles.pending);
    if (pending) {
      await verify(pending, key);
      await promotePendingRecoveryKey(pending);
      return;
    }
    // With nothing pending, typing the active key counts as success, so confirming the same key
    // twice does no harm. A key that doesn't fit is reported as not pending.
    const active = await readRecoveryWrapOrNull(recoveryFiles.active);
    if (!active) throw new RecoveryKeyNotPendingError();
    try {
      await verify(active, key);
    } catch (error) {
      throw error instanceof DecryptionFailedError ? new RecoveryKeyNotPendingError() : error;
    }
  });
};

export const discardPendingRecoveryKey = () =>
  claimCredentialChange(() => recoveryFiles.pending.remove());

export const removeRecoveryKey = () =>
  claimCredentialChange(async () => {
    // The pending key goes first. If the second removal fails, the confirmed key is left and not
    // one that was never typed back.
    await recoveryFiles.pending.remove();
    await recoveryFiles.active.remove();
  });

/**
 * Changes the way in, and then removes a recovery key that nobody has confirmed. Until the change is
 * complete, that key may be the only way in that the person knows.
 */
export const withoutPendingRecoveryKey = async <Result>(
  change: () => Promise<Result>,
): Promise<Result> => {
  // If the change rejects, the next step is never reached and the pending key stays.
  const result = await change();
  await recoveryFiles.pending.remove().catch((error) => {
    console.warn('could not remove the unconfirmed recovery key after a change', error);
  });
  return result;
};

export const recoveryKeyFileState = async () => {
  const active = await readRecoveryWrapOrNull(recoveryFiles.active);
  const pending = await readRecoveryWrapOrNull(recoveryFiles.pending);
  // Two equal wraps are reported as one confirmed key, even if tidying fails, because
  // tidyConfirmedKey catches its own errors.
  if (!sameRecoveryWrap(active, pending)) return { active: !!active, pending: !!pending };
  await tidyConfirmedKey();
  return { active: true, pending: false };
};

/** A confirmation that was cut short leaves the same key in both files. */
const removeConfirmedPending = () =>
  claimCredentialChange(async () => {
    // Both files are read again under the claim, since they may have changed after the caller
    // compared them.
    const active = await readRecoveryWrapOrNull(recoveryFiles.active);
    const pending = await readRecoveryWrapOrNull(recoveryFiles.pending);
    if (sameRecoveryWrap(active, pending)) await recoveryFiles.pending.remove();
  });

const tidyConfirmedKey = async () => {
  try {
    await removeConfirmedPending();
  } catch (error) {
    if (error instanceof CredentialsBusyError) {
      // The empty operation only waits for its turn in the queue; then the removal is tried once
      // more. Nobody awaits this, so the file state is returned without delay.
      void queueCredentialOperation(async () => {})
        .then(removeConfirmedPending)
        .catch(() => undefined);
    } else {
      console.warn('could not tidy a confirmed recovery key', error);
    }
  }
};
