/** Which way into the journal a device needs, told from what lies on it. */
import type { SecretSource } from './keyWrapping.ts';

export type AccessMode = SecretSource | 'device-bound' | 'unlocked';

/** What a survey finds: the keystore's source, none, or a keystore that can't be read. */
export type SurveyedSource = SecretSource | 'unreadable' | null;

export interface WebAccessSurvey {
  readonly keystoreSecretSource: SurveyedSource;
  readonly deviceBoundKeystoreExists: boolean;
  readonly legacyStoragePresent: boolean;
  readonly journalPresent: boolean;
}

export interface AndroidAccessSurvey {
  readonly keystoreSecretSource: SurveyedSource;
  readonly nativeDeviceKeyExists: boolean;
  readonly nativeDeviceKeyAuthRequired?: boolean;
  readonly plaintextJournalPresent: boolean;
  readonly journalPresent: boolean;
}

interface AccessModeTraits {
  /** Where a person can choose it. */
  readonly offeredOn: readonly ('phone' | 'browser')[];
  /** Where it shows a lock screen; a browser can't ask for the device's own lock. */
  readonly locksOn: readonly ('phone' | 'browser')[];
  /** The journal's key is wrapped in the keystore; otherwise the device itself holds it. */
  readonly inKeystore: boolean;
  /** The person types something that only they know. */
  readonly typed: boolean;
}

/** In the order in which they are offered. */
export const ACCESS_MODES: Readonly<Record<AccessMode, AccessModeTraits>> = {
  'device-bound': {
    offeredOn: ['phone', 'browser'],
    locksOn: ['phone'],
    inKeystore: false,
    typed: false,
  },
  unlocked: { offeredOn: ['phone'], locksOn: [], inKeystore: false, typed: false },
  biometric: {
    offeredOn: ['browser'],
    locksOn: ['phone', 'browser'],
    inKeystore: true,
    typed: false,
  },
  pin: {
    offeredOn: ['phone', 'browser'],
    locksOn: ['phone', 'browser'],
    inKeystore: true,
    typed: true,
  },
  passphrase: {
    offeredOn: ['phone', 'browser'],
    locksOn: ['phone', 'browser'],
    inKeystore: true,
    typed: true,
  },
};

const platformName = (native: boolean) => (native ? 'phone' : 'browser');

/** Whether the app must show a lock screen. */
export const accessModeLocks = (mode: AccessMode | null, native: boolean): boolean =>
  mode !== null && ACCESS_MODES[mode].locksOn.includes(platformName(native));

export const accessModesOfferedOn = (native: boolean): AccessMode[] =>
  (Object.keys(ACCESS_MODES) as AccessMode[]).filter((mode) =>
    ACCESS_MODES[mode].offeredOn.includes(platformName(native)),
  );

/** It opens with something that only the person knows. */
export const isTypedMode = (mode: AccessMode | null): mode is 'pin' | 'passphrase' =>
  mode !== null && ACCESS_MODES[mode].typed;

export const resolveAccessMode = ({
  keystoreSecretSource: source,
  deviceBoundKeystoreExists,
  nativeDeviceKeyAuthRequired = true,
}: {
  keystoreSecretSource: SurveyedSource;
  deviceBoundKeystoreExists: boolean;
  nativeDeviceKeyAuthRequired?: boolean;
}): AccessMode | null => {
  if (source === 'unreadable') return null;
  if (source) return source;
  if (!deviceBoundKeystoreExists) return null;
  return nativeDeviceKeyAuthRequired ? 'device-bound' : 'unlocked';
};

export const resolveWebAccess = (survey: WebAccessSurvey) => {
  if (survey.legacyStoragePresent) return 'legacy-refused';
  if (survey.keystoreSecretSource === 'unreadable') return 'needs-recovery';
  if (survey.keystoreSecretSource) return 'needs-unlock';
  if (survey.deviceBoundKeystoreExists) return 'auto-unlock';
  return survey.journalPresent ? 'needs-recovery' : 'needs-setup';
};

export const resolveAndroidAccess = ({
  keystoreSecretSource,
  nativeDeviceKeyExists,
  nativeDeviceKeyAuthRequired = true,
  plaintextJournalPresent,
  journalPresent,
}: AndroidAccessSurvey) => {
  if (keystoreSecretSource === 'unreadable') return 'needs-recovery';
  if (keystoreSecretSource) return 'needs-unlock';
  if (nativeDeviceKeyExists) {
    return nativeDeviceKeyAuthRequired ? 'needs-authentication' : 'auto-unlock';
  }
  if (plaintextJournalPresent) return 'plaintext-error';
  return journalPresent ? 'needs-recovery' : 'needs-setup';
};
