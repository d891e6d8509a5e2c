/** What came of a typed PIN, and what the pad says about it. */
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { CredentialsBusyError } from '../../keys/credentialLock.ts';
import { KeystoreUnreadableError } from '../../keys/keystoreFormat.ts';
import { DeviceBindingUnavailableError } from '../../ways-in/pinBinding.ts';
import { PinWaitError } from '../../ways-in/pinThrottle.ts';
import { UnlockCancelledError } from '../../keys/unlockGuard.ts';

/**
 * 'ok' never comes from `pinOutcomeOf`, which only sorts failures; 'unopened' is its answer to
 * whatever it doesn't recognise.
 */
export type PinOutcome =
  | 'ok'
  | 'cancelled'
  | 'storage-full'
  | 'device-gone'
  | 'busy'
  | 'access-unavailable'
  | 'wrong'
  | 'unopened';

/**
 * The first match decides. Being cancelled or told to wait isn't a failure to report, so these are
 * sorted out before the rest.
 */
export const pinOutcomeOf = (failure: unknown): PinOutcome => {
  // The pad counts the wait down by itself.
  if (failure instanceof UnlockCancelledError || failure instanceof PinWaitError)
    return 'cancelled';
  // Asks for the kind of shortage, not for an error class. Any kind but 'device' falls through to
  // the checks below.
  if (storageFullKind(failure) === 'device') return 'storage-full';
  if (failure instanceof DeviceBindingUnavailableError) return 'device-gone';
  if (failure instanceof CredentialsBusyError) return 'busy';
  if (failure instanceof KeystoreUnreadableError) return 'access-unavailable';
  // Only a failed decryption blames the PIN, so an unknown fault is never shown as a wrong one.
  return failure instanceof DecryptionFailedError ? 'wrong' : 'unopened';
};

/**
 * 'ok' and 'cancelled' have no sentence, and the type makes callers deal with them first.
 */
export const pinOutcomeText = (outcome: Exclude<PinOutcome, 'ok' | 'cancelled'>): string =>
  ({
    'storage-full': accessMessages.pinStorageFull,
    'device-gone': isNative() ? accessMessages.pinKeyGonePhone : accessMessages.pinKeyGoneBrowser,
    busy: accessMessages.accessBusy,
    'access-unavailable': accessMessages.accessUnreadable,
    wrong: accessMessages.wrongPin,
    unopened: accessMessages.didNotOpen,
  })[outcome];
