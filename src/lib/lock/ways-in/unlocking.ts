/** What the lock screens call: each way in ends with a key that the start takes over. */
import { androidKeyAnswer } from '../keys/androidKey.ts';
import { setUpBiometricJournal, unlockWithBiometric } from './biometric.ts';
import { currentBoot, dispatchBootEvent } from '../start/boot.svelte.ts';
import { errorText } from '../start/bootFailures.ts';
import { credentialChangeCheck, queueCredentialOperation } from '../keys/credentialLock.ts';
import { JournalAlreadyExistsError } from '../keys/journalPresence.ts';
import { nativeKeystore, type KeystorePrompt } from '../keys/keystoreBridge.ts';
import { setUpPassphraseJournal, unlockWithPassphrase } from './passphrase.ts';
import { setUpPinJournal, unlockWithPin } from './pin.ts';
import {
  credentialIdentity,
  keepRecoverySession,
  recoveryUnlock,
} from '../recovery/recoverySession.svelte.ts';
import { unlockWithRecoveryKey } from '../recovery/recoveryKey.ts';
import { allChecks, noCheck, type Check } from '../keys/unlockGuard.ts';
import { beginUnlock } from '../session/unlockState.svelte.ts';
import { detectPlatform } from '#lib/native/platform.ts';
import type { AccessMode } from '../keys/accessMode.ts';
import type { DataKey } from '../keys/keyWrapping.ts';

/** Somebody set up a journal meanwhile: look again and ask for its secret. */
export const reportSetupStale = () =>
  dispatchBootEvent({ type: 'setup-stale', platform: detectPlatform() });

export const obtainKeyFromSetup = async (
  create: () => Promise<DataKey>,
  accessMode: AccessMode,
) => {
  try {
    const dataKey = await create();
    dispatchBootEvent({ type: 'key-obtained', dataKey, accessMode, unlocked: true });
  } catch (error) {
    if (!(error instanceof JournalAlreadyExistsError)) throw error;
    reportSetupStale();
  }
};

export const startJournalWithPassphrase = (passphrase: string) =>
  obtainKeyFromSetup(() => setUpPassphraseJournal(passphrase), 'passphrase');
export const startJournalWithPin = (pin: string) =>
  obtainKeyFromSetup(() => setUpPinJournal(pin), 'pin');
export const startJournalWithBiometric = () =>
  obtainKeyFromSetup(setUpBiometricJournal, 'biometric');

/** Nothing may come between this and handing the key on: a lock would go unnoticed. */
const clearIfOvertaken = (dataKey: DataKey, check: Check) => {
  try {
    check();
  } catch (error) {
    dataKey.fill(0);
    throw error;
  }
};

const unlockWith = async (
  accessMode: AccessMode,
  obtain: (check: Check) => Promise<DataKey>,
  extra: Check = noCheck,
) => {
  const check = allChecks(beginUnlock(), extra);
  const dataKey = await obtain(check);
  clearIfOvertaken(dataKey, check);
  dispatchBootEvent({
    type: 'key-obtained',
    dataKey,
    accessMode,
    unlocked: true,
    secretAuthenticated: true,
  });
};

export const unlockJournalWithPassphrase = (passphrase: string) =>
  unlockWith('passphrase', () => unlockWithPassphrase(passphrase));
export const unlockJournalWithPin = (pin: string, check?: Check) =>
  unlockWith('pin', (current) => unlockWithPin(pin, current), check);
export const unlockJournalWithBiometric = () => unlockWith('biometric', unlockWithBiometric);

let biometricsChangedAtUnlock = false;

/** True once after an unlock with a fingerprint that the phone has seen enrolled anew. */
export const takeBiometricsChanged = () => {
  const changed = biometricsChangedAtUnlock;
  biometricsChangedAtUnlock = false;
  return changed;
};

export const unlockJournalWithAndroidKey = async (prompt: Omit<KeystorePrompt, 'subtitle'>) => {
  const check = beginUnlock();
  try {
    const result = await androidKeyAnswer(nativeKeystore, { subtitle: '', ...prompt });
    check();
    biometricsChangedAtUnlock = result.kind === 'key' && result.biometricsChanged === true;
    dispatchBootEvent({ type: 'android-key-answered', result });
  } catch (error) {
    check();
    dispatchBootEvent({ type: 'boot-failed', message: errorText(error) });
  }
};

/** `check` and `identity` let the person choose a new way in without typing the recovery key again. */
export const obtainKeyFromRecovery = async (typed: string) => {
  const check = allChecks(beginUnlock(), credentialChangeCheck());
  const { dataKey, identity } = await queueCredentialOperation(async () => {
    check();
    const opened = await unlockWithRecoveryKey(typed, check);
    try {
      check();
      const stored = await credentialIdentity();
      check();
      return { dataKey: opened, identity: stored };
    } catch (error) {
      opened.fill(0);
      throw error;
    }
  });
  clearIfOvertaken(dataKey, check);
  return { dataKey, check, identity };
};

export const unlockJournalWithRecoveryKey = async (typed: string) => {
  const { dataKey, check, identity } = await obtainKeyFromRecovery(typed);
  keepRecoverySession(dataKey, check, identity);
  recoveryUnlock.used = true;
  dispatchBootEvent({
    type: 'key-obtained',
    dataKey,
    accessMode: currentBoot().accessMode,
    unlocked: true,
  });
};
