/** What each kind of failed start says, and which ways out can help with it. */
import { reachableStorage } from '#lib/data/rules/reachableStorage.ts';
import { accessMessages } from '#lib/messages/accessMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import type { BootFailureKind } from '../../start/bootFailures.ts';

interface WaysOut {
  readonly retry: boolean;
  /** Restore a backup, or begin anew. */
  readonly startOver: boolean;
  /** For a report. */
  readonly details: boolean;
}

const usual: WaysOut = { retry: true, startOver: false, details: true };

export const WAYS_OUT: Readonly<Record<BootFailureKind, WaysOut>> = {
  unreadable: { ...usual, startOver: true },
  'below-baseline': { retry: false, startOver: true, details: true },
  'engine-too-old': { ...usual, retry: false },
  'private-window': { retry: false, startOver: false, details: false },
  'android-plaintext': usual,
  engine: usual,
  'storage-full': usual,
  'files-out-of-reach': usual,
  'open-elsewhere': usual,
  unknown: usual,
};

export const bootFailureSentence = (kind: BootFailureKind, appName: string): string => {
  const { startFailures } = accessMessages;
  if (kind === 'below-baseline') return startFailures['below-baseline'](appName);
  if (kind === 'engine-too-old') {
    return startFailures[isNative() ? 'engine-too-old-android' : 'engine-too-old-web'];
  }
  // A private window refuses only files. A browser that blocks the site's data refuses all storage.
  if (kind === 'private-window' && !reachableStorage()) return startFailures['site-data-blocked'];
  return startFailures[kind];
};
