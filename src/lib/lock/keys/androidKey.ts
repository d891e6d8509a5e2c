/** The data key in the phone's own key store, and how the phone's answers are read. */
import type { KeystorePlugin, KeystorePrompt } from './keystoreBridge.ts';
import type { DataKey } from './keyWrapping.ts';

/** What a screen offers after each outcome of the phone's prompt. */
const WAYS_FORWARD = {
  authenticated: 'none',
  cancelled: 'retry',
  failed: 'retry',
  unavailable: 'deviceCredential',
  unenrolled: 'deviceCredential',
  lockedOut: 'deviceCredential',
  noDeviceCredential: 'setDeviceLock',
  biometricsChanged: 'deviceCredential',
} as const;

export type AndroidOutcomeName = keyof typeof WAYS_FORWARD;

export interface AndroidOutcome {
  readonly outcome: AndroidOutcomeName;
  readonly unlocksJournal: boolean;
  readonly wayForward: (typeof WAYS_FORWARD)[AndroidOutcomeName];
}

export type AndroidKeyAnswer =
  | { readonly kind: 'key'; readonly dataKey: DataKey; readonly biometricsChanged?: true }
  | { readonly kind: 'refused'; readonly authentication: AndroidOutcome }
  | { readonly kind: 'invalidated' };

export const EMPTY_PROMPT: KeystorePrompt = {
  title: '',
  subtitle: '',
  cancel: '',
  deviceCredential: false,
};

/**
 * Text from the phone may be anything. Object.hasOwn accepts the table's own names and turns the
 * rest, inherited names like "toString" included, into "failed" with the way forward "retry".
 */
export const androidOutcome = (text: string): AndroidOutcome => {
  const outcome = Object.hasOwn(WAYS_FORWARD, text) ? (text as AndroidOutcomeName) : 'failed';
  return {
    outcome,
    unlocksJournal: outcome === 'authenticated',
    wayForward: WAYS_FORWARD[outcome],
  };
};

const refused = (outcome: string): AndroidKeyAnswer => ({
  kind: 'refused',
  authentication: androidOutcome(outcome),
});

/**
 * Exactly 64 hex digits pass, so the result has 32 bytes: "0aF0…" starts with 10 and 240. A key
 * that is absent is tested as an empty text and refused, which is why the assertions below can't
 * meet undefined.
 */
const readHexKey = (hexKey: string | undefined): AndroidKeyAnswer =>
  /^[0-9a-f]{64}$/i.test(hexKey ?? '')
    ? {
        kind: 'key',
        dataKey: Uint8Array.from(hexKey!.match(/../g)!, (pair) => parseInt(pair, 16)),
      }
    : refused('failed');

interface KeyRequest {
  /** Known already, or asked for. */
  readonly hasKey?: boolean;
  readonly create?: boolean;
  readonly authRequired?: boolean;
}

export const androidKeyAnswer = async (
  plugin: KeystorePlugin,
  prompt: KeystorePrompt,
  { hasKey, create = false, authRequired = true }: KeyRequest = {},
): Promise<AndroidKeyAnswer> => {
  // The phone is asked only when the caller left hasKey out; a given false counts as an answer.
  if (!(hasKey ?? (await plugin.status()).hasKey)) {
    // Without leave to create, no key is treated like a key the phone has dropped.
    if (!create) return { kind: 'invalidated' };
    const { outcome, hexKey } = await plugin.create({ authRequired });
    // Every outcome but "created" is read as a phone without a screen lock, and sends the user to
    // set one.
    return outcome === 'created' ? readHexKey(hexKey) : refused('noDeviceCredential');
  }
  const { outcome, hexKey, biometricsChanged } = await plugin.unlock(prompt);
  // Must come before the general refusal: this name isn't in WAYS_FORWARD, so refused would turn
  // it into "failed" and offer a useless retry.
  if (outcome === 'keyInvalidated') return { kind: 'invalidated' };
  if (outcome !== 'authenticated') return refused(outcome);
  const answer = readHexKey(hexKey);
  // The flag goes only with a key that could be read; otherwise the refusal stands. When nothing
  // changed the field is left out, not set to false.
  return answer.kind === 'key' && biometricsChanged
    ? { ...answer, biometricsChanged: true }
    : answer;
};

/**
 * Yields the outcome alone and no key, so it can confirm who is there but can't open anything by
 * itself.
 */
export const confirmWithAndroidKey = async (plugin: KeystorePlugin, prompt: KeystorePrompt) =>
  androidOutcome((await plugin.confirm(prompt)).outcome);
