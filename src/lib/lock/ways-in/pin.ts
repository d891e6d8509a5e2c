/** The PIN as a way into the journal. */
import { isNative } from '#lib/native/platform.ts';
import { claimCredentialChange, queueCredentialOperation } from '../keys/credentialLock.ts';
import { setUpNewJournal } from '../keys/journalPresence.ts';
import { readKeystore, writeKeystore } from '../keys/keystoreFile.ts';
import { KeystoreUnreadableError } from '../keys/keystoreFormat.ts';
import {
  addKeystoreWrap,
  createKeystore,
  handOverKey,
  openKeystoreKey,
  rewrapKeystore,
  type DataKey,
  type KeystoreMetadata,
  type PinBindingKind,
} from '../keys/keyWrapping.ts';
import { androidPinAttempts, type PinAttempts } from '../session/lockTimingBridge.ts';
import {
  browserPinBinding,
  DeviceBindingUnavailableError,
  nativePinBinding,
  type PinBindingStore,
} from './pinBinding.ts';
import { countWebTry, openWebThrottle } from './pinThrottle.ts';
import { withoutPendingRecoveryKey } from '../recovery/recoveryKey.ts';
import type { Check } from '../keys/unlockGuard.ts';

export const PIN_DIGITS = 4;

/** Where a platform keeps the key of a PIN, and how it counts the tries if the page doesn't. */
export interface PinEnvironment {
  readonly binding: PinBindingStore;
  readonly bindingKind: PinBindingKind;
  /** Where an older build kept it. */
  readonly legacyBinding?: PinBindingStore;
  readonly attempts?: PinAttempts;
}

export const pinEnvironment = (): PinEnvironment =>
  isNative()
    ? {
        binding: nativePinBinding(),
        bindingKind: 'keystore',
        legacyBinding: browserPinBinding(),
        attempts: androidPinAttempts,
      }
    : { binding: browserPinBinding(), bindingKind: 'browser' };

export const validatePin = (pin: string) => {
  if (/^[0-9]{4}$/.test(pin)) return pin;
  throw new KeystoreUnreadableError('a PIN is exactly 4 digits, and this one is not');
};

export const pinSecret = (pin: string, bindingSecret: string) => `${pin}:${bindingSecret}`;

const chooseBinding = (
  { pinBinding = 'browser' }: KeystoreMetadata,
  { binding, bindingKind, legacyBinding }: PinEnvironment,
) => {
  if (pinBinding === bindingKind) return { store: binding, isLegacy: false };
  if (legacyBinding) return { store: legacyBinding, isLegacy: true };
  throw new DeviceBindingUnavailableError(
    `this journal's PIN is bound to a key store this platform does not have (${pinBinding})`,
  );
};

const requirePinKeystore = async (): Promise<KeystoreMetadata> => {
  const keystore = await readKeystore();
  if (!keystore) {
    throw new KeystoreUnreadableError(
      'there is no keystore to unlock - boot decides setup vs unlock before calling this',
    );
  }
  if (keystore.secretSource !== 'pin') {
    throw new KeystoreUnreadableError(
      `this journal is unlocked by ${keystore.secretSource}, not by a PIN`,
    );
  }
  return keystore;
};

export const setUpPinJournal = (pin: string): Promise<DataKey> =>
  setUpNewJournal(async () => {
    validatePin(pin);
    const { binding, bindingKind: pinBinding } = pinEnvironment();
    const secret = pinSecret(pin, await binding.create());
    const { metadata, dataKey } = await createKeystore(secret, 'pin');
    return handOverKey(dataKey, () => writeKeystore({ ...metadata, pinBinding }));
  });

const wrapUnderBinding = async (
  dataKey: DataKey,
  pin: string,
  bindingSecret: string,
  { bindingKind: pinBinding }: PinEnvironment,
) => {
  const metadata = await addKeystoreWrap(dataKey, pinSecret(pin, bindingSecret), undefined, 'pin');
  return { ...metadata, pinBinding };
};

/**
 * A new PIN uses the binding key of the old one, if there is any: so the old PIN opens the journal until
 * the new one is stored.
 */
const bindingSecretForNewPin = async ({ binding, bindingKind }: PinEnvironment) => {
  try {
    const stored = await readKeystore();
    if (stored?.secretSource === 'pin' && stored.pinBinding === bindingKind) {
      return await binding.read();
    }
  } catch (error) {
    // After a recovery, the keystore or the binding key may be lost. The person still gets a PIN.
    const isLost =
      error instanceof KeystoreUnreadableError || error instanceof DeviceBindingUnavailableError;
    if (!isLost) throw error;
  }
  return binding.create();
};

/** The old PIN isn't needed, as it may be forgotten: the caller has seen another proof. */
export const addPinWrap = async (dataKey: DataKey, pin: string, check: Check) => {
  check();
  validatePin(pin);
  const environment = pinEnvironment();
  const bindingSecret = await bindingSecretForNewPin(environment);
  const metadata = await wrapUnderBinding(dataKey, pin, bindingSecret, environment);
  check();
  await writeKeystore(metadata, check);
  // Wrong tries at the forgotten one don't count against it. A phone forgives them itself, with the first right one.
  if (!environment.attempts) await openWebThrottle().reset();
};

const removeLegacyBinding = async ({ legacyBinding }: PinEnvironment) => {
  try {
    await legacyBinding?.remove();
  } catch (error) {
    console.warn('could not clear the key an older build bound this PIN to', error);
  }
};

/** An unlock at the gate also moves a PIN that an older build bound elsewhere; a check doesn't. */
const openPinKeystore = async (pin: string, check: Check, isUnlock: boolean): Promise<DataKey> => {
  const environment = pinEnvironment();
  const keystore = await requirePinKeystore();
  const { store, isLegacy } = chooseBinding(keystore, environment);
  const secret = pinSecret(validatePin(pin), await store.read());
  check();

  const { attempts } = environment;
  const token = await attempts?.begin();
  let dataKey: DataKey | undefined;
  let reported = false;
  try {
    const open = () => openKeystoreKey(keystore, secret);
    dataKey = await (attempts ? open() : countWebTry(open));
    check();
    if (isUnlock && isLegacy) {
      const bindingSecret = await environment.binding.create();
      await writeKeystore(await wrapUnderBinding(dataKey, pin, bindingSecret, environment));
    }
    if (isUnlock) await removeLegacyBinding(environment);
    check();
    reported = true;
    if (token !== undefined) await attempts!.finish(token, true);
    check();
    return dataKey;
  } catch (error) {
    dataKey?.fill(0);
    if (token !== undefined && !reported) {
      await attempts!.finish(token, false).catch(() => undefined);
    }
    throw error;
  }
};

export const unlockWithPin = (pin: string, check: Check) =>
  queueCredentialOperation(async () => {
    check();
    return openPinKeystore(pin, check, true);
  });

export const checkPin = (pin: string, check: Check) =>
  queueCredentialOperation(async () => {
    check();
    return openPinKeystore(pin, check, false);
  });

export const changePin = (oldPin: string, newPin: string) =>
  claimCredentialChange(async () => {
    validatePin(newPin);
    const environment = pinEnvironment();
    const keystore = await requirePinKeystore();
    const { store, isLegacy } = chooseBinding(keystore, environment);
    const oldSecret = pinSecret(oldPin, await store.read());
    const binding = isLegacy ? await environment.binding.create() : await store.read();
    const rewrapped = await rewrapKeystore(keystore, oldSecret, pinSecret(newPin, binding));
    await withoutPendingRecoveryKey(() =>
      writeKeystore({ ...rewrapped, pinBinding: environment.bindingKind }),
    );
    if (isLegacy) await removeLegacyBinding(environment);
  });

export const removePinBindings = async () => {
  const { binding, legacyBinding } = pinEnvironment();
  const failures: unknown[] = [];
  for (const store of [binding, legacyBinding]) {
    try {
      await store?.remove();
    } catch (error) {
      if (failures.length > 0) {
        console.warn('a second PIN binding key would not go either', error);
      }
      failures.push(error);
    }
  }
  if (failures.length > 0) throw failures[0];
};
