/**
 * Some changes need a fresh proof that the person may open this journal. The proof, the credential
 * as it stood when the request began, and the change belong together: if anything moved, it is off.
 */
import { androidOutcome } from '../keys/androidKey.ts';
import { BiometricUnavailableError } from './biometric.ts';
import { claimCredentialChange, credentialChangeCheck } from '../keys/credentialLock.ts';
import { sameBytes, type DataKey } from '../keys/keyWrapping.ts';
import { allChecks, noCheck, UnlockCancelledError, type Check } from '../keys/unlockGuard.ts';
import type { AccessMode } from '../keys/accessMode.ts';

interface GuardRequest<Result> {
  /** Throws when the request has become stale. */
  readonly current: Check;
  /** A value that differs whenever a credential changed. */
  readCredential(): Promise<string>;
  authenticate(secret: string, check: Check): Promise<void>;
  mutate(check: Check): Promise<Result>;
}

export type GuardedChange<Result> = (secret?: string, check?: Check) => Promise<Result>;

/** The change runs once at most, even if it fails. */
export const freshAuthenticationGuard = <Result>({
  current,
  readCredential,
  authenticate,
  mutate,
}: GuardRequest<Result>): GuardedChange<Result> => {
  const credentialUnchanged = credentialChangeCheck();
  const firstRead = readCredential();
  firstRead.catch(() => undefined);
  let used = false;
  let running = false;

  return async (secret = '', extra = noCheck) => {
    const check = allChecks(current, credentialUnchanged, extra);
    const requireSameCredential = async (credential: string) => {
      check();
      if ((await readCredential()) !== credential) throw new UnlockCancelledError();
      check();
    };

    check();
    if (used || running) throw new UnlockCancelledError();
    running = true;
    try {
      const credential = await firstRead;
      await requireSameCredential(credential);
      await authenticate(secret, check);
      check();
      return await claimCredentialChange(async () => {
        await requireSameCredential(credential);
        used = true;
        return mutate(check);
      });
    } finally {
      running = false;
    }
  };
};

interface AccessProofs {
  pin(secret: string, check: Check): Promise<DataKey>;
  passphrase(secret: string): Promise<DataKey>;
  biometric(): Promise<DataKey>;
  recovery(secret: string, check: Check): Promise<DataKey>;
  /** Both answer with the outcome of the phone's prompt. */
  androidBiometric(): Promise<string>;
  androidScreenLock(): Promise<string>;
}

interface AccessToVerify {
  readonly mode: AccessMode;
  readonly native: boolean;
  readonly dataKey: DataKey;
  readonly secret: string;
  readonly check: Check;
  readonly proofs: AccessProofs;
}

export const verifyCurrentAccess = async (access: AccessToVerify) => {
  const { mode, native, secret, check } = access;
  check();
  if (mode === 'device-bound' && !native) return;
  const asksPhone = mode === 'device-bound' || (mode === 'unlocked' && secret === '');
  if (native && asksPhone) return verifyWithPhone(access);

  const derived = await deriveKey(access);
  try {
    check();
    if (!sameBytes(derived, access.dataKey)) throw new UnlockCancelledError();
  } finally {
    derived.fill(0);
  }
};

const verifyWithPhone = async ({ mode, check, proofs }: AccessToVerify) => {
  let outcome = await proofs.androidBiometric();
  check();
  if (androidOutcome(outcome).wayForward === 'deviceCredential') {
    outcome = await proofs.androidScreenLock();
    check();
  }
  // Neither the journal nor the phone has a lock: there is nothing to prove.
  if (mode === 'unlocked' && outcome === 'noDeviceCredential') return;
  if (outcome === 'cancelled') throw new UnlockCancelledError();
  if (outcome !== 'authenticated') {
    throw new BiometricUnavailableError('fresh biometric authentication was not successful');
  }
};

const deriveKey = ({ mode, native, secret, check, proofs }: AccessToVerify) => {
  if (mode === 'pin') return proofs.pin(secret, check);
  if (mode === 'passphrase') return proofs.passphrase(secret);
  if (mode === 'biometric') return proofs.biometric();
  if (mode === 'unlocked' && native) return proofs.recovery(secret, check);
  throw new BiometricUnavailableError('this access mode has no approved authentication method');
};
