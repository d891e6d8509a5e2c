/** What is said when a typed secret didn't open the journal. */
import { DecryptionFailedError } from '#lib/data/rules/sealedBytes.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';

/**
 * Only a secret that doesn't fit is called wrong. The device may also be short of memory, for example:
 * whoever then reads that the right one is wrong gives it up, and the journal with it.
 */
export const secretFailureText = (failure: unknown, wrongText: string): string =>
  failure instanceof DecryptionFailedError ? wrongText : accessMessages.didNotOpen;
