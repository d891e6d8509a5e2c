/**
 * After an unlock with the recovery key the person must choose a new way in. Until then the proof
 * that they held the key is kept, so that they needn't type it again.
 */
import { recoveryFiles } from '../keys/recoveryFiles.ts';
import { readKeystoreText } from '../keys/keystoreFile.ts';
import type { DataKey } from '../keys/keyWrapping.ts';
import type { Check } from '../keys/unlockGuard.ts';

/** True from a recovery-key unlock until a new way in is in force. */
export const recoveryUnlock = $state({ used: false });

export interface RecoverySession {
  /** Doesn't keep the key in memory by itself. */
  readonly dataKey: WeakRef<DataKey>;
  readonly check: Check;
  readonly identity: string;
  /** True once a journal has been opened with the key. */
  readonly adopted: boolean;
}

let session: RecoverySession | undefined;

export const keepRecoverySession = (dataKey: DataKey, check: Check, identity: string) => {
  session = { dataKey: new WeakRef(dataKey), check, identity, adopted: false };
};

export const currentRecoverySession = () => session;

export const dropRecoverySession = () => {
  session = undefined;
};

/** Each full open calls it: the session belongs to one open of its own key. */
export const settleRecoverySession = (dataKey: DataKey) => {
  if (!session) return;
  if (session.adopted || session.dataKey.deref() !== dataKey) dropRecoverySession();
  else session = { ...session, adopted: true };
};

/** Differs whenever any stored credential has changed. */
export const credentialIdentity = async () =>
  JSON.stringify([
    await readKeystoreText(),
    await recoveryFiles.active.readText(),
    await recoveryFiles.pending.readText(),
  ]);
