/** Why the phone's own check didn't open the journal. */
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { shownAppName } from './appName.ts';
import type { AndroidOutcomeName } from '../keys/androidKey.ts';

export const androidRefusalText = (outcome: AndroidOutcomeName): string => {
  switch (outcome) {
    case 'cancelled':
      return accessMessages.cancelled;
    case 'lockedOut':
      return accessMessages.biometricLockedOut;
    // The one sentence that names the app. The name is looked up at each call, so it follows the
    // disguise.
    case 'unavailable':
      return accessMessages.biometricUnavailable(shownAppName());
    case 'unenrolled':
      return accessMessages.biometricUnenrolled;
    case 'biometricsChanged':
      return accessMessages.biometricPaused;
    // Takes 'failed' and whatever else has no case above, so an outcome added to the type gets
    // this general sentence.
    default:
      return accessMessages.didNotWork;
  }
};
