/** What is said when a typed secret, or the device itself, didn't open the journal. */
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { KeystoreUnreadableError } from '../keys/keystoreFormat.ts';

/** Another tab may have changed the way in. Only a new start of the app asks for the new one. */
const asksForOldWay = (failure: unknown) => failure instanceof KeystoreUnreadableError;

/**
 * Only a secret that doesn't fit is called wrong. The device may also be short of memory, for example:
 * whoever then reads that the right one is wrong gives it up, and the journal with it.
 */
export const secretFailureText = (failure: unknown, wrongText: string): string => {
  if (asksForOldWay(failure)) return accessMessages.accessUnreadable;
  return failure instanceof DecryptionFailedError ? wrongText : accessMessages.didNotOpen;
};

export const deviceFailureText = (failure: unknown): string =>
  asksForOldWay(failure) ? accessMessages.accessUnreadable : accessMessages.deviceNotConfirmed;
