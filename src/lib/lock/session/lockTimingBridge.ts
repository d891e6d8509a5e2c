/** What the phone keeps outside the page: wrong PINs, the time away, and a cover while away. */
import { errorText } from '#lib/data/rules/errorText.ts';
import { randomUuid } from '#lib/data/tables/recordIdentity.ts';
import { isNative } from '#lib/native/platform.ts';
import { registerNativePlugin } from '#lib/native/registry.ts';
import { CredentialsBusyError } from '../keys/credentialLock.ts';
import { KeystoreUnreadableError } from '../keys/keystoreFormat.ts';
import { pinAttemptStore, type PinAttemptRecord } from './pinAttemptRecord.ts';

export interface PinWait {
  readonly wrongAttempts: number;
  readonly remainingMs: number;
}

interface LockTimingPlugin {
  getPinWait(options: {
    owner: string;
    legacyWrongAttempts: number;
    legacyPending: boolean;
  }): Promise<PinWait>;
  beginPinAttempt(options: { owner: string }): Promise<{ readonly token: string }>;
  finishPinAttempt(options: {
    owner: string;
    token: string;
    successful: boolean;
  }): Promise<unknown>;
  setTiming(options: { timing: string }): Promise<void>;
  setLeaveCover(options: { cover: boolean; ground: string }): Promise<void>;
  revealLeaveCover(): Promise<void>;
}

export const androidLockTiming = registerNativePlugin<LockTimingPlugin>(
  'lock/session/lockTimingBridge',
);

/**
 * Ceiling for the count that is sent: 1e12 goes out as 2147483647.
 */
const LARGEST_COUNT = 2147483647;

/**
 * Made at the first call and kept as long as the page, so reading, beginning and finishing name
 * the same owner; a reload makes a new one.
 */
let ownerOfThisPage: string | undefined;
const pinAccountingOwner = () => (ownerOfThisPage ??= randomUuid());

/**
 * Passes the web's own record along with the question. Without a record it sends 0 and false. A
 * wait whose time has passed still counts as pending, since `acceptingFrom` is compared with 0 and
 * not with the clock.
 */
export const readAndroidPinAccounting = (
  record: PinAttemptRecord | null = pinAttemptStore.read(),
): Promise<PinWait> => {
  // Rounds up, so 2.2 wrong tries become 3, and -3 becomes 0.
  const wrongAttempts = Math.ceil(Math.max(0, record?.wrongAttempts ?? 0));
  return androidLockTiming.getPinWait({
    owner: pinAccountingOwner(),
    legacyWrongAttempts: Math.min(wrongAttempts, LARGEST_COUNT),
    legacyPending: record !== null && record.acceptingFrom !== 0,
  });
};

const refusesAttempt = (error: unknown) => /pin-attempt-(busy|wait)/.test(errorText(error));

export const androidPinAttempts = {
  /** Fails before a PIN is tried when the phone can't count it. */
  async begin(): Promise<string> {
    try {
      // The answer isn't used: the call gives the phone the web's count before the attempt starts,
      // and if it fails, no attempt begins.
      await readAndroidPinAccounting();
      return (await androidLockTiming.beginPinAttempt({ owner: pinAccountingOwner() })).token;
    } catch (error) {
      // A refusal by the phone means try later; other failures mean that the attempt can't be
      // counted, so no token is given out.
      if (refusesAttempt(error)) throw new CredentialsBusyError(error);
      throw new KeystoreUnreadableError('PIN accounting could not be persisted', { cause: error });
    }
  },
  // Needs the token from `begin`. A failure throws even after a correct PIN.
  async finish(token: string, successful: boolean) {
    try {
      await androidLockTiming.finishPinAttempt({ owner: pinAccountingOwner(), token, successful });
    } catch {
      throw new KeystoreUnreadableError('PIN accounting could not be settled');
    }
  },
};

export type PinAttempts = typeof androidPinAttempts;

/** `ground` is the colour that the phone paints in the app's place. */
export const applyLeaveCover = (cover: boolean, ground: string) => {
  if (isNative()) androidLockTiming.setLeaveCover({ cover, ground }).catch(() => undefined);
};

/** Two frames later: by then the lock screen is painted, if one is due. */
export const revealLeaveCoverSoon = () => {
  requestAnimationFrame(() =>
    requestAnimationFrame(() => {
      androidLockTiming.revealLeaveCover().catch(() => undefined);
    }),
  );
};
