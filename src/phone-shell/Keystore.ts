/** The phone's key store: one key behind the system's prompt, and one credential text. */
import { bytesToHex } from '#lib/data/sqlite/driver.ts';
import type { KeystorePlugin, KeystorePrompt } from '#lib/lock/keys/keystoreBridge.ts';
import type { ShellMemory } from './memory.ts';

interface SystemKey {
  readonly hexKey: string;
  readonly authRequired: boolean;
}

const SYSTEM_KEY = 'keystore-key';
const CREDENTIAL = 'keystore-credential';
/** What the person does at the prompts to come ("authenticated" unless a test sets another). */
export const PROMPT_OUTCOME = 'keystore-prompt-outcome';

export const KEYSTORE_KEYS = [SYSTEM_KEY, CREDENTIAL];

export const makeKeystore = (memory: ShellMemory): KeystorePlugin => {
  const systemKey = () => memory.get<SystemKey>(SYSTEM_KEY);
  const answerPrompt = async (prompt?: KeystorePrompt) => {
    const outcome = (await memory.get<string>(PROMPT_OUTCOME)) ?? 'authenticated';
    const isAboutBiometrics = ['unenrolled', 'unavailable', 'lockedOut'].includes(outcome);
    return isAboutBiometrics && prompt?.deviceCredential ? 'authenticated' : outcome;
  };
  /** Answers with `done`, or with what kept the key from being bound to the screen lock. */
  const hold = async (key: SystemKey, done: string) => {
    const outcome = key.authRequired ? await answerPrompt() : 'authenticated';
    if (outcome !== 'authenticated') return outcome;
    await memory.set(SYSTEM_KEY, key);
    return done;
  };

  return {
    async status() {
      const key = await systemKey();
      return { hasKey: key !== undefined, authRequired: key?.authRequired };
    },
    async create({ authRequired }) {
      const hexKey = bytesToHex(crypto.getRandomValues(new Uint8Array(32)));
      const outcome = await hold({ hexKey, authRequired }, 'created');
      return outcome === 'created' ? { outcome, hexKey } : { outcome };
    },
    async unlock(prompt) {
      const key = await systemKey();
      if (!key) return { outcome: 'keyInvalidated' };
      if (!key.authRequired) return { outcome: 'authenticated', hexKey: key.hexKey };
      const outcome = await answerPrompt(prompt);
      return outcome === 'authenticated' ? { outcome, hexKey: key.hexKey } : { outcome };
    },
    confirm: async (prompt) => ({ outcome: await answerPrompt(prompt) }),
    wrap: async (key) => ({ outcome: await hold(key, 'wrapped') }),
    erase: () => memory.delete(SYSTEM_KEY),
    rearmBiometrics: async () => ({ outcome: 'armed' }),

    async readCredential() {
      const stored = await memory.get<{ serialized?: string }>(CREDENTIAL);
      return { initialized: stored !== undefined, serialized: stored?.serialized };
    },
    writeCredential: ({ serialized }) => memory.set(CREDENTIAL, { serialized }),
    async adoptCredential({ serialized }) {
      const stored = await memory.get<{ serialized?: string }>(CREDENTIAL);
      if (stored) return stored;
      await memory.set(CREDENTIAL, { serialized });
      return { serialized };
    },
    removeCredential: () => memory.set(CREDENTIAL, {}),
  };
};
