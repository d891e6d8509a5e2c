/** Starts the app, and carries out what the start decides. */
import { makeBootMirror, readCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { applyCachedBootPreferences } from '#lib/data/prefs/prefs.svelte.ts';
import {
  assertFilesCanBeMade,
  JOURNAL_FILE_NAME,
  legacyJournalFilesPresent,
  surveyNativeJournal,
} from '#lib/data/journal/journalStorage.ts';
import { detectPlatform, isNative } from '#lib/native/platform.ts';
import { androidKeyAnswer, EMPTY_PROMPT } from './keys/androidKey.ts';
import {
  currentBoot,
  dispatchBootEvent,
  dispatchFailure,
  provideBootEffects,
} from './start/boot.svelte.ts';
import { errorText } from './start/bootFailures.ts';
import { offerBiometricsRearm } from './start/biometricsRearm.ts';
import { resolveWebAccess, type WebAccessSurvey } from './keys/accessMode.ts';
import { queueCredentialOperation } from './keys/credentialLock.ts';
import {
  deviceBoundKeystoreExists,
  DeviceBoundKeyUnavailableError,
  unlockDeviceBound,
} from './keys/deviceKey.ts';
import { stopBackgroundTransfers } from './eraseJournal.ts';
import { JournalAlreadyExistsError, journalPoolPresent } from './keys/journalPresence.ts';
import { prespawnKeyDerivationWorker } from './keys/keyDerivation.ts';
import { nativeKeystore } from './keys/keystoreBridge.ts';
import { readKeystoreSource } from './keys/keystoreFile.ts';
import {
  closeFailedTry,
  openFileOps,
  openJournalEffect,
  prewarmJournal,
  reopenJournalEffect,
  restoreFailedJournal,
  sessionLock,
} from './session/openJournal.ts';
import { clearOwnStorageKeys } from './session/ownStorage.ts';
import { storagePersistence } from './start/storagePersistence.svelte.ts';
import { reportSetupStale, takeBiometricsChanged } from './ways-in/unlocking.ts';
import { markUnlocked } from './session/unlockState.svelte.ts';
import type { BootEffect } from './start/bootMachine.ts';

let started = false;

const dispatchStart = () => dispatchBootEvent({ type: 'started', platform: detectPlatform() });

export const startBoot = () => {
  if (started) return;
  started = true;
  provideBootEffects((effect) => void runBootEffect(effect));
  if (!isNative()) prewarmJournal();
  if (readCachedAccessMode()) prespawnKeyDerivationWorker();
  dispatchStart();
};

export const retryBoot = async () => {
  await closeFailedTry();
  const dataKey = sessionLock.key.current;
  if (!dataKey) return dispatchStart();
  const accessMode = currentBoot().accessMode ?? 'device-bound';
  dispatchBootEvent({ type: 'key-obtained', dataKey, accessMode, unlocked: true });
};

export const restorePreviousJournal = async () => {
  if (openFileOps()) await stopBackgroundTransfers();
  await restoreFailedJournal();
};

export const runBootEffect = async (effect: BootEffect) => {
  try {
    await effectActions[effect.type](effect as never);
  } catch (error) {
    if (error instanceof JournalAlreadyExistsError) reportSetupStale();
    else await dispatchFailure({ type: 'boot-failed', message: errorText(error) });
  }
};

type EffectActions = {
  [Type in BootEffect['type']]: (
    effect: Extract<BootEffect, { type: Type }>,
  ) => void | Promise<void>;
};

const effectActions: EffectActions = {
  'apply-cached-preferences': () => applyCachedBootPreferences(makeBootMirror().read()),
  'survey-web': () => queueCredentialOperation(surveyWeb),
  'survey-android': () => surveyAndroid(),

  'discard-erased-journal-mirrors'() {
    try {
      clearOwnStorageKeys(localStorage);
      clearOwnStorageKeys(sessionStorage);
      makeBootMirror().clear();
    } catch {
      // A browser that keeps nothing has nothing left over, either.
    }
    applyCachedBootPreferences(PREFERENCE_DEFAULTS as unknown as Record<string, unknown>);
  },

  'mark-unlocked'() {
    markUnlocked();
    if (takeBiometricsChanged()) offerBiometricsRearm();
  },

  async 'auto-unlock-device-bound'() {
    try {
      const dataKey = await unlockDeviceBound();
      dispatchBootEvent({
        type: 'key-obtained',
        dataKey,
        accessMode: 'device-bound',
        unlocked: false,
      });
    } catch (error) {
      if (!(error instanceof DeviceBoundKeyUnavailableError)) throw error;
      dispatchBootEvent({ type: 'device-key-unavailable' });
    }
  },

  async 'auto-unlock-android'() {
    const result = await androidKeyAnswer(nativeKeystore, EMPTY_PROMPT, { hasKey: true });
    if (result.kind !== 'key') {
      dispatchBootEvent({ type: 'android-key-answered', result });
      return;
    }
    const { dataKey } = result;
    dispatchBootEvent({ type: 'key-obtained', dataKey, accessMode: 'unlocked', unlocked: false });
  },

  'open-journal': ({ dataKey, sweepDeviceBound }) => openJournalEffect(dataKey, sweepDeviceBound),
  'reopen-journal': ({ dataKey }) => reopenJournalEffect(dataKey),
  'restore-previous-journal': () => restorePreviousJournal(),

  async 'check-pre-migration-copy'() {
    const asked = currentBoot();
    const usable = await askForUsableCopy();
    if (currentBoot() === asked) dispatchBootEvent({ type: 'pre-migration-copy-checked', usable });
  },

  'warn-persist-denied'() {
    storagePersistence.persistDenied = true;
  },
};

const askForUsableCopy = async () => {
  try {
    return (await openFileOps()?.preMigrationCopyIsUsable()) ?? false;
  } catch (error) {
    console.warn(
      'could not ask whether the pre-migration copy is usable; not offering the restore',
      error,
    );
    return false;
  }
};

const surveyWeb = async () => {
  let found = await lookForJournal();
  if (resolveWebAccess(found) === 'needs-setup') {
    await assertFilesCanBeMade();
    found = await lookForJournal();
  }
  dispatchBootEvent({ type: 'web-surveyed', ...found });
};

const lookForJournal = async (): Promise<WebAccessSurvey> => {
  const [keystoreSecretSource, hasDeviceKey, legacyStoragePresent] = await Promise.all([
    readKeystoreSource(),
    deviceBoundKeystoreExists(),
    legacyJournalFilesPresent(),
  ]);
  const hasAccess = keystoreSecretSource !== null || hasDeviceKey;
  const journalPresent = !hasAccess && (await journalPoolPresent());
  return {
    keystoreSecretSource,
    deviceBoundKeystoreExists: hasDeviceKey,
    legacyStoragePresent,
    journalPresent,
  };
};

const surveyAndroid = async () => {
  const [keystoreSecretSource, key, file] = await Promise.all([
    readKeystoreSource(),
    nativeKeystore.status(),
    surveyNativeJournal(JOURNAL_FILE_NAME),
  ]);
  dispatchBootEvent({
    type: 'android-surveyed',
    keystoreSecretSource,
    nativeDeviceKeyExists: key.hasKey,
    nativeDeviceKeyAuthRequired: key.authRequired ?? true,
    plaintextJournalPresent: file.plaintext,
    journalPresent: file.exists,
  });
};
