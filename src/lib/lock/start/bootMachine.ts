/** Decides, for everything that happens while the app starts, what the app does next. */
import {
  InterruptedRestoreError,
  JournalBelowBaselineError,
  SchemaTooNewError,
} from '#lib/data/rules/journalErrors.ts';
import { readCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import {
  accessModeLocks,
  resolveAccessMode,
  resolveAndroidAccess,
  resolveWebAccess,
  type AccessMode,
  type AndroidAccessSurvey,
  type WebAccessSurvey,
} from '../keys/accessMode.ts';
import { classifyBootFailure, errorText } from './bootFailures.ts';
import { booting, bootTransitions as to, needsUnlock, type BootState } from './bootState.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { Platform } from '#lib/native/platform.ts';
import type { AndroidKeyAnswer } from '../keys/androidKey.ts';
import type { DataKey } from '../keys/keyWrapping.ts';

/**
 * Replaced, not changed, by each event. The flags beside boot hold what the status alone doesn't
 * tell the reducer.
 */
export interface BootMachine {
  readonly boot: BootState;
  /** A refusal of lasting storage that came before the journal was ready. */
  readonly persistDeniedPending: boolean;
  /**
   * Set when a key is accepted and cleared when the open fails or is cancelled. A successful open
   * leaves it set, so it means something only together with the status booting.
   */
  readonly journalOpening: boolean;
  /**
   * Set by the first key after the journal was closed. Later keys are dropped until
   * journal-reopened or journal-reopen-ended clears it, so a reopening that fails has to report
   * its end.
   */
  readonly journalReopening: boolean;
  /** An earlier way in left a key behind that opens the journal without a secret. */
  readonly deviceBoundCleanupPending: boolean;
}

interface ObtainedKey {
  readonly dataKey: DataKey;
  /** Null when a recovery key opened a journal whose own way in is lost. */
  readonly accessMode: AccessMode | null;
  /**
   * Decides whether mark-unlocked goes out before the journal is opened.
   */
  readonly unlocked: boolean;
  /** The person typed or showed something, so that older keys may go. */
  readonly secretAuthenticated?: boolean;
}

/**
 * Everything the machine reacts to. Surveys, key answers and checks are replies to effects that an
 * earlier event asked for, and they may arrive late.
 */
export type BootEvent =
  | { readonly type: 'started'; readonly platform: Platform }
  | { readonly type: 'setup-stale'; readonly platform: Platform }
  | ({ readonly type: 'web-surveyed' } & WebAccessSurvey)
  | ({ readonly type: 'android-surveyed' } & AndroidAccessSurvey)
  | { readonly type: 'device-key-unavailable' }
  | { readonly type: 'android-key-answered'; readonly result: AndroidKeyAnswer }
  | ({ readonly type: 'key-obtained' } & ObtainedKey)
  | { readonly type: 'journal-opened'; readonly journal: Journal }
  | { readonly type: 'journal-open-cancelled' }
  | { readonly type: 'persist-request-denied' }
  | {
      readonly type: 'journal-open-failed';
      readonly error: unknown;
      readonly windowCannotKeep?: boolean;
    }
  | { readonly type: 'pre-migration-copy-checked'; readonly usable: boolean }
  | { readonly type: 'boot-failed'; readonly message: string; readonly windowCannotKeep?: boolean }
  | { readonly type: 'access-mode-changed'; readonly accessMode: AccessMode }
  | { readonly type: 'journal-closed' }
  | { readonly type: 'journal-reopened'; readonly journal: Journal }
  | { readonly type: 'journal-reopen-ended' };

/**
 * Orders given as plain data. The reducer only lists them; the dispatcher runs them in the order
 * of the list, after the new machine is in place.
 */
export type BootEffect =
  | {
      readonly type:
        | 'apply-cached-preferences'
        | 'survey-web'
        | 'survey-android'
        | 'discard-erased-journal-mirrors'
        | 'mark-unlocked'
        | 'auto-unlock-device-bound'
        | 'auto-unlock-android'
        | 'restore-previous-journal'
        | 'check-pre-migration-copy'
        | 'warn-persist-denied';
    }
  | {
      readonly type: 'open-journal';
      readonly dataKey: DataKey;
      readonly accessMode: AccessMode | null;
      /**
       * Either true or left out, so its mere presence is the order to sweep.
       */
      readonly sweepDeviceBound?: true;
    }
  | { readonly type: 'reopen-journal'; readonly dataKey: DataKey };

interface Reduced {
  readonly machine: BootMachine;
  readonly effects: readonly BootEffect[];
}

/** With a remembered PIN or passphrase the gate can be drawn before anything was looked up. */
export const initialBootMachine = (): BootMachine => {
  // Only a first guess: the survey that follows started still decides, because needs-unlock
  // doesn't count as late.
  const remembered = readCachedAccessMode();
  return {
    boot: remembered ? needsUnlock(remembered) : booting(),
    persistDeniedPending: false,
    journalOpening: false,
    journalReopening: false,
    deviceBoundCleanupPending: false,
  };
};

/**
 * Any platform other than android is surveyed as a browser.
 */
const surveyFor = (platform: Platform): BootEffect => ({
  type: platform === 'android' ? 'survey-android' : 'survey-web',
});

/** A survey that answers after a key was accepted has nothing left to decide. */
const isSurveyLate = ({ boot, journalOpening }: BootMachine) =>
  boot.status === 'ready' || (boot.status === 'booting' && journalOpening);

/**
 * Returns the next machine together with the effects and runs none of them. If it throws, the
 * dispatcher keeps the old machine and reduces a boot-failed event instead.
 */
export const reduceBoot = (machine: BootMachine, event: BootEvent): Reduced => {
  const { boot } = machine;
  const become = (next: BootState, ...effects: BootEffect[]): Reduced => ({
    machine: { ...machine, boot: next },
    effects,
  });
  /** The journal isn't opening any more: from now on, a survey decides again. */
  const endOpen = (next: BootState, ...effects: BootEffect[]): Reduced => ({
    machine: { ...machine, boot: next, journalOpening: false },
    effects,
  });

  switch (event.type) {
    case 'started':
      // The status stays as it is, so a gate drawn from the remembered mode remains on screen
      // during the survey.
      return become(boot, { type: 'apply-cached-preferences' }, surveyFor(event.platform));
    case 'setup-stale':
      // Someone else was faster with the setup, so the start goes back to booting and looks again
      // at what is there.
      return become(to.toBooting(boot), surveyFor(event.platform));
    case 'web-surveyed':
      return isSurveyLate(machine) ? become(boot) : webSurveyed(machine, event);
    case 'android-surveyed':
      return isSurveyLate(machine) ? become(boot) : androidSurveyed(machine, event);
    case 'device-key-unavailable':
      return become(to.toNeedsDeviceRecovery(boot, 'device-key'));
    case 'android-key-answered':
      // A key from the phone goes the same way as any other. If no survey has set a mode yet, it
      // counts as device-bound. Every other answer leads to the authentication screen, which is
      // given the reason.
      return event.result.kind === 'key'
        ? keyObtained(machine, {
            dataKey: event.result.dataKey,
            accessMode: boot.accessMode ?? 'device-bound',
            unlocked: true,
          })
        : become(to.toNeedsAuthentication(boot, event.result));
    case 'key-obtained':
      return keyObtained(machine, event);
    case 'journal-opened': {
      // A refusal that came during the opening could not be marked then. It is delivered now and
      // the flag is cleared, so that the same refusal doesn't warn twice.
      const ready = to.toReady(boot, event);
      if (!machine.persistDeniedPending) return become(ready);
      return {
        machine: { ...machine, boot: to.markPersistDenied(ready), persistDeniedPending: false },
        effects: [{ type: 'warn-persist-denied' }],
      };
    }
    case 'journal-open-cancelled':
      // Ends the open, since otherwise a later survey or key could be dropped as coming too late.
      return endOpen(to.toNeedsUnlock(boot));
    case 'persist-request-denied':
      return boot.status === 'ready'
        ? become(to.markPersistDenied(boot), { type: 'warn-persist-denied' })
        : { machine: { ...machine, persistDeniedPending: true }, effects: [] };
    case 'journal-open-failed':
      // The journal still opens, from the copy.
      return event.error instanceof InterruptedRestoreError
        ? become(boot, { type: 'restore-previous-journal' })
        : journalOpenFailed(boot, endOpen, event);
    case 'pre-migration-copy-checked':
      // The reply to check-pre-migration-copy, which was asked for when the error was shown.
      return become(to.markErrorRecoverable(boot, event.usable));
    case 'boot-failed': {
      const { message, windowCannotKeep } = event;
      // Only the message is left of the error here, so the kind is found by its text and not by
      // its class.
      return endOpen(to.toError(boot, message, classifyBootFailure(message, windowCannotKeep)));
    }
    case 'access-mode-changed':
      return become(to.setAccessMode(boot, event.accessMode));
    case 'journal-closed':
      // The status remains ready. Ready without a journal is how keyObtained knows that it has to
      // reopen and not to start anew.
      return become(to.withJournal(boot, null));
    case 'journal-reopened':
      return {
        machine: {
          ...machine,
          boot: to.withJournal(boot, event.journal),
          journalReopening: false,
        },
        effects: [],
      };
    case 'journal-reopen-ended':
      return { machine: { ...machine, journalReopening: false }, effects: [] };
  }
};

const webSurveyed = (machine: BootMachine, survey: WebAccessSurvey): Reduced => {
  const { keystoreSecretSource, deviceBoundKeystoreExists } = survey;
  // The mode is set first, so that each outcome below carries what the survey found.
  const state = to.setAccessMode(machine.boot, resolveAccessMode(survey));
  // Each outcome records whether a key without a secret lies beside one with a secret. With a PIN
  // and a device-bound key both found, the flag is true; with the device-bound key alone it is
  // false, as that one is still needed.
  const become = (boot: BootState, ...effects: BootEffect[]): Reduced => ({
    machine: {
      ...machine,
      boot,
      deviceBoundCleanupPending: keystoreSecretSource !== null && deviceBoundKeystoreExists,
    },
    effects,
  });

  switch (resolveWebAccess(survey)) {
    case 'legacy-refused':
      return become(to.toLegacyRefused(state));
    case 'needs-recovery':
      return become(to.toNeedsDeviceRecovery(state, 'missing-access'));
    case 'auto-unlock':
      // The status doesn't change until the key arrives: a first start stays at booting, and one
      // that failed keeps its error on screen.
      return become(state, { type: 'auto-unlock-device-bound' });
    case 'needs-setup':
      return become(to.toNeedsSetup(state), { type: 'discard-erased-journal-mirrors' });
    case 'needs-unlock':
      return become(to.toNeedsUnlock(state));
  }
};

const androidSurveyed = (machine: BootMachine, survey: AndroidAccessSurvey): Reduced => {
  // The phone's own key is passed under the browser's field name, so that one function can resolve
  // the mode for both.
  const accessMode = resolveAccessMode({
    ...survey,
    deviceBoundKeystoreExists: survey.nativeDeviceKeyExists,
  });
  const state = to.setAccessMode(machine.boot, accessMode);
  const become = (boot: BootState, ...effects: BootEffect[]): Reduced => ({
    machine: { ...machine, boot },
    effects,
  });

  switch (resolveAndroidAccess(survey)) {
    case 'needs-recovery':
      return become(to.toNeedsDeviceRecovery(state, 'missing-access'));
    case 'plaintext-error':
      // The kind is given directly, because the message is a fixed word and not the text of an
      // error.
      return become(to.toError(state, 'android-plaintext-journal', 'android-plaintext'));
    case 'needs-unlock':
      return become(to.toNeedsUnlock(state));
    case 'needs-authentication':
      return become(to.toNeedsAuthentication(state));
    case 'auto-unlock':
      return become(state, { type: 'auto-unlock-android' });
    case 'needs-setup':
      return become(to.toNeedsSetup(state));
  }
};

/**
 * The caller passes endOpen as become, so every outcome here also ends the open and lets later
 * surveys and keys count again.
 */
const journalOpenFailed = (
  boot: BootState,
  become: (next: BootState, ...effects: BootEffect[]) => Reduced,
  { error, windowCannotKeep }: { error: unknown; windowCannotKeep?: boolean },
): Reduced => {
  // This case and the next return early, so no earlier copy is looked for.
  if (error instanceof SchemaTooNewError) return become(to.toSchemaTooNew(boot));
  if (error instanceof JournalBelowBaselineError) {
    return become(to.toError(boot, errorText(error), 'below-baseline'));
  }
  const failure = classifyBootFailure(error, windowCannotKeep);
  // The error is shown at once; whether an earlier copy is usable follows later as an event of its
  // own.
  return become(to.toError(boot, errorText(error), failure), { type: 'check-pre-migration-copy' });
};

const keyObtained = (machine: BootMachine, key: ObtainedKey): Reduced => {
  const { boot, journalOpening, journalReopening } = machine;
  // The app was open and has locked since. The key only brings the journal back; the mode and the
  // status stay as they are.
  if (boot.status === 'ready' && !boot.journal) {
    if (journalReopening) return { machine, effects: [] };
    return {
      machine: { ...machine, journalReopening: true },
      effects: [{ type: 'reopen-journal', dataKey: key.dataKey }],
    };
  }
  // The first key wins while the journal opens. After a failed open the status is error, which
  // isn't listed, so a new key starts another attempt.
  const hasNoUse =
    boot.status === 'legacy-refused' ||
    boot.status === 'ready' ||
    boot.status === 'schema-too-new' ||
    (boot.status === 'booting' && journalOpening);
  return hasNoUse ? { machine, effects: [] } : beginJournalOpen(machine, key);
};

const beginJournalOpen = (
  machine: BootMachine,
  { dataKey, accessMode, unlocked, secretAuthenticated = false }: ObtainedKey,
): Reduced => {
  // The older key goes only if all four hold. A PIN just typed beside a leftover device-bound key
  // gives true. The same PIN without secretAuthenticated gives false, and so does a null mode from
  // a recovery key if that doesn't count as locking.
  const sweepDeviceBound =
    machine.deviceBoundCleanupPending &&
    unlocked &&
    secretAuthenticated &&
    accessModeLocks(accessMode, false);
  // mark-unlocked stands before open-journal, so the unlock is already recorded when the opening
  // begins.
  return {
    machine: {
      ...machine,
      boot: to.toBooting(to.setAccessMode(machine.boot, accessMode)),
      journalOpening: true,
    },
    effects: [
      ...(unlocked ? [{ type: 'mark-unlocked' } as const] : []),
      {
        type: 'open-journal',
        dataKey,
        accessMode,
        ...(sweepDeviceBound && { sweepDeviceBound }),
      },
    ],
  };
};
