/** Chooses how the journal opens: at the first setup, later in the settings, and after a recovery. */
import { bytesToHex } from '#lib/data/journal/journalStorage.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { isNative } from '#lib/native/platform.ts';
import { androidKeyAnswer, EMPTY_PROMPT } from '../keys/androidKey.ts';
import { addBiometricWrap, BiometricUnavailableError, unlockWithBiometric } from './biometric.ts';
import { currentBoot, dispatchBootEvent } from '../start/boot.svelte.ts';
import {
  addDeviceBoundWrap,
  DeviceBoundKeyUnavailableError,
  removeDeviceBoundKey,
  setUpDeviceBoundJournal,
} from '../keys/deviceKey.ts';
import { JournalAlreadyExistsError, setUpNewJournal } from '../keys/journalPresence.ts';
import { nativeKeystore, type KeystorePrompt } from '../keys/keystoreBridge.ts';
import { keystoreSecretSource, removeKeystore } from '../keys/keystoreFile.ts';
import { sameBytes, type DataKey } from '../keys/keyWrapping.ts';
import { sessionLock } from '../session/openJournal.ts';
import { addPassphraseWrap, checkPassphrase } from './passphrase.ts';
import { addPinWrap, checkPin, removePinBindings } from './pin.ts';
import {
  freshAuthenticationGuard,
  verifyCurrentAccess,
  type GuardedChange,
} from './reauthentication.ts';
import {
  checkRecoveryKey,
  makeRecoveryKey,
  withoutPendingRecoveryKey,
} from '../recovery/recoveryKey.ts';
import {
  credentialIdentity,
  currentRecoverySession,
  dropRecoverySession,
  recoveryUnlock,
} from '../recovery/recoverySession.svelte.ts';
import { noCheck, passes, UnlockCancelledError, type Check } from '../keys/unlockGuard.ts';
import {
  obtainKeyFromSetup,
  reportSetupStale,
  startJournalWithBiometric,
  startJournalWithPassphrase,
  startJournalWithPin,
} from './unlocking.ts';
import { beginUnlock, markUnlocked, needsUnlockNow } from '../session/unlockState.svelte.ts';
import { ACCESS_MODES, type AccessMode } from '../keys/accessMode.ts';

export type AccessSetupResult =
  | 'ok'
  | 'needs-device-lock'
  | 'device-bound-unavailable'
  | 'biometric-unavailable'
  | 'storage-full'
  | 'setup-failed';

export class FreshRecoveryCheckRequiredError extends Error {
  constructor() {
    super('a fresh recovery-key check is required for this setup attempt');
  }
}

export const setUpAccessMode = async (
  mode: AccessMode,
  secret = '',
): Promise<AccessSetupResult> => {
  try {
    if (mode === 'device-bound') return await startJournalWithDeviceKey();
    if (mode === 'unlocked') {
      return await startJournalWithDeviceKey({ authRequired: !isNative() });
    }
    if (mode === 'pin') await startJournalWithPin(secret);
    else if (mode === 'biometric') await startJournalWithBiometric();
    else await startJournalWithPassphrase(secret);
    return 'ok';
  } catch (error) {
    if (error instanceof JournalAlreadyExistsError) {
      reportSetupStale();
      return 'ok';
    }
    console.error('setting up the access mode failed', error);
    if (storageFullKind(error) === 'device') return 'storage-full';
    return error instanceof BiometricUnavailableError ? 'biometric-unavailable' : 'setup-failed';
  }
};

export const startJournalWithDeviceKey = async ({ authRequired = true } = {}) =>
  isNative() ? startWithPhoneKey(authRequired) : startWithBrowserKey();

const startWithPhoneKey = async (authRequired: boolean): Promise<AccessSetupResult> => {
  const answer = await setUpNewJournal(() =>
    androidKeyAnswer(nativeKeystore, EMPTY_PROMPT, { authRequired, create: true }),
  );
  if (answer.kind === 'key') {
    dispatchBootEvent({
      type: 'key-obtained',
      dataKey: answer.dataKey,
      accessMode: authRequired ? 'device-bound' : 'unlocked',
      unlocked: true,
    });
    return 'ok';
  }
  const needsLock =
    answer.kind === 'refused' && answer.authentication.wayForward === 'setDeviceLock';
  return needsLock ? 'needs-device-lock' : 'device-bound-unavailable';
};

const startWithBrowserKey = async (): Promise<AccessSetupResult> => {
  try {
    await obtainKeyFromSetup(setUpDeviceBoundJournal, 'device-bound');
    return 'ok';
  } catch (error) {
    if (error instanceof DeviceBoundKeyUnavailableError) return 'device-bound-unavailable';
    throw error;
  }
};

/** The open session as it was when a request began; anything newer makes the request stale. */
const snapshotSession = (check: Check) => {
  const dataKey = sessionLock.key.current;
  const { driver } = sessionLock;
  const mode = currentBoot().accessMode;
  const unlockCheck = beginUnlock();
  const current = () => {
    check();
    unlockCheck();
    const boot = currentBoot();
    const isSame =
      dataKey !== undefined &&
      sessionLock.key.current === dataKey &&
      sessionLock.driver === driver &&
      boot.status === 'ready' &&
      !needsUnlockNow(boot.accessMode);
    if (!isSame) throw new UnlockCancelledError();
  };
  return { dataKey, mode, current };
};

/** Made when the person asks for the change; called with the proof that they may. */
const guardOpenJournal = <Result>(
  prompt: KeystorePrompt,
  check: Check,
  mutate: (dataKey: DataKey, check: Check) => Promise<Result>,
): GuardedChange<Result> => {
  const snapshot = snapshotSession(check);
  const { mode } = snapshot;
  const current = () => {
    snapshot.current();
    if (recoveryUnlock.used || currentBoot().accessMode !== mode) throw new UnlockCancelledError();
  };
  current();
  const dataKey = snapshot.dataKey!;
  const expectedSource = mode && ACCESS_MODES[mode].inKeystore ? mode : null;
  const confirm = (asked: KeystorePrompt) => async () =>
    (await nativeKeystore.confirm(asked)).outcome;

  return freshAuthenticationGuard({
    current,
    async readCredential() {
      if ((await keystoreSecretSource()) !== expectedSource) throw new UnlockCancelledError();
      return credentialIdentity();
    },
    authenticate: (secret, stillCurrent) =>
      verifyCurrentAccess({
        mode: mode!,
        native: isNative(),
        dataKey,
        secret,
        check: stillCurrent,
        proofs: {
          pin: checkPin,
          passphrase: checkPassphrase,
          biometric: unlockWithBiometric,
          recovery: checkRecoveryKey,
          androidBiometric: confirm({ ...prompt, deviceCredential: false }),
          // The subtitle speaks of a fingerprint or face.
          androidScreenLock: confirm({ ...prompt, subtitle: '', deviceCredential: true }),
        },
      }),
    mutate: (stillCurrent) => mutate(dataKey, stillCurrent),
  });
};

export const changeAccessModeGuarded = (
  mode: AccessMode,
  secret: string,
  prompt: KeystorePrompt,
  check: Check = noCheck,
) => guardOpenJournal(prompt, check, (_, current) => applyAccessModeChange(mode, secret, current));

/** Its change answers with the new key, to be shown once. */
export const renewRecoveryKeyGuarded = (prompt: KeystorePrompt, check: Check = noCheck) =>
  guardOpenJournal(prompt, check, (dataKey, current) => makeRecoveryKey(dataKey, current));

/** Without a typed key, the unlock that has just happened counts as the proof. */
export const chooseAccessModeAfterRecovery = async (
  mode: AccessMode,
  secret: string,
  check: Check = noCheck,
  typedRecoveryKey = '',
) => {
  const snapshot = snapshotSession(check);
  const session = currentRecoverySession();
  const current = () => {
    snapshot.current();
    if (!recoveryUnlock.used) throw new UnlockCancelledError();
  };
  current();
  const dataKey = snapshot.dataKey!;

  const proveByTyping = async (stillCurrent: Check) => {
    const opened = await checkRecoveryKey(typedRecoveryKey, stillCurrent);
    const isSame = sameBytes(opened, dataKey);
    opened.fill(0);
    if (!isSame) throw new UnlockCancelledError();
  };
  const proveByUnlock = async () => {
    const holds = session && session === currentRecoverySession();
    if (!holds || session.dataKey.deref() !== dataKey) throw new FreshRecoveryCheckRequiredError();
    session.check();
    if ((await credentialIdentity()) !== session.identity) {
      throw new FreshRecoveryCheckRequiredError();
    }
    session.check();
  };

  const change = freshAuthenticationGuard({
    current,
    readCredential: credentialIdentity,
    authenticate: (_, stillCurrent) =>
      typedRecoveryKey ? proveByTyping(stillCurrent) : proveByUnlock(),
    mutate(stillCurrent) {
      dropRecoverySession();
      return applyAccessModeChange(mode, secret, stillCurrent);
    },
  });
  await change();
};

export const applyAccessModeChange = async (mode: AccessMode, secret: string, check: Check) => {
  check();
  await withoutPendingRecoveryKey(async () => {
    check();
    const dataKey = sessionLock.key.current;
    if (!dataKey) throw new Error('there is no open journal key to wrap');
    if (mode === 'device-bound' || mode === 'unlocked') {
      await moveToDeviceKey(mode, dataKey, check);
    } else {
      await moveToKeystore(mode, secret, dataKey, check);
    }
  });
};

/** Nobody has to show at once what they have just chosen, unless they have left meanwhile. */
const modeIsInForce = (accessMode: AccessMode, check: Check) => {
  if (passes(check)) markUnlocked();
  dispatchBootEvent({ type: 'access-mode-changed', accessMode });
  recoveryUnlock.used = false;
};

const removeBindingsQuietly = async (occasion: string) => {
  try {
    await removePinBindings();
  } catch (error) {
    console.warn(`could not remove the PIN binding key after ${occasion}`, error);
  }
};

const moveToDeviceKey = async (
  asked: 'device-bound' | 'unlocked',
  dataKey: DataKey,
  check: Check,
) => {
  // A browser has no lock of its own to ask, so there the two are one.
  const mode = isNative() ? asked : 'device-bound';
  if (isNative()) {
    check();
    await giveKeyToPhone(dataKey, asked === 'device-bound');
  } else {
    await addDeviceBoundWrap(dataKey, check);
  }
  await removeKeystore();
  modeIsInForce(mode, check);
  await removeBindingsQuietly(`moving to ${mode} mode`);
};

const REFUSALS = [
  'cancelled',
  'failed',
  'unavailable',
  'unenrolled',
  'lockedOut',
  'biometricsChanged',
];

/** The old way in goes only after the phone is seen to hold the key as asked. */
const giveKeyToPhone = async (dataKey: DataKey, authRequired: boolean) => {
  const { outcome } = await nativeKeystore.wrap({ hexKey: bytesToHex(dataKey), authRequired });
  if (outcome === 'noDeviceCredential') throw new Error('device has no lock screen credentials');
  const held = await nativeKeystore.status();
  const isHeldAsAsked = held.hasKey && (held.authRequired ?? true) === authRequired;
  if (REFUSALS.includes(outcome) || !isHeldAsAsked) {
    throw new Error(`the phone did not take the journal key (${outcome})`);
  }
};

const moveToKeystore = async (
  mode: 'pin' | 'biometric' | 'passphrase',
  secret: string,
  dataKey: DataKey,
  check: Check,
) => {
  if (mode === 'pin') await addPinWrap(dataKey, secret, check);
  else if (mode === 'biometric') await addBiometricWrap(dataKey, check);
  else await addPassphraseWrap(dataKey, secret, check);
  try {
    await (isNative() ? nativeKeystore.erase() : removeDeviceBoundKey());
  } catch (error) {
    dispatchBootEvent({ type: 'access-mode-changed', accessMode: mode });
    throw error;
  }
  modeIsInForce(mode, check);
  if (mode !== 'pin') await removeBindingsQuietly('changing access mode');
};
