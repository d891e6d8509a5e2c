/** What is said when a typed secret, or the device itself, didn't open the journal. */
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { KeystoreUnreadableError } from '../keys/keystoreFormat.ts';

/** In another tab the journal may have got another way in: only a new start asks for that. */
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
