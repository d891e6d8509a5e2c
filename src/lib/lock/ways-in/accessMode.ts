/** Which way into the journal a device needs, told from what lies on it. */
import type { SecretSource } from '../keys/keyWrapping.ts';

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

/** Whether the app must show a lock screen; a browser can't ask for the device's own lock. */
export const accessModeLocks = (mode: AccessMode | null, native: boolean): boolean =>
  mode === 'passphrase' ||
  mode === 'pin' ||
  mode === 'biometric' ||
  (mode === 'device-bound' && native);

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
