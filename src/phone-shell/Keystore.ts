/** The phone's key store: one key behind the system's prompt, and one credential text. */
import { bytesToHex } from '#lib/data/sqlite/driver.ts';
import type { KeystorePlugin } from '#lib/lock/keystore-bridge.ts';
import type { ShellMemory } from './memory.ts';

interface SystemKey {
  readonly hexKey: string;
  readonly authRequired: boolean;
}

const SYSTEM_KEY = 'keystore-key';
const CREDENTIAL = 'keystore-credential';
/** What the person does at the next prompts; tests set it. */
const PROMPT_OUTCOME = 'keystore-prompt-outcome';
const REARM_OUTCOME = 'keystore-rearm-outcome';

export const KEYSTORE_KEYS = [SYSTEM_KEY, CREDENTIAL];

export const makeKeystore = (memory: ShellMemory): KeystorePlugin => {
  const systemKey = () => memory.get<SystemKey>(SYSTEM_KEY);
  const answerPrompt = async () => (await memory.get<string>(PROMPT_OUTCOME)) ?? 'authenticated';
  const hold = async (key: SystemKey) => {
    if (key.authRequired && (await answerPrompt()) === 'noDeviceCredential') return false;
    await memory.set(SYSTEM_KEY, key);
    return true;
  };

  return {
    async status() {
      const key = await systemKey();
      return { hasKey: key !== undefined, authRequired: key?.authRequired };
    },
    async create({ authRequired }) {
      const hexKey = bytesToHex(crypto.getRandomValues(new Uint8Array(32)));
      const held = await hold({ hexKey, authRequired });
      return held ? { outcome: 'created', hexKey } : { outcome: 'noDeviceCredential' };
    },
    async unlock() {
      const key = await systemKey();
      if (!key) return { outcome: 'keyInvalidated' };
      const outcome = key.authRequired ? await answerPrompt() : 'authenticated';
      return outcome === 'authenticated' ? { outcome, hexKey: key.hexKey } : { outcome };
    },
    confirm: async () => ({ outcome: await answerPrompt() }),
    wrap: async (key) => ({ outcome: (await hold(key)) ? 'wrapped' : 'noDeviceCredential' }),
    erase: () => memory.delete(SYSTEM_KEY),
    rearmBiometrics: async () => ({
      outcome: (await memory.get<string>(REARM_OUTCOME)) ?? 'armed',
    }),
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
